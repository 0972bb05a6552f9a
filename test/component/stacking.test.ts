/*
 * Shows, raises, hides and destroys floating components and reads the resulting order, z-index,
 * focus and tab stops. WindowManager is shared by all tests here, and the exact orders hold just
 * when no visible component is left in it from before. A component that floats for another one is
 * stacked in its owner's floatingDescendants and travels with that owner. Modal components add a
 * mask, which is checked by asking the browser what lies at a point and which inputs Tab can
 * reach.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Component,
  Container,
  DovaWindow,
  GlobalEvents,
  Panel,
  Viewport,
  WindowManager,
  ZIndexManager,
} from '../../src';

/**
 * Reads the inline style, so the component must be rendered before this is called.
 */
const zIndex = (component: any) => Number(component.el.dom.style.zIndex);

/**
 * The itemId doubles as visible text, and extra options replace the defaults. Tests that need
 * items instead of text pass an empty html.
 */
const floater = (itemId: string, more: object = {}): any =>
  new Container({
    floating: true,
    itemId,
    width: 100,
    height: 50,
    html: itemId,
    defaultType: 'component',
    ...more,
  });

/**
 * Lists from lowest to highest. Hidden components are absent, as the hideAll test shows: after
 * showing a alone, the answer is just a.
 */
const order = (manager: any) => {
  const ids: string[] = [];
  manager.eachBottomUp((each: any) => void ids.push(each.itemId));
  return ids.join(' ');
};

test('some stay on top, and what floats for another component lies above that one only', () => {
  const [a, b, tip] = [floater('a'), floater('b'), floater('tip', { alwaysOnTop: true })];
  tip.show();
  a.show();
  b.show();
  expect(order(WindowManager)).toBe('a b tip');
  const child = a.add({ floating: true, itemId: 'child', html: 'child' });
  // Showing the child lifts its owner above b, yet the child itself appears in the owner's stack
  // and not in the order of WindowManager. The tip stays on top of both, although it was shown
  // first.
  child.show();
  expect([order(WindowManager), order(a.floatingDescendants), zIndex(child) > zIndex(a)]).toEqual([
    'b a tip',
    'child',
    true,
  ]);
  expect(zIndex(tip)).toBeGreaterThan(zIndex(child));
  b.toFront();
  expect([zIndex(b) > zIndex(child), order(WindowManager)]).toEqual([true, 'a b tip']);
  child.toFront();
  b.toBack();
  expect(order(WindowManager)).toBe('b a tip');
  // Without its privilege the tip drops to the bottom, and b with a level of 2 rises to the top,
  // so "b a tip" turns into "tip a b".
  tip.setAlwaysOnTop(false);
  b.setAlwaysOnTop(2);
  expect(order(WindowManager)).toBe('tip a b');
});

test('what people open from a modal component stays above it while they use that', async () => {
  const [dialog, helper] = [floater('dialog', { modal: true }), floater('helper', { x: 0, y: 0 })];
  const list = dialog.add({ floating: true, html: 'list' });
  dialog.show();
  helper.show();
  // Neither this click nor opening the list may raise the modal dialog over the helper that was
  // opened after it.
  await userEvent.click(dialog.el.dom);
  list.show();
  expect(order(WindowManager)).toBe('dialog helper');
});

test('a tip or a line that shows where a drop goes stays with its window behind the others', () => {
  const [a, b] = [floater('a'), floater('b')];
  a.show();
  b.show();
  const tip = a.add({ wtype: 'container', floating: true, activatable: false, html: 'tip' }).show();
  const line = tip.add({ floating: true, activatable: false, html: 'line' }).show();
  expect(order(WindowManager)).toBe('a b');
  const layers = [a, tip, line, b].map(zIndex);
  // Comparing the values with their own sorted copy without duplicates demands strictly rising
  // numbers: a, its tip, the line inside the tip, then b.
  expect(layers).toEqual([...new Set(layers)].sort((one, other) => one - other));
});

