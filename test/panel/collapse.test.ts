/*
 * Pins down how panels collapse and expand: on their own, in a box, and as regions of a border
 * layout, where a placeholder bar stands in for the panel and the panel can float out beside it.
 * `make` renders a single panel and `regions` a viewport with a west and a center region, the west
 * one built on the same `config`. Tests attach `listen` before they act, as it records just what
 * is fired afterwards, then compare the order of events with sizes and visibility. Animation is
 * off in `config`; tests that turn it on have to poll for the end or check what cuts it short.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Container,
  GlobalEvents,
  Panel,
  type PanelOptions,
  resumeLayouts,
  StateManager,
  suspendLayouts,
  Viewport,
} from '../../src';
import { clock } from '../support/clock';

const names = [
  'beforecollapse',
  'collapse',
  'beforeexpand',
  'expand',
  'beginfloat',
  'endfloat',
  'float',
  'unfloat',
];

/** Notes the panel's events. */
function listen(panel: any): string[] {
  // The array is handed out live and keeps growing, so a test can poll it, or empty it between
  // steps.
  const told: string[] = [];
  for (const name of names) {
    // `void` drops the number that `push` returns, so the listener gives back undefined and has no
    // say in the 'before' events, where false is a veto.
    panel.on(name, () => void told.push(name));
  }
  return told;
}

const config = { title: 'T', width: 300, height: 200, collapsible: true, animCollapse: false, html: 'text' };
/**
 * Later keys win: `more` can replace anything in `config`, even `renderTo`.
 */
const make = (more: Partial<PanelOptions> = {}): any =>
  new Panel({ renderTo: document.body, ...config, ...more });
const sizeOf = (panel: any) => [panel.getWidth(), panel.getHeight()];
/**
 * What a collapsed panel measures in pixels along the direction of the collapse: its height
 * towards the top, its width towards the left.
 */
const barSize = 34;

test('a panel collapses to its header and expands again', async () => {
  // The minimum height of 50 is more than the 34 of the bar, so it must not apply while the panel
  // is collapsed, and it has to be back at 50 afterwards.
  const panel = make({ minHeight: 50, dockedItems: [{ wtype: 'component', height: 20 }] });
  const told = listen(panel);
  const tool = panel.header.tools['collapse-top'];
  await userEvent.click(tool.el.dom);
  expect([panel.collapsed, sizeOf(panel), tool.type, tool.el.dom.getAttribute('aria-label')]).toEqual([
    'top',
    [300, barSize],
    'expand-bottom',
    'Expand panel',
  ]);
  expect([panel.body.isVisible(true), panel.header.isVisible(true)]).toEqual([false, true]);
  // Collapsing what is collapsed does nothing: the list of events below holds one pair for
  // collapsing and one for expanding.
  panel.collapse();
  await userEvent.click(tool.el.dom);
  expect([panel.collapsed, sizeOf(panel), tool.type, panel.minHeight]).toEqual([
    false,
    [300, 200],
    'collapse-top',
    50,
  ]);
  expect([panel.body.isVisible(true), told]).toEqual([
    true,
    ['beforecollapse', 'collapse', 'beforeexpand', 'expand'],
  ]);
});

test('towards another side a bar of its own stays, one for each side', () => {
  const panel = make();
  panel.collapse('left');
  const bar = panel.reExpander;
  // The header lies along the top, so it cannot serve as a bar at the left. A separate header,
  // `reExpander`, is docked there, and its tool points the way the panel will open.
  expect([sizeOf(panel), bar.dock, bar.expandTool.type]).toEqual([[barSize, 200], 'left', 'expand-right']);
  panel.expand();
  panel.collapse('top');
  // Towards the top the panel's own header serves again, so the bar made for the left is destroyed
  // and not kept for later.
  expect([sizeOf(panel), bar.destroyed, panel.reExpander]).toEqual([[300, barSize], true, undefined]);
  panel.expand();
  panel.collapse('right');
  expect([panel.reExpander.dock, panel.reExpander.isVisible()]).toEqual(['right', true]);
  panel.expand();
  // After expanding, the bar for the right still exists but is hidden. It is a collapse towards a
  // different side that removes it.
  expect([sizeOf(panel), panel.reExpander.isVisible()]).toEqual([[300, 200], false]);
  expect(() => panel.findReExpander('up')).toThrow('must be passed a valid collapseDirection');
});

