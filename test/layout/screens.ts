/** Answers a number from 0 up to one below the argument. */
type Random = (below: number) => number;
type Config = Record<string, any>;
type Dimension = 'width' | 'height';

/** Whether something outside a container gives it its sizes. */
type Given = Record<Dimension, boolean>;

/**
 * The list must not be empty. The result depends on its length and order, so adding a value also
 * changes what later seeds produce.
 */
const pick = <T>(random: Random, values: readonly T[]): T => values[random(values.length)] as T;
const times = <T>(count: number, make: (index: number) => T): T[] =>
  Array.from({ length: count }, (_, index) => make(index));
const boxes = (...labels: string[]) => labels.map((boxLabel) => ({ boxLabel }));

const nodes = { expanded: true, children: [{ text: 'Orders of today', leaf: true }] };

/** Widgets with a size of their own. */
export const leaves: Config[] = [
  { wtype: 'textfield', fieldLabel: 'First name' },
  { wtype: 'textfield' },
  { wtype: 'combobox', fieldLabel: 'City', store: ['Rust', 'Graz'] },
  { wtype: 'datefield', fieldLabel: 'From', labelAlign: 'top' },
  { wtype: 'numberfield', fieldLabel: 'Count', labelWidth: 60 },
  { wtype: 'textareafield', fieldLabel: 'Note' },
  { wtype: 'displayfield', fieldLabel: 'Total', value: 'Twelve and a half' },
  { wtype: 'checkbox', boxLabel: 'Send me the newsletter' },
  { wtype: 'radiogroup', fieldLabel: 'Who', items: boxes('Private person', 'Company') },
  { wtype: 'checkboxgroup', columns: 2, items: boxes('Monthly news', 'Offers', 'Invitations to all events') },
  {
    wtype: 'fieldcontainer',
    fieldLabel: 'Zip, city',
    layout: 'hbox',
    items: [{ wtype: 'textfield', width: 60 }, { wtype: 'textfield' }],
  },
  { wtype: 'fieldset', title: 'Address', items: [{ wtype: 'textfield', fieldLabel: 'Street' }] },
  { wtype: 'button', text: 'Save the order' },
  { wtype: 'segmentedbutton', items: [{ text: 'Day' }, { text: 'Week' }] },
  { wtype: 'progressbar', value: 0.4, text: 'Loading' },
  { wtype: 'component', html: 'Some words that say something' },
  { wtype: 'toolbar', items: [{ text: 'New' }, '-', { text: 'Delete' }, { wtype: 'textfield' }] },
  {
    wtype: 'grid',
    columns: [
      { text: 'Name', dataIndex: 'name', width: 120 },
      { text: 'City', dataIndex: 'city', flex: 1 },
    ],
    store: { fields: ['name', 'city'], data: times(3, (row) => ({ name: `Row ${row}`, city: 'Graz' })) },
  },
  { wtype: 'treepanel', animate: false, store: { root: { text: 'All', ...nodes } } },
  { wtype: 'treelist', store: { root: nodes } },
];
/**
 * Taken by position: the first six widgets are fields that can stand in a form. A widget put in
 * front of them in the list would end up here.
 */
const fields = leaves.slice(0, 6);

