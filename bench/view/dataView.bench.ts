/*
 * Sets a `View` over a store of 5,000 records against a list made from markup strings. The first
 * comparison makes and removes both; the later ones change a `view` and a `list` that stay. On the
 * hand-made side, `held` keeps the rows in the order of the elements, and the two have to change
 * together. `prepare` brings both sides back to the first rows before a change is measured.
 */
import { Store, StringUtil, View } from '../../src';
import { compare } from '../compare';

interface Row {
  id: number;
  name: string;
  city: string;
}

const count = 5000;
/**
 * 7919 and 5,000 share no factor, so ids below 5,000 get different names in a mixed order: id 1 is
 * Name 2919 and id 2 is Name 838. That gives the sorting something to do.
 */
const makeRow = (id: number): Row => ({ id, name: `Name ${(id * 7919) % count}`, city: `City ${id % 50}` });
const rows = Array.from({ length: count }, (_, id) => makeRow(id));

const store: any = new Store({ fields: ['id', 'name', 'city'], data: rows });
const makeView = (): any =>
  new View({
    renderTo: document.body,
    store,
    width: 400,
    height: 600,
    scrollable: true,
    multiSelect: true,
    itemTpl: '<b>{name:htmlEncode}</b> {city:htmlEncode}',
  });

/** A list made by hand, with what people and assistive technology notice of the view. */
const encode = (text: string) => StringUtil.htmlEncode(text);
const contentOf = ({ name, city }: Row) => `<b>${encode(name)}</b> ${encode(city)}`;
const markupOf = (row: Row) =>
  `<div class="w-dataview-item" role="option" tabindex="-1" data-id="${row.id}">${contentOf(row)}</div>`;

function makeList(shown: readonly Row[]): HTMLElement {
  const list = document.createElement('div');
  list.style.cssText = 'width:400px;height:600px;overflow:auto';
  list.innerHTML = shown.map(markupOf).join('');
  document.body.append(list);
  return list;
}

compare('5,000 records shown', {
  ours() {
    const view = makeView();
    view.el.dom.offsetHeight;
    // The store stays.
    view.destroy();
  },
  reference() {
    const list = makeList(rows);
    list.offsetHeight;
    list.remove();
  },
  aim: 2,
});

const view = makeView();
let list = makeList(rows);
/**
 * A copy of the array, so that inserting and sorting leave `rows` in its first order.
 */
let held = rows.slice();

/** Both as they were at first. */
function prepare(): void {
  // Goes before loading, so that a sorter left by an earlier round can't order the new data.
  store.getSorters().clear();
  // Hands over copies, which keeps `rows` out of reach of later changes to the records.
  store.loadData(rows.map((row) => ({ ...row })));
  view.getSelectionModel().deselectAll();
  list.remove();
  list = makeList(rows);
  held = rows.slice();
  // Settles the layout of the restored page here, so it isn't charged to the measured function.
  document.body.offsetHeight;
}

compare('1,000 inserts and 1,000 updates in one batch', {
  prepare,
  ours() {
    store.batch(() => {
      for (let i = 0; i < 1000; i++) {
        // Positions count the rows already inserted. The first goes before row 0 and the second to
        // index 5, where row 4 stands by then, so four old rows lie between two new ones.
        store.insert(i * 5, makeRow(count + i));
      }
      for (let i = 0; i < 1000; i++) {
        store.getAt(i * 4).set('name', `New ${i}`);
      }
    });
    view.el.dom.offsetHeight;
  },
  reference() {
    const nodes = new Map([...list.children].map((node) => [Number((node as HTMLElement).dataset.id), node]));
    for (let i = 0; i < 1000; i++) {
      const row = makeRow(count + i);
      // Found in `held` before the splice moves it. Element and row then go in at the same place,
      // which keeps both orders alike.
      const next = nodes.get((held[i * 5] as Row).id) as Element;
      next.insertAdjacentHTML('beforebegin', markupOf(row));
      nodes.set(row.id, next.previousElementSibling as Element);
      held.splice(i * 5, 0, row);
    }
    for (let i = 0; i < 1000; i++) {
      // A copy takes the place of the row, because `held` shares its objects with `rows`, and
      // writing into one would change the starting data.
      const row = { ...(held[i * 4] as Row), name: `New ${i}` };
      held[i * 4] = row;
      (nodes.get(row.id) as Element).innerHTML = contentOf(row);
    }
    list.offsetHeight;
  },
  aim: 2,
});

compare('select all', {
  prepare,
  ours() {
    view.getSelectionModel().selectAll();
    view.el.dom.offsetHeight;
  },
  reference() {
    const selected = new Set<number>();
    for (const node of list.children) {
      selected.add(Number((node as HTMLElement).dataset.id));
      node.classList.add('w-item-selected');
      node.setAttribute('aria-selected', 'true');
    }
    list.offsetHeight;
  },
  aim: 3,
});

compare('a new order', {
  prepare,
  ours() {
    store.sort('name', 'ASC');
    view.el.dom.offsetHeight;
  },
  reference() {
    // Compares names as text, so Name 10 comes before Name 2.
    held.sort((a, b) => (a.name < b.name ? -1 : a.name > b.name ? 1 : 0));
    list.innerHTML = held.map(markupOf).join('');
    list.offsetHeight;
  },
  aim: 3,
});

// The view goes before the store it shows.
view.destroy();
store.destroy();
list.remove();