test('a manager that goes takes the visible ones along, the others find another', () => {
  const owner = floater('owner');
  owner.show();
  const manager = new ZIndexManager(owner);
  const [shown, hidden] = [floater('shown'), floater('hidden')];
  for (const each of [shown, hidden]) {
    each.show();
    // Registering moves a component that WindowManager already knows into the new manager.
    manager.register(each);
  }
  hidden.hide();
  // The visible component is destroyed with its manager. The hidden one survives with its
  // zIndexManager set to null, and finds WindowManager the next time it is shown.
  manager.destroy();
  expect([shown.destroyed, hidden.destroyed, hidden.zIndexManager]).toEqual([true, false, null]);
  hidden.show();
  expect(WindowManager.getActive() === hidden).toBe(true);
  owner.toFront();
  hidden.toFront();
  expect(zIndex(hidden) > zIndex(owner)).toBe(true);

  const field = owner.add({ html: 'field' });
  // The same rule reached through ownerCmp: the picker is hidden while the window around its field
  // goes, so it has to find another manager when shown again.
  const picker = new Component({ floating: true, ownerCmp: field, html: 'pick' });
  picker.show();
  picker.hide();
  owner.destroy();
  picker.show();
  expect(WindowManager.getActive() === picker).toBe(true);
});

test('the whole stack can go out of sight for a while, or for good', () => {
  const [a, b] = [floater('a'), floater('b', { focusable: true, tabIndex: 0 })];
  a.show();
  b.show();
  expect(document.activeElement).toBe(b.el.dom);
  // This hides the elements for a while, and show brings them back along with the focus. hideAll
  // further down hides the components themselves, so nothing is active and each has to be shown
  // anew.
  WindowManager.hide();
  expect([a.el.isVisible(), b.el.isVisible()]).toEqual([false, false]);
  WindowManager.show();
  expect([a.el.isVisible(), b.el.isVisible(), document.activeElement]).toEqual([true, true, b.el.dom]);
  WindowManager.hideAll();
  expect([a.isVisible(), b.isVisible(), WindowManager.getActive()]).toEqual([false, false, null]);
  a.show();
  expect(order(WindowManager)).toBe('a');
});

test('a press beside a modal component calls the method that it names', async () => {
  let vetoes = true;
  const dialog = floater('dialog', {
    modal: true,
    x: 200,
    y: 100,
    maskClickAction: 'hide',
    listeners: { maskclick: () => !vetoes },
  });
  dialog.show();
  const { dom } = WindowManager.mask;
  // The point 5,5 lies outside the dialog at 200,100. The listener first returns false, which
  // prevents the named method; after the switch it returns true, and hide runs and takes the mask
  // along.
  await userEvent.click(dom, { position: { x: 5, y: 5 } });
  expect(dialog.isVisible()).toBe(true);
  vetoes = false;
  await userEvent.click(dom, { position: { x: 5, y: 5 } });
  expect([dialog.isVisible(), WindowManager.mask.isVisible()]).toEqual([false, false]);
});

test('the cover of a modal component lies over the page or over its owner, and makes neither larger', () => {
  const owner = floater('owner', { x: 10, y: 10, width: 300, height: 200 });
  owner.show();
  const dialog = owner.add({ wtype: 'container', floating: true, modal: true, width: 100, height: 50 });
  dialog.show();
  expect(document.elementFromPoint(20, 20)).toBe(owner.floatingDescendants.mask.dom);
  owner.setSize(400, 300);
  // The owner now reaches to 410,310 instead of 310,210, so this point hits the mask only if the
  // mask has grown with its owner.
  expect(document.elementFromPoint(390, 290)).toBe(owner.floatingDescendants.mask.dom);
  dialog.hide();
  const tall = floater('tall', {
    modal: true,
    scrollable: true,
    height: 100,
    html: '',
    items: [{ height: 5000 }],
  });
  tall.show();
  expect(document.elementFromPoint(20, 20)).toBe(WindowManager.mask.dom);
  // Content 5000 high scrolls inside the component, and neither it nor the mask may lengthen the
  // page.
  expect(document.documentElement.scrollHeight).toBeLessThanOrEqual(window.innerHeight);
});

