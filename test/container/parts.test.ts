import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, Dova, define, get } from '../../src';

const make = (config: object): any => Dova.widget({ renderTo: document.body, ...config });

test('a viewport fills the window and leaves the body as it was', () => {
  const body = document.body;
  const before = [body.id, body.getAttribute('role'), body.getAttribute('style') ?? ''];
  const view = Dova.widget({ wtype: 'viewport', width: 10, layout: 'fit', items: [{ wtype: 'component' }] });
  const item = view.items.first();
  expect([item.getWidth(), item.getHeight()]).toEqual([window.innerWidth, window.innerHeight]);
  view.destroy();
  expect(body.isConnected && !body.hasAttribute('data-componentid')).toBe(true);
  expect([body.id, body.getAttribute('role')]).toEqual(before.slice(0, 2));
});

test('a viewport that takes the place of another keeps the page when that is destroyed', () => {
  const page = () => [document.documentElement, document.body].map(({ classList }) => [...classList].sort());
  const before = page();
  const login = Dova.widget({ wtype: 'viewport', layout: 'fit', items: [{ wtype: 'component' }] });
  const main = Dova.widget({ wtype: 'viewport', id: 'main', layout: 'fit', items: [{ wtype: 'component' }] });
  const taken = page();
  login.destroy();
  expect([page(), document.body.getAttribute('data-componentid')]).toEqual([taken, 'main']);
  main.destroy();
  expect([page(), document.body.hasAttribute('data-componentid')]).toEqual([before, false]);
});

test('a page that had a viewport stays where it is scrolled to', async () => {
  Dova.widget({ wtype: 'viewport' }).destroy();
  const tall = document.body.appendChild(document.createElement('div'));
  tall.style.height = '3000px';
  const scrolled = new Promise((done) => document.addEventListener('scroll', done, { once: true }));
  window.scrollTo(0, 100);
  await scrolled;
  window.scrollTo(0, 500);
  Dova.widget({ wtype: 'component', renderTo: document.body });
  const { scrollY } = window;
  tall.remove();
  expect(scrollY).toBe(500);
});

test('a panel can be the viewport, with bars around its body', () => {
  const panel = make({
    wtype: 'panel',
    renderTo: undefined,
    plugins: 'viewport',
    border: false,
    bodyPadding: 10,
    layout: 'fit',
    tbar: [{ text: 'File' }],
    items: [{ wtype: 'component' }],
  });
  const [bar] = panel.getDockedItems('toolbar');
  const item = panel.items.first();
  expect([panel.el.dom, bar.getWidth()]).toEqual([document.body, innerWidth]);
  expect([item.getWidth(), item.getY() >= bar.getHeight() + 10]).toEqual([innerWidth - 20, true]);
  panel.destroy();
});

test('a progress bar shows shares in per cent, or a text of its own, and can go round', async () => {
  const bar = make({ wtype: 'progressbar', width: 200 });
  const shown = () => [
    bar.el.dom.textContent.replace(/(.+)\1/, '$1'),
    bar.el.dom.getAttribute('aria-valuenow'),
  ];
  bar.updateProgress(0.456);
  expect(shown()).toEqual(['46%', '46']);
  bar.updateProgress(0.5, 'half');
  bar.updateProgress(0.6);
  expect(shown()).toEqual(['half', '60']);
  const made = make({ wtype: 'progressbar', value: 0.07, textTpl: '{percent} of 100' });
  expect(made.el.dom.textContent).toBe('7 of 1007 of 100');
  const values: number[] = [];
  bar.on('update', (_bar: unknown, value: number) => void values.push(value));
  bar.wait({ interval: 5, increment: 4 });
  await expect.poll(() => values.slice(0, 5)).toEqual([0.25, 0.5, 0.75, 1, 0.25]);
  bar.reset();
  const count = values.length;
  await new Promise((resolve) => setTimeout(resolve, 30));
  expect(values.length - count).toBeLessThan(2);
});

