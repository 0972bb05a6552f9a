/*
 * Drives sliders with one or several thumbs in a browser, by keys, mouse and touch, from the
 * program, and through view models and forms. Many tests build theirs with makeSingle or
 * makeMulti, whose log keeps the events in the order they fire, so that values and events can be
 * compared together. At a width of 216 and a range of 0 to 100, two pixels of a drag are one unit
 * of the value. Bound sliders are made within a container, whose view model is told to notify
 * before the values are read.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Container,
  define,
  FormPanel,
  type Item,
  type Model,
  MultiSlider,
  type MultiSliderOptions,
  Slider,
  type SliderOptions,
} from '../../src';
import { inChromium } from '../support/browser';
import { drag } from '../support/mouse';
import { mouse } from '../support/pointer';
import { touch } from '../support/touch';

/**
 * The fields have no types, as pieces holds a number in some tests and a list in others.
 */
const Part = define(null, {
  extend: 'Dova.data.Model',
  fields: ['least', 'most', 'pieces'],
}) as unknown as typeof Model;

/** Events and the values they tell of. */
function listen(slider: MultiSlider): string[] {
  const log: string[] = [];
  for (const event of ['change', 'changecomplete', 'dirtychange'] as const) {
    // An entry is the event and its value, such as "change 20". With void the listener returns
    // nothing, not the new length of the log.
    slider.on(event, (_slider: unknown, value: unknown) => void log.push(`${event} ${value}`));
  }
  return log;
}

/**
 * Without animation a thumb stands at its new place at once, where drags and checks of its style
 * look for it.
 */
const place = { renderTo: document.body, margin: 20, hideLabel: true, animate: false };

function makeSingle(options: Partial<SliderOptions> = {}) {
  // The options come last, so a test can also take a default away, as the vertical slider does
  // with its width.
  const slider = new Slider({ ...place, width: 216, value: 50, ...options });
  return { slider, log: listen(slider) };
}

function makeMulti(options: Partial<MultiSliderOptions> = {}) {
  const slider = new MultiSlider({ ...place, width: 216, values: [30, 60], ...options });
  return { slider, log: listen(slider) };
}

/** Clicks the track at a share of its length. */
async function clickTrack({ innerEl }: MultiSlider, share: number): Promise<void> {
  const { offsetWidth } = innerEl.dom;
  // With force the click goes out without waiting until the element is ready for it, which a
  // disabled slider might never be.
  await userEvent.click(innerEl.dom, { position: { x: offsetWidth * share, y: 1 }, force: true });
}

// All start at 50 with steps of 5. Two arrows up and one down give 55; a page is 10, so two up and
// one down give 60. Home and End reach the limits, and further keys don't pass them. After Tab the
// arrow no longer goes to the slider.
test.each([
  ['{ArrowRight}{ArrowUp}{ArrowLeft}', 55],
  ['{PageUp}{PageUp}{PageDown}', 60],
  ['{Home}{PageDown}', 0],
  ['{End}{ArrowRight}', 100],
  ['{Control>}{ArrowLeft}{/Control}', 0],
  ['x{Tab}{ArrowRight}', 50],
])('keys: %s', async (keys, expected) => {
  // The arrows go at least as far as the steps.
  const { slider } = makeSingle({ increment: 5 });
  slider.focus();
  await userEvent.keyboard(keys);
  expect([slider.getValue(), slider.inputEl.dom.getAttribute('aria-valuenow')]).toEqual([
    expected,
    String(expected),
  ]);
});

test('with several thumbs arrows neither move one nor scroll the page, and shortcuts reach the browser', () => {
  const { slider } = makeMulti();
  // True if the key is left to the browser: dispatchEvent gives false once a listener has
  // prevented the default.
  const isLeft = (options: KeyboardEventInit & { keyCode: number }) =>
    slider.inputEl.dom.dispatchEvent(
      new KeyboardEvent('keydown', { ...options, bubbles: true, cancelable: true }),
    );
  expect([
    isLeft({ key: 'ArrowRight', keyCode: 39 }),
    isLeft({ key: 'r', keyCode: 82, ctrlKey: true }),
    isLeft({ key: 'F5', keyCode: 116 }),
    slider.getValue(),
  ]).toEqual([false, true, true, [30, 60]]);
});

