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

/** Where a region stands in a wide window and in a narrow one, and when there is room for more of it than a bar. */
const aside = (wide: Region, narrow: Region, open: string, height: number | string) => ({
  split: true,
  collapsible: true,
  listeners: { beforeexpand: 'onOpenAside', beforecollapse: 'onCloseAside' },
  height,
  plugins: {
    ptype: 'responsive' as const,
    responsiveConfig: {
      'width >= 700': { region: wide },
      'width < 700': { region: narrow },
      [open]: { collapsed: false },
      [`!(${open})`]: { collapsed: true },
    },
  },
});

/** The whole screen: the lists, one of them, the order that is open, and its lines. */
export const desk: ConfigOf<'panel'> = {
  wtype: 'panel',
  cls: 'desk',
  border: false,
  bodyPadding: 'var(--w-splitter-size)',
  layout: 'border',
  controller: 'desk',
  keyMap,
  viewModel: { data: { list: null, order: null, title: 'Order', changes: 0, saveText: 'Save' } },
  dockedItems: [bar],
  items: [
    { ...listPanel, ...aside('west', 'north', 'width >= 980', 300), width: 212 },
    { ...orderList, region: 'center', minHeight: 112 },
    // The others reach down to the end of the page.
    { ...lineList, ...aside('south', 'south', 'width >= 700 && height >= 720', 240), weight: -20 },
    {
      wtype: 'orderform',
      reference: 'form',
      bind: { title: '{title}' },
      keyMap: { ESC: 'onBackToList' },
      ...aside('east', 'south', 'width >= 1236', '64%'),
      width: 304,
      minWidth: 240,
      // It would slide back as soon as the pointer leaves it, though somebody may be typing.
      floatable: false,
      titleCollapse: true,
    },
    customerCard,
    orderMenu,
  ],
};
