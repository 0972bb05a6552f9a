/*
 * Checks the border layout by building containers, mostly of 400x200, and comparing the position
 * and size of each region with numbers worked out by hand. An outline has one line for each
 * visible item, and a line that starts with a bar is a splitter, 5 pixels thick. Regions with a
 * greater weight are placed first and take the full length of their side, later ones get what is
 * left, and the center has the remainder. Further tests change regions, weights, visibility and
 * collapsed states, and look at events, saved state and what is left on a removed region.
 */
import { expect, test } from 'vitest';
import { Container, type Item, Panel, StateManager, Viewport } from '../../src';
import { outline } from '../support/outline';

/**
 * The side doubles as itemId, so tests find a region by '#west'; a second one on the same side
 * needs an itemId of its own in more.
 */
const region = (name: 'north' | 'south' | 'west' | 'east' | 'center', more: object = {}): Item => ({
  wtype: 'component',
  itemId: name,
  region: name,
  ...more,
});
const show = (items: Item[], more: object = {}): any =>
  new Container({ renderTo: document.body, width: 400, height: 200, layout: 'border', items, ...more });

test('regions surround the center at any size, the heaviest outside', () => {
  const view = show([
    region('north', { html: 'a title', margin: '0 0 4' }),
    region('west', { width: 100, split: true }),
    region('east', { width: '25%', split: true, minWidth: 80 }),
    region('south', { height: 20 }),
    region('center'),
  ]);
  const title = view.down('#north').getHeight();
  // North takes its text height plus a margin of 4, south takes 20, and the middle row has what is
  // left of 200.
  const [top, middle] = [title + 4, 200 - 20 - title - 4];
  // The 25% are taken from the width without the two splitters: 390 / 4 = 97.5, rounded to 98. The
  // center keeps 400 - 100 - 98 - 10 = 192.
  expect(outline(view)).toBe(`\
north 0,0 400x${title}
west 0,${top} 100x${middle}
| 100,${top} 5x${middle}
| 297,${top} 5x${middle}
east 302,${top} 98x${middle}
south 0,180 400x20
center 105,${top} 192x${middle}`);
  // With 30, west outweighs north and south, so it gets the full height and both of them start
  // beside its splitter at 105.
  view.down('#west').setWeight(30);
  view.setSize(250, 300);
  // A quarter of 240 would be 60, so the minimum of 80 decides the width of east, and the center
  // is left with 60.
  expect(outline(view)).toBe(`\
north 105,0 145x${title}
west 0,0 100x300
| 100,0 5x300
| 165,${top} 5x${middle + 100}
east 170,${top} 80x${middle + 100}
south 105,280 145x20
center 105,${top} 60x${middle + 100}`);
});

// The expected widths are in the order west, east, center. A center without a flex counts as 1:
// inside a padding of 10, three equal parts of 380 are 126.67 each, so the sides round up to 127
// and the center takes the remaining 126.
test.each([
  ['flex in equal parts, whatever the padding', { flex: 1 }, { flex: 1 }, { padding: 10 }, [127, 127, 126]],
  ['flex beside a width', { width: 100 }, { flex: 2 }, {}, [100, 200, 100]],
  ['percentages with fractions', { width: '33.5%' }, { width: 50 }, {}, [134, 50, 216]],
])('widths: %s', (_name, west, east, layout, widths) => {
  const items = [region('west', west), region('center'), region('east', east)];
  const view = show(items, { layout: { type: 'border', ...layout } });
  expect(['#west', '#east', '#center'].map((id) => view.down(id).getWidth())).toEqual(widths);
});