/** The items of each kind of layout, in a container of the sizes that are given. */
const layouts: Record<string, (random: Random, depth: number, given: Given) => Config[]> = {
  // Draws 0 to 2 and so makes one to three items. They stand below one another, which is why the
  // width can be passed on as given but the height can't.
  auto: (random, depth, { width }) =>
    times(1 + random(3), () => makeItem(random, depth, { width, height: false })),
  anchor: (random, depth, { width }) =>
    times(1 + random(3), () => ({
      ...makeItem(random, depth, { width, height: false }),
      ...pick(random, [{}, { anchor: '100%' }, { anchor: '-20' }]),
    })),
  form: (random) => times(1 + random(4), () => ({ ...pick(random, fields) })),
  column: (random, depth, { width }) =>
    times(1 + random(3), (index) => {
      // The first column may take 0.4 and later ones 0.3. With three at most, the shares add up to
      // 0.4 + 0.3 + 0.3 = 1 and never to more.
      const share = pick(random, [{}, { columnWidth: index ? 0.3 : 0.4 }]);
      // A column without a share finds its own width, so what is inside can count on one only if
      // there is a share and the container itself has a width.
      const isGiven = width && 'columnWidth' in share;
      return { ...makeItem(random, depth, { width: isGiven, height: false }), ...share };
    }),
  table: (random, depth) =>
    times(1 + random(4), () => makeItem(random, depth, { width: false, height: false })),
  fit: (random, depth, given) => [makeItem(random, depth, given)],
  center: (random, depth) => [makeItem(random, depth, { width: false, height: false })],
  card: (random, depth, given) => times(2, () => makeItem(random, depth, given)),
  hbox: (random, depth, given) => makeLine(random, depth, given, 'width'),
  vbox: (random, depth, given) => makeLine(random, depth, given, 'height'),
  border: (random, depth) => {
    // Each of these comes with a chance of one in three, while the center is always there. The
    // region is spread last below, so its width or height wins over that of the widget.
    const regions = [
      { region: 'north' },
      { region: 'south', split: true, height: 90 },
      { region: 'west', width: 200, split: true },
      { region: 'east' },
    ].filter(() => !random(3));
    const center = makeItem(random, depth, { width: true, height: true });
    return [
      { ...center, region: 'center' },
      ...regions.map((region) => ({ ...pick(random, leaves), ...region })),
    ];
  },
  accordion: (random, depth) =>
    times(2, (index) => ({
      wtype: 'panel',
      title: `Part ${index}`,
      ...makeInner(random, depth - 1, { width: true, height: true }),
    })),
};

function makeLine(random: Random, depth: number, given: Given, along: Dimension): Config[] {
  return times(1 + random(3), () => {
    // An item is flexed only where the line has a size to share out, and then in one of three
    // cases. Without a flex the item counts as having no given size in either direction, whatever
    // the alignment does across the line.
    const isFlexed = given[along] && !random(3);
    const own = { width: false, height: false, [along]: isFlexed };
    return {
      ...makeItem(random, depth, own),
      ...(isFlexed ? { flex: 1 + random(2) } : {}),
      ...(random(4) ? {} : { margin: random(12) }),
    };
  });
}

/** A layout with its items. */
function makeInner(random: Random, depth: number, given: Given): Config {
  // These layouts divide up a given area and can't take their size from their items, so they are
  // left out unless both sizes are known.
  const needsSizes = ['border', 'accordion'];
  const names = Object.keys(layouts).filter(
    (name) => (given.width && given.height) || !needsSizes.includes(name),
  );
  // The names come from the keys of the table above, so a new entry there takes part in the random
  // screens without further changes.
  const type = pick(random, names);
  const options = /box/.test(type)
    ? { align: pick(random, ['begin', 'middle', 'end', 'stretch', 'stretchmax']) }
    : type === 'table'
      ? { columns: 2 }
      : {};
  return { layout: { type, ...options }, items: layouts[type]?.(random, depth, given) };
}

/** What goes around the items of a panel. */
function makeBars(random: Random): Config {
  // A function, so that the upper and the lower bar don't share their items.
  const bar = () => [{ text: 'Open' }, { wtype: 'textfield', width: 90 }, '->', { text: 'Help' }];
  const bars = [
    { title: 'Panel' },
    { tbar: bar() },
    { bbar: bar() },
    { lbar: [{ text: 'L' }] },
    { buttons: [{ text: 'OK' }] },
    { bodyPadding: 8 },
  ];
  // Each entry is taken in one of four cases. Object.assign merges them into one config, which is
  // empty when none was taken.
  return Object.assign({}, ...bars.filter(() => !random(4)));
}

function makeItem(random: Random, depth: number, given: Given): Config {
  // This is where the nesting ends: items made with depth 2 can hold items of depth 1, and those
  // hold plain widgets at 0. The copy is shallow, so two picks of the same widget still share
  // their inner items and store until makeCramped parts them.
  if (depth <= 0 || !random(3)) {
    return { ...pick(random, leaves) };
  }
  // Each size is set in one of six cases. A key is left out rather than set to undefined, because
  // the next line asks whether it is there.
  const size = { ...(random(6) ? {} : { width: 1100 }), ...(random(6) ? {} : { height: 300 }) };
  // What is inside can rely on a size that comes from outside or from the item itself. With a
  // given width and a height of 300, even a border layout can be chosen.
  const inside = { width: given.width || 'width' in size, height: given.height || 'height' in size };
  // Where a panel is as large as its content, bars count, too.
  const panel = { wtype: 'panel', shrinkWrapDock: true, ...size };
  if (!random(6)) {
    const items = times(2, (index) => ({ title: `Tab ${index}`, ...makeInner(random, depth - 1, inside) }));
    return { ...panel, wtype: 'tabpanel', items };
  }
  const container = random(2) ? { wtype: 'container', ...size } : { ...panel, ...makeBars(random) };
  return { ...container, ...makeInner(random, depth - 1, inside) };
}