test('a click on the track moves the nearest thumb', async () => {
  const { slider, log } = makeMulti();
  // At 20 the thumb of 30 is nearer than that of 60, and at 90 it is the other one. The slider
  // becomes dirty with the first click, so the second logs no dirtychange.
  await clickTrack(slider, 0.2);
  await clickTrack(slider, 0.9);
  expect([slider.getValue(), slider.hasFocus, log]).toEqual([
    [20, 90],
    true,
    ['change 20', 'dirtychange true', 'changecomplete 20', 'change 90', 'changecomplete 90'],
  ]);
  // Neither a slider that is read-only nor one that is disabled takes the click, and the disabled
  // one submits nothing.
  slider.setReadOnly(true);
  await clickTrack(slider, 0.5);
  slider.setReadOnly(false);
  slider.disable();
  await clickTrack(slider, 0.5);
  expect([slider.getValue(), slider.getSubmitData()]).toEqual([[20, 90], null]);

  const { slider: tall } = makeSingle({ vertical: true, height: 120, width: undefined });
  // A vertical slider has its lowest value at the bottom: 119 of 120 pixels down is nearly 0.
  await userEvent.click(tall.inputEl.dom, { position: { x: 10, y: 119 } });
  expect(tall.getValue()).toBeLessThan(3);
});

test('dragged thumbs keep their order, and the outer one of a pile moves', async () => {
  const { slider, log } = makeMulti({ useTips: { getText: ({ value }) => `${value} €` } });
  const thumb = (index: number) => slider.thumbs[index]?.el;
  const tip = slider.plugins[0];
  // 150 pixels would take 30 to 105, but the thumb stops at its neighbour's 60. The callback runs
  // while the button is still down, when the tip shows and the slider counts as dragging.
  await drag(thumb(0), 150, 0, async () => {
    expect([tip.isVisible(), tip.el.dom.textContent, slider.dragging]).toEqual([true, '60 €', true]);
  });
  expect([slider.getValue(), tip.isVisible(), log.at(-1)]).toEqual([[60, 60], false, 'changecomplete 60']);
  // Both thumbs lie at 60. A pull to the left changes the first value, though the second thumb was
  // taken, and below a pull to the right on the first thumb changes the second value. So the
  // values stay in order.
  await drag(thumb(1), -40, 0);
  expect(slider.getValue()).toEqual([40, 60]);
  await drag(thumb(0), 150, 0);
  await drag(thumb(0), 60, 0);
  expect(slider.getValue()).toEqual([60, 90]);
  // A press alone changes nothing, though it hardly ever is in the very middle.
  log.length = 0;
  await userEvent.click(thumb(1)?.dom as Element, { position: { x: 2, y: 8 } });
  expect([slider.getValue(), log]).toEqual([[60, 90], []]);

  const { slider: free } = makeMulti({ constrainThumbs: false });
  // Without the constraint 30 goes up by 50 to 80, past its neighbour, and the values keep the
  // order of the thumbs, not of size.
  await drag(free.thumbs[0]?.el, 100, 0);
  expect(free.getValue()).toEqual([80, 60]);
});

test('a drag ends when the slider is disabled', async () => {
  const { slider, log } = makeSingle();
  const [{ el }] = slider.thumbs as any;
  const [x, y] = el.getXY();
  await mouse.press([x + 5, y + 5]);
  await mouse.move([x + 15, y + 5]);
  await mouse.move([x + 25, y + 5]);
  // The button is still down here. Disabling must complete the change with the value reached so
  // far, and the moves after it must not count.
  slider.disable();
  const value = slider.getValue();
  await mouse.move([x + 65, y + 5]);
  await mouse.release([x + 65, y + 5]);
  expect([slider.getValue(), slider.dragging, log.at(-1)]).toEqual([value, false, `changecomplete ${value}`]);
});

test('values from the program', () => {
  const { slider, log } = makeMulti({ useTips: false });
  // A listener that returns false refuses the value, so 13 leaves no trace in the log.
  slider.on('beforechange', (_slider, value) => value !== 13);
  slider.setValue(0, 13);
  // There are two thumbs, so the third value is dropped.
  slider.setValue([10, 20, 30]);
  // Of these calls only this one, with true as its last argument, logs a changecomplete.
  slider.setValue(1, 25, false, true);
  expect([slider.getValue(), slider.getValue(1), log]).toEqual([
    [10, 25],
    25,
    ['change 10', 'dirtychange true', 'change 20', 'change 25', 'changecomplete 25'],
  ]);
  // A lower limit pulls 25 down to 15, which is now the end of the track.
  slider.setMaxValue(15);
  expect([slider.getValue(), slider.thumbs[1]?.el?.dom.style.left]).toEqual([[10, 15], '100%']);
  // The limit goes up again before the reset, as the first values, 30 and 60, lie above 15.
  slider.setMaxValue(100);
  slider.reset();
  expect([slider.getValue(), slider.isDirty()]).toEqual([[30, 60], false]);
  slider.addThumb(80);
  expect(slider.getValue()).toEqual([30, 60, 80]);

  const { slider: single } = makeSingle({ value: 40, minValue: 5 });
  // Null stands for the lowest value, here 5, and differs from the original 40.
  single.setValue(null);
  expect([single.getValue(), single.isDirty()]).toEqual([5, true]);
  single.reset();
  expect([single.getValue(), single.getSubmitData()]).toEqual([40, { [single.name]: 40 }]);
  single.setValue(70, false);
  // Makes 70 the value that a reset goes back to, in place of 40.
  single.resetOriginalValue();
  single.setValue(80);
  single.reset();
  expect(single.getValue()).toBe(70);
});