test('a container without a size of its own takes that of its regions', () => {
  const block = (width: number | null, height: number) =>
    `<div style="${width ? `width:${width}px;` : ''}height:${height}px"></div>`;
  // With no height to share, the flex of north has no effect and it stays as high as its content,
  // 30.
  const view = show(
    [
      region('north', { html: block(null, 30), margin: '0 0 4', flex: 1 }),
      region('west', { width: 100, split: true, html: block(null, 50) }),
      region('south', { height: 20, split: true }),
      region('center', { html: block(80, 90) }),
    ],
    { height: null, layout: { type: 'border', padding: 10 } },
  );
  // The height of the whole container: north with its margin, the center, the splitter, south, and
  // the padding above and below, 169 together.
  const center = 34 + 90 + 5 + 20 + 20;
  expect(outline(view)).toBe(`\
north 10,10 380x30
west 10,44 100x90
| 110,44 5x90
| 10,134 380x5
south 10,139 380x20
center 115,44 275x90`);
  expect(view.getHeight()).toBe(center);
  // West and the center share a row, so the higher one decides: 120 instead of 90 makes the
  // container 30 higher.
  view.down('#west').update(block(null, 120));
  expect([view.getHeight(), view.down('#center').getHeight()]).toEqual([center + 30, 120]);
  // 300 less padding, margin, splitter and south leaves 251, which north and the center share as
  // 126 and 125.
  view.setHeight(300);
  // Now there is something to share.
  expect(['#north', '#center'].map((id) => view.down(id).getHeight())).toEqual([126, 125]);

  // Inside an hbox the border container has to find its own width, and must ask for enough to keep
  // the text in one line.
  const items = [region('center', { html: 'Nobody breaks this line' }), region('east', { width: 100 })];
  const row = show([{ wtype: 'container', layout: 'border', items }], { layout: 'hbox' });
  const line = row.down('#center').getHeight();
  expect(row.down('#center').getWidth()).toBeGreaterThan(100);
  expect(line).toBeLessThan(30);
});

test('regions that people widened on a large screen leave the center room on a small one', () => {
  const view = show([
    region('west', { width: 900, split: true }),
    region('center', { minWidth: 60 }),
    region('east', { width: 100, split: true }),
  ]);
  // 400 less two splitters and the 60 of the center leaves 330 for the sides. The wider one gives
  // way first, so east keeps its 100 and west gets 230.
  expect(outline(view)).toBe(`\
west 0,0 230x200
| 230,0 5x200
center 235,0 60x200
| 295,0 5x200
east 300,0 100x200`);
  const west = view.down('#west');
  west.update('changed');
  // Only the shown width is cut. The configured 900 has to survive, or west could not grow back
  // below.
  expect([west.getWidth(), west.width]).toEqual([230, 900]);
  view.setWidth(200);
  // Now only 130 are left for both sides, less than twice 100, so they end up equal at 65.
  expect(['#west', '#center', '#east'].map((id) => view.down(id).getWidth())).toEqual([65, 60, 65]);
  view.setWidth(1200);
  expect(west.getWidth()).toBe(900);
});

test('a region that floats leaves the others where they are in the document', () => {
  const view = show([region('west', { width: 50 }), region('center'), region('east', { width: 20 })]);
  const [west, center] = view.items.items;
  const nodes = [...center.el.dom.parentNode.childNodes];
  // The callback stays empty because the records are fetched with takeRecords before they are
  // delivered. Comparing the nodes alone would miss one that was taken out and put back in the
  // same place.
  const moved = new MutationObserver(() => {});
  moved.observe(center.el.dom.parentNode, { childList: true });
  west.floated = 'left';
  view.updateLayout();
  // West no longer takes room: 400 less the 20 of east is 380.
  expect([center.getWidth(), [...center.el.dom.parentNode.childNodes]]).toEqual([380, nodes]);
  expect(moved.takeRecords()).toEqual([]);
  west.floated = false;
});

test('an unknown region is told with the component', () => {
  // toThrow looks for a part of the message, so the list of known regions may go on after north.
  const message = '"list": the region "middle" isn\'t one of center, north';
  expect(() => show([region('middle' as never, { id: 'list' })])).toThrow(message);
  const west = show([region('west')]).items.first();
  expect(() => west.setRegion('middle')).toThrow(`"${west.id}": the region "middle"`);
});

