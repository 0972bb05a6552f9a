/*
 * Offers random actions on a grid panel, keyed by name, to tests that draw a name and call the
 * entry with a scene. An entry acts on the panel, its store or the browser, with choices drawn
 * from the scene's random, and answers a value for the log. What needs the pointer goes through
 * click, which first looks for an element in sight and does nothing without one. Where trees and
 * plain stores differ, panel.isTree decides the path.
 */
import { userEvent } from 'vitest/browser';
import { groupingOf, halvesOf, roomOf, textOf } from './faults';
import { cities, pick, type Scene } from './panels';

type Answer = string | number | undefined;

/**
 * An empty store would give a bound of zero, so one stands in and index 0 is asked for. The
 * callers check for a missing record.
 */
const recordOf = ({ panel, random }: Scene): any => panel.store.getAt(random(panel.store.getCount() || 1));
const columnOf = ({ panel, random }: Scene): any =>
  pick(
    random,
    panel.getColumns().filter(({ dataIndex }: any) => dataIndex),
  );

/** An element of the rows that the pointer can reach, one of those that match. */
function findInSight({ panel, random }: Scene, selector: string): HTMLElement | undefined {
  const room = roomOf(panel).getBoundingClientRect();
  const seen = halvesOf(panel)
    .flatMap(({ view }): HTMLElement[] => [...view.el.dom.querySelectorAll(selector)])
    .filter((element) => {
      // A match has to lie wholly between the top and bottom of the room, and the point 10 pixels
      // in, at half height, has to hit it or something inside it. That leaves out what is covered
      // or scrolled off sideways at that point.
      const { left, top, height, bottom } = element.getBoundingClientRect();
      const isInside = top >= room.top && bottom <= room.bottom;
      return isInside && element.contains(document.elementFromPoint(left + 10, top + height / 2));
    });
  return seen.length ? pick(random, seen) : undefined;
}

async function click(
  scene: Scene,
  selector: string,
  options: object = {},
  isDouble = false,
): Promise<Answer> {
  const element = findInSight(scene, selector);
  // Read before the click, which may redraw the row or put an editor in it.
  const text = element && textOf(element);
  if (element) {
    // The same point that findInSight has tried. The options are spread after it and could replace
    // it.
    const place = { x: 10, y: element.offsetHeight / 2 };
    await userEvent[isDouble ? 'dblClick' : 'click'](element, { position: place, ...options });
  }
  return text;
}

const cell = '.w-grid-row .w-grid-cell';
const keys = ['ArrowDown', 'ArrowUp', 'ArrowLeft', 'ArrowRight', 'PageDown', 'PageUp', 'Home', 'End'];

