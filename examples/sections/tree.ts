import { define, Memory, StringUtil, TreePanel, TreeStore } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Lists and trees';
export const order = 3;
export const title = 'Tree';
export const summary =
  'Ten thousand shelves, which come as you open the halls. Check some to count them, or drag them to another place. Trier has a bad line.';

const towns = ['Bremen', 'Kassel', 'Trier', 'Ulm'];
const halls = ['A', 'B', 'C', 'D', 'E'];
const articles = ['Desk lamps', 'Coat racks', 'Door stops', 'Mirrors', 'Drawers', 'Stools', 'Wall clocks'];

/** The numbers from 1 on with two digits. */
const numbers = (count: number) =>
  Array.from({ length: count }, (_, index) => String(index + 1).padStart(2, '0'));

/** What lies in a place. Its id names the way there: "Kassel", "Kassel B", "Kassel B 07". */
function findPlaces(id: string) {
  const depth = id === 'stock' ? 0 : id.split(' ').length;
  if (depth === 3) {
    return numbers(25).map((shelf) => {
      const item = articles[(Number(shelf) * 3 + id.length) % articles.length];
      return {
        id: `${id} ${shelf}`,
        text: `Shelf ${shelf}`,
        item,
        stock: (Number(shelf) * 29) % 60,
        leaf: true,
      };
    });
  }
  const names = [towns, halls, numbers(20)][depth] ?? [];
  const kind = ['', 'Hall ', 'Rack '][depth];
  return names.map((name) => ({ id: depth ? `${id} ${name}` : name, text: kind + name }));
}

/** Takes a while to answer, and fails the first time that it is asked about Trier. */
class Warehouse extends Memory {
  static {
    define(this, 'Demo.Warehouse', { isSynchronous: false });
  }

  declare hasFailed?: boolean;

  override read(operation: any): any {
    const { node } = operation;
    setTimeout(() => {
      if (node.id === 'Trier' && !this.hasFailed) {
        this.hasFailed = true;
        this.reportFailure(operation, 'No connection');
        return;
      }
      const places = findPlaces(node.id).map((place) => ({
        ...place,
        checked: node.get('checked') === true,
      }));
      operation.finish(this.getReader().readRecords(places));
    }, 700);
    return operation;
  }
}

export function render(host: HTMLElement) {
  const store = new TreeStore({
    fields: ['id', 'text', 'item', 'stock'],
    root: { id: 'stock', expanded: true },
    proxy: new Warehouse(),
  });
  const tree = new TreePanel({
    renderTo: host,
    title: 'Stock-taking',
    height: 520,
    store,
    rootVisible: false,
    useArrows: true,
    checkPropagation: 'both',
    triStateCheckbox: true,
    selModel: { mode: 'MULTI' },
    viewConfig: { plugins: [{ ptype: 'treeviewdragdrop', containerScroll: true, allowCopy: true }] },
    columns: [
      { wtype: 'treecolumn', text: 'Place', dataIndex: 'text', flex: 1 },
      { text: 'Article', dataIndex: 'item', width: 120 },
      { text: 'Stock', dataIndex: 'stock', width: 72, align: 'end' },
    ],
    tbar: [
      {
        text: 'To the mirrors',
        iconCls: 'w-icon-search',
        handler: () => tree.selectPath('/stock/Kassel/Kassel B/Kassel B 07/Kassel B 07 16'),
      },
      { text: 'Close all', iconCls: 'w-icon-subtract', handler: () => tree.collapseAll() },
    ],
    bbar: [{ wtype: 'tbtext', itemId: 'note', text: 'Nothing to count yet' }],
    listeners: {
      checkchange: { fn: showCount, buffer: 50 },
      load: (_store, _records, successful, _operation, node) => {
        if (!successful) {
          // Then a click asks again.
          node.collapse();
          say(`${StringUtil.htmlEncode(node.get('text'))} didn't answer. Open it again.`);
        }
      },
    },
  });

  const say = (text: string) => (tree.down('#note') as any).setText(text);

  function showCount(): void {
    const shelves = tree.getChecked().filter((node) => node.isLeaf());
    say(shelves.length === 1 ? 'One shelf to count' : `${shelves.length} shelves to count`);
  }

  const observer = new ResizeObserver(() => tree.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    tree.destroy();
    store.destroy();
  };
}
