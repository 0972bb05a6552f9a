import { afterEach, expect, test, vi } from 'vitest';
import { server } from 'vitest/browser';
import { Format, type Sparkline, widget } from '../../src';
import { mouse } from '../support/pointer';

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

const charts: any[] = [];
afterEach(() => {
  for (const chart of charts.splice(0)) {
    chart.destroy();
  }
});

async function make(kind: string, values: unknown, options: object = {}): Promise<any> {
  const config: any = {
    wtype: `sparkline${kind}`,
    values,
    width: 100,
    height: 20,
    renderTo: document.body,
    ...options,
  };
  const chart = widget(config);
  charts.push(chart);
  await nextFrame();
  return chart;
}

/** Which columns of a row are painted, as text. */
function row({ element }: any, y: number): string {
  const { dom: canvas } = element;
  const { data } = canvas.getContext('2d').getImageData(0, y, canvas.width, 1);
  return Array.from({ length: canvas.width }, (_, x) => (data[x * 4 + 3] ? '#' : '.')).join('');
}

const isEmpty = (chart: any) =>
  Array.from({ length: 20 }, (_, y) => row(chart, y)).every((text) => !text.includes('#'));
const tip = (): any => document.getElementById('sparklines-tooltip');
const isTipShown = () => !!tip()?.checkVisibility({ checkVisibilityCSS: true });
const over = (chart: any, x: number, y: number) => {
  const { left, top } = chart.element.dom.getBoundingClientRect();
  return mouse.move([left + x, top + y], { pressed: false });
};

test('bars are painted to the pixel, from either side', async () => {
  const chart = await make('bar', [1, 2, -1], { width: 15 });
  expect([row(chart, 5), row(chart, 10), row(chart, 16)]).toEqual([
    '.....####......',
    '####.####......',
    '..........####.',
  ]);
  chart.getInherited().rtl = true;
  chart.redraw();
  expect(row(chart, 5)).toBe('......####.....');
});

test('many changes cost one drawing, and a chart that fails stops no other', async () => {
  const [one, other] = [await make('line', [1, 2]), await make('line', [1, 2])];
  const drawn = vi.spyOn(other, 'redraw');
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  vi.spyOn(one, 'redraw').mockImplementation(() => {
    throw new Error('no');
  });
  one.setValues([3, 4]);
  other.setValues([3, 4]);
  other.setLineColor('red');
  other.setSpotRadius(0);
  await nextFrame();
  expect(drawn).toHaveBeenCalledTimes(1);
  expect(reported).toHaveBeenCalledTimes(1);
  other.setValues([3, 4]);
  await nextFrame();
  expect(drawn).toHaveBeenCalledTimes(2);
  reported.mockRestore();
});

test.each(['line', 'bar', 'tristate', 'discrete', 'pie', 'bullet', 'box'])(
  'a %s chart that has nothing to show is empty',
  async (kind) => {
    const chart = await make(kind, [3, 2, 4]);
    expect(isEmpty(chart)).toBe(false);
    for (const nothing of [[], null, [null, 'no'], { id: 5 }] as any[]) {
      chart.setValues([3, 2, 4]);
      await nextFrame();
      chart.setValues(nothing);
      await nextFrame();
      // Draws and gaps look the same in a chart of wins.
      expect([nothing, isEmpty(chart)]).toEqual([nothing, kind !== 'tristate' || nothing?.length !== 2]);
    }
    const made = await make(kind, '1,2,3');
    expect(isEmpty(made)).toBe(true);
    expect(() => made.redraw()).not.toThrow();
  },
);

