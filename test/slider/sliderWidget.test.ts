/*
 * Drives the slider widget through its values, its limits, the mouse and a view model. Each slider
 * from make comes with a log of the values that its change events tell and a function that reads
 * where its thumbs stand, so that a test can compare value, events and places.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, SliderWidget, type SliderWidgetOptions } from '../../src';
import { drag } from '../support/mouse';

function make(options: Partial<SliderWidgetOptions> = {}) {
  const log: number[] = [];
  const slider = new SliderWidget({ renderTo: document.body, width: 216, style: 'margin:20px', ...options });
  slider.on('change', (_slider: SliderWidget, value: number) => void log.push(value));
  const places = () => slider.getThumbs().map(({ dom }) => dom.style.left);
  return { slider, log, places };
}

test('thumbs stand at their values, which come back as they were given', () => {
  const { slider, places } = make({ value: 1, maxValue: 3 });
  // 1 of 3 is a third of the track, and is rounded because the style has many decimals.
  expect([slider.getValue(), places().map(Number.parseFloat).map(Math.round)]).toEqual([1, [33]]);
  slider.setMaxValue(1000);
  slider.setValue(505);
  expect([slider.getValue(), places()]).toEqual([505, ['50.5%']]);
  // A list brings a second thumb, and 2000 is cut to the limit. With several thumbs the value is a
  // list, with one a plain number.
  slider.setValue([100, 2000]);
  expect([slider.getValue(), places()]).toEqual([
    [100, 1000],
    ['10%', '100%'],
  ]);
  // Rows of grids are used again for records with fewer values.
  slider.setValue(200);
  expect([slider.getValue(), places(), slider.element.dom.getAttribute('aria-valuenow')]).toEqual([
    200,
    ['20%'],
    '200',
  ]);
  slider.setMaxValue(40);
  // Null puts the thumb at the lowest value.
  slider.setValue(null);
  expect([slider.getValue(), places()]).toEqual([0, ['0%']]);

  const tall = make({ vertical: true, height: 100, width: null, value: 30 }).slider;
  // A vertical slider places its thumbs from the bottom and leaves the left side unset.
  const { bottom, left } = tall.getThumb(0).dom.style;
  expect([bottom, left, tall.element.hasCls('w-slider-vert')]).toEqual(['30%', '', true]);
});

// The track is 16 pixels shorter than the slider: 200 of 216, and 134 of 150.
test.each([
  [{ height: 40, value: 0 }, [200, 2]],
  [{ vertical: true, width: null, height: 150, value: 0 }, [2, 134]],
])('track and thumbs lie within a slider of any height: %j', (options, size) => {
  const { element, innerEl, thumbs }: any = make(options).slider;
  const { width, height } = getComputedStyle(innerEl.dom, '::before');
  expect([width, height].map(Number.parseFloat)).toEqual(size);
  const [outer, thumb] = [element, thumbs[0]].map(({ dom }) => dom.getBoundingClientRect());
  expect([thumb.left >= outer.left, thumb.top >= outer.top, thumb.bottom <= outer.bottom]).toEqual([
    true,
    true,
    true,
  ]);
});

test('limits keep a single value, and a listener may refuse one', () => {
  const { slider, log } = make({ value: 70 });
  // The cut from 70 to 40 is a change that listeners hear of.
  slider.setMaxValue(40);
  expect([slider.getValue(), log]).toEqual([40, [40]]);
  slider.on('beforechange', () => false);
  slider.setValue(10);
  expect([slider.getValue(), slider.getValues()]).toEqual([40, [40]]);
});

test('a press on the track moves the nearest thumb; one on a thumb alone moves none', async () => {
  const { slider, log } = make({ value: [20, 60] });
  // The track begins 8 pixels in, so 188 is 180 of its 200 pixels, or 90.
  await userEvent.click(slider.element.dom, { position: { x: 188, y: 12 } });
  expect([slider.getValue(), log]).toEqual([[20, 90], [90]]);
  await userEvent.click(slider.getThumb(0).dom, { position: { x: 2, y: 8 } });
  expect([slider.getValue(), log]).toEqual([[20, 90], [90]]);
});

test.each([true, false])('a view model hears of a drag at its end: %s', async (publishOnComplete) => {
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { share: 30 } },
    items: [{ wtype: 'sliderwidget', width: 216, style: 'margin:20px', publishOnComplete, bind: '{share}' }],
  });
  const [slider] = view.items.items;
  const model = view.getViewModel();
  model.notify();
  expect(slider.getValue()).toBe(30);
  // 40 pixels are 20 units. Before the release the model has the new value only if
  // publishOnComplete is off.
  await drag(slider.getThumb(0), 40, 0, async () => {
    expect([slider.getValue(), model.get('share')]).toEqual([50, publishOnComplete ? 30 : 50]);
  });
  expect(model.get('share')).toBe(50);
  // A pull far beyond the start ends at 0.
  await drag(slider.getThumb(0), -300, 0);
  expect(model.get('share')).toBe(0);
});
