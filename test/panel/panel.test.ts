/*
 * Checks the panel itself: docked items and tool bars around the body, the body's styles and
 * borders, closing, the names and roles it has for screen readers, and its keys. A shared helper
 * renders panels of a known size, 300 by 200, so that the numbers expected of the layout can be
 * worked out by hand. Most tests change a panel after it has been rendered and read the page
 * again, which shows that the setters update the elements and the layout. The function that turns
 * the tool bar shorthands into options is called directly, without a panel.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Component,
  Container,
  define,
  type Item,
  Panel,
  type PanelOptions,
  Viewport,
  widget,
} from '../../src';
import { getToolbars } from '../../src/panel/members/toolbars';
import { outline } from '../support/outline';

const make = (config: Partial<PanelOptions> = {}): any =>
  new Panel({ renderTo: document.body, width: 300, height: 200, animCollapse: false, ...config });
/**
 * Makes options for a component to be docked. The default height suits the top and the bottom; an
 * item at a side passes a width instead, which replaces the whole size.
 */
const bar = (itemId: string, dock: PanelOptions['dock'], size: object = { height: 20 }): Item => ({
  wtype: 'component',
  itemId,
  dock,
  ...size,
});

test('docked items take their sides around the body, whenever they come', () => {
  const panel = make({
    border: false,
    header: { itemId: 'header', height: 30 },
    layout: 'fit',
    items: [{ wtype: 'component', itemId: 'content' }],
    dockedItems: [bar('top', 'top'), bar('left', 'left', { width: 40 })],
  });
  expect(panel.addDocked(bar('foot', 'bottom'))).toHaveLength(1);
  // Index 0 puts it first among the docked items, yet the header still keeps the upper edge and
  // this bar follows below it, at 30.
  panel.addDocked([bar('first', 'top', { height: 10 })], 0);
  // Lines that begin with a space belong to nested parts and are cut out. The heights add up: 200
  // less 30, 10, 20 and 20 leaves 120 for the middle. One pixel of that is the line above the
  // body's content, hence 61 and 119.
  expect(outline(panel).replace(/^ .*\n/gm, '')).toBe(
    [
      'first 0,30 300x10',
      'header 0,0 300x30',
      'top 0,40 300x20',
      'left 0,60 40x120',
      'foot 0,180 300x20',
      'content 40,61 260x119',
    ].join('\n'),
  );
  // Reads the ids in document order from the two upper levels. A docked item is named by its
  // itemId, any other element by the rest of its id after the panel's own.
  const read = [...panel.el.dom.querySelectorAll(':scope > [id], :scope > * > [id]')].map(
    ({ id }) =>
      panel.dockedItems.items.find((item: any) => item.id === id)?.itemId ?? id.replace(panel.id, ''),
  );
  // The order in the document is the order of reading and of tabbing: bars at the top and the left
  // come before the body, the foot after it.
  expect(read.filter((name: string) => !/_header-/.test(name))).toEqual([
    'header',
    '-bodyWrap',
    'first',
    'top',
    'left',
    '-body',
    'foot',
  ]);
  expect(panel.query('component').map(({ itemId }: any) => itemId)).toEqual(
    expect.arrayContaining(['top', 'left', 'content', 'foot']),
  );
  const top = panel.getComponent('top');
  // The general remove works for docked items too, and false keeps the component alive. The body
  // then starts at 40, below the header's 30 and the 10 of the first bar.
  panel.remove(top, false);
  expect([top.ownerCt, top.destroyed, panel.body.getY() - panel.el.getY()]).toEqual([null, false, 40]);
  panel.getComponent('left').setDock('right');
  expect(panel.getComponent('left').el.getRegion().right).toBe(panel.el.getRegion().right);
  const foot = panel.getDockedComponent('foot');
  foot.destroy();
  // The header, the first bar and the one now at the right are left, since an item that is
  // destroyed leaves its panel.
  expect(panel.dockedItems.length).toBe(3);
  panel.destroy();
  // It was taken out alive and has no owner any more, so the panel's end doesn't reach it.
  top.destroy();
});

