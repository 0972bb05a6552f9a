import './treeList.scss';
import { define, Format, Panel, TreeItem, type TreeList, type TreeNode, TreeStore } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Lists and trees';
export const order = 2;
export const title = 'Tree list';
export const summary =
  'The navigation of an application. The button above it leaves only icons, which show their branch beside them.';

/** A page with the number of its entries. */
export class PageItem extends TreeItem {
  static {
    define(this, 'Examples.PageItem', { wtype: 'pageitem', textProperty: '' });
  }

  override doNodeUpdate(node: TreeNode) {
    super.doNodeUpdate(node);
    const { name, count } = node.data;
    const number = count ? `<span class="demo-count">${Format.number(count, '0,000')}</span>` : '';
    this.setText(number + Format.htmlEncode(name));
  }
}

interface Page {
  name: string;
  count?: number;
  iconCls?: string;
  expanded?: boolean;
  leaf?: boolean;
  children?: Page[];
}

const branch = (name: string, iconCls: string, children: Page[], expanded = false): Page => ({
  name,
  iconCls,
  expanded,
  children,
});

const page = (name: string, count?: number): Page => ({ name, count, leaf: true });

const pages: Page[] = [
  branch(
    'Orders',
    'w-icon-document',
    [page('All orders', 1874), page('New', 32), page('In the warehouse', 44), page('Sent today', 61)],
    true,
  ),
  branch('Customers', 'w-icon-user', [page('Companies', 212), page('People', 1040)]),
  branch('Deliveries', 'w-icon-truck', [page('Routes', 6), page('Carriers', 4)]),
  branch('Reports', 'w-icon-chart', [page('This week'), page('This year')]),
  branch(
    'Stock',
    'w-icon-box',
    [page('Bremen', 412), branch('Kassel', '', [page('Hall A', 96), page('Hall B', 140)]), page('Trier', 58)],
    true,
  ),
];

export function render(host: HTMLElement) {
  const wide = 232;
  const isNarrow = host.offsetWidth < 500;
  const store = new TreeStore({
    fields: ['name', 'count'],
    root: { expanded: true, children: pages },
  });

  const panel = new Panel({
    renderTo: host,
    height: 480,
    layout: { type: 'hbox', align: 'stretch' },
    viewModel: { data: { page: store.getRoot()?.firstChild?.childNodes[2] } },
    items: [
      {
        wtype: 'container',
        itemId: 'side',
        cls: 'demo-side',
        width: isNarrow ? null : wide,
        scrollable: 'y',
        items: [
          {
            wtype: 'treelist',
            store,
            defaults: { wtype: 'pageitem' },
            micro: isNarrow,
            animation: { duration: 150 },
            bind: { selection: '{page}' },
          },
        ],
      },
      {
        flex: 1,
        border: false,
        bodyPadding: '12 var(--w-inset)',
        tbar: [
          {
            iconCls: 'w-icon-menu',
            enableToggle: true,
            pressed: isNarrow,
            tooltip: 'Icons alone',
            ariaLabel: 'Icons alone',
            toggleHandler: (_button: unknown, pressed: boolean) => {
              (panel.down('treelist') as TreeList).setMicro(pressed);
              panel.down('#side').setWidth(pressed ? null : wide);
            },
          },
          { wtype: 'tbtext', cls: 'demo-page-title', bind: { text: '{page.name:htmlEncode}' } },
        ],
        bind: { data: '{page}' },
        tpl: '<tpl if="count">{count:number("0,000")} entries<tpl else>Nothing here yet</tpl>',
      },
    ],
  });
  const observer = new ResizeObserver(() => panel.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    panel.destroy();
    store.destroy();
  };
}
