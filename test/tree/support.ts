import { afterEach } from 'vitest';
import { userEvent } from 'vitest/browser';
import { TreePanel, type TreePanelOptions, TreeStore } from '../../src';
import type { TreeStoreOptions } from '../../src/data/tree/TreeStore';

const stores: any[] = [];

/** Nodes from a text: "a(b c+(d)) e" has two at the top, and one that is closed. */
export function nodes(text: string): any[] {
  const tokens = text.match(/[\w.]+\+?|[()]/g) ?? [];
  const read = (): any[] => {
    const list: any[] = [];
    for (let token = tokens.shift(); token && token !== ')'; token = tokens.shift()) {
      if (token === '(') {
        const folder: any = list.at(-1);
        Object.assign(folder, { leaf: false, expanded: !folder.isClosed, children: read() });
      } else {
        const id = token.replace('+', '');
        list.push({ id, text: id, leaf: true, isClosed: token !== id });
      }
    }
    return list;
  };
  return read();
}

/** The data of a root with such nodes. */
export const tree = (text: string, root: object = {}) => ({
  id: 'root',
  text: 'root',
  expanded: true,
  children: nodes(text),
  ...root,
});

export function makeTreeStore(options: Partial<TreeStoreOptions>): any {
  const store = new TreeStore(options);
  stores.push(store);
  return store;
}

export function makeTree(options: Partial<TreePanelOptions> | string): any {
  return new TreePanel({
    renderTo: document.body,
    width: 300,
    height: 300,
    animate: false,
    ...(typeof options === 'string' ? { root: tree(options) } : options),
  });
}

const boxes = (row: HTMLElement) => {
  const box = row.querySelector('.w-tree-checkbox');
  return box ? { true: '[x]', false: '[ ]', mixed: '[-]' }[box.ariaPressed as string] : '';
};

/** The rows as they are in the document, with their check boxes: "a[x] b[ ]*" with the second one selected. */
export const rows = ({ view }: any): string =>
  view.all
    .slice()
    .map((row: HTMLElement) => {
      const { textContent: text } = row.querySelector('.w-tree-node-text') as HTMLElement;
      return text + boxes(row) + (row.classList.contains(view.selectedItemCls) ? '*' : '');
    })
    .join(' ');

export const nodeOf = ({ store }: any, id: string): any => store.getNodeById(id);

/** A part of a node's row: its expander, check box, icon or text. */
export const part = (panel: any, id: string, name = 'node-text'): HTMLElement =>
  panel.view.getNode(nodeOf(panel, id)).querySelector(`.w-tree-${name}`);

export const click = (panel: any, id: string, name?: string) => userEvent.click(part(panel, id, name));

afterEach(() => {
  for (const store of stores.splice(0)) {
    store.destroy();
  }
});