test('a line is all that stays in mini mode', () => {
  const panel = make({ collapseMode: 'mini' });
  panel.collapse();
  // In mini mode even a collapse towards the header's own side uses a `reExpander`, one pixel
  // high, and the header disappears.
  expect([panel.reExpander.getHeight(), panel.header.el.isVisible(true)]).toEqual([1, false]);
});

test('a panel as wide as its content keeps that width while it is collapsed', () => {
  const panel = make({
    width: undefined,
    floating: true,
    autoShow: true,
    html: '<i style="padding-left:200px"></i>',
  });
  // Without a set width the content decides. Collapsing hides the content, so the measured width
  // has to be held meanwhile, and released on expanding: 100 pixels more padding must then make
  // the panel 100 pixels wider.
  const { width } = panel.getSize();
  panel.collapse();
  expect(sizeOf(panel)).toEqual([width, barSize]);
  panel.expand();
  panel.setHtml('<i style="padding-left:300px"></i>');
  expect(panel.getWidth()).toBe(width + 100);
});

test('with animation the step ends after the movement', async () => {
  const panel = make({ animCollapse: 60 });
  const told = listen(panel);
  panel.collapse();
  panel.expand();
  // The call to `expand` comes while the collapse is still moving and is ignored, which is why the
  // events below stop at 'collapse'. The counter stands at 1, not 2.
  expect([panel.isCollapsingOrExpanding, panel.hasCls('w-animating-size')]).toEqual([1, true]);
  await expect.poll(() => told).toEqual(['beforecollapse', 'collapse']);
  // The duration is still 60 here, so the next expansion is animated as well.
  expect([sizeOf(panel), panel.hasCls('w-animating-size'), panel.animCollapse]).toEqual([
    [300, barSize],
    false,
    60,
  ]);
  panel.expand();
  await expect.poll(() => told.at(-1)).toBe('expand');
  expect([sizeOf(panel), panel.isCollapsingOrExpanding]).toEqual([[300, 200], 0]);
  // Half-way it can go altogether.
  panel.collapse().destroy();
  // `collapse` returns the panel at once, so it was destroyed with the animation under way. The
  // optional chaining allows for a destroyed panel that has given up its element.
  expect([panel.destroyed, panel.el?.dom?.isConnected ?? false]).toEqual([true, false]);
});

test('listeners and owners can be against it', () => {
  const panel = make();
  // With `destroyable`, `on` returns a handle whose `destroy` removes the listener again.
  const veto = panel.on({ beforecollapse: () => false, destroyable: true });
  expect(panel.collapse().collapsed).toBe(false);
  veto.destroy();
  const view: any = new Container({ renderTo: document.body, items: [config] });
  // The layout of the owner is asked as well, and false from this hook stops the collapse just as
  // a listener's false does.
  view.layout.onBeforeComponentCollapse = () => false;
  expect(view.items.first().collapse().collapsed).toBe(false);
  // Here the listener destroys the panel in the middle of the call. `collapse` must notice that,
  // leave the rest undone and still return the panel.
  const gone = make({ listeners: { beforecollapse: (each) => each.destroy() } });
  expect(gone.collapse().destroyed).toBe(true);
});

test('nobody waits for a layout that will not come', () => {
  const panel = make({ hidden: true });
  const told = listen(panel);
  panel.collapse();
  panel.expand();
  panel.collapse();
  // A hidden panel gets no layout that could finish a step, so each call has to finish by itself.
  // Three calls with two events each make the six counted below, and `show` adds none.
  expect(panel.isCollapsingOrExpanding).toBe(0);
  panel.show();
  expect([sizeOf(panel), told.length]).toEqual([[300, barSize], 6]);
  panel.expand();
  expect(sizeOf(panel)).toEqual([300, 200]);

  const other = make();
  const tellings = listen(other);
  suspendLayouts();
  other.collapse();
  other.expand();
  other.collapse();
  other.expand();
  // None of the four steps could be laid out while layouts were suspended. After this one run the
  // counter must be back at 0, with both expansions told and the last call deciding the state.
  resumeLayouts(true);
  expect([sizeOf(other), other.isCollapsingOrExpanding, other.collapsed]).toEqual([[300, 200], 0, false]);
  expect(tellings.filter((name) => name === 'expand')).toHaveLength(2);
});