test('shorthands stand for tool bars', () => {
  const footer = { ui: 'footer', dock: 'bottom', wtype: 'toolbar' };
  const options = { minButtonWidth: 75, buttonAlign: undefined } as any;
  // A list becomes the items of a bar, an object is merged into its options. The results come in
  // the order top, bottom, left, right.
  expect(getToolbars({ ...options, tbar: ['a'], bbar: { cls: 'x' }, lbar: ['l'], rbar: ['r'] })).toEqual([
    { wtype: 'toolbar', dock: 'top', items: ['a'] },
    { wtype: 'toolbar', dock: 'bottom', cls: 'x' },
    { wtype: 'toolbar', dock: 'left', items: ['l'] },
    { wtype: 'toolbar', dock: 'right', items: ['r'] },
  ]);
  const [first] = getToolbars({
    ...options,
    buttons: { items: [], ui: 'mine', defaults: { scale: 'small' } },
  });
  // The ui given with the buttons yields to footer, and without an alignment the buttons are
  // packed at the end.
  expect(first).toMatchObject({ ...footer, enableFocusableContainer: false, layout: { pack: 'end' } });
  // The defaults are a function, as the minimum width is meant for buttons only. An item without a
  // wtype gets it; a component and the string shorthand get just the defaults that were given.
  expect(first.defaults({ text: 'a' })).toEqual({ minWidth: 75, scale: 'small' });
  expect(first.defaults({ wtype: 'component' })).toEqual({ scale: 'small' });
  expect(first.defaults('->')).toEqual({ scale: 'small' });
  // With a minimum width of 0 no defaults are made at all, and the alignment left becomes the pack
  // start.
  const [second] = getToolbars({ ...options, minButtonWidth: 0, buttonAlign: 'left', fbar: [{}] });
  expect(second).toEqual({ ...footer, items: [{}], layout: { pack: 'start' } });
  const ready = new Component();
  expect(getToolbars({ ...options, tbar: ready })).toEqual([ready]);
  // A finished component is not wrapped in a tool bar. It is passed on as it is, and its dock is
  // set on the object itself.
  expect(ready.dock).toBe('top');
});

test('the body has padding, classes and styles of its own', () => {
  const panel = make({
    bodyPadding: true,
    layout: 'fit',
    bodyCls: 'mine',
    bodyStyle: 'color: red',
    ui: 'light',
  });
  panel.addBodyCls('more').removeBodyCls('mine').setBodyStyle({ background: 'blue' });
  // The styles can also come from a function. Each call adds to what is there, so the red from the
  // options outlasts both changes.
  panel.setBodyStyle(() => ({ opacity: 0.5 }));
  const { className, style } = panel.body.dom;
  // True stands for the default padding, 5 pixels here.
  expect([style.padding, style.color, style.background, style.opacity]).toEqual([
    '5px',
    'red',
    'blue',
    '0.5',
  ]);
  expect(className.split(' ')).toEqual(
    expect.arrayContaining(['w-panel-body', 'w-panel-body-light', 'more']),
  );
  expect(className).not.toContain('mine');
  // The class is made of the body's base class, the ui and the given word. It has to be made again
  // when the ui changes, as the check after setUI shows.
  panel.addClsWithUI('odd');
  expect(panel.body.hasCls('w-panel-body-light-odd')).toBe(true);
  panel.setUI('default');
  expect([panel.body.hasCls('w-panel-body-default-odd'), panel.body.hasCls('w-panel-body-light')]).toEqual([
    true,
    false,
  ]);
  const boxed = make({
    bodyPadding: 7,
    layout: 'hbox',
    items: [{ wtype: 'component', width: 10, height: 10 }],
  });
  // In a box layout the padding shows in the place of the first item, 7 pixels from the body's
  // left edge.
  expect(boxed.items.first().el.getOffsetsTo(boxed.body)[0]).toBe(7);
});

test('body and wrap have roles, with attributes where those say something', () => {
  const panel = make({
    bodyAriaRole: 'tabpanel',
    bodyAriaRenderAttributes: { 'aria-label': 'a "b"' },
    bodyWrapAriaRole: 'article',
    bodyWrapAriaRenderAttributes: { 'aria-label': 'never' },
  });
  const read = ({ dom }: any) => [dom.getAttribute('role'), dom.getAttribute('aria-label')];
  // The quotes in the label have to survive rendering. The wrap is an article and its attributes
  // are dropped, while those of the tabpanel are written.
  expect([read(panel.body), read(panel.bodyWrap)]).toEqual([
    ['tabpanel', 'a "b"'],
    ['article', null],
  ]);
});