test.each<[string, unknown[], object, [number, number], string]>([
  ['line', [1, 3, 2], { tooltipSuffix: ' t' }, [50, 5], '● 3 t'],
  ['line', [1, 3, 2], {}, [99, 5], '● 2'],
  ['bar', ['1:2', '3:4'], {}, [6, 15], '● 4<br>● 3'],
  ['tristate', [1, 0, -1], {}, [11, 15], '● Loss'],
  ['discrete', [5, 6], { tooltipPrefix: '€' }, [80, 5], '€6'],
  ['pie', [1, 1, 2], {}, [10, 4], '● 2 (50.0%)'],
  ['bullet', [80, 60, 100, 75, 50], {}, [10, 10], 'Performance - 60'],
  ['bullet', [80, 60, 100, 75, 50], {}, [10, 2], 'Range - 50'],
  [
    'box',
    [1, 2, 3, 4, 5, 6, 7],
    { tooltipFormatFieldlist: ['med', 'lq'] },
    [5, 5],
    'Median: 4<br>Lower Quartile: 2',
  ],
  [
    'line',
    [1, 2],
    { tooltipFormatter: (_a: unknown, _b: unknown, { y }: any) => `<b>${y}</b>` },
    [5, 5],
    '<b>1</b>',
  ],
])(
  'the tip of a %s chart tells of what is under the pointer',
  async (kind, values, options, [x, y], text) => {
    const chart = await make(kind, values, options);
    await over(chart, x, y);
    await expect.poll(isTipShown).toBe(true);
    expect(tip().querySelector('.w-tip-body, .w-panel-body')?.textContent).toBe(
      new DOMParser().parseFromString(text, 'text/html').body.textContent,
    );
    await over(chart, x, 60);
    await expect.poll(isTipShown).toBe(false);
  },
);

test('tips have the decimal mark of the language', async () => {
  const chart = await make('pie', [1.5, 2.5]);
  Format.decimalSeparator = ',';
  try {
    expect(chart.getRegionTooltip(1)).toBe('&#9679; 2,5 (62,5%)');
  } finally {
    Format.decimalSeparator = '.';
  }
});

// What a test pretends doesn't reach code there that has asked before.
test.skipIf(server.browser === 'webkit')('charts are sharp again once the page is magnified', async () => {
  const { dom } = (await make('line', [1, 2])).element;
  const ratio = vi.spyOn(window, 'devicePixelRatio', 'get').mockReturnValue(2);
  const magnify = async () => {
    window.dispatchEvent(new Event('resize'));
    await nextFrame();
    return dom.width;
  };
  expect(await magnify()).toBe(200);
  ratio.mockRestore();
  expect(await magnify()).toBe(100);
});

test('what can be read as no number never gets into a tip', async () => {
  const chart = await make('bar', ['<img src=x onerror=alert(1)>', 5], { tooltipSkipNull: false });
  expect(chart.getRegionTooltip(0)).not.toContain('img');
});

test('the region under the pointer is lighter, and tells no lies when its chart goes', async () => {
  const chart = await make('bar', [1, 2], { highlightColor: 'red' });
  const color = () => [...chart.element.dom.getContext('2d').getImageData(7, 10, 1, 1).data.slice(0, 3)];
  await over(chart, 7, 10);
  expect(color()).toEqual([255, 0, 0]);
  await expect.poll(isTipShown).toBe(true);
  await over(chart, 7, 60);
  expect(color()).toEqual([51, 102, 204]);
  await over(chart, 7, 10);
  await expect.poll(isTipShown).toBe(true);
  const raised = vi.fn();
  window.addEventListener('error', raised);
  chart.on('sparklineregionchange', () => chart.destroy());
  await over(chart, 3, 10);
  window.removeEventListener('error', raised);
  expect([chart.destroyed, isTipShown(), raised.mock.calls]).toEqual([true, false, []]);
  const silent = await make('bar', [1, 2], { disableTooltips: true });
  await over(silent, 7, 10);
  expect([silent.element.hasCls('w-sparkline-tip-target'), isTipShown()]).toEqual([false, false]);
});

test('a chart is as high as a line of the cell it stands in, or as a layout makes it', async () => {
  const measurer = {
    getCachedStyle: (_element: unknown, name: string) => ({ 'line-height': '22px' })[name] ?? '',
  };
  expect((await make('line', [1, 2], { height: undefined, measurer })).height).toBe(22);
  const normal = {
    getCachedStyle: (_element: unknown, name: string) => (name === 'font-size' ? '13px' : 'normal'),
  };
  expect((await make('line', [1, 2], { height: undefined, measurer: normal })).height).toBe(13);
  const box = widget('container', {
    renderTo: document.body,
    width: 200,
    height: 30,
    layout: { type: 'hbox', align: 'stretch' },
    items: [{ wtype: 'sparklineline', values: [1, 2], flex: 1 }],
  });
  await nextFrame();
  const { dom } = box.down('sparklineline').element as Sparkline['element'];
  expect([dom.width, dom.height]).toEqual([200, 30]);
  box.destroy();
});