test('the cover of a modal component takes the tab stops of what it covers, and of nothing else', () => {
  const field = (itemId: string, more: object = {}) =>
    floater(itemId, { html: '', items: [{ autoEl: 'input' }], ...more });
  const page: any = new Container({
    renderTo: document.body,
    items: [{ wtype: 'component', autoEl: 'input' }],
  });
  const [below, dialog, above] = [field('below'), field('dialog', { modal: true }), field('above')];
  const list = above.add({ floating: true, autoEl: 'input' });
  // Names whoever has an input that Tab reaches, in the fixed order of this array and not in
  // stacking order. The list is an input itself, so it is wrapped to look like the others.
  const stops = () =>
    [page, below, dialog, above, { itemId: 'list', items: { first: () => list } }]
      .filter(({ items }) => items.first().el.isTabbable())
      .map(({ itemId }) => itemId ?? 'page')
      .join(' ');
  below.show();
  above.show();
  list.show();
  const seen: string[] = [];
  // Each step starts from the stack the previous one left. Showing the dialog takes the stops of
  // everything else. Raising above gives back its own and its list's, raising below adds another,
  // and raising the dialog takes them all again. Hiding it returns everything but its own.
  for (const step of [
    () => dialog.show(),
    () => above.toFront(),
    () => below.toFront(),
    () => dialog.toFront(),
    () => dialog.hide(),
  ]) {
    step();
    seen.push(stops());
  }
  expect(seen).toEqual([
    'dialog',
    'dialog above list',
    'below dialog above list',
    'dialog',
    'page below dialog above list'.replace('dialog ', ''),
  ]);
});

// Each case builds a covered owner and returns it with the function that removes the cover, so the
// body can run the same checks for a mask, a loading state and a modal dialog.
test.each<[string, () => { owner: Container; uncover: () => void }]>([
  [
    'a viewport',
    () => {
      const owner = new Viewport({ items: [{ wtype: 'textfield' }] });
      owner.mask('Wait');
      return { owner, uncover: () => owner.unmask() };
    },
  ],
  [
    'a panel that loads',
    () => {
      const owner = new Panel({ renderTo: document.body, height: 100, items: [{ wtype: 'textfield' }] });
      owner.setLoading(true);
      return { owner, uncover: () => owner.setLoading(false) };
    },
  ],
  [
    'a viewport, below a dialog of its own',
    () => {
      const owner = new Viewport({ items: [{ wtype: 'textfield' }] });
      const first = owner.add({ wtype: 'window', modal: true, items: [{ wtype: 'textfield' }] }).show();
      return { owner, uncover: () => first.destroy() };
    },
  ],
])('Tab leads through what opens above the cover of %s', async (_name, cover) => {
  const { owner, uncover } = cover();
  const items = ['a', 'b'].map((name) => ({ wtype: 'textfield' as const, name }));
  // Both dialogs are created before the first is shown: one belongs to nobody, the other to the
  // covered owner, and both must take the keyboard.
  for (const dialog of [new DovaWindow({ items }), owner.add({ wtype: 'window', modal: true, items })]) {
    dialog.show();
    dialog.down('[name=a]').focus();
    // If b had lost its tab stop, "two" would not arrive there, so the two values prove the path
    // from field to field.
    await userEvent.keyboard('one{Tab}two');
    expect(dialog.query('textfield').map((field: any) => field.getValue())).toEqual(['one', 'two']);
    // A link that arrives while the cover is up must be reachable as well.
    dialog.update('<a href="#">more</a>');
    expect(dialog.el.down('a').isTabbable()).toBe(true);
    dialog.destroy();
  }
  const field = owner.down('textfield').inputEl;
  // The dialogs closing must not uncover the owner's field; that is left to uncover.
  expect(field.isTabbable()).toBe(false);
  uncover();
  expect(field.isTabbable()).toBe(true);
});

