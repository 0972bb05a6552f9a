/*
 * Checks a cache that holds a run of consecutive nodes by the indexes of their records. Most of it
 * runs against a small view object made here, whose records are plain strings. Before each test
 * the shared variables are set anew, with the rows a to e at the indexes 10 to 14. After a change,
 * state compares the cache with the document and the numbers on the nodes; the last test puts such
 * a cache into a real view.
 */
import { beforeEach, expect, test } from 'vitest';
import { define, NodeCache, View } from '../../src';
import { look, makeStore } from './support';

let told: string[];
let body: HTMLElement;
let cache: any;

const makeNode = (text: string | number): HTMLElement => {
  const node = document.createElement('i');
  node.textContent = String(text);
  return node;
};

/** What a table view does for its cache. */
const view: any = {
  // Read at the time of the call, because body is another element in each test.
  getNodeContainer: () => body,
  lookupViewModel: () => null,
  writeIndex: (node: HTMLElement, index: number) => node.setAttribute('data-recordIndex', String(index)),
  bufferRender(records: any[], index: number) {
    const fragment = document.createDocumentFragment();
    const children = records.map((record, position) => {
      const node = Object.assign(makeNode(record), { _dovaRecord: record });
      node.setAttribute('data-recordIndex', String(index + position));
      return node;
    });
    fragment.append(...children);
    // The children are returned as an array too, since a fragment is empty once it has been
    // appended.
    return { fragment, children };
  },
  fireItemMutationEvent(name: string, records: any[], index: number, nodes: Node[]) {
    told.push(`${name} ${records} at ${index}: ${nodes.map(({ textContent }) => textContent)}`);
  },
};

/** The keys with their texts, and whether the nodes know their keys and stand in the document in that order. */
function state(): string {
  // Keys that are whole numbers come in ascending order, whatever the order of insertion, so they
  // can be compared with the document.
  const keys = Object.keys(cache.elements);
  const isRight =
    keys.every((key) => cache.elements[key].getAttribute('data-recordIndex') === key) &&
    keys.map((key) => cache.elements[key].textContent).join() ===
      [...body.children].map((node) => node.textContent).join() &&
    cache.count === keys.length &&
    cache.endIndex === cache.startIndex + cache.count - 1;
  // A mismatch adds a word to the string, so that any plain comparison of states fails with it.
  return `${keys.map((key) => `${key}${cache.elements[key].textContent}`).join(' ')}${isRight ? '' : ' wrong'}`;
}

beforeEach(() => {
  told = [];
  document.body.innerHTML = '<div id="rows"></div>';
  body = document.getElementById('rows') as HTMLElement;
  cache = new NodeCache(view);
  const { fragment, children } = view.bufferRender([...'abcde'], 10);
  // The nodes go into the document first, then the cache is told of them under index 10.
  body.append(fragment);
  cache.insert(10, children);
});

test('nodes are held by the indexes of their records', () => {
  // Index 3 lies before the run and gives null. With true, last returns the bare node, while first
  // without it returns a wrapper with dom.
  expect([state(), cache.indexOf(cache.last(true)), cache.item(3), cache.first().dom.textContent]).toEqual([
    '10a 11b 12c 13d 14e',
    14,
    null,
    'a',
  ]);
  cache.addCls('marked');
  expect([body.querySelectorAll('.marked').length, cache.sumHeights() > 0]).toEqual([5, true]);
  // Both ends are included. d moves from 13 to 11, and true takes the nodes out of the document as
  // well.
  expect(cache.removeRange(11, 12, true).map((node: Node) => node.textContent)).toEqual(['b', 'c']);
  expect(state()).toBe('10a 11d 12e');
  const [x, y] = [makeNode('x'), makeNode('y')];
  cache.item(11, true).before(x);
  cache.insert(11, [x]);
  cache.replaceElement(13, y, true);
  expect(state()).toBe('10a 11x 12d 13y');
  // Accepts indexes and nodes mixed. a and x go, and 99, which lies outside the run, is passed
  // over.
  cache.removeElement([10, x, 99], true);
  expect(state()).toBe('10d 11y');
  cache.moveBlock(-3);
  expect(state()).toBe('7d 8y');
  // Starts at position 1 of the array, so two of the three nodes are taken, at 100 and 101.
  cache.fill([makeNode(0), makeNode(1), makeNode(2)], 100, 1);
  expect([cache.startIndex, cache.endIndex, cache.count]).toEqual([100, 101, 2]);
  cache.clear();
  // Clearing empties the cache alone: d and y are still in the document. An empty run ends at -1,
  // one before its start.
  expect([body.children.length, cache.startIndex, cache.endIndex]).toEqual([2, 0, -1]);
  cache.destroy();
  cache.destroy();
});

test('the run moves through the store, and tells what comes and goes', () => {
  // Forward: two go at the top, then f and g follow at 15.
  cache.scroll(['f', 'g'], 1, 2);
  expect(state()).toBe('12c 13d 14e 15f 16g');
  // Backward: g goes at the end, then b is put before the run at 11.
  cache.scroll(['b'], -1, 1);
  expect(state()).toBe('11b 12c 13d 14e 15f');
  cache.clip(1, 2);
  expect(state()).toBe('13d 14e 15f');
  expect(told).toEqual([
    'itemremove a,b at 10: a,b',
    'itemadd f,g at 15: f,g',
    'itemremove g at 16: g',
    'itemadd b at 11: b',
    'itemremove b,c at 11: b,c',
  ]);
});

test('a view can keep its items in one', () => {
  class Rows extends View {
    static {
      define(this, 'Test.Rows', { itemTpl: '{name}' });
    }

    override initComponent(): void {
      // Set before the inherited set-up, so that it is in place from the first draw.
      this.all = new NodeCache(this);
      super.initComponent();
    }
  }
  const store = makeStore('abcdef');
  const rows: any = new Rows({ renderTo: document.body, store, multiSelect: true });
  rows.select(store.getRange(1, 2));
  store.insert(2, { id: 'x', name: 'x' });
  // From a b x c d e f this leaves b x c d f, numbered 0 to 4.
  store.remove([store.getById('a'), store.getById('e')]);
  store.getById('c').set('name', 'C');
  const order = () =>
    rows
      .getNodes()
      .map((node: any) => `${node.dataset.recordindex}${node.textContent}`)
      .join(' ');
  expect([look(rows), order()]).toEqual(['b* x C* d f', '0b 1x 2C 3d 4f']);
  store.sort('id', 'DESC');
  expect([look(rows), order(), rows.indexOf(store.getById('b'))]).toEqual([
    'x f d C* b*',
    '0x 1f 2d 3C 4b',
    4,
  ]);
  store.removeAll();
  expect([look(rows), rows.all.count]).toEqual(['', 0]);
});
