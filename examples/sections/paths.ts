import './demo.scss';
import { Breadcrumb, Panel, Store, StringUtil, TreeStore } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Buttons and menus';
export const order = 4;
export const title = 'Paths and pages';
export const summary =
  'The way to a place in a tree, with a menu at each step, and the pages of what is found there.';

const halls = ['Hall A', 'Hall B', 'Hall C'].map((text) => ({
  text,
  children: [1, 2, 3, 4].map((number) => ({ text: `Shelf ${number}`, leaf: true })),
}));

const warehouses = new TreeStore({
  root: {
    text: 'Stock',
    iconCls: 'w-icon-box',
    children: ['Bremen', 'Kassel', 'Trier'].map((text) => ({ text, children: halls })),
  },
});

const names = ['Floor lamp', 'Desk lamp', 'Coat rack', 'Door stop', 'Shelf board'];
const colours = ['black', 'brass', 'oak', 'felt', 'white', 'steel'];
const data = Array.from({ length: 94 }, (_, index) => ({
  id: index + 1,
  name: `${names[index % names.length]}, ${colours[index % colours.length]}`,
}));

export function render(host: HTMLElement) {
  const articles = new Store({
    fields: ['name'],
    pageSize: 8,
    autoLoad: true,
    proxy: { type: 'memory', enablePaging: true, data },
  });
  const path = new Breadcrumb({
    dock: 'top',
    store: warehouses,
    overflowHandler: 'scroller',
    ariaLabel: 'Place in the warehouse',
  });
  const page = new Panel({
    renderTo: host,
    maxWidth: 560,
    title: 'Articles',
    bodyPadding: '8 0',
    dockedItems: [
      path,
      {
        wtype: 'pagingtoolbar',
        dock: 'bottom',
        store: articles,
        displayInfo: true,
      },
    ],
    items: [
      {
        wtype: 'dataview',
        ariaLabel: 'Articles',
        store: articles,
        itemSelector: '.demo-line',
        tpl: '<tpl for="."><div class="demo-line">{name:htmlEncode}</div></tpl>',
        emptyText: 'Nothing lies here.',
      },
    ],
  });
  path.on('change', (_path, node) => {
    page.setTitle(node?.isRoot() ? 'Articles' : `Articles in ${StringUtil.htmlEncode(node?.get('text'))}`);
    articles.loadPage(1);
  });
  return () => page.destroy();
}
