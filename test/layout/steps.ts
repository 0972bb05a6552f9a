/*
 * Squeezes random screens and then does random things to their widgets. Each step changes the
 * living widget and its plain config alike, so that a screen made anew from the config can be
 * compared with the one that went through the changes. makeCramped has to come first, because it
 * gives out the item ids by which changeScreen finds the widget of a config. Both draw from the
 * generator they are handed, so the order of the draws belongs to the result.
 */
import { leaves } from './screens';

type Random = (below: number) => number;
type Config = Record<string, any>;

/** A widget of a screen: its config, and the one that holds it. */
interface Part {
  config: Config;
  owner?: Config;
}

/** Something that people or programs do to a widget. Its config is changed along, so that it makes the same screen. */
interface Step {
  /**
   * Decides by config alone, and the answer is used as true or false.
   */
  fits: (part: Part) => unknown;
  /**
   * Must change config and widget in the same way, and give the widget copies of nested data, as
   * otherwise one side could alter the other.
   */
  take: (part: Part, widget: any, random: Random, parts: readonly Part[], view: any) => void;
}

const pick = <T>(random: Random, values: readonly T[]): T => values[random(values.length)] as T;
const times = <T>(count: number, make: (index: number) => T): T[] =>
  Array.from({ length: count }, (_, index) => make(index));

const titles = ['Go', 'Date of the last order', 'Nobody has been there since the end of the last year'];
const texts: Record<string, string> = {
  html: 'setHtml',
  fieldLabel: 'setFieldLabel',
  boxLabel: 'setBoxLabel',
  title: 'setTitle',
  text: 'setText',
};
/**
 * The first text in the order above wins: a config with both html and a title answers html. Empty
 * texts are passed over.
 */
const textOf = (config: Config) => Object.keys(texts).find((name) => config[name]);
/**
 * A layout can be an object with a type, a plain name or missing, which gives an empty name.
 */
const layoutOf = ({ layout }: Config): string => layout?.type ?? layout ?? '';

/** Whether items can come and go without changing what else shows. */
const isOpen = ({ wtype, ...owner }: Config = {}) =>
  /^(container|panel|window)$/.test(wtype) && !/card|accordion/.test(layoutOf(owner));

/** Whether a part of a screen is one of the items of another, at any depth. */
const contains = (config: Config, other: Config): boolean =>
  config === other || !!config.items?.some((item: Config) => contains(item, other));

/** Does something while some of what can be closed is closed. */
function whileClosed(random: Random, view: any, change: () => void): void {
  // About half of the open panels that can close are closed. The accordion flag is looked at again
  // after the change, which may have given the container another layout.
  const closed = view
    .query('panel[collapsible]:not([isAccordionPanel])')
    .filter((panel: any) => panel.rendered && !panel.collapsed && panel.isVisible(true) && !random(2));
  for (const panel of closed) {
    panel.collapse();
  }
  change();
  // In an accordion that would close others.
  for (const panel of closed.filter(({ isAccordionPanel }: any) => !isAccordionPanel)) {
    panel.expand();
  }
}

/** Puts an item where it stands among those of a config. Layouts may have added some of their own. */
function insertItem(container: any, { items }: Config, index: number, item: any): void {
  // The config already holds the item at this index, so the one after it marks the place. If that
  // one stands at 3 and its splitter at 2, the item goes to 2, in front of both. Without a
  // successor it goes to the end.
  const next = container.getComponent(items[index + 1]?.itemId);
  const places = [next, next?.splitter]
    .map((each) => container.items.indexOf(each))
    .filter((place) => place >= 0);
  container.insert(Math.min(...places, container.items.length), item);
}

/**
 * The order matters: the first free region is handed out, so an item without one becomes the
 * center if there is none yet.
 */
const regions = ['center', 'west', 'north', 'east', 'south'];
const otherLayouts = ['border', 'hbox', 'vbox', 'fit', 'card', 'accordion'];

const bar = () => ({
  wtype: 'toolbar',
  dock: 'top',
  itemId: 'bar',
  items: [{ text: 'New' }, { text: 'Edit' }],
});

