import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Button,
  Component,
  ComponentManager,
  Container,
  type ContainerOptions,
  Dova,
  DovaWindow,
  define,
  FocusableContainer,
  get,
  type Item,
  Panel,
  WindowManager,
} from '../../src';

define('Test.Bar', {
  extend: 'Dova.container.Container',
  wtype: 'testbar',
  mixins: { focusablecontainer: FocusableContainer },
});

declare module '../../src/component/widgets' {
  interface Widgets {
    testbar: { type: Container; options: ContainerOptions };
  }
}

const button = (itemId: string, more: object = {}): Item => ({
  wtype: 'component',
  autoEl: { tag: 'div', role: 'button' },
  focusable: true,
  tabIndex: 0,
  itemId,
  html: itemId,
  ...more,
});

const field = (itemId: string): Item => button(itemId, { autoEl: 'input', html: '' });

const focused = () => ComponentManager.getActiveComponent()?.itemId ?? null;

async function press(keys: string): Promise<string | null> {
  await userEvent.keyboard(keys);
  return focused();
}

test('a focusable container is one stop of Tab, inside which the arrow keys move', async () => {
  const view = new Container({
    renderTo: document.body,
    items: [
      button('before'),
      {
        wtype: 'testbar',
        itemId: 'bar',
        items: [button('off', { disabled: true }), button('one'), button('two'), button('three')],
      },
      button('after'),
    ],
  });
  view.down('#before').focus();
  const path: (string | null)[] = [];
  for (const keys of [
    '{Tab}',
    '{ArrowRight}',
    '{ArrowDown}',
    '{ArrowRight}',
    '{ArrowLeft}',
    '{Tab}',
    '{Shift>}{Tab}{/Shift}',
    '{Shift>}{Tab}{/Shift}',
    '{Tab}',
  ]) {
    path.push(await press(keys));
  }
  expect(path).toEqual(['one', 'two', 'three', 'one', 'three', 'after', 'three', 'before', 'three']);

  const bar = view.down('#bar');
  view.down('#three').disable();
  expect([focused(), await press('{ArrowRight}')]).toEqual(['bar', 'one']);
  view.down('#one').hide();
  expect([focused(), await press('{ArrowRight}')]).toEqual(['bar', 'two']);
  expect([await press('{ArrowRight}'), await press('{Shift>}{Tab}{/Shift}')]).toEqual(['two', 'before']);
  bar.remove('two');
  expect(await press('{Tab}')).toBe('after');
  view.hide();
  bar.down('#off').enable();
  bar.down('#three').enable();
  bar.down('#off').disable();
  view.show();
  view.down('#after').focus();
  expect(await press('{Shift>}{Tab}{/Shift}')).toBe('three');
});

test('a child that needs the arrow keys keeps them, and Tab leaves it to its neighbours', async () => {
  const view = new Container({
    renderTo: document.body,
    items: [
      {
        wtype: 'testbar',
        items: [
          button('one'),
          button('text', { autoEl: 'input', html: '', needArrowKeys: true }),
          button('two'),
        ],
      },
      button('after'),
    ],
  });
  view.down('#text').focus();
  expect(await press('{ArrowRight}')).toBe('text');
  expect(await press('{Tab}')).toBe('two');
  expect([await press('{Tab}'), await press('{Shift>}{Tab}{/Shift}')]).toEqual(['after', 'two']);
});

test('a container that stops being focusable as one leaves its children to Tab', async () => {
  const bar = Dova.create('Test.Bar', {
    renderTo: document.body,
    items: [button('one'), button('two')],
  });
  bar.down('#one').focus();
  expect(await press('{ArrowRight}')).toBe('two');
  bar.enableFocusableContainer = false;
  bar.initFocusableContainer(true);
  bar.down('#one').focus();
  expect([await press('{ArrowRight}'), await press('{Tab}')]).toEqual(['one', 'two']);
  bar.enableFocusableContainer = true;
  bar.initFocusableContainer(true);
  expect(await press('{ArrowRight}')).toBe('one');
});

