/*
 * Sets the making of a `TreeList` against nested `ul` and `li` elements made by hand. Both sides
 * start from `folders`: the store takes them as children of its root, and `makeList` walks them
 * recursively. `tree` and `list` are kept at module level, so that `prepare` can take away what an
 * earlier round left and the last lines can clear up after the final one.
 */
import { TreeList, TreeStore } from '../../src';
import { compare } from '../compare';

interface Entry {
  text: string;
  iconCls?: string;
  leaf?: boolean;
  expanded?: boolean;
  children?: Entry[];
}

/** 2,000 nodes on three levels. */
const folders: Entry[] = Array.from({ length: 20 }, (_, i) => ({
  text: `Area ${i}`,
  iconCls: 'w-icon-box',
  expanded: i < 5,
  children: Array.from({ length: 9 }, (_each, j) => ({
    text: `Hall ${i}.${j}`,
    expanded: j < 3,
    children: Array.from({ length: 10 }, (_one, k) => ({ text: `Shelf ${i}.${j}.${k}`, leaf: true })),
  })),
}));

/**
 * 20 areas, 180 halls and 1,800 shelves make the 2,000 nodes, not counting the root. One store
 * serves all the trees, so making it isn't measured.
 */
const store: any = new TreeStore({ root: { expanded: true, children: folders } });

/** The same made by hand: nested lists, and a table of what belongs to each line. */
function makeList(): HTMLElement {
  const items = new Map<string, { entry: Entry; element: HTMLElement }>();
  const template = document.createElement('li');
  template.className = 'w-treelist-item';
  template.innerHTML =
    '<div class="w-treelist-row"><div class="w-treelist-item-wrap"><div class="w-treelist-item-icon"></div>' +
    '<div class="w-treelist-item-text"></div><div class="w-treelist-item-expander"></div></div></div>' +
    '<ul class="w-treelist-container"></ul>';
  const make = (entry: Entry, depth: number): HTMLElement => {
    const element = template.cloneNode(true) as HTMLElement;
    const wrap = element.firstChild?.firstChild as HTMLElement;
    const [icon, text] = wrap.children as unknown as HTMLElement[];
    // The size of the table serves as the next id. An entry is stored before its children are
    // made, so ids follow the order on the page: Area 0 is 0, Hall 0.0 is 1, its shelves are 2 to
    // 11, and Hall 0.1 is 12.
    const id = String(items.size);
    element.dataset.id = id;
    items.set(id, { entry, element });
    (text as HTMLElement).textContent = entry.text;
    if (depth) {
      // Only the inner wrap moves, by 24px a level, so a shelf at depth 2 is set in by 48px.
      wrap.style.marginLeft = `${depth * 24}px`;
    }
    if (entry.iconCls) {
      element.classList.add('w-treelist-item-with-icon');
      icon?.classList.add(entry.iconCls);
    }
    if (entry.children) {
      element.classList.add(
        'w-treelist-item-expandable',
        entry.expanded ? 'w-treelist-item-expanded' : 'w-treelist-item-collapsed',
      );
      // Children are made for collapsed entries too, so the whole tree is built at once. The last
      // child is the `ul` of the template.
      (element.lastChild as HTMLElement).append(...entry.children.map((child) => make(child, depth + 1)));
    } else {
      element.classList.add('w-treelist-item-leaf');
    }
    return element;
  };
  const list = document.createElement('ul');
  list.className = 'w-treelist w-treelist-root-container';
  list.append(...folders.map((entry) => make(entry, 0)));
  // One listener serves the whole list: `closest` finds the innermost line around the click, and
  // its id leads to the element.
  list.onclick = ({ target }) => {
    const line = (target as HTMLElement).closest<HTMLElement>('.w-treelist-item');
    const held = line && items.get(line.dataset.id as string);
    held?.element.classList.toggle('w-treelist-item-expanded');
    held?.element.classList.toggle('w-treelist-item-collapsed');
  };
  document.body.append(list);
  return list;
}

let tree: TreeList | undefined;
let list: HTMLElement | undefined;

compare('a tree list of 2,000 nodes', {
  prepare() {
    tree?.destroy();
    list?.remove();
    // Cleared so that a tree isn't destroyed a second time after a round that made none. `list`
    // may keep its element, since removing a detached one does nothing.
    tree = undefined;
  },
  ours() {
    tree = new TreeList({ renderTo: document.body, store, width: 240 });
    tree.element.dom.offsetHeight;
  },
  reference() {
    list = makeList();
    list.offsetHeight;
  },
  aim: 3,
});

tree?.destroy();
list?.remove();
// Comes last, because the trees work on this store.
store.destroy();
