import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Component, Container, Dova, define, KeyMap, Panel } from '../../src';
import { inWebKit } from '../support/browser';

const field = (more: object) => new Component({ renderTo: document.body, autoEl: 'input', ...more });

test('keys find their methods on the controller, those beside keys of the class on the component first', async () => {
  const seen: string[] = [];
  define('Test.KeyController', {
    extend: 'Dova.app.ViewController',
    alias: 'controller.testkeys',
    onSave: () => void seen.push('controller save'),
    onBoth: () => void seen.push('controller both'),
  });
  define('Test.KeyField', {
    extend: 'Dova.Component',
    autoEl: 'input',
    keyMap: { F2: 'onEdit', F4: 'onSave', F8: 'onNever' },
    onEdit: () => void seen.push('own edit'),
    onBoth: () => void seen.push('own both'),
  });
  define('Test.PlainField', {
    extend: 'Dova.Component',
    autoEl: 'input',
    onBoth: () => void seen.push('plain both'),
  });
  const view = new Container({
    renderTo: document.body,
    controller: 'testkeys',
    items: [
      { wclass: 'Test.KeyField', keyMap: { F7: 'onBoth', F8: false } },
      { wclass: 'Test.PlainField', keyMap: { F7: 'onBoth' } },
    ],
  });
  const [first, second] = view.items.items as any[];
  first.el.focus();
  await userEvent.keyboard('{F2}{F4}{F7}{F8}');
  second.el.focus();
  await userEvent.keyboard('{F7}');
  expect(seen).toEqual(['own edit', 'controller save', 'own both', 'controller both']);
});

const described = [
  ['?', '?', 'a?'],
  ['#65', 'A', 'a'],
  ['13', '{Enter}', '{Control>}{Enter}{/Control}'],
  ['CTRL-S', '{Control>}s{/Control}', 's'],
  ['CTRL+/', '{Control>}/{/Control}', '/'],
  ['ALT++', '{Alt>}+{/Alt}', '+'],
  ['SHIFT+F2', '{Shift>}{F2}{/Shift}', '{F2}'],
] as const;
// With Alt, WebKit is told of another key.
test.each(described.filter(([name]) => !inWebKit || name !== 'ALT++'))(
  'the key "%s"',
  async (description, keys, others) => {
    const seen: string[] = [];
    const component = field({
      keyMap: {
        [description]: {
          fn(event: any) {
            event.preventDefault();
            seen.push(event.type);
          },
        },
      },
    });
    component.el.focus();
    await userEvent.keyboard(keys);
    expect(seen.length).toBe(1);
    await userEvent.keyboard(others.replace('a?', 'a'));
    expect(seen.length).toBe(1);
  },
);

test('components around a field get the keys that mean nothing to its text', async () => {
  const seen: string[] = [];
  const names = ['ALT+N', 'CTRL+ENTER', 'CTRL+S', 'F9', 'n', 'CTRL+C', 'ENTER'];
  const view = new Panel({
    renderTo: document.body,
    keyMap: Object.fromEntries(names.map((name) => [name, () => void seen.push(name)])),
    items: [{ wtype: 'textfield' }, { wtype: 'textarea' }],
  });
  for (const each of view.items.items) {
    each.focus();
    await userEvent.keyboard('{Alt>}n{/Alt}{Control>}{Enter}sc{/Control}{F9}n{Enter}');
    expect(seen.splice(0)).toEqual([...names.slice(0, 4), ...(each.is('textarea') ? [] : ['ENTER'])]);
  }
});

test('what is typed into a web component is no key of what lies around it', async () => {
  const seen: string[] = [];
  const tell = (name: string) => () => void seen.push(name);
  const view = new Panel({
    renderTo: document.body,
    keyMap: { n: tell('n'), ENTER: tell('ENTER'), F9: tell('F9') },
    items: [{ wtype: 'component', html: '<span></span>' }],
  });
  const host = view.body.dom.querySelector('span') as HTMLElement;
  const root = host.attachShadow({ mode: 'open' });
  root.innerHTML = '<input><textarea></textarea><button>n</button>';
  const map = new KeyMap({ target: view.el, key: 'n', fn: tell('map'), ignoreInputFields: true });
  const inner = [...root.children] as HTMLElement[];
  for (const [index, expected] of ['ENTER F9', 'F9', 'n map ENTER F9'].entries()) {
    inner[index]?.focus();
    await userEvent.keyboard('n{Enter}{F9}');
    expect(seen.splice(0).join(' ')).toBe(expected);
  }
  map.destroy();
});

test('a subclass adds keys, replaces them and takes them away', async () => {
  const seen: string[] = [];
  const tell = (text: string) => () => void seen.push(text);
  define('Test.KeyBase', {
    extend: 'Dova.Component',
    autoEl: 'input',
    keyMap: { 'shift+ctrl+a': tell('base a'), F2: tell('base F2'), F4: tell('base F4') },
  });
  define('Test.KeySub', {
    extend: 'Test.KeyBase',
    keyMap: { 'CTRL+SHIFT+A': tell('sub a'), F2: false },
  });
  const sub = Dova.create('Test.KeySub', { renderTo: document.body });
  const base = Dova.create('Test.KeyBase', { renderTo: document.body });
  for (const component of [sub, base]) {
    component.el.focus();
    await userEvent.keyboard('{Control>}{Shift>}a{/Shift}{/Control}{F2}{F4}');
  }
  expect(seen).toEqual(['sub a', 'base F4', 'base a', 'base F2', 'base F4']);
});

test('labels and descriptions name the elements of other components', () => {
  const view = new Container({
    renderTo: document.body,
    referenceHolder: true,
    items: [
      { wtype: 'component', reference: 'title', html: 'Title' },
      { wtype: 'component', reference: 'hint', html: 'Hint' },
      {
        wtype: 'component',
        itemId: 'field',
        ariaRole: 'textbox',
        ariaLabel: 'not used',
        ariaLabelledBy: ['title', 'hint'],
        ariaDescribedBy: 'missing',
        ariaAttributes: { 'aria-required': true },
      },
    ],
  });
  const { dom } = view.down('#field').el;
  const [title, hint] = view.items.items as any[];
  expect(
    ['labelledby', 'describedby', 'label', 'required'].map((name) => dom.getAttribute(`aria-${name}`)),
  ).toEqual([`${title.id} ${hint.id}`, null, null, 'true']);
});
