/*
 * Follows components from creation through rendering and layout to their end, mostly by recording
 * events and calls in arrays and comparing the exact order. Elements are written from templates,
 * taken over from the page or rendered into a host that is attached later. Where a warning is part
 * of the behaviour, console.warn is replaced by a silent spy whose call count is checked, and
 * restored at the end of the test.
 */
import { expect, test, vi } from 'vitest';
import { Component, Container, Dova, define, GridPanel, get, Panel } from '../../src';

test('a floating component has the focus and is active before it is laid out and shown', () => {
  const seen: string[] = [];
  // One list serves both to register the listeners and as the expected order, so a name moved here
  // changes what the test demands.
  const names = [
    'beforeshow',
    'beforerender',
    'render',
    'afterrender',
    'focus',
    'activate',
    'boxready',
    'show',
  ];
  const dialog = new Component({
    floating: true,
    focusable: true,
    tabIndex: 0,
    listeners: Object.fromEntries(names.map((name) => [name, () => void seen.push(name)])),
  });
  dialog.show();
  expect(seen).toEqual(names);
});

test('elements with names become members of their component, and go with it', () => {
  // In childEls, true takes the member name itself as the id suffix, while a string such as body
  // names another. Selectors look inside the rendered element, and one that matches nothing gives
  // null.
  define('Test.Card', {
    extend: 'Dova.Component',
    childEls: { titleEl: true, textEl: 'body' },
    renderTpl: [
      '<h1 id="{id}-titleEl" data-ref="titleEl">{title}</h1>',
      '<p id="{id}-body" data-ref="body" class="text"><i>{text}</i></p>',
    ],
    renderSelectors: { iconEl: '.text i', noneEl: 'b' },
  });
  const card = Dova.create('Test.Card', {
    renderTo: document.body,
    renderData: { title: 'Title', text: 'Text' },
    childEls: { firstEl: { selectNode: 'i' } },
    listeners: { click: { element: 'titleEl', fn: () => void seen.push('click') } },
  });
  // Declared after the listener that uses it, which works because the listener first runs at the
  // click below.
  const seen: string[] = [];
  card.titleEl.dom.click();
  expect([
    card.titleEl.dom.textContent,
    card.textEl.dom.className,
    card.iconEl.dom.textContent,
    card.firstEl.dom,
    card.noneEl,
    seen,
  ]).toEqual(['Title', 'text', 'Text', card.iconEl.dom, null, ['click']]);
  // Both are kept in variables before destroy, so the check does not depend on what the card still
  // holds afterwards.
  const { titleEl, iconEl } = card;
  card.destroy();
  expect([titleEl.destroyed, iconEl.destroyed]).toEqual([true, true]);
});

test('a component can take elements over that are in the page already', () => {
  document.body.insertAdjacentHTML(
    'beforeend',
    '<div id="host"><div id="mine" class="old">kept</div></div><p id="content" class="w-hidden">content</p>',
  );
  // The element stays where it is with its class and text, and the new html is written in front of
  // what was there.
  const own = new Component({ el: 'mine', cls: 'new', html: 'written ' });
  own.render();
  expect([own.el.dom.className, own.el.dom.textContent, own.container.id]).toEqual([
    expect.stringContaining('old'),
    'written kept',
    'host',
  ]);
  own.destroy();
  const view = new Container({
    renderTo: 'host',
    items: [
      { wtype: 'component', html: 'first' },
      { wtype: 'component', el: document.createElement('section'), html: 'second' },
      { wtype: 'component', contentEl: 'content' },
    ],
  });
  expect(view.el.dom.textContent).toBe('firstsecondcontent');
  expect([view.items.items[1].el.dom.nodeName, get('content').isVisible()]).toEqual(['SECTION', true]);
  // The adopted paragraph had become part of the view, so it leaves the page together with it.
  view.destroy();
  expect(document.getElementById('content')).toBe(null);
  get('host').destroy();
});

test('a component may be another element, keep it, and render where and when it is told', () => {
  const link = new Component({
    autoEl: { tag: 'a', href: '#here', title: 'a "b"' },
    autoRender: true,
    preserveElOnDestroy: true,
    html: { tag: 'b', html: 'text' },
  });
  // Without a renderTo, autoRender does not render on creation; show does.
  expect(link.rendered).toBe(false);
  link.show();
  const { dom } = link.el;
  expect([dom.outerHTML.match(/^<a href="#here" title="a &quot;b&quot;"/)?.length, dom.innerHTML]).toEqual([
    1,
    '<b>text</b>',
  ]);
  // The element outlives its component because of preserveElOnDestroy, so the test removes it by
  // hand.
  link.destroy();
  expect(dom.isConnected).toBe(true);
  dom.remove();
});