test.each<[string, (page: Container, dialog: object) => any]>([
  ['nobody', (_page, dialog) => new DovaWindow(dialog)],
  ['the viewport', (page, dialog) => page.add(dialog)],
])('a dialog of a panel covers one that belongs to %s, and has the keyboard', async (_name, add) => {
  const page = new Viewport({ items: [{ wtype: 'panel', height: 300, items: [{ wtype: 'textfield' }] }] });
  // Both dialogs start at 350, below the panel's 300. The first spans 300 to 500 across and the
  // question 0 to 200, so the point 400,450 lies in the first dialog and outside the question.
  const place = { modal: true, width: 200, height: 150, y: 350 };
  const first = add(page, { wtype: 'window', ...place, x: 300, items: [{ wtype: 'textfield' }] }).show();
  const answered: string[] = [];
  const buttons = ['Yes', 'No'].map((text) => ({ text, handler: () => void answered.push(text) }));
  const panel = page.down('panel') as Panel;
  const question = panel.add({ wtype: 'window', ...place, x: 0, defaultFocus: 'button', buttons }).show();
  // Focus starts on the first button, so Tab moves to No and Enter presses it. Had the keyboard
  // stayed with the other dialog, nothing would be answered.
  await userEvent.keyboard('{Tab}{Enter}');
  expect([answered, document.elementFromPoint(400, 450)]).toEqual([['No'], WindowManager.mask.dom]);
  question.close();
  first.down('textfield').focus();
  expect([first.el.contains(document.elementFromPoint(400, 450)), first.containsFocus]).toEqual([true, true]);
  first.close();
  expect(panel.down('textfield').inputEl.isTabbable()).toBe(true);
});

test('what is never active shows in front of the active component, which stays so', () => {
  const [desk, tip] = [floater('desk'), floater('tip', { activatable: false })];
  const seen: string[] = [];
  desk.on('deactivate', () => void seen.push('deactivate'));
  tip.on('tofront', () => void seen.push('tip'));
  // Joins order and active component, so one string shows that the top of the stack and the active
  // one can differ.
  const state = () => `${order(WindowManager)}: ${WindowManager.getActive()?.itemId}`;
  desk.show();
  tip.show();
  expect([state(), seen]).toEqual(['desk tip: desk', []]);
  floater('other').show();
  expect(state()).toBe('desk tip other: other');
  tip.toFront();
  // The second call finds the tip in front already and fires no further event, while other remains
  // active throughout.
  tip.toFront();
  expect([state(), seen]).toEqual(['desk other tip: other', ['deactivate', 'tip']]);
});

test('an aligned component follows its target while that scrolls, and is cut off with it', async () => {
  const view = new Container({
    renderTo: document.body,
    width: 200,
    height: 100,
    scrollable: true,
    defaultType: 'component',
    items: [{ height: 60 }, { itemId: 'target', height: 20, html: 'target' }, { height: 400 }],
  });
  const menu = new Component({ floating: true, shadow: false, width: 50, height: 60, html: 'menu' });
  // Puts the menu's top left corner at the target's bottom left.
  menu.showBy(view.down('#target'), 'tl-bl');
  const target = view.down('#target').el;
  expect(menu.getY()).toBe(target.getBottom());
  view.setScrollY(30);
  await expect.poll(() => menu.getY()).toBe(target.getBottom());
  expect(menu.el.dom.style.clipPath).toBe('');
  // The target spans 60 to 80 in the content, so scrolling by 75 pushes its upper 15 pixels out of
  // view, and the menu gets a clip. At 30 it is still fully visible, and no clip is set.
  view.setScrollY(75);
  await expect.poll(() => menu.getY()).toBe(target.getBottom());
  expect(menu.el.dom.style.clipPath).not.toBe('');
  view.setScrollY(0);
  await expect.poll(() => menu.el.dom.style.clipPath).toBe('');
  view.destroy();
  // Called by hand after the target is gone; it must drop its listeners instead of aligning to
  // nothing.
  menu.alignOnResize();
  expect(menu.alignListeners).toBe(null);
});

