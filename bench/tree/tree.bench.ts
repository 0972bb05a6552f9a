/*
 * Sets a `TreePanel` with check boxes against a hand-made list that draws just the rows in sight.
 * The first comparison makes and removes them, with `made` holding whichever side ran last. The
 * others share one `tree` and one `list`, so their steps undo themselves or set absolute
 * positions. The first import brings in its module for its side effects alone.
 */
import '../../src/grid/buffered/BufferedRenderer';
import { TreePanel } from '../../src';
import { compare } from '../compare';

interface Entry {
  text: string;
  checked: boolean;
  leaf?: boolean;
  expanded?: boolean;
  children?: Entry[];
}

/**
 * The hand-made list turns scroll positions into row numbers with this, so its rows have to be
 * exactly this high.
 */
const rowHeight = 24;

/** 10,000 leaves in 100 folders, all with a check box. */
const makeEntries = (): Entry[] =>
  Array.from({ length: 100 }, (_, folder) => ({
    text: `Rack ${folder}`,
    checked: false,
    expanded: true,
    children: Array.from({ length: 100 }, (_each, shelf) => ({
      text: `Shelf ${folder}.${shelf}`,
      checked: false,
      leaf: true,
    })),
  }));

/**
 * Entries are made anew for every tree, so checks and open states aren't carried from one to
 * another.
 */
const makeTree = (): any =>
  new TreePanel({
    renderTo: document.body,
    width: 400,
    height: 600,
    checkPropagation: 'both',
    root: { text: 'Stock', checked: false, expanded: true, children: makeEntries() },
  });

/** The same by hand: a list of the open entries, of which it draws those that can be seen. */
function makeHandMade() {
  const root: Entry = { text: 'Stock', checked: false, expanded: true, children: makeEntries() };
  const scroller = document.createElement('div');
  const range = document.createElement('div');
  const body = document.createElement('div');
  // 600 / 24 = 25 rows fill the window, and one more covers a position between two rows. At 30px,
  // drawing starts with row 1, and rows 1 to 26 cover 24 to 648px.
  const count = Math.ceil(600 / rowHeight) + 1;
  let rows: { entry: Entry; depth: number }[] = [];
  scroller.style.cssText = 'width:400px;height:600px;overflow:auto';
  scroller.append(range);
  range.append(body);
  const draw = () => {
    const first = Math.floor(scroller.scrollTop / rowHeight);
    // Moves the few drawn rows to where they would be if all the rows above them existed.
    body.style.transform = `translateY(${first * rowHeight}px)`;
    body.innerHTML = rows
      .slice(first, first + count)
      .map(
        ({ entry, depth }) =>
          `<div style="height:${rowHeight}px;padding-left:${depth * 20}px"><span class="w-tree-expander"></span><span class="w-tree-checkbox${entry.checked ? ' w-tree-checkbox-checked' : ''}"></span><span class="w-tree-icon"></span><span>${entry.text}</span></div>`,
      )
      .join('');
  };
  // Flattens the tree in the order of the page. The children of a closed entry are left out, so
  // `rows` holds the open lines and nothing else.
  const open = (entry: Entry, depth: number) => {
    rows.push({ entry, depth });
    for (const child of entry.expanded ? (entry.children ?? []) : []) {
      open(child, depth + 1);
    }
  };
  // Goes through closed entries too. `rows` refers to the same entry objects, so drawing again is
  // enough afterwards.
  const check = (entry: Entry, checked: boolean) => {
    entry.checked = checked;
    for (const child of entry.children ?? []) {
      check(child, checked);
    }
  };
  const refresh = () => {
    rows = [];
    open(root, 0);
    // 1 root, 100 folders and 10,000 leaves make 10,101 rows, or 242,424px when all are open. The
    // height is set before drawing, since a shorter range can pull the scroll position back and
    // `draw` reads it.
    range.style.height = `${rows.length * rowHeight}px`;
    draw();
  };
  refresh();
  document.body.append(scroller);
  return {
    scroller,
    check(checked: boolean) {
      check(root, checked);
      draw();
    },
    toggle() {
      root.expanded = !root.expanded;
      refresh();
    },
    scrollTo(top: number) {
      scroller.scrollTop = top;
      draw();
    },
  };
}

let made: any;
compare('a tree of 10,000 nodes with check boxes', {
  prepare() {
    made?.destroy?.();
    // A hand-made list has no `destroy` and goes by way of its `scroller`.
    made?.scroller?.remove();
  },
  ours() {
    made = makeTree();
    made.el.dom.offsetHeight;
  },
  reference() {
    made = makeHandMade();
    made.scroller.offsetHeight;
  },
  rounds: 7,
});
made?.destroy?.();
made?.scroller?.remove();

const tree = makeTree();
const list = makeHandMade();
const root = tree.getRootNode();
const { dom } = tree.view.el;

compare('all of them checked, and unchecked', {
  ours() {
    // Checked and unchecked in one call, so the next round starts from the same state.
    tree.view.setChecked(root, true);
    tree.view.setChecked(root, false);
  },
  reference() {
    list.check(true);
    list.check(false);
  },
});

compare('the root closed and opened', {
  ours() {
    tree.collapseNode(root);
    tree.expandNode(root);
    dom.offsetHeight;
  },
  reference() {
    list.toggle();
    list.toggle();
    list.scroller.offsetHeight;
  },
});

compare('20 far jumps', {
  ours() {
    for (let jump = 1; jump <= 20; jump++) {
      dom.scrollTop = jump * 10_000;
      // The browser sends its own scroll event later, with the next frame. Sending one here lets
      // listeners react before the height is read.
      dom.dispatchEvent(new Event('scroll'));
      dom.offsetHeight;
    }
  },
  reference() {
    for (let jump = 1; jump <= 20; jump++) {
      list.scrollTo(jump * 10_000);
      list.scroller.offsetHeight;
    }
  },
});
tree.destroy();
list.scroller.remove();