test('in a box the others take the room', () => {
  const view: any = new Container({
    renderTo: document.body,
    width: 200,
    height: 400,
    layout: { type: 'vbox', align: 'stretch' },
    items: [
      { ...config, height: undefined, flex: 1 },
      { ...config, height: undefined, flex: 1 },
    ],
  });
  const heights = () => view.items.items.map((item: any) => item.getHeight());
  const [first] = view.items.items;
  first.collapse();
  // A flex would stretch the collapsed panel again, so it is taken away while the panel is reduced
  // along the box. The other one gets what is left: 400 - 34 = 366.
  expect([heights(), first.flex]).toEqual([[barSize, 400 - barSize], undefined]);
  first.expand();
  expect([heights(), first.flex]).toEqual([[200, 200], 1]);
  first.collapse('left');
  // In a vertical box a collapse to the left changes the width and not the height, so the flex
  // stays in force.
  expect(first.flex).toBe(1);
  first.expand();
  expect([heights(), first.getWidth()]).toEqual([[200, 200], 200]);
});

test('a panel starts collapsed, and expands to its size', () => {
  const told: string[] = [];
  const listener = GlobalEvents.on({ expand: () => void told.push('page'), destroyable: true }) as any;
  const panel = make({ collapsed: true, listeners: { collapse: () => told.push('collapse') } });
  // Starting collapsed is a state and not an action: the 'collapse' listener is not called, as the
  // list of events below shows. The first expansion is a real one and also reaches `GlobalEvents`.
  expect([sizeOf(panel), panel.collapsed, panel.body.isVisible(true)]).toEqual([
    [300, barSize],
    'top',
    false,
  ]);
  panel.expand();
  listener.destroy();
  expect([sizeOf(panel), panel.body.isVisible(true), told]).toEqual([[300, 200], true, ['page']]);
  const late: any = new Panel(config);
  // Collapsing before rendering works too, and the panel is then drawn collapsed from the start.
  late.collapse();
  late.render(document.body);
  expect(sizeOf(late)).toEqual([300, barSize]);
});

// Each row holds the configured height, the height set during the collapse and the height expected
// in the end. Half of the host's 300 pixels is 150, so the percentage must survive and not be
// turned into the pixels measured at some moment.
test.each([
  ['a height set meanwhile', 200, 120, 120],
  ['a share of what is around it', '50%', undefined, 150],
])('a panel expands to %s', (_, given, meanwhile, height) => {
  const host = document.body.appendChild(document.createElement('div'));
  host.style.height = '300px';
  const panel = make({ renderTo: host, height: given });
  panel.collapse();
  panel.setHeight(meanwhile);
  // A height set now is kept for later and must not stretch the bar.
  expect(sizeOf(panel)).toEqual([300, barSize]);
  panel.expand();
  expect(sizeOf(panel)).toEqual([300, height]);
  panel.destroy();
  host.remove();
});

test('titles collapse panels that are told so, tools come later', async () => {
  const panel = make({ titleCollapse: true, hideCollapseTool: true });
  await userEvent.click(panel.header.getTitle().el.dom);
  expect(panel.collapsed).toBe('top');
  await userEvent.click(panel.header.getTitle().el.dom);
  expect(panel.collapsed).toBe(false);
  const other = make({ collapsible: false });
  // The panel was drawn without a collapse tool, so this call has to add one to the finished
  // header. Turning the option off again hides the tool.
  other.setCollapsible(true);
  await userEvent.click(other.collapseTool.el.dom);
  expect(other.collapsed).toBe('top');
  other.setCollapsible(false);
  expect(other.collapseTool.isVisible()).toBe(false);
});

