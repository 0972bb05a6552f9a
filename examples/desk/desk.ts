import './desk.scss';
import './DeskController';
import type { ConfigOf } from '../../src';
import { keyMap } from './actions';
import { bar } from './bar';
import { lineList } from './lineList';
import { listPanel } from './lists';
import './OrderForm';
import { orderList, orderMenu } from './orderList';
import { customerCard } from './windows';

type Region = 'north' | 'west' | 'east' | 'south';

/** Where a region stands, and that it waits behind a bar where there is no room for it. */
const aside = (wide: string, region: Region, narrow: Region, height: number | string) => ({
  split: true,
  collapsible: true,
  listeners: { beforeexpand: 'onOpenAside' },
  height,
  plugins: {
    ptype: 'responsive' as const,
    responsiveConfig: {
      [wide]: { region, collapsed: false },
      [`!(${wide})`]: { region: narrow, collapsed: true },
    },
  },
});

/** The whole screen: the lists, one of them, the order that is open, and its lines. */
export const desk: ConfigOf<'panel'> = {
  wtype: 'panel',
  cls: 'desk',
  border: false,
  bodyPadding: 'var(--splitter-size)',
  layout: 'border',
  controller: 'desk',
  keyMap,
  viewModel: { data: { list: null, order: null, title: 'Order', changes: 0, saveText: 'Save' } },
  dockedItems: [bar],
  items: [
    { ...listPanel, ...aside('width >= 700', 'west', 'north', 300), width: 224 },
    { ...orderList, region: 'center', minHeight: 112 },
    // The others reach down to the end of the page.
    { ...lineList, ...aside('width >= 700 && height >= 600', 'south', 'south', 240), weight: -20 },
    {
      wtype: 'orderform',
      reference: 'form',
      bind: { title: '{title}' },
      keyMap: { ESC: 'onBackToList' },
      ...aside('width >= 700', 'east', 'south', '64%'),
      width: 312,
      minWidth: 240,
      // It would slide back as soon as the pointer leaves it, though somebody may be typing.
      floatable: false,
      titleCollapse: true,
    },
    customerCard,
    orderMenu,
  ],
};