test('a view model gets a value when its change is complete', async () => {
  const view = new Container({
    renderTo: document.body,
    width: 300,
    viewModel: { data: { discount: 30, prices: [20, 40] } },
    items: [
      { wtype: 'slider', bind: '{discount}', animate: false, margin: 20 },
      { wtype: 'multislider', bind: '{prices}', values: [0, 0], animate: false, margin: 20 },
    ],
  });
  const [slider, multi] = view.items.items;
  const model = view.getViewModel();
  // Hands the data to the bound sliders now, so that their values can be read in the next line.
  model.notify();
  expect([slider.getValue(), multi.getValue()]).toEqual([30, [20, 40]]);
  // While the button is down the slider has moved on, but the model still holds 30. It gets the
  // value after the release.
  await drag(slider.thumbs[0].el, 40, 0, async () => {
    expect([slider.getValue() > 30, model.get('discount')]).toEqual([true, 30]);
  });
  expect(model.get('discount')).toBe(slider.getValue());
  multi.setValue(1, 90);
  expect(model.get('prices')).toEqual([20, 90]);
});

test('a bound list has a thumb for each value, and is no change', () => {
  const view = new Container({
    renderTo: document.body,
    width: 300,
    viewModel: { data: { prices: [20, 40] } },
    items: [{ wtype: 'multislider', bind: '{prices}', animate: false }],
  });
  const [slider] = view.items.items;
  const model = view.getViewModel();
  const read = (prices: number[] | null) => {
    model.set('prices', prices);
    model.notify();
    return [slider.getValue(), slider.isDirty(), model.get('prices')];
  };
  // Thumbs are added and removed to fit the list. An empty list keeps the three there are, at 0,
  // and the model keeps its empty list.
  expect(read([10, 50, 90])).toEqual([[10, 50, 90], false, [10, 50, 90]]);
  expect(read([])).toEqual([[0, 0, 0], false, []]);
  expect(read([30, 60])).toEqual([[30, 60], false, [30, 60]]);
  // A change made on the slider itself, unlike one from the model, makes it dirty and is written
  // back.
  slider.setValue(1, 70);
  expect([model.get('prices'), slider.isDirty()]).toEqual([[30, 70], true]);
});

test.each(['slider', 'sliderwidget'])(
  'a bound value may come before the limit that it needs: %s',
  (wtype) => {
    const view = new Container({
      renderTo: document.body,
      width: 300,
      viewModel: { data: { value: 500, limit: 1000 } },
      items: [{ wtype, bind: { value: '{value}', maxValue: '{limit}' } } as Item],
    });
    const [slider] = view.items.items;
    const model = view.getViewModel();
    model.notify();
    // 500 lies above the usual limit of 100. It must neither be cut on the slider nor written back
    // cut before the limit of 1000 arrives.
    expect([slider.getValue(), model.get('value')]).toEqual([500, 500]);
    // What people have chosen doesn't grow with the limit.
    slider.onClickChange(slider.innerEl.getWidth());
    model.set('limit', 2000);
    model.notify();
    expect([slider.getValue(), model.get('value')]).toEqual([1000, 1000]);
  },
);