test('components learn of the focus once for each move, from the innermost owner on', () => {
  const seen: string[] = [];
  const hear = Object.fromEntries(
    ['focus', 'blur', 'focusenter', 'focusleave'].map((name) => [
      name,
      (each: any) => void seen.push(`${name} ${each.itemId}`),
    ]),
  );
  const view = new Container({
    renderTo: document.body,
    itemId: 'view',
    listeners: hear,
    items: [
      button('a', { listeners: hear }),
      { wtype: 'container', itemId: 'box', listeners: hear, items: [button('b', { listeners: hear })] },
    ],
  });
  view.down('#a').focus();
  view.down('#b').focus();
  expect(seen).toEqual([
    'focusenter a',
    'focusenter view',
    'focus a',
    'blur a',
    'focusleave a',
    'focusenter b',
    'focusenter box',
    'focus b',
  ]);
  expect([
    view.containsFocus,
    view.down('#a').hasFocus,
    view.down('#b').el.hasCls('w-component-focus'),
  ]).toEqual([true, false, true]);
});

test('who is hidden gives the focus back, who is removed hands it on', () => {
  for (const [step, heir] of [
    ['hide', 'a'],
    ['destroy', 'd'],
  ] as const) {
    const view = new Container({
      renderTo: document.body,
      items: [
        field('a'),
        { wtype: 'container', itemId: 'box', items: [field('b'), field('c')] },
        button('run'),
        field('d'),
      ],
    });
    view.down('#a').focus();
    view.down('#b').focus();
    view.down('#box')[step]();
    expect(focused(), step).toBe(heir);
    view.destroy();
  }
});

test.each(['disable', 'hide', 'destroy'] as const)(
  'whoever presses the key of a button again after a %s runs no other one',
  async (step) => {
    const ran: string[] = [];
    const run = (text: string, isLast = false) => ({
      text,
      handler(self: Button) {
        ran.push(text);
        if (isLast) {
          self[step]();
        }
      },
    });
    const view = new Panel({
      renderTo: document.body,
      collapsible: true,
      items: [{ wtype: 'button', ...run('above') }],
      tbar: [run('bar'), run('save', true), run('delete')],
      buttons: [run('send', true), run('cancel')],
    });
    for (const text of ['save', 'send']) {
      view.down('[text=bar]').focus();
      view.down(`[text=${text}]`).focus();
      await userEvent.keyboard('{Enter}{Enter} {Enter}');
      expect(view.el.contains(document.activeElement)).toBe(true);
    }
    expect([ran.join(' '), view.collapsed]).toEqual(['save send', false]);
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}');
    expect(ran.at(-1)).toBe('above');
    const bar = view.down('[text=bar]');
    bar.focus();
    bar.disable();
    bar.enable();
    expect(bar.hasFocus).toBe(true);
  },
);

test('a dialog gives the focus back to where it was opened, whatever was opened from the dialog meanwhile', () => {
  const view = new Container({ renderTo: document.body, items: [button('row'), button('other')] });
  const open = (itemId: string) => {
    const dialog: any = new Container({ floating: true, items: [button(itemId)] });
    dialog.show();
    dialog.down(`#${itemId}`).focus();
    return dialog;
  };
  view.down('#row').focus();
  const dialog = open('save');
  open('ok').hide();
  expect(focused()).toBe('save');
  dialog.hide();
  expect(focused()).toBe('row');
  dialog.show();
  // Whoever comes back from elsewhere wants to go back there.
  view.down('#other').focus();
  dialog.down('#save').focus();
  dialog.hide();
  expect(focused()).toBe('other');
});

test('a dialog leaves people where they were when the button that has opened it is gone', async () => {
  const view = new Container({
    renderTo: document.body,
    items: [field('a'), { wtype: 'container', itemId: 'row', items: [button('open')] }, field('b')],
  });
  view.down('#open').focus();
  const dialog = new DovaWindow({ modal: true }).show();
  view.down('#row').removeAll();
  dialog.close();
  expect(await press('{Tab}')).toBe('b');
});

test.each(['hide', 'destroy'] as const)(
  'dialogs that %s in any order lead back to where the first was opened',
  (step) => {
    const view = new Container({ renderTo: document.body, items: [button('row')] });
    for (const [steps, heirs] of [
      ['a b -a -b', 'a b b row'],
      ['a b -b -a', 'a b a row'],
      ['a b -a c -b -c', 'a b b c c row'],
      // People go to and fro between them.
      ['a b a b a -a -b', 'a b a b a b row'],
      ['a b a -b -a', 'a b a a row'],
    ] as const) {
      const dialogs = Object.fromEntries(
        ['a', 'b', 'c'].map((itemId) => [
          itemId,
          new DovaWindow({ itemId, items: [{ wtype: 'textfield' }] }),
        ]),
      );
      view.down('#row').focus();
      const seen = steps.split(' ').map((name) => {
        const dialog = dialogs[name.at(-1) as string] as DovaWindow;
        dialog[name.startsWith('-') ? step : 'show']();
        return focused();
      });
      expect(seen.join(' '), steps).toBe(heirs);
      for (const dialog of Object.values(dialogs)) {
        dialog.destroy();
      }
    }
  },
);

