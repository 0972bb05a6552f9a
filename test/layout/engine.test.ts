import { afterEach, expect, test, vi } from 'vitest';
import { Container, Dova, DovaWindow, define, type Item, Panel } from '../../src';

const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
afterEach(() => warn.mockClear());

const make = (config: object): any =>
  new Container({ renderTo: document.body, defaultType: 'component', ...config });
const widths = (view: any) => view.items.items.map((item: any) => item.getWidth());

test('a handler that fails stops neither the page nor later layouts', () => {
  const view = make({ width: 100, layout: 'hbox', items: [{ flex: 1 }] });
  const item = view.items.first();
  item.on('resize', () => raise(), null, { single: true });
  const raise = () => {
    throw new Error('from a handler');
  };
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  view.setWidth(200);
  expect(reported).toHaveBeenCalledOnce();
  reported.mockRestore();
  expect(() => Dova.batchLayouts(() => raise())).toThrow('from a handler');
  view.setWidth(300);
  expect(widths(view)).toEqual([300]);
});

test('changes made while sizes are told are laid out at once', () => {
  const view = make({ width: 100, layout: 'hbox', items: [{ width: 20 }, { flex: 1 }] });
  const [first, second] = view.items.items;
  second.on('resize', (_item: unknown, width: number) => first.setWidth(Math.round(width / 2)), null, {
    single: true,
  });
  view.setWidth(120);
  expect(widths(view)).toEqual([50, 70]);
});

test('layouts that ask for ever, or wait for ever, are given up with a word', () => {
  const restless = make({ width: 100, items: [{ height: 10 }] }).items.first();
  restless.on('resize', () => restless.setHeight(restless.height + 1));
  restless.setHeight(20);
  expect(warn.mock.calls.flat().join(' ')).toContain(`again by ${restless.ownerCt.id}`);
  restless.clearListeners();
  warn.mockClear();

  define('Test.layout.Waiting', {
    extend: 'Dova.layout.container.Container',
    alias: 'layout.testwaiting',
    type: 'testwaiting',
    calculate(this: any, entry: any) {
      this.done = !this.owner.waits || entry.getProp('never') !== undefined;
    },
  });
  const view = make({ width: 100, height: 50, layout: 'testwaiting', waits: true });
  expect(warn.mock.calls.flat().join(' ')).toContain(`testwaiting of ${view.id}`);
  warn.mockClear();
  view.waits = false;
  view.setWidth(150);
  expect([view.getWidth(), warn.mock.calls.length]).toEqual([150, 0]);
});

test('who reads a value is called again when it changes; starting anew brings the state given', () => {
  const seen: string[] = [];
  define('Test.layout.Reader', {
    extend: 'Dova.layout.container.Container',
    alias: 'layout.testreader',
    type: 'testreader',
    calculate(this: any, entry: any) {
      const value = entry.getProp('shared');
      seen.push(`${value} ${entry.state.pass ?? 'first'}`);
      if (value === undefined) {
        this.done = false;
        entry.context.queueFlush({ id: this.id, flush: () => void entry.setProp('shared', 5) }, true);
      } else if (!entry.state.pass) {
        entry.invalidate({ state: { pass: 'second' } });
        this.done = false;
      }
    },
  });
  make({ width: 100, height: 50, layout: 'testreader' });
  expect(seen).toEqual(['undefined first', '5 first', 'undefined second', '5 second']);
});

test('a layout that is animated moves its items to their places, and nothing beside its owner', async () => {
  define('Test.layout.Moving', {
    extend: 'Dova.layout.container.VBox',
    alias: 'layout.testmoving',
    type: 'testmoving',
    animatePolicy: { y: true, height: true },
  });
  const item = { wtype: 'component', height: 10 };
  const view = make({
    width: 100,
    layout: 'vbox',
    items: [{ wtype: 'container', layout: 'testmoving', items: [item, item] }, item],
  });
  const [moving, neighbor] = view.items.items;
  const [first, second] = moving.items.items;
  const top = ({ el }: any) => el.dom.getBoundingClientRect().top - view.el.dom.getBoundingClientRect().top;
  first.setHeight(50);
  expect([first.getHeight(), top(second), top(neighbor)]).toEqual([10, 10, 60]);
  await expect.poll(() => [first.getHeight(), top(second)]).toEqual([50, 50]);
});

test('scroll bars come with long contents, take their room, and go', () => {
  const view = make({ width: 200, height: 100, scrollable: true, items: [{ html: 'text' }, { height: 50 }] });
  const [text, tall] = view.items.items;
  expect(text.getWidth()).toBe(200);
  tall.setHeight(300);
  const narrow = text.getWidth();
  expect(narrow).toBe(view.el.dom.clientWidth);
  expect(narrow).toBeLessThan(200);
  tall.setHeight(20);
  expect(text.getWidth()).toBe(200);
});

test('a container that always has room for a scroll bar shows one only when there is something to scroll to', () => {
  const view = make({ scrollable: true, minHeight: 60, layout: { type: 'anchor', reserveScrollbar: true } });
  const { dom } = view.el;
  expect([view.getHeight(), dom.clientWidth]).toEqual([60, dom.offsetWidth]);
});

test('a window that has been moved stays there when only its size changes', () => {
  const window: any = new DovaWindow({
    x: 50,
    y: 50,
    width: 300,
    height: 200,
    collapsible: true,
    animCollapse: false,
  }).show();
  window.setPosition(150, 160);
  for (const change of [() => window.collapse(), () => window.expand(), () => window.setHeight(null)]) {
    change();
    expect(window.getXY()).toEqual([150, 160]);
  }
});

test.each([
  [
    'columns',
    'grid',
    {
      columns: [
        { text: 'Name', width: 120 },
        { dataIndex: 'name', flex: 1 },
      ],
    },
  ],
  [
    'nodes',
    'treepanel',
    { root: { text: 'All', expanded: true, children: [{ text: 'A node with a long text' }] } },
  ],
])(
  'a table without a width is as wide as its %s, with its scroll bar if it has one',
  (_name, wtype, config) => {
    const store = {
      fields: ['name'],
      data: Array.from({ length: 30 }, () => ({ name: 'A rather long text' })),
    };
    const view: any = new Panel({
      renderTo: document.body,
      width: 700,
      height: 200,
      layout: { type: 'hbox', align: 'stretch' },
      items: [
        { wtype, ...(wtype === 'grid' ? { store } : {}), ...config } as Item,
        { wtype: 'component', flex: 1, itemId: 'rest' },
      ],
    });
    const table = view.items.getAt(0);
    const scroller: HTMLElement = table.view.el.dom;
    const cells = [...scroller.querySelectorAll<HTMLElement>('.w-grid-cell-inner')];
    expect(cells.filter((cell) => cell.scrollWidth > cell.clientWidth)).toEqual([]);
    expect(scroller.scrollWidth).toBe(scroller.clientWidth);
    expect(scroller.scrollHeight > scroller.clientHeight).toBe(wtype === 'grid');
    expect(view.down('#rest').getWidth()).toBe(698 - table.getWidth());
    const width = table.getWidth();
    view.updateLayout();
    expect(table.getWidth()).toBe(width);
  },
);

test('a window at the right edge of the page is as wide as anywhere else', () => {
  const window: any = new DovaWindow({ items: [{ wtype: 'component', html: 'word '.repeat(20) }] }).show();
  const width = window.getWidth();
  window.setPosition(document.documentElement.clientWidth - 60, 20);
  window.updateLayout();
  expect(window.getWidth()).toBe(width);
});