test.each([
  ['slider', 'value'],
  ['multislider', 'values'],
  ['sliderwidget', 'value'],
])('other limits change what a %s shows, and no record', (wtype, name) => {
  const few = new Part({ least: 1, most: 4, pieces: 2 });
  const many = new Part({ least: 10, most: 500, pieces: 320 });
  const none = new Part({ least: 5, most: 9, pieces: null });
  const view = new Container({
    renderTo: document.body,
    width: 300,
    viewModel: { data: { part: many } },
    items: [
      { wtype, bind: { minValue: '{part.least}', maxValue: '{part.most}', [name]: '{part.pieces}' } } as Item,
    ],
  });
  const [slider] = view.items.items;
  const model = view.getViewModel();
  const show = (part: Model) => {
    model.set('part', part);
    model.notify();
    // A multislider gives a list, and Number() turns a list of one value into that value.
    return Number(slider.getValue());
  };
  // Each record comes with limits of its own: 320 lies beyond the 4 of the next one, whose 2 must
  // show uncut. Null shows as the lowest value, 5.
  expect([many, few, none, many].map(show)).toEqual([320, 2, 5, 320]);
  // The slider shows 100, but the record keeps its 320, which shows again once the limit is 400.
  many.set('most', 100);
  expect([show(many), many.get('pieces')]).toEqual([100, 320]);
  many.set('most', 400);
  expect([show(many), few.dirty, none.dirty, many.get('pieces')]).toEqual([320, false, false, 320]);
  // A click at the far end is a choice, unlike a cut by the limits, and so the record takes the
  // 400.
  slider.onClickChange(slider.innerEl.getWidth());
  expect(Number(many.get('pieces'))).toBe(400);
});

test('a form leaves the values that a slider can’t show as they are', () => {
  const part = new Part({ pieces: [20, 320] });
  const panel = new FormPanel({
    renderTo: document.body,
    items: [{ wtype: 'multislider', name: 'pieces', maxValue: 500, values: [0, 0] }],
  });
  const [slider] = panel.items.items;
  const form = panel.getForm();
  form.loadRecord(part);
  // The second thumb now shows 100 for 320. As nobody moved it, the form must not write that to
  // the record.
  slider.setMaxValue(100);
  form.updateRecord();
  expect([slider.getValue(), part.dirty]).toEqual([[20, 100], false]);
  // Only the moved thumb is written: 30 replaces 20, and 320 outlives the 100 that is shown.
  slider.setValue(0, 30);
  form.updateRecord();
  expect(part.get('pieces')).toEqual([30, 320]);
});

test('a new record gets the lowest value, too', () => {
  const panel = new FormPanel({
    renderTo: document.body,
    items: [
      { wtype: 'slider', name: 'least', minValue: 1 },
      { wtype: 'multislider', name: 'pieces', values: [0, 50] },
    ],
  });
  // The record has no values yet, so what the sliders show is written though nobody has touched
  // them.
  const part = new Part({});
  panel.getForm().updateRecord(part);
  expect([part.get('least'), part.get('pieces')]).toEqual([1, [0, 50]]);
});

test('what a server refuses is marked until the value changes', () => {
  const { slider } = makeSingle({ name: 'discount' });
  // The mark is drawn as a pseudo-element. Without one the width is no number of pixels, and
  // parsing it gives NaN.
  const markWidth = () => Number.parseFloat(getComputedStyle(slider.inputEl.dom, '::after').width);
  slider.markInvalid('Too much');
  expect([slider.hasActiveError(), markWidth()]).toEqual([true, 16]);
  slider.setValue(5);
  expect([slider.hasActiveError(), markWidth()]).toEqual([false, Number.NaN]);
});

test.runIf(inChromium).each([
  ['slider', 'thumb'],
  ['slider', 'inner'],
  ['sliderwidget', 'thumb'],
  ['sliderwidget', 'inner'],
] as const)(
  'a finger moves the thumb of a %s, and one that scrolls from its %s none',
  async (wtype, part) => {
    // Nine sliders in a height of 100 leave the container something to scroll.
    const view = new Container({
      renderTo: document.body,
      width: 300,
      height: 100,
      scrollable: true,
      items: Array.from({ length: 9 }, () => ({ wtype, width: 216, margin: 20, value: 30 }) as Item),
    });
    const [slider] = view.items.items;
    const find = (cls: string) => {
      const { left, top, width } = view.el.dom.querySelector(`.w-slider-${cls}`).getBoundingClientRect();
      return [left + width / 2, top + 5] as const;
    };
    const [x, y] = find('thumb');
    // 60 pixels to the right are 30 units, from 30 to 60, in spite of a slight drift downwards.
    await touch([x, y], [x + 20, y], [x + 40, y + 2], [x + 60, y + 2]);
    expect(slider.getValue()).toBe(60);
    // A tap 100 pixels right of where the thumb began sets 30 + 50.
    await touch([x + 100, y]);
    expect(slider.getValue()).toBe(80);
    // The place is measured again, as the thumb has moved since. The finger then goes 40 up and
    // only 12 across, which scrolls the view and leaves the value at 80.
    const [left, top] = find(part);
    await touch([left, top], [left + 4, top - 8], [left + 8, top - 20], [left + 12, top - 40]);
    expect([slider.getValue(), view.getScrollY() > 0]).toEqual([80, true]);
  },
);
