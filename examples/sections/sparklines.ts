import './demo.scss';
import { Color, Container, Store, widget } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 9;
export const title = 'Sparklines';
export const summary = 'Charts as small as words. Move the pointer over them.';

const red = '#b3261e';
const sales = [7, 6, 8, 9, 12, 9, 13, 12, 15, 14, 16, 15];

/** One of each kind, in the theme's accent colour, and others that go with it. */
const makeCharts = (color: string, shades: string[]) =>
  ({
    Line: {
      wtype: 'sparklineline',
      values: sales,
      lineColor: color,
      fillColor: false,
      normalRangeMin: 8,
      normalRangeMax: 12,
    },
    Bar: { wtype: 'sparklinebar', values: [4, 6, 3, -2, 5, 7, -3, 4, 8], barColor: color, negBarColor: red },
    Stacked: {
      wtype: 'sparklinebar',
      values: ['3:2', '4:1', '2:5', '6:1', '4:4'],
      barWidth: 8,
      stackedBarColor: shades,
    },
    'Tri-state': {
      wtype: 'sparklinetristate',
      values: [1, 1, -1, 0, 1, -1, 1, 1, 0, 1],
      posBarColor: color,
      negBarColor: red,
    },
    Discrete: { wtype: 'sparklinediscrete', values: sales, lineColor: color },
    Pie: { wtype: 'sparklinepie', values: [5, 3, 2], sliceColors: shades },
    Bullet: {
      wtype: 'sparklinebullet',
      values: [80, 60, 100, 75, 50],
      performanceColor: color,
      targetColor: red,
      rangeColors: ['#e3e8eb', '#c9d2d8', '#aebbc4'],
    },
    Box: { wtype: 'sparklinebox', values: [2, 7, 8, 9, 10, 11, 12, 14, 25], lineColor: color },
  }) as const;

export function render(host: HTMLElement) {
  const color = getComputedStyle(host).getPropertyValue('--w-accent-color');
  const pale = Color.fromString(color)?.lighten(0.17).toHex() ?? color;
  const page = new Container({
    renderTo: host,
    layout: 'column',
    maxWidth: 680,
    defaults: { margin: '0 40 20 0' },
    items: Object.entries(makeCharts(color, [color, pale, '#24313a'])).map(([name, chart]) => ({
      wtype: 'container',
      items: [
        { wtype: 'component', cls: 'demo-caption', html: name },
        { ...chart, width: 120, height: 24 },
      ],
    })),
  });
  // A view model or a column of a grid gives charts their values in the same way.
  const store = new Store({ fields: ['sales'], data: [{ id: 1, sales }] });
  const growing = widget('sparklineline', {
    width: Math.min(400, host.offsetWidth),
    height: 60,
    lineColor: color,
    values: sales,
    renderTo: host,
  });
  const timer = window.setInterval(() => {
    const record: any = store.getAt(0);
    const next = Math.max(1, record.get('sales').at(-1) + Math.round(Math.random() * 6 - 3));
    record.set('sales', [...record.get('sales'), next].slice(-40));
    growing.setValues(record.get('sales'));
  }, 1000);
  return () => {
    clearInterval(timer);
    growing.destroy();
    page.destroy();
  };
}