test('who is shown or called to the front gets the focus, unless in front already', () => {
  const view = new Container({ renderTo: document.body, items: [button('row')] });
  const dialog = new DovaWindow({ itemId: 'dialog', items: [button('inner')] });
  const quiet = new DovaWindow({ itemId: 'quiet', focusOnToFront: false });
  const after = (step: () => void) => {
    view.down('#row').focus();
    step();
    return focused();
  };
  expect([
    after(() => dialog.show()),
    after(() => dialog.show()),
    after(() => dialog.toFront()),
    after(() => quiet.show()),
    after(() => dialog.toFront(true)),
    after(() => {
      quiet.toFront();
      dialog.show();
    }),
  ]).toEqual(['dialog', 'row', 'row', 'row', 'row', 'dialog']);
});

test('what lies behind with the window that it belongs to comes up with that', () => {
  const owner = new DovaWindow().show();
  const child: DovaWindow = owner.add({ wtype: 'window' });
  const inner: DovaWindow = child.show().add({ wtype: 'window', itemId: 'inner' });
  inner.show();
  new DovaWindow().show();
  inner.show();
  expect([focused(), WindowManager.getActive()]).toEqual(['inner', owner]);
});

test('a delayed request for the focus gives way to a newer one', async () => {
  const view = new Container({ renderTo: document.body, items: [button('a'), button('b')] });
  const [a, b] = [view.down('#a'), view.down('#b')];
  a.focus(false, 20);
  b.focus();
  await new Promise((done) => setTimeout(done, 40));
  expect(focused()).toBe('b');
  a.focus(false, true);
  await expect.poll(focused).toBe('a');
});

test('a component may name the element that takes the focus, anew at any time', () => {
  const view = new Component({
    renderTo: document.body,
    focusable: true,
    itemId: 'view',
    html: '<button id="one">1</button><button id="two">2</button>',
  });
  for (const id of ['one', 'two']) {
    view.focusEl = get(id);
    view.focus();
    expect([document.activeElement?.id, focused()]).toEqual([id, 'view']);
  }
});

test('a component whose focus element is another component passes everything on to it', () => {
  define('Test.Field', {
    extend: 'Dova.container.Container',
    focusable: true,
    getFocusEl(this: any) {
      return this.items.first();
    },
  });
  const field = Dova.create('Test.Field', { renderTo: document.body, items: [button('inner')] });
  field.focus();
  field.setTabIndex(3);
  expect([focused(), field.down('#inner').el.dom.tabIndex, field.getTabIndex()]).toEqual(['inner', 3, 3]);
});

test('a press on a floating component gives it the focus, unless its owner keeps that', async () => {
  const field = new Container({
    renderTo: document.body,
    items: [button('field', { autoEl: 'input', html: '' })],
  });
  const picker = field.add({
    wtype: 'component',
    floating: true,
    focusOnToFront: false,
    html: 'pick',
    width: 80,
  });
  const other = new Component({ floating: true, x: 300, y: 200, html: 'other' });
  field.down('#field').focus();
  picker.showBy(field.down('#field'), 'tl-bl');
  other.show();
  await userEvent.click(picker.el.dom);
  expect(focused()).toBe('field');
});

test('Tab passes over what is masked, and stays inside a modal component', async () => {
  const view = new Container({
    renderTo: document.body,
    items: [
      button('first'),
      { wtype: 'container', itemId: 'busy', items: [button('masked')] },
      { wtype: 'container', itemId: 'off', items: [button('disabled')] },
      button('last'),
    ],
  });
  const reached = new Set<string | null>();
  const walk = async (steps: number) => {
    reached.clear();
    for (let i = 0; i < steps; i++) {
      reached.add(await press('{Tab}'));
    }
    return [...reached].filter(Boolean);
  };
  view.down('#busy').setLoading(true);
  view.down('#off').disable();
  view.down('#first').focus();
  expect(await press('{Tab}')).toBe('last');
  view.down('#busy').setLoading(false);
  view.down('#first').focus();
  expect([await press('{Tab}'), await press('{Tab}')]).toEqual(['masked', 'last']);

  const dialog = new Container({
    floating: true,
    modal: true,
    width: 200,
    height: 100,
    items: [button('yes'), button('no')],
  });
  dialog.show();
  dialog.down('#yes').focus();
  expect((await walk(4)).sort()).toEqual(['no', 'yes']);
  dialog.hide();
  expect(focused()).toBe('last');
});