test('borders go and come back', () => {
  const panel = make({ title: 'x', border: false });
  // The body is as wide as the panel less both borders: 300 without any, 294 with 3 on each side,
  // 298 with 1.
  const width = () => [panel.el.getStyle('border-left-width'), panel.body.getWidth()];
  expect(width()).toEqual(['0px', 300]);
  panel.setBorder(3);
  expect(width()).toEqual(['3px', 294]);
  panel.setBorder(true);
  expect(width()).toEqual(['1px', 298]);
  // Reads the line between header and body. It depends on bodyBorder alone, so the panel's own
  // border may be off without it going away.
  const line = (options: object) => make({ title: 'x', ...options }).body.getStyle('border-top-width');
  expect(
    [{}, { border: false }, { bodyBorder: false }, { border: false, bodyBorder: false }].map(line),
  ).toEqual(['1px', '1px', '0px', '0px']);
  const framed = make({ frame: true });
  // A frame changes the ui by a suffix and switches the body's border off, unless options say
  // otherwise elsewhere.
  expect([framed.ui, framed.bodyBorder, framed.manageBodyBorders]).toEqual(['default-framed', false, true]);
});

test('closing can be refused, hides or destroys', async () => {
  const told: string[] = [];
  const panel = make({ title: 'x', closable: true, closeAction: 'hide' });
  for (const name of ['beforeclose', 'close', 'hide']) {
    panel.on(name, () => void told.push(name));
  }
  // Added after the listeners that log, so the refused attempt is still logged as beforeclose. The
  // handle lets just this one listener go again.
  const veto = panel.on({ beforeclose: () => false, destroyable: true });
  panel.close();
  // The splice empties the log as it reads it, so the next check starts from nothing.
  expect([told.splice(0), panel.isVisible()]).toEqual([['beforeclose'], true]);
  veto.destroy();
  await userEvent.click(panel.header.tools.close.el.dom);
  // With the action hide, close is told before hide, and the panel stays alive.
  expect([told, panel.isVisible()]).toEqual([['beforeclose', 'close', 'hide'], false]);
  const other = make({ closable: false });
  other.setClosable(true);
  // Becoming closable later doesn't by itself bring a header to a panel that has none, but close
  // works all the same.
  expect([other.getClosable(), other.header]).toEqual([true, undefined]);
  other.close();
  expect(other.destroyed).toBe(true);
  // Closing a destroyed panel does nothing.
  expect(() => other.close()).not.toThrow();
});

test('a panel is named by its title', () => {
  const labels = ({ ariaEl }: any) =>
    ['aria-label', 'aria-labelledby'].map((name) => ariaEl.dom.getAttribute(name));
  const named = { ariaRole: 'group' };
  const titled = make({ ...named, title: 'A' });
  // With a header the name refers to the title's text element, so the title isn't repeated in a
  // label.
  expect(labels(titled)).toEqual([null, `${titled.header.id}-title-textEl`]);
  const bare = make({ ...named, header: false, title: '<b>A</b> &amp; B' });
  // Without a header there is no element to refer to, so the title becomes a label, freed of tags
  // and with its entities decoded.
  expect(labels(bare)).toEqual(['A & B', null]);
  bare.setTitle('C &lt; D');
  expect(labels(bare)).toEqual(['C < D', null]);
  bare.setTitle(null);
  expect(labels(bare)).toEqual([null, null]);
  // A tabpanel gets neither attribute from its own title.
  expect(labels(make({ title: 'A', ariaRole: 'tabpanel' }))).toEqual([null, null]);
});

test('regions of a page have a heading', () => {
  const viewport: any = new Viewport({
    layout: 'border',
    items: [{ region: 'center', title: 'Orders' }],
  });
  const region = viewport.items.first();
  const { dom } = region.el;
  const heading = () => dom.querySelector('[role=heading]');
  // The heading has to be the first child of the region, and the region is named by referring to
  // its id.
  expect([dom.getAttribute('role'), dom.firstChild, heading().textContent]).toEqual([
    'region',
    heading(),
    'Orders',
  ]);
  expect(dom.getAttribute('aria-labelledby')).toBe(heading().id);
  region.setTitle('Customers');
  expect(heading().textContent).toBe('Customers');
  region.setTitle(null);
  // Without a title the heading is removed, not left empty; the next title makes a new one, again
  // in first place.
  expect(heading()).toBeNull();
  region.setTitle('Again');
  expect([dom.firstChild.textContent, dom.getAttribute('aria-labelledby')]).toEqual(['Again', heading().id]);
});