test('state holds the collapse and the size behind it', () => {
  const id = 'panel-state';
  const panel = make({ stateful: true, stateId: id, height: 300 });
  panel.setHeight(250);
  panel.collapse();
  panel.saveState();
  const state = StateManager.get(id);
  // The height saved is the 250 to expand to, not the 34 that the panel has on screen at this
  // moment.
  expect(state).toMatchObject({ height: 250, collapsed: { height: 250, 'last.height': 250 } });
  panel.destroy();
  const again = make({ stateful: true, stateId: id, height: 300 });
  // The state wins over the config: the new panel starts collapsed although its config does not
  // say so, and later opens to 250 instead of 300.
  expect([again.collapsed, sizeOf(again)]).toEqual(['top', [300, barSize]]);
  again.expand();
  expect(sizeOf(again)).toEqual([300, 250]);
  // The state outlives the panels, so it is removed here lest another panel with this id pick it
  // up.
  StateManager.clear(id);
});

/**
 * The border layout sets the height of the west region, hence `height: undefined`. `west` is
 * spread last and can replace even the region, while the item id stays 'west' unless it is
 * replaced too.
 */
const regions = (west: Partial<PanelOptions> = {}): any =>
  new Viewport({
    layout: 'border',
    items: [
      { region: 'west', itemId: 'west', ...config, width: 200, height: undefined, split: true, ...west },
      { region: 'center', title: 'C', itemId: 'center', html: 'center' },
    ],
  });

test('a region collapses to a bar in its place', () => {
  const view = regions();
  const west = view.down('#west');
  const center = view.down('#center');
  const told = listen(west);
  west.collapse();
  const { placeholder } = west;
  // The element is hidden, yet `west.isVisible()` is true, because the bar stands in for the
  // panel. Code that needs to know what is on screen has to ask the element.
  expect([west.el.isVisible(), placeholder.isVisible(), west.isVisible()]).toEqual([false, true, true]);
  expect([placeholder.placeholderFor, placeholder.getHeight()]).toEqual([west, view.getHeight()]);
  expect(center.getX()).toBeLessThan(50);
  expect(told).toEqual(['beforecollapse', 'beginfloat', 'collapse', 'endfloat']);
  // The title is set on the panel but has to show on the bar, which is a component of its own.
  west.setTitle('New');
  expect(placeholder.el.dom.textContent).toContain('New');
  west.hide();
  // Hiding the region takes the bar and the splitter along, so the center starts at 0. Showing it
  // brings back the bar and not the panel, since the region is still collapsed.
  expect([placeholder.isVisible(), west.splitter.isVisible(), center.getX()]).toEqual([false, false, 0]);
  west.show();
  expect([placeholder.isVisible(), west.splitter.isVisible(), west.el.isVisible()]).toEqual([
    true,
    true,
    false,
  ]);
  // This empties the very array that the listeners push to. Assigning a new one would cut the test
  // off from later events.
  told.length = 0;
  west.expand();
  expect([west.getWidth(), placeholder.isVisible(), west.el.isVisible()]).toEqual([200, false, true]);
  expect(told).toEqual(['beforeexpand', 'expand', 'endfloat']);
});

test('the keyboard follows from the panel to its bar and back', async () => {
  const view = regions({ animCollapse: 30 });
  const west = view.down('#west');
  const { collapseTool } = west;
  const told = listen(west);
  collapseTool.focus();
  await userEvent.keyboard('{Enter}');
  // The placeholder may not exist yet when polling starts, hence the optional chaining. The focus
  // has to land on the bar's tool, otherwise the second Enter would not reach it.
  await expect.poll(() => west.placeholder?.expandTool.hasFocus).toBe(true);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => told.slice(-2)).toEqual(['expand', 'endfloat']);
  expect([collapseTool.hasFocus, west.placeholder.el.isVisible()]).toEqual([true, false]);
  const { ariaEl } = west.placeholder.expandTool;
  expect([ariaEl.dom.getAttribute('role'), ariaEl.dom.getAttribute('aria-label')]).toEqual([
    'button',
    'Expand panel',
  ]);
  expect(west.ariaEl.dom.getAttribute('aria-expanded')).toBe('true');
});