test('a region moves to another side with its splitter, unless somebody objects', () => {
  const view = show([
    region('north', { height: 50, split: true }),
    region('west', { width: 60 }),
    region('center'),
  ]);
  const north = view.down('#north');
  const seen: string[] = [];
  for (const name of ['beforechangeregion', 'changeregion', 'beforechangeweight', 'changeweight']) {
    north.on(name, (_north: unknown, value: unknown) => void seen.push(`${name} ${value}`));
  }
  // setRegion returns the side that the region has left.
  expect([north.setRegion('south'), north.splitter.horizontal]).toEqual(['north', true]);
  // In the south the splitter lies above its region, at 200 - 50 - 5 = 145, and therefore comes
  // before it in the outline.
  expect(outline(view)).toBe('| 0,145 400x5\nnorth 0,150 400x50\nwest 0,0 60x145\ncenter 60,0 340x145');
  // In the south the layout sets the width, so north needs one of its own before it moves to the
  // east. It keeps its weight there, and so gets the full height.
  north.setWidth(80);
  north.setRegion('east');
  expect(outline(view)).toBe('| 315,0 5x200\nnorth 320,0 80x200\nwest 0,0 60x200\ncenter 60,0 255x200');
  // This splitter is dragged sideways, so vertical panning is left to the browser.
  expect(north.splitter.el.dom.style.touchAction).toContain('pan-y');
  const before = north.setWeight(5);
  expect([before, north.getState()]).toEqual([20, expect.objectContaining({ region: 'east', weight: 5 })]);
  // These listeners come after the recording ones, so a refused change is still seen with its
  // first event, but not with its second.
  north.on({ beforechangeregion: () => false, beforechangeweight: () => false });
  north.setRegion('west');
  north.setWeight(100);
  expect([north.region, north.weight]).toEqual(['east', 5]);
  // The events before a change carry the new value, those after it the old one.
  expect(seen).toEqual([
    'beforechangeregion south',
    'changeregion north',
    'beforechangeregion east',
    'changeregion south',
    'beforechangeweight 5',
    'changeweight 20',
    'beforechangeregion west',
    'beforechangeweight 100',
  ]);
});

test('a region with a kept state comes back where it was', () => {
  const saved: Record<string, object> = {};
  // The manager is shared, so its provider is kept here and put back at the end.
  const provider = StateManager.getProvider();
  StateManager.setProvider({
    get: (name: string) => saved[name],
    set: (name: string, state: object) => void (saved[name] = state),
  } as never);
  const make = () =>
    show([
      region('west', { id: 'list', width: 50, height: 30, stateful: true, saveDelay: 0 }),
      region('center'),
    ]);
  const view = make();
  view.down('#list').setRegion('south');
  // The second container uses the id 'list' again, so the first one has to be gone.
  view.destroy();
  expect(outline(make()).split('\n')[0]).toBe('west 0,170 400x30');
  StateManager.setProvider(provider);
});

test('regions that come, hide and go take their splitters along', () => {
  const view = show([
    region('west', { width: 100, split: true }),
    region('center'),
    region('east', { width: 50, collapseMode: 'mini' }),
  ]);
  const { layout } = view;
  const west = view.down('#west');
  const { splitter } = west;
  // Small ones have a splitter only to come back by.
  expect([splitter.hidden, view.down('#east').splitter.hidden]).toEqual([false, true]);
  // The splitter goes with its region, so the center starts at 0 and not at 5.
  west.hide();
  expect(outline(view)).toBe('center 0,0 350x200\neast 350,0 50x200');
  west.show();
  // The weight of -30 makes south the innermost region: it lies only under the center, between
  // west and east.
  view.add(region('south', { height: 30, weight: -30, split: { defaultSplitMin: 10 } }));
  expect(view.down('#south').splitter.defaultSplitMin).toBe(10);
  expect(outline(view)).toBe(`\
west 0,0 100x200
| 100,0 5x200
center 105,0 245x165
east 350,0 50x200
| 105,165 245x5
south 105,170 245x30`);
  // West is removed without being destroyed, so its splitter and what the layout has written on it
  // must go.
  view.remove(west, false);
  const { left, top } = west.el.dom.style;
  expect([splitter.destroyed, west.isHorz, left, top]).toEqual([true, undefined, '', '']);
  west.destroy();
  view.remove('center');
  expect([layout.centerRegion, outline(view).split('\n')[0]]).toEqual([null, 'east 350,0 50x200']);
});

test('each splitter knows whose room its region takes', () => {
  const view = show([
    region('north', { height: 20, split: true }),
    region('west', { width: 50, split: true, weight: 5 }),
    region('west', { itemId: 'inner', width: 50, weight: 15 }),
    region('east', { width: 50, split: true }),
    region('center'),
  ]);
  const neighbors = ['#north', '#west', '#east'].map((id) =>
    view
      .down(id)
      .splitter.neighbors.map((each: any) => each.itemId)
      .join(' '),
  );
  // North weighs more than the others, so all four give up height for it. West with 5 lies inside
  // inner with 15, so its width is taken from the center alone.
  expect(neighbors).toEqual(['inner west east center', 'center', 'center']);
  expect(
    ['west', 'center'].map((name) => [view.layout.getMinWeight(name), view.layout.getMaxWeight(name)]),
  ).toEqual([
    [5, 15],
    [0, 0],
  ]);
});