const steps: Record<string, Step> = {
  'gets another size': {
    // Fits a screen whose width was cut down. Windows have no width, and screens with tables keep
    // their 2400.
    fits: ({ config, owner }) => !owner && config.width < 2000,
    take({ config }, widget, random) {
      config[config.height && random(2) ? 'height' : 'width'] = 200 + random(900);
      widget.setSize(config.width, config.height);
    },
  },
  'is hidden or shown': {
    // A border layout keeps its center, whose room depends on the other regions.
    fits: ({ config, owner }) => isOpen(owner) && config.region !== 'center',
    take({ config }, widget) {
      config.hidden = !config.hidden;
      widget.setHidden(config.hidden);
    },
  },
  'closes and opens again': {
    fits: ({ config, owner }) => config.collapsible && isOpen(owner),
    take(_part, widget) {
      if (widget.rendered && widget.isVisible(true)) {
        widget.collapse();
        widget.expand();
      }
    },
  },
  'gets an item': {
    // Stops at six items, so that repeated steps don't let a container grow without end.
    fits: ({ config }) =>
      /^(auto|anchor|column|hbox|vbox)$/.test(layoutOf(config)) && config.items.length < 6 && isOpen(config),
    take({ config }, widget, random) {
      const index = random(config.items.length + 1);
      // The copy gets names of its own before it goes into the config, so a later step can find
      // the new widget.
      const item = nameParts(structuredClone(pick(random, leaves)));
      config.items.splice(index, 0, item);
      insertItem(widget, config, index, structuredClone(item));
    },
  },
  'gets another layout': {
    fits: ({ config, owner }) =>
      !owner &&
      config.width &&
      config.height &&
      config.items.length <= regions.length &&
      otherLayouts.includes(layoutOf(config)) &&
      // These need sizes, which not every layout gives.
      !/"(border|accordion)"/.test(JSON.stringify(config.items)),
    take({ config }, widget, random, _parts, view) {
      const type = pick(random, otherLayouts);
      config.layout = {
        type,
        ...(/box/.test(type) && { align: pick(random, ['begin', 'stretch', 'stretchmax']) }),
        ...(type === 'accordion' && { animate: false }),
      };
      whileClosed(random, view, () => {
        for (const item of config.items) {
          // Regions are given out whatever the new layout is, and stay in the config for a later
          // change to a border layout. At most five items are let in, one for each region.
          item.region ??= regions.find((region) =>
            config.items.every((other: Config) => other.region !== region),
          );
          widget.getComponent(item.itemId).region = item.region;
        }
        widget.setLayout({ ...config.layout });
      });
    },
  },
  'moves elsewhere': {
    fits: ({ config, owner }) => isOpen(owner) && !config.region && owner?.items.length > 1,
    take({ config, owner }, widget, random, parts, view) {
      // The new container must not be the moved part or lie inside it, as the part would then
      // contain itself.
      const targets = parts.filter(
        ({ config: target }) =>
          /^(auto|anchor|column|hbox|vbox)$/.test(layoutOf(target)) &&
          isOpen(target) &&
          !contains(config, target),
      );
      if (targets.length) {
        const target = pick(random, targets).config;
        const index = random(target.items.length + 1);
        whileClosed(random, view, () => {
          // Taken out before it is put in, which also works within one container. With three items
          // and index 3, two are left after the removal, and splice puts the part at the end.
          owner?.items.splice(owner.items.indexOf(config), 1);
          target.items.splice(index, 0, config);
          const container = view.itemId === target.itemId ? view : view.down(`#${target.itemId}`);
          // The false keeps the widget from being destroyed, as the next line inserts the same one
          // again.
          widget.ownerCt.remove(widget, false);
          insertItem(container, target, index, widget);
        });
      }
    },
  },
  'gets its splitter moved': {
    fits: ({ config, owner }) => config.split && /box/.test(layoutOf(owner ?? {})) && isOpen(owner),
    take({ owner }, { splitter }, random) {
      const container = splitter?.ownerCt;
      const { tracker } = splitter ?? {};
      if (splitter?.rendered && splitter.isVisible(true) && tracker.onBeforeStart() !== false) {
        const { left, top, right, bottom } = tracker.constrainTo;
        const [x, y] = splitter.getXY();
        // The way the splitter can go is the allowed box less its own size. From 100 to 400 with a
        // splitter 5 wide that leaves 295. If 50 is drawn while it stands at 200, it moves by 100
        // + 50 - 200 = -50.
        const [width, height] = [right - left - splitter.getWidth(), bottom - top - splitter.getHeight()];
        const within = (room: number) => (room > 0 ? random(room) : 0);
        tracker.performResize(null, [left + within(width) - x, top + within(height) - y]);
        for (const item of owner?.items ?? []) {
          const { flex, width: itemWidth, height: itemHeight } = container.getComponent(item.itemId);
          // Takes over the sizes that the move has left on the items. JSON drops undefined values,
          // so an item without a flex doesn't get an empty one written into its config.
          Object.assign(item, JSON.parse(JSON.stringify({ flex, width: itemWidth, height: itemHeight })));
        }
      }
    },
  },
  'is removed': {
    fits: ({ config, owner }) => isOpen(owner) && !config.region && owner?.items.length > 1,
    take({ config, owner }, widget) {
      owner?.items.splice(owner.items.indexOf(config), 1);
      widget.ownerCt.remove(widget);
    },
  },
  'says something else': {
    fits: ({ config }) => config.wtype !== 'progressbar' && textOf(config),
    take({ config }, widget, random) {
      const name = textOf(config) as string;
      config[name] = pick(random, titles);
      widget[texts[name] as string](config[name]);
    },
  },
  'has more rows, or fewer': {
    fits: ({ config }) => config.wtype === 'grid',
    take({ config }, { store }) {
      const { data } = config.store;
      // The grid starts with 3 rows and grows to 15, then is cut to its first one and grows to 13.
      // In the store the same rows go: from index 1, all but one.
      if (data.length > 3) {
        data.splice(1);
        store.removeAt(1, store.getCount() - 1);
      } else {
        const rows = times(12, (row) => ({ name: `More ${row}`, city: 'Wien' }));
        data.push(...rows);
        store.add(structuredClone(rows));
      }
    },
  },
  'opens or closes its folder': {
    fits: ({ config }) => config.wtype === 'treepanel',
    take({ config }, widget) {
      const { root } = config.store;
      const node = widget.getRootNode();
      // Twelve nodes are added the first time. After that the count is no longer 1, and the folder
      // closes and opens in turn.
      if (root.children.length === 1) {
        const nodes = times(12, (index) => ({ text: `Orders of day ${index}`, leaf: true }));
        root.children.push(...nodes);
        node.appendChild(structuredClone(nodes));
      } else {
        root.expanded = !root.expanded;
        node[root.expanded ? 'expand' : 'collapse']();
      }
    },
  },
  'shows its other tab': {
    fits: ({ config }) => config.wtype === 'tabpanel',
    take({ config }, widget) {
      // Without an active tab the first one shows, so the first step goes to index 1.
      config.activeTab = config.activeTab ? 0 : 1;
      widget.setActiveTab(config.activeTab);
    },
  },
  'gets or loses a tool bar': {
    fits: ({ config }) => config.wtype === 'panel' && !config.tbar,
    take({ config }, widget) {
      if (config.dockedItems) {
        delete config.dockedItems;
        widget.removeDocked(widget.down('#bar'));
      } else {
        config.dockedItems = [bar()];
        // Puts the bar right after the header. Without a header indexOf gives -1, and the bar
        // comes first.
        widget.addDocked(bar(), widget.dockedItems.indexOf(widget.header) + 1);
      }
    },
  },
};