test('the focus stays where people see it when a panel collapses in its own place', async () => {
  const panel = make({ items: [{ wtype: 'component', autoEl: 'input', focusable: true }] });
  const { collapseTool } = panel;
  panel.items.first().focus();
  panel.collapse();
  // The focus was in the body, which is now hidden. It goes to something still on screen: the
  // header's tool here, the bar's tool after a collapse to the left, and the splitter in mini
  // mode.
  expect(collapseTool.hasFocus).toBe(true);
  panel.expand();
  panel.collapse('left');
  expect(panel.reExpander.expandTool.hasFocus).toBe(true);
  await userEvent.keyboard('{Enter}');
  expect([panel.collapsed, collapseTool.hasFocus]).toEqual([false, true]);
  const view = regions({ collapseMode: 'mini' });
  const west = view.down('#west');
  west.collapseTool.focus();
  west.collapse();
  expect(west.splitter.hasFocus).toBe(true);
});

test('a panel without a header gets none by collapsing', () => {
  const panel = make({ header: false });
  panel.collapse();
  panel.expand();
  // The text of the whole element is just the body's, so no header with the title 'T' was made on
  // the way.
  expect([sizeOf(panel), panel.el.dom.textContent]).toEqual([[300, 200], 'text']);
});

test('a collapsed region floats out, stays while it is used and goes back', async () => {
  clock.stop();
  const view = regions({ animCollapse: 30 });
  const west = view.down('#west');
  const center = view.down('#center');
  // With null the panel chooses the side itself, here 'left', and false skips the animation for
  // this one call.
  west.collapse(null, false);
  const { placeholder } = west;
  const told = listen(west);
  const room = center.getX();
  const resized = vi.fn();
  center.on('resize', resized);
  await userEvent.click(placeholder.getTitle().el.dom);
  await expect.poll(() => told).toEqual(['beginfloat', 'endfloat', 'float']);
  // The panel comes out at its full 200 pixels, starting where the center starts. It lies over the
  // center, which is neither moved nor resized.
  expect([west.getWidth(), west.getHeight(), west.getX()]).toEqual([200, view.getHeight(), room]);
  // While the panel floats, `collapsed` reads false although the region is still collapsed in the
  // layout. `floatedFromCollapse` remembers the side to go back to.
  expect([west.floated, west.floatedFromCollapse, west.collapsed]).toEqual(['left', 'left', false]);
  expect([center.getX(), resized.mock.calls.length]).toEqual([room, 0]);
  await userEvent.hover(west.body.dom);
  await userEvent.hover(center.header.el.dom);
  await userEvent.hover(west.body.dom);
  clock.pass(600);
  // The pointer left for the center but came back before the time passed, which calls off the
  // return to the bar.
  expect(west.floated).toBe('left');
  await userEvent.hover(center.header.el.dom);
  await expect.poll(() => told.slice(3)).toEqual(['beginfloat', 'unfloat', 'endfloat']);
  // The height given to the panel for floating must be cleared again, or the layout would take it
  // for a configured one.
  expect([west.collapsed, west.el.isVisible(), west.height]).toEqual(['left', false, undefined]);
});

test('a region that floats stays as long as somebody types in it', async () => {
  clock.stop();
  const view = regions({ animCollapse: 10, items: [{ wtype: 'combobox', store: ['Trier'] }] });
  const west = view.down('#west');
  const center = view.down('#center').header.el.dom;
  west.collapse(null, false);
  west.floatCollapsedPanel();
  await expect.poll(() => west.isSliding).toBe(false);
  await userEvent.click(west.down('combobox').inputEl.dom);
  await userEvent.hover(center);
  clock.pass(1000);
  await userEvent.keyboard('Tri');
  // The pointer has been outside for long enough, but the focus is in the field and holds the
  // panel open. Clicking the center takes the focus away and lets it go back.
  expect([west.floated, west.down('combobox').getRawValue()]).toEqual(['left', 'Tri']);
  await userEvent.click(center);
  clock.pass(1000);
  expect(west.floated).toBe(false);
});

test('a floated region stays beside its bar when that moves', async () => {
  const view = regions({ animCollapse: 10, region: 'east' });
  const east = view.down('#west');
  east.collapse(null, false);
  east.floatCollapsedPanel();
  await expect.poll(() => east.isSliding).toBe(false);
  // Right edge, splitter and width: when the view gets 100 pixels narrower, the first two must
  // move by 100 and the width must stay.
  const places = () => [east.getX() + east.getWidth(), east.splitter.getX(), east.getWidth()];
  const [edge = 0, ...others] = places();
  view.setWidth(view.getWidth() - 100);
  expect(places()).toEqual([edge - 100, (others[0] as number) - 100, others[1]]);
});

