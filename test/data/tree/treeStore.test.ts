/*
 * Puts a tree store through long random runs of edits, moves, sorts, filters and loads, and after
 * each step compares the rows it holds with rows found by walking the tree afresh. The random
 * steps draw on nodes the store knows by id, so they also reach collapsed and filtered-out ones.
 * The links between nodes are compared less often, by a second walk. Two short tests then pin down
 * sorting of inline nodes and the fate of a folder shown for its content.
 */
import { expect, test } from 'vitest';
import { TreeStore } from '../../../src/data';
import { makeRandom, mirror } from '../support/mirror';
import '../support/SlowProxy';

/** The rows that a tree has to show, found by walking it. */
function shownRows(store: any): any[] {
  const rows: any[] = [];
  const walk = (node: any) => {
    // Returning here drops the whole branch, so a visible child of a filtered-out folder gives no
    // row. The root is exempt, as its children are walked even when it has no row itself.
    if (!node.data.visible && node !== store.getRoot()) {
      return;
    }
    if (node !== store.getRoot() || (store.getRootVisible() && node.data.visible)) {
      rows.push(node.getId());
    }
    if (node.isExpanded()) {
      node.childNodes.forEach(walk);
    }
  };
  if (store.getRoot()) {
    walk(store.getRoot());
  }
  return rows;
}

function checkLinks(store: any): void {
  const ids: any[] = [];
  store.getRoot()?.cascade((node: any) => {
    // Made strings because Object.keys gives strings. Both lists are sorted before the comparison
    // below, so a node left in the map after removal fails it, as does one missing from the map.
    ids.push(String(node.getId()));
    node.childNodes.forEach((child: any, index: number) => {
      const { data } = child;
      const last = index === node.childNodes.length - 1;
      expect([data.index, data.isFirst, data.isLast, data.depth, data.parentId]).toEqual([
        index,
        index === 0,
        last,
        node.data.depth + 1,
        node.getId(),
      ]);
      expect([child.parentNode, child.previousSibling, child.nextSibling]).toEqual([
        node,
        node.childNodes[index - 1] ?? null,
        node.childNodes[index + 1] ?? null,
      ]);
    });
    expect([node.firstChild, node.lastChild]).toEqual([
      node.childNodes[0] ?? null,
      node.childNodes.at(-1) ?? null,
    ]);
  });
  expect(Object.keys(store.byIdMap).sort()).toEqual(ids.sort());
}

test.each<['topdown' | 'bottomup', string]>([
  ['topdown', 'live'],
  ['bottomup', 'live'],
  ['topdown', 'slow'],
])('rows follow the tree, filtered %s, with %s answers', (filterer, type) => {
  const random = makeRandom(5);
  let next = 1;
  // Nesting stops at depth 3. A node may be a leaf and still have children, and children may be
  // undefined or an empty array, which are different inputs for the store.
  const make = (depth = 0): any => ({
    id: next++,
    text: `n${random(30)}`,
    leaf: !random(3),
    expanded: !random(3),
    children: random(2) && depth < 3 ? Array.from({ length: random(4) }, () => make(depth + 1)) : undefined,
  });
  const store: any = new TreeStore({
    filterer,
    proxy: {
      type,
      enablePaging: false,
      // Nodes at depth 4 or deeper get no rows, which keeps repeated loads from deepening the tree
      // without end.
      rows: ({ node }: any) =>
        Array.from({ length: node.data.depth < 4 ? random(5) : 0 }, () => make(node.data.depth)),
    } as any,
    root: { expanded: true, children: [make(), make(), make()] },
  });
  // Views keep what they show until the new tree is there.
  const { check, events } = mirror(store, () => !store.getRoot()?.isLoading());
  const any = () => {
    const nodes: any[] = Object.values(store.byIdMap);
    return nodes[random(nodes.length)];
  };
  // Gives a node that has a parent, which the callers rely on for parentNode. For an empty root it
  // first appends a child.
  const inner = () => {
    const node = any();
    return node.isRoot() ? (node.firstChild ?? node.appendChild(make())) : node;
  };
  const steps: Record<string, () => void> = {
    append: () => any().appendChild(make()),
    appendAll: () => any().appendChild([make(), make(), make()]),
    // The target and the moved nodes are drawn separately, so a node may be moved into itself or
    // its own descendant, or be listed twice.
    moveAll: () => any().appendChild([inner(), make(), inner()]),
    insert: () => {
      const node = inner();
      node.parentNode.insertBefore(make(), node);
    },
    move: () => any().appendChild(inner()),
    moveBefore: () => {
      const node = inner();
      node.parentNode.insertBefore(inner(), node);
    },
    remove: () => inner().remove(),
    // Runs when the draw is 0, so the tree is not emptied too often.
    removeAll: () => random(12) || any().removeAll(),
    expand: () => any().expand(!random(3)),
    expand2: () => any().expand(),
    collapse: () => inner().collapse(!random(6)),
    text: () => any().set('text', `n${random(30)}`),
    sort: () => store.sort('text'),
    sortNode: () => any().sort((a: any, b: any) => a.getId() - b.getId(), !random(2)),
    folders: () => store.setFolderSort(!random(2)),
    filter: () => store.filter({ id: 'text', property: 'text', value: `n${random(3) + 1}` }),
    unfilter: () => store.clearFilter(),
    // A second name for the same step doubles its chance of being drawn, since names are picked
    // evenly.
    unfilter2: () => store.clearFilter(),
    load: () => store.load({ node: any() }),
    keep: () => {
      store.clearOnLoad = !random(2);
    },
    reload: () => random(15) || store.reload(),
    // Picks any waiting request, so answers may arrive in another order than the loads. With
    // nothing waiting it does nothing.
    answer: () =>
      store.getProxy().waiting?.length && store.getProxy().answer(random(store.getProxy().waiting.length)),
    fail: () => random(9) || (store.getProxy().waiting?.length && store.getProxy().fail()),
    rootVisible: () => store.setRootVisible(!random(2)),
    root: () => random(20) || store.setRoot({ expanded: !random(2), children: [make(), make()] }),
  };
  const names = Object.keys(steps);
  for (let i = 0; i < 1500; i++) {
    const name = names[random(names.length)] as string;
    steps[name]?.();
    check(`${i} ${name}`);
    expect(
      store.getRange().map((node: any) => node.getId()),
      `rows ${i} ${name}`,
    ).toEqual(shownRows(store));
    if (i % 10 === 0) {
      checkLinks(store);
    }
  }
  expect(events.length).toBeGreaterThan(300);
});

test('inline nodes begin in the order that sorting gives them', () => {
  const children = [{ text: 'Zebra' }, { text: 'apple' }];
  const store: any = new TreeStore({ sorters: 'text', root: { expanded: true, children } });
  const texts = () => store.collect('text').join(' ');
  // Comparing by character code would put "Zebra" first, as capitals come before small letters, so
  // this also shows that case is ignored.
  expect(texts()).toBe('apple Zebra');
  store.sort();
  expect(texts()).toBe('apple Zebra');
});

test('a folder that is shown for what is in it goes with that', () => {
  const children = [{ text: 'x', expanded: true, children: [{ text: 'hit', leaf: true }] }];
  const store: any = new TreeStore({ filterer: 'bottomup', root: { expanded: true, children } } as object);
  store.filter('text', 'hit');
  // The two rows are "x" and "hit". "x" does not match the filter itself, so removing "hit" has to
  // take both away.
  expect(store.getCount()).toBe(2);
  store.findNode('text', 'hit').remove();
  expect(store.getCount()).toBe(0);
});