test('a progress bar says what it is and how far it has come, but is no stop of Tab', () => {
  const read = (config: object) => {
    const { el, bar } = make({ wtype: 'progressbar', width: 200, ...config });
    const [label, now] = ['aria-label', 'aria-valuenow'].map((name) => el.dom.getAttribute(name));
    return [label, now, bar.dom.style.width, el.isTabbable()];
  };
  expect([read({ value: 0.3 }), read({ ariaLabel: 'Upload' })]).toEqual([
    ['Progress', '30', '30%', false],
    ['Upload', '0', '0%', false],
  ]);
});

test('an image is an element of its own, or inside another', () => {
  const image = make({ wtype: 'image' });
  expect([image.el.dom.tagName, image.el.dom.alt]).toEqual(['IMG', '']);
  const framed = make({ wtype: 'image', autoEl: 'div', title: 'old' });
  framed.setTitle('new');
  expect(framed.el.dom.querySelector(`#${framed.id}-img`).title).toBe('new');
});

test('what stands beside an image makes room for it when it comes', async () => {
  const items = [{ wtype: 'image' }, { wtype: 'component', html: 'text' }];
  const [image, text] = make({ wtype: 'container', width: 400, layout: 'hbox', items }).items.items;
  const load = (width: number) =>
    image.setSrc(`data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="9"/>`);
  for (const width of [60, 90]) {
    load(width);
    await expect.poll(() => text.getX() - image.getX()).toBe(width);
  }
});

define('Test.EditorField', {
  extend: 'Dova.Component',
  wtype: 'editorfield',
  autoEl: 'input',
  focusable: true,
  valid: true,
  getValue(this: any) {
    return this.el.dom.value;
  },
  setValue(this: any, value: unknown) {
    this.el.dom.value = value;
  },
  isValid(this: any) {
    return this.valid;
  },
  didValueChange: (value: unknown, old: unknown) => value !== old,
  isEqual: (value: unknown, other: unknown) => value === other,
  mergeValue: (value: unknown) => value,
  resetOriginalValue(this: any) {
    this.originalValue = this.getValue();
  },
  afterRender(this: any) {
    this.callParent();
    this.inputEl = this.el;
    this.mon(this.el, 'keydown', (event: any) => this.fireEvent('specialkey', this, event));
  },
});

test('an editor lies over a text, and writes back what is entered, as text', async () => {
  const host = document.body.appendChild(document.createElement('div'));
  host.innerHTML = '<p style="width:150px"> first </p><p>second</p>';
  const [first, second] = [...host.children].map((node) => get(node)) as [any, any];
  const editor: any = Dova.create('Dova.Editor', {
    field: { wtype: 'editorfield' },
    updateEl: true,
    autoSize: { width: 'boundEl' },
  });
  const seen: string[] = [];
  for (const name of ['complete', 'canceledit']) {
    editor.on(
      name,
      (_editor: unknown, value: unknown, old: unknown) => void seen.push(`${name} ${value} ${old}`),
    );
  }
  const left = first.getX();
  editor.startEdit(first);
  expect([editor.getValue(), editor.getWidth(), first.isVisible()]).toEqual(['first', 150, false]);
  expect(editor.getX()).toBe(left);
  await userEvent.fill(editor.field.el.dom, 'a<b>c');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => seen).toEqual(['complete a<b>c first']);
  expect([first.dom.textContent, first.isVisible(), editor.isVisible()]).toEqual(['a<b>c', true, false]);

  editor.startEdit(first);
  editor.setValue('no');
  editor.field.valid = false;
  editor.startEdit(second);
  expect([seen[1], editor.boundEl, first.isVisible()]).toEqual(['canceledit no a<b>c', second, true]);
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => second.isVisible()).toBe(true);
  expect(second.dom.textContent).toBe('second');
  editor.destroy();
  host.remove();
});