test('a component can be cut off at a region, an element or a component', () => {
  const view: any = new Container({ renderTo: document.body, width: 80, height: 40, style: 'padding:5px' });
  const tip: any = new Component({ floating: true, shadow: false, x: 0, y: 0, width: 100, height: 60 });
  tip.show();
  const clip = (target: any) => {
    // Removes the previous cut first, so the three results do not build on each other.
    tip.clearClip();
    tip.clipTo(target, 2);
    return tip.el.dom.style.clipPath;
  };
  // The view is 80 wide with 5 of padding, so its region ends at 75 and the tip of 100 loses 25 on
  // the right. The negative values leave the other sides open.
  const cut = clip(view.el.getConstrainRegion());
  expect([cut, clip(view.el), clip(view)]).toEqual(['inset(-100px 25px -100px -100px)', cut, cut]);
});

test('centering a hidden component waits until it is shown', () => {
  const a = floater('a', { x: 0, y: 0 });
  a.show();
  a.hide();
  // The component has no visible box here, so the request is kept, and the next show places it
  // instead of returning it to 0,0.
  a.center();
  a.show();
  expect(a.getXY()).toEqual([Math.round((document.body.clientWidth - 100) / 2), expect.any(Number)]);
});

test('what stays on top keeps no dialog from the focus', () => {
  const dialog = (itemId: string, more: object) =>
    new DovaWindow({ itemId, width: 100, height: 50, items: [{ wtype: 'textfield' }], ...more }).show();
  const notes = dialog('notes', { alwaysOnTop: true });
  // The question opens below the notes in the stack but still becomes active and takes the focus.
  // The notes get it when they are brought forward explicitly.
  const question: any = dialog('question', { modal: true });
  expect([order(WindowManager), WindowManager.getActive() === question, question.containsFocus]).toEqual([
    'question notes',
    true,
    true,
  ]);
  notes.toFront();
  expect([WindowManager.getActive() === notes, question.containsFocus]).toEqual([true, false]);
});

test('a press beside a modal dialog leaves the caret where it is', async () => {
  const dialog = new DovaWindow({
    modal: true,
    width: 100,
    defaultFocus: 'textfield',
    items: [{ wtype: 'textfield' }, { wtype: 'textfield' }],
  }).show();
  const field = dialog.query('textfield')[1];
  field.focus();
  // The second field keeps the caret here rather than losing it to the default one. When no field
  // has it, the same press gives it to the first, which is the defaultFocus.
  await userEvent.click(WindowManager.mask.dom, { position: { x: 5, y: 5 } });
  expect(field.hasFocus).toBe(true);
  field.blur();
  await userEvent.click(WindowManager.mask.dom, { position: { x: 5, y: 5 } });
  expect(dialog.down('textfield').hasFocus).toBe(true);
});

test('what stands at an edge of its target stays there when that has another size after the page', async () => {
  const target = new Component({ renderTo: document.body, width: 300, height: 100, html: 'target' });
  const legend = new Component({ floating: true, shadow: false, width: 50, height: 20, html: 'legend' });
  legend.showBy(target, 'br-br', [-5, -5]);
  // The target changes first and the resize event is fired by hand afterwards. The legend must end
  // 5 pixels inside the new corner, not the old one.
  target.setSize(200, 80);
  GlobalEvents.fireEvent('resize', 200, 100);
  await expect
    .poll(() => [target.el.getRight() - legend.el.getRight(), target.el.getBottom() - legend.el.getBottom()])
    .toEqual([5, 5]);
});