/** The config of a screen: a panel of a given width, or a window that finds its own. */
export function makeScreen(random: Random): Config {
  // One screen in three is a window. It has no sizes at first, so its content gets none either and
  // the layouts that need both can't be chosen at its top level.
  if (!random(3)) {
    const inner = makeInner(random, 2, { width: false, height: false });
    return { wtype: 'window', title: 'Window', shrinkWrapDock: true, ...inner };
  }
  // Half of the panels get a height and the others are as high as their content. The inner layout
  // is told which of the two it is.
  const height = !random(2);
  const size = { width: 2400, ...(height ? { height: 1400 } : {}) };
  return { wtype: 'panel', ...size, ...makeInner(random, 2, { width: true, height }) };
}

// ---- Looking at it

const rectOf = ({ el }: any): DOMRect => el.dom.getBoundingClientRect();
const textOf = ({ left, top, width, height }: DOMRect) =>
  [left, top, width, height].map(Math.round).join(' ');
const isShown = (item: any) => item.rendered && !item.floating && item.isVisible(true);
/** Lines, and what needs no room of its own. */
const isThin = ({ isSplitter, isColumn, wtype }: any) => isSplitter || isColumn || /^(tb|title)/.test(wtype);

function nameOf(item: any): string {
  // Builds the path from the outermost container down, as in "panel > container 0 > textfield 1".
  // Something that its owner doesn't keep among its items, such as a docked bar, gets -1 as its
  // number.
  const { ownerCt, wtype } = item;
  // Splitters and the like may stand among the items without being seen.
  const siblings: any[] = ownerCt?.items?.items?.filter(({ synthetic }: any) => !synthetic) ?? [];
  return ownerCt ? `${nameOf(ownerCt)} > ${wtype} ${siblings.indexOf(item)}` : wtype;
}

/** Where everything is that can be seen. */
export const placesOf = (view: any): string[] =>
  [view, ...view.query('*')].filter(isShown).map((each) => `${nameOf(each)}: ${textOf(rectOf(each))}`);

/** The first place that differs. */
export function findDifference(before: readonly string[], after: readonly string[]): string | null {
  // Stops at the first place that differs. If nothing does, the second list may still be longer,
  // and then its first extra place is the answer: a, b against a, b, c gives c.
  const index = before.findIndex((place, position) => place !== after[position]);
  return index < 0 ? (after[before.length] ?? null) : `${before[index]} has become ${after[index]}`;
}

/** Whether a container has been given less than its items can't do without. */
function lacksRoom(owner: any, items: readonly any[], name: Dimension): boolean {
  // The answer excuses faults in findMisplaced, so being too generous here would hide real ones.
  const { componentLayout, layout } = owner;
  const model = name === 'width' ? 'lastWidthModel' : 'lastHeightModel';
  // A container that takes this size from its content can't have been given too little of it.
  if (componentLayout[model].shrinkWrap) {
    return false;
  }
  const sizeOf = (element: any, isInner?: boolean): number =>
    name === 'width' ? element.getWidth(isInner) : element.getHeight(isInner);
  const room = sizeOf(owner.getTargetEl(), true);
  const table = layout.type === 'checkboxgroup' ? layout.innerCt : layout.table;
  if (table) {
    // A table pressed into its container can be just as wide as the room, so equal sizes already
    // count as a lack.
    return sizeOf(table) >= room;
  }
  // An item sized by its container needs no more than its minimum. Others need their size and the
  // margins on both sides: 200 with a margin of 5 makes 210. A margin that isn't a plain number
  // counts as 0.
  const needs = items.map((item) => {
    const minimum = item[name === 'width' ? 'minWidth' : 'minHeight'] ?? 0;
    const margins = 2 * (Number(item.margin) || 0);
    return item.componentLayout[model].calculated ? minimum : sizeOf(item.el) + margins;
  });
  const isRow = /hbox|column|segmented/.test(layout.type);
  // Needs are added up in the direction in which the items follow one another, and otherwise the
  // largest one decides. Three items of 100 in an hbox need a width of 300 but only the height of
  // the highest. Without items neither way reports a lack.
  const isLine = name === 'width' ? isRow : !isRow && !/fit|card|center/.test(layout.type);
  return (isLine ? needs.reduce((sum, need) => sum + need, 0) : Math.max(...needs)) > room;
}