test('Enter clicks the default button', async () => {
  const clicked: string[] = [];
  const button = new Component({ reference: 'ok', html: 'OK' });
  // A plain component with a click method is enough here: the panel finds it by its reference and
  // calls that method.
  Object.assign(button, { click: () => clicked.push('ok') });
  const panel = make({
    referenceHolder: true,
    defaultButton: 'ok',
    items: [{ wtype: 'component', html: '<input><a href="#there">Link</a>' }, button],
  });
  await userEvent.click(panel.body.dom.querySelector('input'));
  await userEvent.keyboard('{Enter}');
  expect(clicked).toEqual(['ok']);
  // What has a use for the key keeps it.
  await userEvent.keyboard('{Tab}{Enter}');
  // The second Enter falls on the link, which is followed instead, so the count stays at 1 and the
  // hash changes.
  expect([clicked.length, location.hash]).toEqual([1, '#there']);
  // Takes the hash back out of the address, so that the visit to the link doesn't last beyond this
  // test.
  history.back();
});

test('panels are what containers make by default, and applications extend them', () => {
  const Orders = define('Test.Orders', { extend: 'Dova.panel.Panel', title: 'Orders', height: 50 });
  // The first item has no wtype and so becomes a panel. The second is an instance of the class
  // defined by name, with its title taken from the prototype.
  const view = new Container({ renderTo: document.body, items: [{ title: 'A' }, new Orders()] });
  expect(view.items.items.map((item: any) => [item.isPanel, item.header.getTitle().text])).toEqual([
    [true, 'A'],
    [true, 'Orders'],
  ]);
  expect(widget('panel').wtype).toBe('panel');
});

test('the headers of an accordion are tabs', async () => {
  const flags = { isAccordionPanel: true, bodyAriaRole: 'tabpanel', collapsible: true, animCollapse: false };
  const view: any = new Container({
    renderTo: document.body,
    defaults: { ...flags, closable: true, html: '<input>' },
    items: ['A', 'B', 'C'].map((title) => ({ title, itemId: title })),
  });
  const [a, b, c] = view.items.items;
  // Finds the panel whose title has the focus; undefined when it is anywhere else, for example in
  // a body.
  const focused = () => view.items.items.find((item: any) => item.header.getTitle().hasFocus)?.itemId;
  const press = async (keys: string) => {
    await userEvent.keyboard(keys);
    return focused();
  };
  a.header.getTitle().focus();
  expect(a.ariaEl.dom.getAttribute('aria-selected')).toBe('true');
  // Down goes from A to B and End to C. The last arrow stays at C, because going round is not
  // allowed yet.
  expect([await press('{ArrowDown}'), await press('{End}'), await press('{ArrowRight}')]).toEqual([
    'B',
    'C',
    'C',
  ]);
  // Set on the first panel only, which is enough for the step up from A to go round to C.
  a.accordionWrapOver = true;
  expect([await press('{Home}'), await press('{ArrowUp}')]).toEqual(['A', 'C']);
  const tab = c.header.getTitle().el.dom;
  const states = () => ['role', 'aria-expanded', 'aria-controls'].map((name) => tab.getAttribute(name));
  expect(states()).toEqual(['tab', 'true', c.body.id]);
  await press(' ');
  // The space key collapses the panel, and both the tab's state and the body's visibility for
  // screen readers have to follow.
  expect([c.collapsed, states()[1], c.body.dom.getAttribute('aria-hidden')]).toEqual([
    'top',
    'false',
    'true',
  ]);
  // The keys close the focused panel C, and the focus must not be lost with it: it passes to B.
  expect(await press('{Alt>}{Delete}{/Alt}')).toBe('B');
  expect([c.destroyed, view.items.length]).toEqual([true, 2]);
  await userEvent.click(b.body.dom.querySelector('input'));
  // From a field inside the body these keys lead back to the title of the same panel.
  expect(await press('{Control>}{ArrowUp}{/Control}')).toBe('B');
  a.hide();
  // With A hidden, B is the last panel that can be seen, so the same keys leave it open.
  expect(await press('{Alt>}{Delete}{/Alt}')).toBe('B');
  expect(b.destroyed).toBe(false);
});