/**
 * Lists a part before the parts inside it, so the screen itself is the first. Separators and
 * buttons given as a mere text have neither items nor a wtype and are left out, while tabs count
 * because of their items.
 */
const partsOf = (config: Config, owner?: Config): Part[] => [
  { config, owner },
  ...(config.items ?? []).flatMap((item: any) => (item.items || item.wtype ? partsOf(item, config) : [])),
];

/**
 * Counts on over all screens, so that a widget added later can't get the name of one that is
 * already there.
 */
let lastName = 0;

/** Gives the widgets of a config names to find them by, and lets those close that can. */
function nameParts(screen: Config): Config {
  for (const { config } of partsOf(screen)) {
    const isCollapsible = config.wtype === 'fieldset' || (config.wtype === 'panel' && config.title);
    // Object.assign passes over false and undefined, so parts that can't close get just their
    // name. Closing isn't animated, as places are measured right after a step.
    Object.assign(config, { itemId: `part${++lastName}` }, isCollapsible && { collapsible: true });
    Object.assign(config, isCollapsible && { animCollapse: false });
  }
  return screen;
}

/**
 * Lets a screen scroll here and there, and not always have the room that it needs. Tables keep theirs: what they lack
 * they share by what is in their cells, which looks at them in turn.
 */
export function makeCramped(random: Random, screen: Config): Config {
  // The text is taken before names and sizes are added, and is searched for tables at the end.
  const json = JSON.stringify(screen);
  // What several parts share becomes their own.
  const cramped = nameParts(JSON.parse(json));
  for (const { config } of partsOf(cramped)) {
    if (/^(container|panel)$/.test(config.wtype) && !random(4)) {
      config.scrollable = true;
    }
    if (/box/.test(layoutOf(config)) && isOpen(config) && !random(2)) {
      for (const item of config.items) {
        item.split = true;
      }
    }
  }
  // A window keeps finding its own size. The fixed corner makes one that is made anew stand in the
  // same place.
  if (cramped.wtype === 'window') {
    return Object.assign(cramped, { x: 0, y: 0 });
  }
  // Gives 300 to 1199 pixels of width, and 150 to 749 of height if the screen had a height at all.
  const size = { width: 300 + random(900), ...(cramped.height && { height: 150 + random(600) }) };
  return Object.assign(cramped, json.includes('"table"') ? {} : size);
}

/** Does something to a random widget, and answers what. */
export function changeScreen(random: Random, view: any, screen: Config): string {
  const [name, step] = pick(random, Object.entries(steps));
  const parts = partsOf(screen).filter(step.fits);
  if (!parts.length) {
    // No part fits this step, so another draw is made. The generator has moved on and can pick a
    // different one.
    return changeScreen(random, view, screen);
  }
  const part = pick(random, parts);
  const { itemId } = part.config;
  // The screen is the view itself and is not looked for among its descendants. The parts are
  // listed again without the filter, since a step may need targets that it wouldn't fit itself.
  step.take(part, part.config === screen ? view : view.down(`#${itemId}`), random, partsOf(screen), view);
  return `${itemId} ${name}`;
}