test('a floated region expands where it is, and hides at once', async () => {
  const view = regions({ animCollapse: 30 });
  const west = view.down('#west');
  west.collapse(null, false);
  const told = listen(west);
  const veto = west.on({ beginfloat: () => false, destroyable: true });
  // The veto on 'beginfloat' stops the panel before anything has changed, so it can float normally
  // once the listener is gone.
  west.floatCollapsedPanel();
  expect(west.floated).toBe(false);
  veto.destroy();
  const float = async () => {
    west.floatCollapsedPanel();
    await expect.poll(() => told.at(-1)).toBe('float');
    told.length = 0;
  };
  await float();
  west.expand();
  await expect.poll(() => told.at(-1)).toBe('endfloat');
  // Expanding from the floating state ends that first, with 'unfloat', and then slides the panel
  // into its place in the layout.
  expect(told).toEqual(['beforeexpand', 'unfloat', 'beginfloat', 'expand', 'endfloat']);
  expect([west.getX(), west.getWidth(), west.placeholder.isVisible()]).toEqual([0, 200, false]);
  west.collapse(null, false);
  told.length = 0;
  await float();
  west.hide();
  // No polling here: hiding skips the way back, and both closing events have been told by the time
  // `hide` returns.
  expect([told, west.el.isVisible(), west.placeholder.isVisible()]).toEqual([
    ['unfloat', 'endfloat'],
    false,
    false,
  ]);
});

test('hiding a region ends whatever it is doing', async () => {
  // Five seconds are far longer than the test takes, so each result below comes from `hide`
  // cutting the movement short and not from an animation that happened to finish.
  const view = regions({ animCollapse: 5000 });
  const west = view.down('#west');
  const seen = () => [west.el.isVisible(), west.placeholder.isVisible(), west.isCollapsingOrExpanding];
  west.collapse();
  west.hide();
  // The interrupted collapse counts as done: the side is kept, the counter is back at 0, and
  // neither panel nor bar is seen.
  expect([west.collapsed, ...seen()]).toEqual(['left', false, false, 0]);
  west.show();
  west.floatCollapsedPanel();
  west.hide();
  expect([west.floated, west.isSliding, ...seen()]).toEqual([false, false, false, false, 0]);
  west.show();
  west.expand();
  west.hide();
  expect([west.collapsed, ...seen()]).toEqual([false, false, false, 0]);
  west.show();
  expect([west.getWidth(), west.el.isVisible()]).toEqual([200, true]);
});

test('the center collapses to its header, and regions that share the room take it', () => {
  const view = regions({ width: null, flex: 1 });
  // The gap skips the splitter that the layout has put between the two regions.
  const [west, , center] = view.items.items;
  center.collapse('left', false);
  expect([center.collapsed, center.isCollapsingOrExpanding, center.getWidth()]).toEqual(['left', 0, barSize]);
  // With a flex and no width, the west region takes all that the center gives up, less the bar and
  // the splitter.
  expect(west.getWidth()).toBe(view.getWidth() - barSize - west.splitter.getWidth());
  center.expand(false);
  // The two share the room equally, but an odd number of pixels leaves one of them a pixel wider.
  expect(Math.abs(center.getWidth() - west.getWidth())).toBeLessThanOrEqual(1);
});

test('a region that slides while it moves to another side ends up there', () => {
  const view = regions({ animCollapse: 5000 });
  const west = view.down('#west');
  const height = view.getHeight();
  const seen = () => {
    // A collapsed region is seen through its placeholder, so the position has to be read from
    // there.
    const shown = west.collapsed ? west.placeholder : west;
    return [west.collapsed, west.isCollapsingOrExpanding, west.el.isVisible(), shown.getY()];
  };
  west.collapse();
  west.setRegion('south');
  // The side of the collapse follows the region: 'south' makes it 'bottom', and the bar stands 34
  // pixels above the lower edge. The running animation must end first, or it would move the panel
  // back.
  expect(seen()).toEqual(['bottom', 0, false, height - barSize]);
  west.expand();
  west.setRegion('north');
  expect(seen()).toEqual([false, 0, true, 0]);
  west.setRegion('south');
  west.collapse();
  west.floatCollapsedPanel();
  west.setRegion('north');
  // Moving a region while it floats ends the floating too and leaves it collapsed, now towards the
  // top.
  expect([west.floated, ...seen()]).toEqual([false, 'top', 0, false, 0]);
});