/** What people do with a grid. Each answers what it was, or nothing if that can't be done at the moment. */
export const steps: Record<string, (scene: Scene) => Promise<Answer> | Answer> = {
  scroll({ panel, random }) {
    const room = roomOf(panel);
    // The browser cuts a value beyond the end down to the last position, so scrollHeight means the
    // bottom. The answer is read back and shows where it really stopped.
    room.scrollTop = pick(random, [0, room.scrollHeight, random(room.scrollHeight), room.scrollTop + 90]);
    return room.scrollTop;
  },
  scrollSideways({ panel, random }) {
    const x = random(300);
    pick(random, halvesOf(panel))?.view.getScrollable().scrollTo(x, null);
    return x;
  },
  sort({ panel, random }) {
    const field = pick(random, ['name', 'amount', 'city']);
    panel.store.sort(field, pick(random, ['ASC', 'DESC']));
    return field;
  },
  filter({ panel, random }) {
    const least = pick(random, [0, 10, 30, 100]);
    panel.store.clearFilter(true);
    panel.store.filterBy((record: any) => record.get('amount') >= least);
    return least;
  },
  group({ panel, random }) {
    const field = pick(random, ['city', 'note', null]);
    if (!panel.isTree && field) {
      panel.store.group(field);
    } else if (!panel.isTree) {
      panel.store.clearGrouping();
    }
    return field ?? 'none';
  },
  toggle(scene) {
    const { panel, random } = scene;
    const feature = groupingOf(panel);
    const groups: any[] = feature ? panel.store.getGroups().items : [];
    const node = panel.isTree ? recordOf(scene) : null;
    if (node && !node.isLeaf()) {
      node[node.isExpanded() ? 'collapse' : 'expand']();
    } else if (groups.length) {
      const name = pick(random, groups).getGroupKey();
      feature[feature.isExpanded(name) ? 'collapse' : 'expand'](name);
      return name;
    }
    return node?.id;
  },
  hideColumn(scene) {
    const column = columnOf(scene);
    // A hidden column is shown. A visible one is hidden if another stays visible: with two in
    // sight the value is true, with one it is false, so the grid keeps a column.
    column.setHidden(!column.hidden && scene.panel.getVisibleColumns().length > 1);
    return column.itemId;
  },
  moveColumn(scene) {
    const { ownerCt, itemId } = columnOf(scene);
    ownerCt.move(scene.random(ownerCt.items.length), scene.random(ownerCt.items.length));
    return itemId;
  },
  resizeColumn(scene) {
    const column = columnOf(scene);
    column.setWidth(60 + scene.random(150));
    return column.itemId;
  },
  lock(scene) {
    const { panel } = scene;
    const column = columnOf(scene);
    if (panel.lockable) {
      panel[column.isLocked() ? 'unlock' : 'lock'](column);
    }
    return column.itemId;
  },
  add({ panel, random, makeRows }) {
    const rows = makeRows(1 + random(3));
    if (panel.isTree) {
      panel.getRootNode().insertChild(0, { ...rows[0], leaf: true });
    } else {
      // The bound is one more than the count, so that rows can also go behind the last one, and an
      // empty store gets index 0.
      panel.store.insert(random(panel.store.getCount() + 1), rows);
    }
    return rows.length;
  },
  remove(scene) {
    const record = recordOf(scene);
    if (record && scene.panel.isTree) {
      record.remove();
    } else if (record) {
      scene.panel.store.remove(record);
    }
    return record?.id;
  },
  change(scene) {
    const { random } = scene;
    const record = recordOf(scene);
    // All three candidates are built before one is picked, so the random numbers they use up are
    // the same whichever field changes.
    record?.set(
      pick<object>(random, [{ amount: random(50) }, { city: pick(random, cities) }, { name: 'x' }]),
    );
    return record?.id;
  },
  changeMuch(scene) {
    const { store, isTree } = scene.panel;
    store.beginUpdate();
    try {
      // The steps named here finish synchronously, so endUpdate comes after the last of them. An
      // asynchronous one would go on after the update was closed. The finally closes it also when
      // a step throws.
      const names = isTree ? ['change'] : ['add', 'remove', 'change'];
      return Array.from({ length: 4 }, () => steps[pick(scene.random, names)]?.(scene)).join();
    } finally {
      store.endUpdate();
    }
  },
  load({ panel, random, makeRows }) {
    const rows = makeRows(pick(random, [0, 5, 60, 300]));
    if (panel.isTree) {
      panel.setRootNode({ expanded: true, children: rows.map((row) => ({ ...row, leaf: true })) });
    } else {
      panel.store.loadData(rows);
    }
    return rows.length;
  },
  reconfigure({ panel, random, makeColumns, makeStore }) {
    const given = panel.isTree || random(2) ? makeColumns() : makeStore(pick(random, [0, 20, 200]));
    panel.reconfigure(given);
    return given.isStore ? 'store' : 'columns';
  },
  select: (scene) => click(scene, cell, { modifiers: pick(scene.random, [[], ['Shift'], ['Control']]) }),
  edit: (scene) => click(scene, cell, {}, true),
  clickTitle: (scene) => click(scene, '.w-grid-group-hd'),
  async press({ random }) {
    const key = pick(random, [...keys, ' ', 'Enter', 'Escape', 'Tab', 'F2', '1']);
    // Names of keys go into braces, single characters as they are. With Shift, Tab becomes
    // {Shift>}{Tab}{/Shift}, where > keeps the key down until the slash lets it go.
    const pressed = key.length > 1 ? `{${key}}` : key;
    const holder = pick(random, ['', '', 'Shift', 'Control']);
    await userEvent.keyboard(holder && key.length > 1 ? `{${holder}>}${pressed}{/${holder}}` : pressed);
    return `${holder} ${key}`;
  },
  hide({ panel }) {
    panel.setHidden(!panel.hidden);
    return `${panel.hidden}`;
  },
  collapse({ panel }) {
    if (!panel.hidden) {
      panel[panel.collapsed ? 'expand' : 'collapse']();
    }
    return panel.collapsed || 'open';
  },
  resize({ panel, random }) {
    // A panel without a height keeps none, as its falsy height is passed on instead of a number.
    // Widths run from 300 to 599.
    panel.setSize(300 + random(300), panel.height && 200 + random(250));
    return panel.getWidth();
  },
};
