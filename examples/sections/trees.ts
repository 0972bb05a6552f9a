import './demo.scss';
import { StringUtil, TreeStore } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Data';
export const order = 2;
export const title = 'Trees';
export const summary =
  'A tree store shows its open nodes as rows. Click a folder, or drop a file into another one.';

const files = {
  text: 'Archive',
  expanded: true,
  children: [
    {
      text: 'Contracts',
      expanded: true,
      children: [
        { text: 'Lease 2026.pdf', leaf: true },
        { text: 'Drafts', children: [{ text: 'Lease 2027.odt', leaf: true }] },
      ],
    },
    {
      text: 'Invoices',
      children: [
        { text: 'January.pdf', leaf: true },
        { text: 'February.pdf', leaf: true },
      ],
    },
    { text: 'Read me.txt', leaf: true },
  ],
};

export function render(host: HTMLElement) {
  const store = new TreeStore({ root: files, folderSort: true, sorters: 'text' });
  let dragged: any;

  const show = () => {
    const rows = store.getRange().map((node: any) => {
      const sign = node.isLeaf() ? '' : node.isExpanded() ? '▾' : '▸';
      const text = StringUtil.htmlEncode(node.get('text'));
      const indent = (node.getDepth() - 1) * 22;
      return `<div class="demo-node" draggable="true" tabindex="0" data-node="${node.internalId}"
        style="padding-left: ${indent}px"><span>${sign}</span>${text}</div>`;
    });
    const focused = document.activeElement?.getAttribute('data-node');
    host.innerHTML = `<div class="plain">${rows.join('')}</div>`;
    host.querySelector<HTMLElement>(`[data-node="${focused}"]`)?.focus();
  };
  const nodeAt = ({ target }: Event) => {
    const row = (target as HTMLElement).closest<HTMLElement>('[data-node]');
    return row && store.getByInternalId(Number(row.dataset.node));
  };

  host.onclick = (event) => {
    const node = nodeAt(event);
    if (node && !node.isLeaf()) {
      node.isExpanded() ? node.collapse() : node.expand();
    }
  };
  host.onkeydown = (event) => {
    if (event.key === 'Enter') {
      (event.target as HTMLElement).click();
    }
  };
  host.ondragstart = (event) => {
    dragged = nodeAt(event);
  };
  host.ondragover = (event) => event.preventDefault();
  host.ondrop = (event) => {
    event.preventDefault();
    const target = nodeAt(event);
    const folder = target?.isLeaf() ? target.parentNode : target;
    // A folder can't go into itself: the tree refuses that.
    folder?.appendChild(dragged);
    folder?.expand();
  };
  store.on({ add: show, remove: show, refresh: show, update: show });
  show();
  return () => store.destroy();
}
