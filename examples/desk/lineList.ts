import type { ConfigOf, Model } from '../../src';
import { lines } from './stores';

/** Whether there is less in stock than ordered, and nobody has said yet what is to go today. */
const isShort = ({ data }: Model) => data['inStock'] < data['ordered'] && data['today'] === null;

const showOrdered = (ordered: number, _cell: unknown, { data: { today } }: Model) =>
  today === null ? String(ordered) : `${today} + ${ordered - today}`;

/** What the open order is about. */
export const lineList: ConfigOf<'grid'> = {
  wtype: 'grid',
  reference: 'lines',
  bind: { title: 'Lines of {title:lowercase}' },
  store: lines,
  emptyText: 'There are no lines.',
  columns: [
    { text: 'Article', dataIndex: 'article', flex: 1, minWidth: 140 },
    {
      wtype: 'actioncolumn',
      width: 32,
      tooltip: 'Split the delivery',
      getClass: (_value, _cell, line) => (isShort(line) ? 'w-icon-truck' : 'w-hidden-display'),
      handler: 'onSplit',
    },
    { text: 'Ordered', dataIndex: 'ordered', width: 72, align: 'end', renderer: showOrdered },
    { text: 'In stock', dataIndex: 'inStock', width: 72, align: 'end' },
    { text: 'Shelf', dataIndex: 'shelf', width: 72 },
    { text: 'Picked by', dataIndex: 'picker', width: 128 },
  ],
};