test('what opens on a page that scrolls leaves it where it is', async () => {
  const view = new Panel({
    renderTo: document.body,
    items: [{ wtype: 'datefield' }, { wtype: 'component', height: 3000 }],
  });
  const field: any = view.items.first();
  field.expand();
  expect([window.scrollY, field.picker.containsFocus]).toEqual([0, true]);
});

test.each([
  [{ defaultFocus: 0, buttons: [{ text: 'Save', disabled: true }, { text: 'Cancel' }] }, 'Cancel'],
  [
    {
      defaultFocus: 'textfield',
      items: [
        { wtype: 'textfield', disabled: true },
        { wtype: 'textfield', text: 'b' },
      ],
    },
    'b',
  ],
  [
    {
      defaultFocus: 'name',
      items: [{ wtype: 'textfield' }, { wtype: 'textfield', itemId: 'name', text: 'b' }],
    },
    'b',
  ],
  [{ defaultFocus: 'field', items: [{ wtype: 'textfield', hidden: true }] }, 'window'],
  [{ defaultFocus: 'displayfield', items: [{ wtype: 'displayfield' }] }, 'window'],
  [{ defaultFocus: 'form', items: [{ wtype: 'form', items: [{ wtype: 'textfield', text: 'a' }] }] }, 'a'],
])('the focus goes into a window, though it can not have what it names', async (config, heir) => {
  const opener = new Button({ renderTo: document.body, text: 'Open' });
  opener.focus();
  const window = new DovaWindow({ title: 'Order', modal: true, text: 'window', ...config } as object).show();
  expect((ComponentManager.getActiveComponent() as any).text).toBe(heir);
  await userEvent.keyboard('{Escape}');
  expect([window.destroyed, opener.hasFocus]).toEqual([true, true]);
});

test('a dialog keeps the keyboard while parts of it go or are disabled', async () => {
  const page = new Container({ renderTo: document.body, items: [{ wtype: 'textfield' }] });
  const behind = page.items.first();
  behind.focus();
  const dialog: any = new DovaWindow({
    defaultFocus: 'textfield',
    items: [{ wtype: 'form', items: [{ wtype: 'textfield' }, { wtype: 'textfield' }] }],
    buttons: [{ text: 'Save' }],
  }).show();
  const [first, second] = dialog.query('textfield');
  first.hide();
  await userEvent.keyboard('a');
  dialog.down('form').disable();
  await userEvent.keyboard('b');
  dialog.down('form').enable();
  await userEvent.keyboard('c');
  expect([behind.getValue(), second.getValue()]).toEqual(['', 'ac']);
  await userEvent.keyboard('{Escape}');
  expect([dialog.destroyed, behind.hasFocus]).toEqual([true, true]);
});

test('an element can be what gets the focus in a window, and stays a tab stop', () => {
  document.body.insertAdjacentHTML('beforeend', '<p id="own"><input></p>');
  const input = get(document.querySelector('#own input'));
  new DovaWindow({ contentEl: 'own', defaultFocus: input }).show();
  expect([document.activeElement, input.isTabbable()]).toEqual([input.dom, true]);
});

test.each(['disable', 'hide'] as const)(
  'Tab passes over what the field that it leaves is about to %s',
  async (change) => {
    for (const target of ['next', 'holder']) {
      const view = new Container({
        renderTo: document.body,
        items: [
          {
            wtype: 'textfield',
            itemId: 'first',
            listeners: { blur: () => view.down(`#${target}`)[change]() },
          },
          { wtype: 'container', itemId: 'holder', items: [{ wtype: 'textfield', itemId: 'next' }] },
          { wtype: 'textfield', itemId: 'last' },
        ],
      });
      view.down('#first').focus();
      expect([await press('{Tab}'), view.down('#next').containsFocus]).toEqual(['last', false]);
      view.destroy();
    }
  },
);

test('a window that was disabled for a moment gives the caret back', async () => {
  const dialog = new DovaWindow({
    width: 200,
    items: [{ wtype: 'textfield' }, { wtype: 'textfield' }],
  }).show();
  const field = dialog.query('textfield')[1];
  field.focus();
  dialog.disable();
  await userEvent.keyboard('a');
  dialog.enable();
  await userEvent.keyboard('b');
  expect(field.getValue()).toBe('b');
});
