/*
 * Checks how a tool bar turns short texts into items, lays them out, hands its look and its
 * disabled state to them, and leads focus and menus from one to the next. The bars are drawn at a
 * fixed width unless a test overrides it, so that edges can be compared in pixels. Keyboard and
 * pointer tests send real input and then ask which component is active or which menus are open.
 * The order of the keys matters there, as each one starts from where the last one left the focus.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Action, Component, ComponentManager, Container, define, Toolbar } from '../../src';
import { inChromium } from '../support/browser';
import { outline } from '../support/outline';
import { finger } from '../support/pointer';

/**
 * A bare input that stands in for a form field. isFormField lets the bar give it the look for
 * fields, and needArrowKeys tells the bar to leave the arrow keys to it. The static block runs as
 * the class is evaluated, so the wtype is known before a test asks for it.
 */
class Field extends Component {
  static {
    define(this, 'Test.ArrowField', {
      wtype: 'arrowfield',
      autoEl: 'input',
      focusable: true,
      tabIndex: 0,
      isFormField: true,
      needArrowKeys: true,
    });
  }
}
// Tests reach the class by its wtype alone; this counts as a use of the name.
void Field;

const make = (items: any[], options: Record<string, any> = {}) =>
  new Toolbar({ renderTo: document.body, width: 500, items, ...options });

test('texts stand for separators, gaps, fillers and themselves', () => {
  const items = [{ text: 'Go', width: 50 }, '-', ' ', '->', 'Total', '@save'];
  const toolbar = make(items, {
    actions: { save: new Action({ text: 'Save' }) },
    defaults: { tag: 1 },
    style: 'padding: 4px',
  });
  const types = () => toolbar.items.items.map(({ wtype, ui }: any) => `${wtype} ${ui}`);
  expect(types()).toEqual([
    'button default-toolbar-small',
    'tbseparator horizontal',
    'tbspacer default',
    'tbfill default',
    'tbtext default',
    'button default-toolbar-small',
  ]);
  expect(toolbar.items.getAt(4).el.dom.textContent).toBe('Total');
  expect(toolbar.items.getAt(4).tag).toBe(1);
  const save = toolbar.items.last();
  // Up to the edge: the margin of 2 and the padding of 4 remain.
  expect(save.el.getRight()).toBe(toolbar.el.getRight() - 6);
  // The longer text has to come out of the filler, so the button behind it keeps its place at the
  // edge.
  toolbar.items.getAt(4).setText('Total: 3');
  expect(save.el.getRight()).toBe(toolbar.el.getRight() - 6);
});

test('at a side a tool bar is a column', () => {
  // An explicit undefined overrides the 500 of make, and the column becomes as wide as its widest
  // item.
  const toolbar = make([{ text: 'One' }, '-', { text: 'Another' }], { dock: 'left', width: undefined });
  const [one, line, another] = outline(toolbar).split('\n');
  // Picks the first number out of a size such as 60x22 at the end of an outline row.
  const width = (text?: string) => text?.match(/ (\d+)x/)?.[1];
  expect(width(one)).toBe(width(another));
  expect(line).toMatch(/x1$/);
  expect(toolbar.items.getAt(1).ui).toBe('vertical');
  expect(toolbar.el.hasCls('w-toolbar-vertical')).toBe(true);
  // Even a layout that is named by its type alone gets the alignment that the bar wants.
  expect(make([], { vertical: true, layout: 'hbox' }).layout).toMatchObject({
    type: 'hbox',
    align: 'stretchmax',
  });
});

test('buttons and fields take the look of the tool bar unless they have their own', () => {
  // A function, so that each bar gets config objects of its own.
  const items = () => [
    { text: 'a' },
    { text: 'b', ui: 'default' },
    { wtype: 'arrowfield' },
    { wtype: 'segmentedbutton', items: [{ text: 'c' }] },
  ];
  // getDefaultUI goes first where an item has it, as the answer for the segmented button shows by
  // its missing size. In both bars, b keeps the look it was given.
  const looks = (options: object) =>
    make(items(), options).items.items.map((item: any) => item.getDefaultUI?.() ?? item.ui);
  expect(looks({ defaultFieldUI: 'bar' })).toEqual([
    'default-toolbar-small',
    'default-small',
    'bar',
    'default-toolbar',
  ]);
  expect(looks({ ui: 'footer', defaultFooterButtonUI: 'primary' })).toEqual([
    'primary-small',
    'default-small',
    'default',
    'primary',
  ]);
});