test('a region collapsed to its header turns with the side that it moves to', () => {
  const view = regions({ collapseMode: 'header' });
  const west = view.down('#west');
  west.collapse();
  west.setRegion('south');
  // In header mode the panel itself stays as the bar, so it has to turn from upright to lying when
  // it moves to the south.
  expect([west.collapsed, ...sizeOf(west)]).toEqual(['bottom', view.getWidth(), barSize]);
  west.setRegion('east');
  west.expand();
  // The width of 200 from before the collapse is still known after a stay at the bottom.
  expect(sizeOf(west)).toEqual([200, view.getHeight()]);
});

test('a region collapses where nobody sees it', () => {
  const page = {
    layout: 'border',
    items: [{ region: 'west', ...config, animCollapse: 5000 }, { region: 'center' }],
  };
  const view: any = new Container({
    renderTo: document.body,
    height: 200,
    layout: 'card',
    items: [page, {}],
  } as never);
  const west = view.down('[region=west]');
  view.setActiveItem(1);
  // The page is on the card that is not shown, so there is nothing to animate. The collapse must
  // be complete when the card comes back, despite the five seconds in the config.
  west.collapse();
  view.setActiveItem(0);
  expect([west.el.isVisible(), west.placeholder.getWidth()]).toEqual([false, barSize]);
});

test('a region expands again though its bar was never drawn', () => {
  const west = regions({ animCollapse: true }).down('#west');
  suspendLayouts();
  west.collapse();
  // No layout has run since the collapse, so the bar has no element on the page that the expansion
  // could start from.
  west.expand();
  resumeLayouts(true);
  expect([west.el.isVisible(), west.getWidth(), west.placeholder.isVisible()]).toEqual([true, 200, false]);
});

test('a region that starts collapsed knows its size when it floats', async () => {
  const view = regions({ region: 'east', collapsed: true, width: '25%', animCollapse: 30 });
  const west = view.down('#west');
  const told = listen(west);
  expect(west.placeholder.isVisible()).toBe(true);
  west.floatCollapsedPanel();
  await expect.poll(() => told.at(-1)).toBe('float');
  // The region was never laid out open, so there is no earlier width to go by. It has to be worked
  // out from the 25 percent of the view.
  expect(Math.abs(west.getWidth() - view.getWidth() / 4)).toBeLessThan(5);
  // From left to right come the floating panel, the splitter and the bar, with the panel ending
  // exactly where the splitter begins.
  expect(west.el.getRegion().right).toBe(west.splitter.getX());
  expect(west.splitter.getX()).toBeLessThan(west.placeholder.getX());
});

test('a hidden region that starts collapsed gets its bar when it is shown', () => {
  const view = regions({ collapsed: true, hidden: true });
  const west = view.down('#west');
  // Hidden counts for more than collapsed: there is no bar, and the center begins at 0.
  expect([west.isVisible(), view.down('#center').getX()]).toEqual([false, 0]);
  west.show();
  expect([west.placeholder.isVisible(), west.el.isVisible(), west.splitter.isVisible()]).toEqual([
    true,
    false,
    true,
  ]);
  west.expand();
  expect([west.getWidth(), west.placeholder.isVisible()]).toEqual([200, false]);
});