test('a collapsed region leaves its place to its placeholder', () => {
  const view = show([region('west', { flex: 1, split: true }), region('center')]);
  const west = view.down('#west');
  expect(outline(view)).toBe('west 0,0 198x200\n| 198,0 5x200\ncenter 203,0 197x200');
  // A plain component can't collapse, so the state is put on by hand. The strip is looked up at
  // each call because it doesn't exist yet.
  Object.assign(west, { collapsed: 'left', getPlaceholder: () => view.down('#strip') });
  west.hide();
  view.insert(0, { wtype: 'component', itemId: 'strip', width: 24, placeholderFor: west });
  // West is hidden, but its splitter stays, now beside the strip: the center gets 400 - 24 - 5 =
  // 371.
  expect(outline(view)).toBe('strip 0,0 24x200\n| 24,0 5x200\ncenter 29,0 371x200');
  west.collapsed = false;
  view.remove('strip');
  west.show();
  expect(outline(view)).toBe('west 0,0 198x200\n| 198,0 5x200\ncenter 203,0 197x200');
});

test('regions of the whole page are marked', () => {
  const view = new Viewport({ layout: 'border', items: [region('center')] });
  expect(view.down('#center').isViewportBorderChild).toBe(true);
});

test('a container that scrolls is as large as its regions need it, beside the scroll bars', () => {
  const items = () => [
    region('north', { height: 80 }),
    region('west', { width: 60 }),
    region('south', { height: 50 }),
    region('center', { minHeight: 120 }),
  ];
  const view = show(items(), { scrollable: true });
  // The regions need 80 + 120 + 50 = 250 of height but have 200, so a scroll bar appears and
  // narrows them.
  const width = view.el.dom.clientWidth;
  expect(width).toBeLessThan(400);
  expect(outline(view)).toBe(`\
north 0,0 ${width}x80
west 0,80 60x120
south 0,200 ${width}x50
center 60,80 ${width - 60}x120`);
  view.setHeight(300);
  // At 300 nothing has to scroll, and no trace of the bar may remain compared with a container
  // built at that size.
  expect(outline(view)).toBe(outline(show(items(), { scrollable: true, height: 300 })));
});

test('a region without a width is as wide as its text at once', () => {
  const html = 'Nobody has been there since the end of the last year';
  const items = [region('west', { wtype: 'panel', html }), region('center')];
  const view: any = new Panel({ renderTo: document.body, width: 900, height: 200, layout: 'border', items });
  const width = view.down('#west').getWidth();
  expect(width).toBeGreaterThan(200);
  // A second layout must not find another width, or the region would jump at the first update.
  view.updateLayout();
  expect(view.down('#west').getWidth()).toBe(width);
});

test('a hidden region stays so when it collapses and expands, and shows as it was left', () => {
  const west: Item = { wtype: 'panel', itemId: 'west', region: 'west', title: 'West', width: 100 };
  const view = show([{ ...west, hidden: true, collapsible: true, animCollapse: false }, region('center')]);
  const [panel, center] = [view.down('#west'), view.down('#center')];
  // Collapsing while hidden must not bring up the placeholder, which would take room from the
  // center.
  panel.collapse();
  expect([center.getWidth(), panel.isVisible()]).toEqual([400, false]);
  panel.expand();
  expect([center.getWidth(), panel.isVisible()]).toEqual([400, false]);
  panel.collapse();
  panel.show();
  // Showing the region now shows its placeholder, as it was collapsed in the meantime.
  expect([center.getWidth(), panel.collapsed]).toEqual([400 - panel.placeholder.getWidth(), 'left']);
  panel.expand();
  expect(center.getWidth()).toBe(300);
});

test('a region that collapses to nothing has a splitter until it is open again', async () => {
  const view: any = new Container({
    renderTo: document.body,
    width: 400,
    height: 100,
    layout: 'border',
    items: [
      {
        wtype: 'panel',
        region: 'west',
        width: 100,
        collapsible: true,
        collapseMode: 'mini',
        collapsed: true,
        animCollapse: 20,
      },
      { wtype: 'component', region: 'center' },
    ],
  });
  const [west, splitter, center] = view.items.items;
  expect(splitter.isVisible()).toBe(true);
  west.expand();
  // The animation takes 20 ms, so the end is polled: the splitter is gone and its 5 pixels belong
  // to the center again.
  await expect.poll(() => [splitter.isVisible(), center.getWidth()]).toEqual([false, 300]);
});