test('a disabled tool bar disables all that can be used in it', () => {
  const toolbar = make([
    { text: 'a' },
    'text',
    { wtype: 'segmentedbutton', items: [{ text: 'b' }] },
    { wtype: 'container', items: [{ wtype: 'button', text: 'c' }] },
  ]);
  // The query goes through all levels, so it finds c inside the plain container as well as a and
  // b. The text item has nothing to use and stays enabled.
  const states = () => toolbar.query('button').map(({ disabled }: any) => disabled);
  toolbar.disable();
  expect(states()).toEqual([true, true, true]);
  expect(toolbar.items.getAt(1).disabled).toBe(false);
  toolbar.enable();
  expect(states()).toEqual([false, false, false]);
});

test('one tab stop with arrow keys, until a child needs those itself', async () => {
  const view = new Container({
    renderTo: document.body,
    items: [
      {
        wtype: 'toolbar',
        items: [
          { text: 'a' },
          '-',
          { text: 'b' },
          { wtype: 'segmentedbutton', items: [{ text: 'c' }, { text: 'd' }] },
        ],
      },
      { wtype: 'button', text: 'after' },
    ],
  });
  const toolbar = view.down('toolbar');
  // Answers the text of the component that has the focus; the input has none and answers 'field'.
  const press = async (keys: string) => {
    await userEvent.keyboard(keys);
    return ComponentManager.getActiveComponent().text ?? 'field';
  };
  toolbar.down('button').focus();
  const keys = ['{ArrowRight}', '{Tab}', '{ArrowRight}', '{ArrowRight}', '{Tab}'];
  const path: string[] = [];
  for (const key of keys) {
    path.push(await press(key));
  }
  // From a, the arrow skips the separator and reaches b. Tab goes to the segmented button, a stop
  // of its own, in which the arrows go round from d to c. The next Tab leaves the bar.
  expect(path).toEqual(['b', 'c', 'd', 'c', 'after']);
  toolbar.remove(toolbar.items.last());

  // With a child that needs the arrows, the bar gives them up: ArrowRight stays on a, and each
  // button is reached with Tab.
  toolbar.add({ wtype: 'arrowfield' });
  expect(toolbar.el.dom.getAttribute('role')).toBe('group');
  toolbar.down('button').focus();
  expect([await press('{ArrowRight}'), await press('{Tab}'), await press('{Tab}')]).toEqual([
    'a',
    'b',
    'field',
  ]);
});

test('an open menu follows the pointer to the next button', async () => {
  // The third button has no menu, only the first two can show one.
  const toolbar = make(['a', 'b', 'c'].map((text) => ({ text, menu: text === 'c' ? null : [{ text }] })));
  const [a, b] = toolbar.items.items;
  const open = () => [a, b].map((button: any) => button.hasVisibleMenu());
  await userEvent.hover(b.el.dom);
  expect(open()).toEqual([false, false]);
  await userEvent.click(a.el.dom);
  await userEvent.hover(b.el.dom);
  expect(open()).toEqual([false, true]);
  // Once no menu is open, hovering opens none again; it takes a click to begin.
  b.hideMenu();
  await userEvent.hover(a.el.dom);
  expect(open()).toEqual([false, false]);
});

test.runIf(inChromium)('a finger opens one menu after the other', async () => {
  const toolbar = make(['a', 'b'].map((text) => ({ text, menu: [{ text }] })));
  const [a, b] = toolbar.items.items as any[];
  await finger.tap(a.el);
  // Polls because the menu may open only after the tap has been sent.
  await expect.poll(() => a.hasVisibleMenu()).toBe(true);
  await finger.tap(b.el);
  await expect.poll(() => [a, b].map((button) => button.hasVisibleMenu())).toEqual([false, true]);
});