test('what is collapsed is so in each layout as that has it, and can be opened there', () => {
  const stack = { type: 'vbox', align: 'stretch' } as const;
  const view = regions({ split: false });
  const west = view.down('#west');
  const told = listen(west);
  // `isVisible(true)` also takes the containers around the panel into account.
  const look = () => [west.collapsed, west.getWidth(), west.getHeight(), west.isVisible(true)];
  const [width, height] = [view.getWidth(), view.getHeight()];
  view.setLayout(stack);
  west.collapseTool.el.dom.click();
  expect(look()).toEqual(['top', width, barSize, true]);
  view.setLayout('border');
  const { placeholder } = west;
  // The box had the panel collapsed to 'top'. In the border layout the same state becomes 'left'
  // with a bar as high as the view, without the panel being opened in between.
  expect([west.collapsed, placeholder.isVisible(), placeholder.getHeight()]).toEqual(['left', true, height]);
  expect(view.down('#center').getX()).toBeGreaterThan(placeholder.getX());
  west.floatCollapsedPanel();
  expect(west.getWidth()).toBe(200);
  view.setLayout(stack);
  // The layout changes while the panel floats. It must return to the collapsed state, this time as
  // its own header, and the bar that belonged to the border layout is destroyed.
  expect([...look(), placeholder.destroyed]).toEqual(['top', width, barSize, true, true]);
  west.collapseTool.el.dom.click();
  expect([west.collapsed, west.getWidth()]).toEqual([false, width]);
  view.setLayout('border');
  expect(look()).toEqual([false, 200, height, true]);
  // Changing the layout is nobody's doing to the panel.
  const floating = ['beginfloat', 'endfloat', 'float', 'unfloat', 'endfloat'];
  expect(told).toEqual(['beforecollapse', 'collapse', ...floating, 'beforeexpand', 'expand']);
});

test('a collapsed region that leaves is collapsed as its new container has it', () => {
  const view = regions({ split: false });
  const west = view.down('#west');
  const other = new Container({ renderTo: document.body, width: 300, layout: 'vbox' });
  west.collapse();
  const { placeholder } = west;
  other.add(west);
  // Moving the panel to a box turns the collapse to 'top', and the old view must not keep the bar
  // among its items.
  expect([west.collapsed, placeholder.destroyed, view.items.contains(placeholder)]).toEqual([
    'top',
    true,
    false,
  ]);
  west.expand();
  expect([west.isVisible(true), west.getWidth(), west.body.isVisible()]).toEqual([true, 200, true]);
  west.hide();
  // The container is as high as its content, so 0 shows that nothing was left behind in it.
  expect(other.getHeight()).toBe(0);
});

test('a region with a splitter that was never open comes back from elsewhere, and opens', () => {
  const view = regions({ split: true, collapsed: true });
  const west = view.down('#west');
  const other = new Container({ renderTo: document.body, width: 300, layout: 'fit' });
  for (const owner of [other, view]) {
    // False keeps the panel from being destroyed on removal, as it is added again right away.
    west.ownerCt.remove(west, false);
    owner.add(west);
  }
  expect(west.placeholder.el.isVisible()).toBe(true);
  west.expand();
  expect([west.collapsed, west.el.isVisible(), west.getWidth()]).toEqual([false, true, 200]);
});

test('a region is found by its side, collapsed or not, and one that is hidden stays so until it is shown', () => {
  const view = new Container({
    renderTo: document.body,
    width: 400,
    height: 200,
    layout: 'border',
    items: [
      {
        region: 'north',
        wtype: 'panel',
        title: 'Details',
        height: 80,
        split: true,
        collapsible: true,
        animCollapse: false,
        collapsed: true,
        hidden: true,
      },
      { region: 'center', wtype: 'panel', itemId: 'center' },
    ],
  });
  const step = (name: string) => {
    // The panel is looked up anew for each step, so the selector must find the panel itself and
    // never the bar that stands at the same side.
    const panel = view.down('[region=north]');
    panel[name]();
    return [panel.collapsed, view.down('#center').getHeight()];
  };
  // Collapsing and expanding change the state of a hidden region but take no room: the center
  // keeps all 200 pixels.
  expect([step('expand'), step('collapse'), step('expand')]).toEqual([
    [false, 200],
    ['top', 200],
    [false, 200],
  ]);
  const shown = step('show');
  const [side, height] = step('collapse');
  // Open, the panel takes 80 and the splitter some more, so less than 120 is left. Collapsed, the
  // bar takes less than 80, and the center lies between 120 and 200.
  expect([shown[1] < 120, side, height > 120 && height < 200]).toEqual([true, 'top', true]);
  expect(view.down('[region=north]').placeholder.el.getX()).toBe(view.el.getX());
});