test('a component is rendered into an element that the page gets later', async () => {
  const host = document.createElement('div');
  const panel = new Panel({
    renderTo: host,
    width: 300,
    draggable: true,
    title: 'Orders',
    items: [{ wtype: 'textfield', fieldLabel: 'Name' }],
    bbar: [{ text: 'Save' }],
  });
  const grid = new GridPanel({
    renderTo: host,
    store: { fields: ['name'], data: [{ name: 'Ada' }] },
    columns: [{ text: 'Name', dataIndex: 'name' }],
  });
  // Both panels were rendered while the host was outside the document. Sizes can be measured from
  // here on, and the height is polled because the layout follows later.
  document.body.append(host);
  await expect.poll(() => panel.getHeight()).toBeGreaterThan(60);
  expect([panel, grid].map(({ el }) => el.dom.textContent)).toEqual([
    expect.stringContaining('Save'),
    expect.stringContaining('Ada'),
  ]);
  host.remove();
});

test('components are copied, changed one by one, and replaced by others of the same id', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const first = new Component({
    id: 'same',
    cls: 'a',
    whooks: {
      // The override puts its own word before the parent's answer, and getTdCls sets the prefix in
      // front of the whole, hence w-own.
      getTdType(this: any) {
        return `own ${this.callParent()}`;
      },
    },
  });
  const clone = first.cloneConfig({ itemId: 'copy' });
  expect([first.getTdCls(), clone.id === first.id, clone.hasCls('a'), clone.itemId]).toEqual([
    'w-own component-default-cell',
    false,
    true,
    'copy',
  ]);
  // A second component with a used id warns once and takes over the registration. Destroying the
  // first must not remove the entry that now belongs to the second.
  const second = new Component({ id: 'same' });
  expect([warn.mock.calls.length, Dova.getCmp('same') === second]).toEqual([1, true]);
  first.destroy();
  expect(Dova.getCmp('same') === second).toBe(true);
  // Raises the warning count from 1 to 2. Spreading the option in avoids TypeScript's check for
  // unknown properties.
  new Component({ id: 'old', ...{ cmpCls: 'old' } }).destroy();
  expect(warn.mock.calls.length).toBe(2);
  warn.mockRestore();
});

test('a plug-in waits for its component, and one added later starts at once', () => {
  const seen: string[] = [];
  const plugin = (name: string) => ({
    init: () => void seen.push(name),
    destroy: () => void seen.push(`-${name}`),
  });
  define('Test.Plugged', {
    extend: 'Dova.Component',
    plugins: [plugin('class')],
    // A plug-in added before callParent waits until initComponent has ended and starts after those
    // of the class; one added after callParent is initialised on the spot.
    initComponent(this: any) {
      this.addPlugin(plugin('early'));
      seen.push('begin');
      this.callParent();
      this.addPlugin(plugin('late'));
      seen.push('end');
    },
  });
  const host = Dova.create('Test.Plugged');
  // splice returns the names and empties the array, so the next check sees just the destroy calls.
  // Index 2 below is late, after class and early.
  expect(seen.splice(0)).toEqual(['begin', 'late', 'end', 'class', 'early']);
  host.removePlugin(host.plugins[2]);
  host.destroy();
  expect(seen).toEqual(['-late', '-class', '-early']);
});

test('listeners may ask for layouts while one runs; those that never end are stopped', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const view = new Container({
    renderTo: document.body,
    width: 300,
    items: [
      { wtype: 'component', itemId: 'a', width: 100, height: 10 },
      { wtype: 'component', itemId: 'b', height: 10 },
    ],
  });
  const [a, b] = view.items.items as any[];
  a.on('resize', (_a: any, width: number) => b.setWidth(width / 2));
  a.setWidth(200);
  expect([b.getWidth(), warn.mock.calls.length]).toEqual([100, 0]);
  // Every resize asks for one pixel more, so this would never settle. The run is cut short with a
  // single warning, and once the listener is gone the component can be sized again.
  b.on('resize', () => b.setWidth(b.width + 1));
  b.setWidth(10);
  expect(warn.mock.calls.length).toBe(1);
  b.clearListeners();
  b.setWidth(50);
  expect(b.getWidth()).toBe(50);
  warn.mockRestore();
});

test('touch gestures are left to the browser by element, and later calls add to earlier ones', () => {
  const area = new Component({ touchAction: { panX: false }, renderTo: document.body });
  expect(area.el.dom.style.touchAction).not.toContain('pan-x');
  area.setTouchAction({ panY: false });
  expect(area.getTouchAction()).toEqual({ panX: false, panY: false });
});

test('computed styles are remembered once there are any', () => {
  const node = document.createElement('p');
  node.style.lineHeight = '20px';
  const cells: any = Dova.create(define(null, { mixins: ['Dova.mixin.StyleCacher'] }));
  const read = () => cells.getCachedStyle(node, 'line-height');
  // The node is not in the document yet, so this first answer must not be remembered. The second
  // read fixes 20px, which stays although the style changes to 30px.
  const seen = [read()];
  document.body.append(node);
  seen.push(read());
  node.style.lineHeight = '30px';
  seen.push(read());
  expect(seen.slice(1)).toEqual(['20px', '20px']);
  node.remove();
});
