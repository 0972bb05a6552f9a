/*
 * Renders text areas into a real page and compares what the field answers with the live DOM
 * element: the text it gives back, the keys it reports and the height it takes. The growth tests
 * hold `scrollHeight` against `clientHeight`, which tells whether the text fits without scrolling,
 * so they depend on real browser layout.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, TextArea } from '../../src';

const make = (options: Record<string, any> = {}) => new TextArea({ renderTo: document.body, ...options });

test('lines end alike whatever was given, and markup stays text', () => {
  // An HTML parser drops the first newline in a textarea and ends the element at the closing tag,
  // so this value would come back changed if it were written as plain markup.
  const text = '\nfirst\r\n</textarea><b>second';
  const area = make({ value: text });
  expect([area.getValue(), area.inputEl.dom.value]).toEqual(Array(2).fill(text.replace('\r', '')));
  expect(area.isDirty()).toBe(false);
  area.setValue('a\r\nb');
  expect(area.getValue()).toBe('a\nb');
  area.resetOriginalValue();
  area.setValue('ab');
  expect(area.isDirty()).toBe(true);
});

test.each([
  [false, ['Tab', 'Enter with Shift']],
  [true, ['Enter', 'Tab', 'Enter with Shift']],
])('Enter ends a line and nothing else (special: %s)', async (enterIsSpecial, expected) => {
  const area = make({ enterIsSpecial, value: 'a' });
  const log: string[] = [];
  // Counts the Enter presses that bubble up to the outer element; 0 means that they stop inside
  // the area.
  let outside = 0;
  area.on('specialkey', (_area: unknown, event: any) => {
    if (event.browserEvent.key !== 'Shift') {
      log.push(event.browserEvent.key + (event.shiftKey ? ' with Shift' : ''));
    }
  });
  const count = (event: any) => (outside += event.getKey() === event.ENTER ? 1 : 0);
  area.el.on('keydown', count);
  await userEvent.type(area.inputEl.dom, '{Enter}b{Tab}');
  await userEvent.type(area.inputEl.dom, '{Shift>}{Enter}{/Shift}');
  expect([area.getValue(), log, outside]).toEqual(['a\nb\n', expected, 0]);
});

test('a growing area has room for its lines and one more', () => {
  const area = make({ grow: true, growMax: 150 });
  const { dom } = area.inputEl;
  const line = Number.parseFloat(getComputedStyle(dom).lineHeight);
  expect(area.bodyEl.getHeight()).toBe(60);
  for (const text of ['1\n2\n3\n4', 'a text that wraps, '.repeat(6), 'wide        gaps        '.repeat(4)]) {
    area.setValue(text);
    expect(dom.scrollHeight).toBeLessThanOrEqual(dom.clientHeight);
    // Writing to the element directly fires no input event, so the height stays the one computed
    // for `text`, and the added line has to fit into the spare room.
    dom.value = `${text}\n`;
    expect(dom.scrollHeight).toBeLessThanOrEqual(dom.clientHeight + 1);
    dom.value = text;
  }
  area.setValue('1\n'.repeat(30));
  expect(area.bodyEl.getHeight()).toBe(150);
  area.setValue('');
  expect([area.bodyEl.getHeight(), line > 10]).toEqual([60, true]);
});

test('a growing area fits its text at whatever width it has got', () => {
  const value = 'a text that wraps, '.repeat(15);
  const view = new Container({
    renderTo: document.body,
    width: 600,
    layout: 'anchor',
    items: [
      { wtype: 'textarea', grow: true, anchor: '100%', value },
      { wtype: 'container', hidden: true, items: [{ wtype: 'textarea', grow: true, width: 300 }] },
    ],
  });
  const [area, late] = view.query('textarea');
  const fits = ({ inputEl: { dom } }: any) => dom.scrollHeight <= dom.clientHeight;
  const height = area.getHeight();
  view.setWidth(300);
  expect([fits(area), area.getHeight() > height]).toEqual([true, true]);
  view.setWidth(600);
  expect(area.getHeight()).toBe(height);
  // The container is still hidden, so there is no layout to measure, and showing it must bring the
  // height up to date.
  late.setValue(value);
  late.ownerCt.show();
  expect(fits(late)).toBe(true);
});

test('an area has room for three lines, or keeps to the height that it has been given', () => {
  const heights = [undefined, 40, 200].map((height) => {
    const { inputEl } = make({ height, fieldLabel: 'Notes' });
    // The input is 2 pixels lower than the field: a height of 40 leaves it 38.
    return inputEl.getHeight() + 2;
  });
  const line = Number.parseFloat(getComputedStyle(make().inputEl.dom).lineHeight);
  expect(heights).toEqual([Math.round(3 * line + 10), 40, 200]);
});
