/*
 * Puts components into an element of an ordinary page and changes that page by plain styles and
 * DOM calls, without telling the components. They have to notice by themselves, so most results
 * are waited for, either by polling or by a pause after which nothing may have happened. All tests
 * share one host element: open() puts it into the page and styles it, and the hook after each test
 * empties it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { FormPanel, GridPanel, Panel, Store, Toolbar } from '../../src';
import { GarbageCollector } from '../../src/dom/GarbageCollector';

const host = document.createElement('div');

afterEach(() => {
  host.innerHTML = '';
  host.removeAttribute('style');
});

const open = (style: string): HTMLElement => {
  document.body.append(host);
  host.setAttribute('style', style);
  return host;
};

test('what is made or filled in a closed part of the page is laid out once that is opened', async () => {
  // Rendered in here, the form and the grid can't be measured, so their first real layout has to
  // wait until the style is taken away.
  open('display: none; width: 600px');
  const form = new FormPanel({ renderTo: host, width: 300, items: [{ wtype: 'textfield' }] });
  const store = new Store({ fields: ['a'], data: [{ a: 1 }] });
  const grid = new GridPanel({ renderTo: host, store, columns: [{ dataIndex: 'a', flex: 1 }] });
  host.style.display = '';
  await vi.waitFor(() => expect(form.getHeight()).toBeGreaterThan(24));
  const row = () => (grid.el.dom.querySelector('.w-grid-row') as HTMLElement).offsetWidth;
  // The grid fills the host, and the row is 2 pixels narrower, for the borders at both sides.
  expect([grid.getWidth(), row()]).toEqual([600, 598]);

  const height = grid.getHeight();
  host.style.display = 'none';
  // Gives the page time to notice that the part was closed, so the record is really added to a
  // hidden grid. Once opened, the grid must have grown by more than 20 pixels for the new row.
  await new Promise((resolve) => setTimeout(resolve, 50));
  store.add({ a: 2 });
  host.style.display = '';
  await vi.waitFor(() => expect(grid.getHeight()).toBeGreaterThan(height + 20));
});

test('what is as large as an element of the page follows it', async () => {
  open('width: 300px; height: 200px');
  const panel = new FormPanel({ renderTo: host, height: '100%', title: 'Form' });
  const before = panel.body.getHeight();
  host.style.width = '500px';
  // 500 less the borders of 1 pixel at each side. The height below grows by the same 60 pixels as
  // the host, since the title keeps its own.
  await vi.waitFor(() => expect(panel.body.getWidth()).toBe(498));
  host.style.height = '260px';
  await vi.waitFor(() => expect(panel.body.getHeight()).toBe(before + 60));
});

test('what fills the whole page gets the room that a column beside it leaves', async () => {
  open('position: absolute; inset: 0 0 auto 200px; height: 100vh');
  const panel = new Panel({ renderTo: host, title: 'Orders' });
  // Takes away the 200 pixels left for the column. The panel was given no size, so it has to
  // follow to the full width of the window, less 2 for its borders.
  host.style.left = '0';
  await vi.waitFor(() => expect(panel.header?.getWidth()).toBe(window.innerWidth - 2));
});

test('what changes the cell of a table that it stands in is laid out once', async () => {
  open('width: 900px');
  host.innerHTML = '<table style="width: 100%"><tr><td></td><td>some text beside</td></tr></table>';
  const renderTo = host.querySelector('td') as HTMLElement;
  const bar = new Toolbar({ renderTo, items: [{ text: 'New' }, '->', { text: 'Delete' }] });
  // Watched only after the toolbar has been rendered, so any call counts as a second layout. The
  // width of the cell depends on what it contains, and following each change of it could go on in
  // a circle.
  const updateLayout = vi.spyOn(bar, 'updateLayout');
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(updateLayout).not.toHaveBeenCalled();
});

test.each([
  ['row', 'offsetWidth'],
  ['column', 'offsetHeight'],
] as const)('what stands beside a component in a %s gets its room back', async (direction, size) => {
  open(`display: flex; flex-direction: ${direction}; width: 400px; height: 400px`);
  host.innerHTML = '<div style="flex: 1"></div><div style="flex-basis: 150px"></div>';
  const [renderTo, side] = host.children as unknown as [HTMLElement, HTMLElement];
  new Panel({ renderTo, height: '100%', layout: 'fit', items: [{ title: 'Orders' }] });
  // Without its neighbour the host of the panel grows from 250 to 400 pixels, and the panel with
  // it. When the neighbour comes back, a panel that kept its 400 would squeeze it below its 150.
  for (const display of ['none', '']) {
    side.style.display = display;
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  expect(side[size]).toBe(150);
});

test('a component that the page hides itself keeps its size', async () => {
  open('width: 300px');
  const resize = vi.fn();
  const [first, second] = [1, 2].map(() => new FormPanel({ renderTo: host, height: 50 })) as [
    FormPanel,
    FormPanel,
  ];
  first.on({ resize });
  // The first is hidden in the first round and shown again in the second, while the other is
  // hidden. Neither change may count as a new size of 0 or a return from it.
  for (const hidden of [first, second]) {
    first.el.dom.style.display = second.el.dom.style.display = '';
    hidden.el.dom.style.display = 'none';
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  expect(resize).not.toHaveBeenCalled();
});

test('where the page has thrown elements away, all others still follow the window', async () => {
  open('');
  const [gone, kept] = ['gone', 'kept'].map((title) => {
    const renderTo = host.appendChild(document.createElement('div'));
    return new Panel({ renderTo, title, html: 'text' });
  }) as [Panel, Panel];
  // Removed behind the back of the component, which is never destroyed. The collection then clears
  // up after it, and the other panel must still hear of the window.
  gone.el.dom.remove();
  GarbageCollector.collect();
  const { innerWidth, innerHeight } = window;
  const width = host.clientWidth;
  await page.viewport(innerWidth - 100, innerHeight);
  try {
    const isFilled = () => kept.header?.getWidth() === host.clientWidth - 2;
    // The panel fills its host before the change as well, so the host must also have become
    // narrower for this to prove anything.
    await expect.poll(() => host.clientWidth < width && isFilled()).toBe(true);
  } finally {
    await page.viewport(innerWidth, innerHeight);
  }
});

test('a form that is made again in a part of the page that was thrown away has its own fields', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  open('');
  const make = () => {
    // Throws the elements of the former form away without destroying it, so the ids "here" and
    // "name" are used a second time.
    host.innerHTML = '<div id="here"></div>';
    return new FormPanel({ renderTo: 'here', items: [{ wtype: 'textfield', name: 'name', id: 'name' }] });
  };
  make();
  const form = make();
  const inputs = host.querySelectorAll('input');
  await userEvent.type(inputs[0] as HTMLElement, 'Ann');
  // The typed text arrives in the values of the new form only if its field works with the input on
  // the page and not with one left from the former form.
  expect([inputs.length, form.getForm().getValues()]).toEqual([1, { name: 'Ann' }]);
  warn.mockRestore();
});