test.each<[object, unknown, string, unknown]>([
  [{ wtype: 'datefield' }, new Date(2026, 0, 5), '01/05/2026', '01/05/2026'],
  [
    {
      wtype: 'combobox',
      store: [
        [1, 'Bonn'],
        [2, 'Ulm'],
      ],
    },
    2,
    'Ulm',
    2,
  ],
  [
    {
      wtype: 'tagfield',
      store: [
        [1, 'Bonn'],
        [2, 'Ulm'],
      ],
    },
    [1, 2],
    '1,2',
    '1,2',
  ],
])('an editor with %j leaves what its field has shown, and begins with that', (field, value, shown, next) => {
  const [one, other] = ['', 'x'].map((text) => {
    const node = document.body.appendChild(document.createElement('p'));
    node.textContent = text;
    return get(node);
  }) as [any, any];
  const editor: any = Dova.create('Dova.Editor', { field, updateEl: true });
  const started: unknown[] = [];
  editor.on('startedit', (_editor: unknown, element: any, start: unknown) => {
    started.push([element, start]);
  });
  editor.startEdit(one);
  editor.setValue(value);
  // Goes on elsewhere, as with the Tab key.
  editor.startEdit(other);
  expect(one.dom.textContent).toBe(shown);
  editor.startEdit(one);
  expect(started).toEqual([
    [one, ''],
    [other, 'x'],
    [one, next],
  ]);
  editor.destroy();
  one.destroy();
  other.destroy();
});

test('an editor keeps the keys of its field, but for those it lets pass', async () => {
  const host = get(document.body.appendChild(document.createElement('div')));
  host.dom.innerHTML = '<p>text</p>';
  const editor: any = Dova.create('Dova.Editor', {
    field: { wtype: 'editorfield' },
    swallowsKey: (event: any) => event.getKey() !== event.TAB,
  });
  const seen: string[] = [];
  host.on('keydown', (event: any) => void seen.push(event.browserEvent.key));
  editor.renderTo = host;
  editor.startEdit(host.down('p'));
  await userEvent.keyboard('x{ArrowDown}{Tab}');
  expect(seen).toEqual(['Tab']);
  editor.destroy();
  host.destroy();
});

test('a collapsed field set is as high as its legend, and gets its least height back', () => {
  define('Test.Fields', {
    extend: 'Dova.container.Container',
    componentLayout: 'fieldset',
    childEls: ['body'],
    renderTpl: '<div id="{id}-body" data-ref="body">{%this.renderContainer(out,values)%}</div>',
    getTargetEl(this: any) {
      return this.body;
    },
  });
  const legend: any = make({ wtype: 'component', height: 22, width: 120 });
  const fields: any = Dova.create('Test.Fields', {
    renderTo: document.body,
    minHeight: 90,
    border: '0 0 1 0',
    style: 'border-style:solid',
    legend,
    items: [{ wtype: 'component', height: 200 }],
  });
  const open = fields.getHeight();
  const collapse = (collapsed: boolean) => {
    fields.collapsed = collapsed;
    fields.body.setDisplayed(!collapsed);
    fields.updateLayout();
  };
  collapse(true);
  expect([fields.getHeight(), fields.minHeight]).toEqual([23, 90]);
  collapse(false);
  expect([fields.getHeight(), open]).toEqual([223, 223]);
  fields.destroy();
});

test('lazy items come with the first rendering; a plug-in hears the pointer enter elements', async () => {
  const entered: string[] = [];
  const view: any = new Container({
    plugins: [
      { ptype: 'lazyitems', items: [{ wtype: 'component', html: '<b>one</b> <b>two</b>' }] },
      {
        ptype: 'mouseenter',
        delegate: 'b',
        handler: (_event: unknown, node: Node) => void entered.push(`+${node.textContent}`),
        leaveHandler: (_event: unknown, node: Node) => void entered.push(`-${node.textContent}`),
      },
    ],
  });
  expect(view.items.getCount()).toBe(0);
  view.render(document.body);
  expect(view.items.getCount()).toBe(1);
  const [one, two] = view.el.dom.querySelectorAll('b');
  // The pointer may have rested where they appeared.
  await userEvent.unhover(one);
  entered.length = 0;
  await userEvent.hover(one);
  await userEvent.hover(two);
  await userEvent.unhover(two);
  expect(entered).toEqual(['+one', '-one', '+two', '-two']);
});