/** What lies on each other, outside its container, or has no room though there is some. */
function findMisplaced(owner: any): string[] {
  const items: any[] = owner.items.items.filter(isShown);
  const room: DOMRect = owner.getTargetEl().dom.getBoundingClientRect();
  const scroller = owner.getScrollable();
  const isNarrow = lacksRoom(owner, items, 'width');
  const isLow = lacksRoom(owner, items, 'height');
  return items.flatMap((item, index) => {
    const faults: string[] = [];
    const rect = rectOf(item);
    const name = `${nameOf(item)} (${textOf(rect)})`;
    // Looks only at later items, so that a pair is compared once.
    for (const other of items.slice(index + 1)) {
      const next = rectOf(other);
      // The overlap is negative when there is a gap. Up to one pixel is let through for rounding,
      // and both directions must overlap, since neighbours share an edge.
      const width = Math.min(rect.right, next.right) - Math.max(rect.left, next.left);
      const height = Math.min(rect.bottom, next.bottom) - Math.max(rect.top, next.top);
      if (width > 1 && height > 1 && !isNarrow) {
        faults.push(`${name} lies on ${nameOf(other)} (${textOf(next)})`);
      }
    }
    const sticksOutX = rect.left < room.left - 1 || rect.right > room.right + 1;
    const sticksOutY = rect.top < room.top - 1 || rect.bottom > room.bottom + 1;
    // Reaching outside is accepted in a direction in which the room is lacking or the container
    // scrolls.
    if ((sticksOutX && !isNarrow && !scroller?.getX()) || (sticksOutY && !isLow && !scroller?.getY())) {
      faults.push(`${name} is outside its container (${textOf(room)})`);
    }
    const input: HTMLElement | undefined = item.inputEl?.dom;
    // Tells an item that chose its width from one whose container set it. It must also leave at
    // least 40 pixels free, as otherwise the container could be the reason for a narrow input.
    const isItsOwn = !item.componentLayout.lastWidthModel?.calculated && rect.width < room.width - 40;
    const hasRoom = !isNarrow && room.width > 40;
    const isSqueezed = hasRoom && !isThin(item) && (rect.width < 10 || rect.height < 10);
    // Catches items under 10 pixels in either direction, and text inputs with less than 30 to type
    // in though their item could have been wider.
    if (isSqueezed || (!isNarrow && isItsOwn && input?.matches('[type=text]') && input.clientWidth < 30)) {
      faults.push(`${name} is squeezed`);
    }
    return faults;
  });
}

/** Items of containers that can come and go without changing what else shows. */
const canHide = (item: any) =>
  isShown(item) &&
  !item.isSplitter &&
  /^(container|panel|window)$/.test(item.ownerCt?.wtype) &&
  item.ownerCt.items.contains(item) &&
  !/card|accordion/.test(item.ownerCt.layout.type);

/** What people would call wrong about a screen, also after another layout, and when items have come and gone. */
export function findFaults(view: any): string[] {
  // The items of a collapsed container have no places worth checking.
  const containers: any[] = [view, ...view.query('container')].filter(
    (each) => isShown(each) && each.layout?.isLayout && !each.collapsed,
  );
  const faults = containers.flatMap(findMisplaced);
  // Measured once, so later comparisons also notice a shift that adds up over several changes.
  const before = placesOf(view);
  const compare = (change: string) => {
    const difference = findDifference(before, placesOf(view));
    return difference ? [`after ${change}, ${difference}`] : [];
  };
  view.updateLayout();
  faults.push(...compare('a second layout'));
  // Items are hidden and shown only on a screen that has no faults so far, because a fault found
  // earlier would turn up again after each of them.
  for (const item of faults.length ? [] : view.query('*').filter(canHide)) {
    item.hide();
    item.show();
    faults.push(...compare(`hiding and showing ${nameOf(item)}`));
  }
  return faults;
}
