/*
 * Checks a group of buttons that acts as one field, where the pressed buttons and the control's
 * value have to agree whichever changes first. Clicks lead from button to value, `setValue` and
 * bindings from value to button, and adding, moving or removing buttons can change both. The
 * helper `pressed` sums up the buttons as one string, to be compared beside `getValue`. Tests with
 * a view model call `notify` after changing it, before they look at the buttons.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { SegmentedButton, ViewModel } from '../../src';

const make = (options: Record<string, any> = {}) =>
  new SegmentedButton({
    renderTo: document.body,
    items: [
      { text: 'A', value: 'a' },
      { text: 'B', value: 'b' },
      { text: 'C', value: 'c' },
    ],
    ...options,
  });

/**
 * The texts follow the order of the buttons, not that of pressing: the value ['c', 'a'] reads
 * 'AC'. No pressed button gives an empty string.
 */
const pressed = (control: SegmentedButton) =>
  control.items.items
    .filter((button: any) => button.pressed)
    .map(({ text }: any) => text)
    .join('');
const click = (control: SegmentedButton, index: number) => userEvent.click(control.items.getAt(index).el.dom);

test('one button is pressed, whose value or place is that of the control', async () => {
  // A and B have no value of their own, so their places 0 and 1 serve as values, while C answers
  // with 'c'.
  const control = make({ items: [{ text: 'A' }, { text: 'B' }, { text: 'C', value: 'c' }] });
  const log: unknown[] = [];
  control.on({
    change: (_control: unknown, value: unknown, old: unknown) => log.push([value, old]),
    toggle: (_control: unknown, button: any, on: boolean) => log.push(`${button.text} ${on}`),
  });
  await click(control, 0);
  await click(control, 2);
  await click(control, 2);
  // The third click, on the pressed C, adds nothing. `change` comes before `toggle`, and the
  // button that is released in the exchange isn't reported.
  expect(log).toEqual([[0, null], 'A true', ['c', 0], 'C true']);
  expect(pressed(control)).toBe('C');
  control.setValue(1);
  expect(pressed(control)).toBe('B');
  // Place 2 belongs to a button with its own value, so the control turns the 2 into 'c'.
  control.setValue(2);
  expect([control.getValue(), pressed(control)]).toEqual(['c', 'C']);
  // A value that fits no button is kept, and all buttons are released.
  control.setValue('nobody');
  expect([control.getValue(), pressed(control)]).toEqual(['nobody', '']);
  // Where the buttons have numbers, another one isn't the place of any.
  const stars = make({ items: [1, 2, 3].map((value) => ({ text: `${value}`, value })), value: 0 });
  expect([stars.getValue(), pressed(stars)]).toEqual([0, '']);
});

test('with allowMultiple the value is a list', async () => {
  const control = make({ allowMultiple: true, forceSelection: true, value: ['c', 'a'] });
  expect([control.getValue(), pressed(control)]).toEqual([['c', 'a'], 'AC']);
  const changes: unknown[] = [];
  control.on('change', (_control: unknown, value: unknown) => changes.push(value));
  // An equal list in a new array is no change, so the first entry below comes from the click on B.
  control.setValue(['c', 'a']);
  await click(control, 1);
  await click(control, 0);
  await click(control, 2);
  await click(control, 1);
  // From c and a, the clicks add b at the end, then take away a, then c. The fourth would release
  // b, the last one, and so changes nothing.
  expect(changes).toEqual([['c', 'a', 'b'], ['c', 'b'], ['b']]);
  // People can't release the last one, but a program can.
  await click(control, 1);
  expect(pressed(control)).toBe('B');
  control.setValue(null);
  expect([control.getValue(), pressed(control)]).toEqual([[], '']);
});

test('buttons that are configured as pressed make the first value', () => {
  const items = ['a', 'b', 'c'].map((text) => ({ text, pressed: text !== 'a' }));
  // Without `allowMultiple` the first of two pressed buttons wins, here place 1. With it, the
  // pressed places 1 and 2 come before the configured 0. `forceSelection` falls back on the first
  // button only when no value is given.
  const cases: [object, unknown, string][] = [
    [{ items }, 1, 'b'],
    [{ items, allowMultiple: true, value: [0] }, [1, 2, 0], 'abc'],
    [{ forceSelection: true }, 'a', 'A'],
    [{ forceSelection: true, value: 'b' }, 'b', 'B'],
    [{}, null, ''],
  ];
  for (const [options, value, text] of cases) {
    const control = make(options);
    expect([control.getValue(), pressed(control)]).toEqual([value, text]);
  }
});

test('the value follows buttons that come, go and move, and is told when it changes', () => {
  const log: unknown[] = [];
  const listeners = { change: (_control: unknown, value: unknown) => log.push(value) };
  const control: any = make({
    items: [{ text: 'a' }, { text: 'b' }, { text: 'c', pressed: true }],
    listeners,
  });
  // `splice(0)` empties the log while reading it, so each look shows just the changes since the
  // one before.
  const look = () => [pressed(control), control.getValue(), log.splice(0)];
  expect(look()).toEqual(['c', 2, []]);
  // The same button stays pressed, but its value is its place, which goes from 2 to 3, and that
  // counts as a change.
  control.insert(0, { text: 'new' });
  expect(look()).toEqual(['c', 3, [3]]);
  control.move(3, 1);
  expect(look()).toEqual(['c', 1, [1]]);
  control.remove(1);
  expect(look()).toEqual(['', null, [null]]);
  control.add({ text: 'd', value: 'd', pressed: true });
  expect(look()).toEqual(['d', 'd', ['d']]);
  // No button has this value yet, so d is released and the value waits. The button added next is
  // pressed by it, without a second change.
  control.setValue('later');
  control.add({ text: 'e', value: 'later' });
  expect(look()).toEqual(['e', 'later', ['later']]);

  const needed: any = make({ forceSelection: true, value: 'b', listeners });
  needed.remove(1);
  expect([pressed(needed), needed.getValue(), log.splice(0)]).toEqual(['A', 'a', ['a']]);
  // With no button left to fall back on, even `forceSelection` ends in null.
  needed.removeAll();
  expect(needed.getValue()).toBe(null);
});

test('0, an empty text and false are values that bindings carry both ways', async () => {
  const viewModel = new ViewModel({ data: { choice: 0 } });
  // All three values are falsy, so a test for truth in place of one for null would lose them.
  const control = make({
    viewModel,
    bind: '{choice}',
    items: [0, '', false].map((value) => ({ text: `"${value}"`, value })),
  });
  viewModel.notify();
  expect(pressed(control)).toBe('"0"');
  await click(control, 1);
  expect(viewModel.get('choice')).toBe('');
  viewModel.set('choice', false);
  viewModel.notify();
  expect(pressed(control)).toBe('"false"');
});

// Left alone, each of these controls would begin with 'a' or, in the last case, ['a']. The bound
// 'b' has to win and must not be overwritten on the way.
test.each([
  [{ forceSelection: true }, 'b'],
  [{ value: 'a' }, 'b'],
  [
    {
      items: [
        { value: 'a', pressed: true },
        { text: 'B', value: 'b' },
      ],
    },
    'b',
  ],
  [{ allowMultiple: true, forceSelection: true }, ['b']],
])('what the buttons begin with never gets into what is bound: %j', async (options, choice) => {
  const viewModel = new ViewModel({ data: { order: { choice } } });
  const control = make({ viewModel, bind: '{order.choice}', ...options });
  // Held in a variable to see what is written into it: a control that passed on its old value
  // during the switch would leave 'b' here.
  const next = { choice: null };
  viewModel.notify();
  expect([pressed(control), viewModel.get('order.choice')]).toEqual(['B', choice]);
  // The buttons may come anew, such as from a server.
  control.add(control.removeAll(false));
  viewModel.set('order', next);
  viewModel.notify();
  // A bound null releases every button, even under `forceSelection`.
  expect([pressed(control), next.choice]).toEqual(['', null]);
  await click(control, 1);
  expect(next.choice).toEqual(choice);
});

test('a bound list presses its buttons', async () => {
  const viewModel = new ViewModel({ data: { choice: ['a'] } });
  const items = ['a', 'b'].map((value) => ({ text: value, value }));
  const control = make({ viewModel, bind: '{choice}', allowMultiple: true, items });
  viewModel.notify();
  expect(pressed(control)).toBe('a');
  await click(control, 1);
  expect(viewModel.get('choice')).toEqual(['a', 'b']);
});

test('visible buttons know their place, in a column too', () => {
  for (const vertical of [false, true]) {
    const control = make({ vertical });
    const places = () =>
      control.items.items.map(
        ({ el }: any) => /segmented-button-(first|middle|last)/.exec(el.dom.className)?.[1] ?? '',
      );
    expect(places()).toEqual(['first', 'middle', 'last']);
    control.items.last().hide();
    // The hidden C no longer counts, so B becomes the last. `slice` leaves C's own class out of
    // the comparison.
    expect(places().slice(0, 2)).toEqual(['first', 'last']);
    const added = control.insert(0, { text: 'New' });
    expect(places().slice(0, 3)).toEqual(['first', 'middle', 'last']);
    const [first, second] = control.items.items.map(({ el }: any) => el.dom.getBoundingClientRect());
    expect(vertical ? second.top > first.top : second.left > first.left).toBe(true);
    expect(vertical ? second.left === first.left : second.top === first.top).toBe(true);
    control.remove(added);
    // In a column each button has a row element, the hidden C included. The row of the removed
    // button has to go with it, or there would be four.
    expect(control.el.query('.w-segmented-button-row')).toHaveLength(vertical ? 3 : 0);
  }
});

test('a button that has left drives the control no more', async () => {
  const [control, other] = [make(), make({ items: [] })];
  const [button] = control.items.items;
  // The false keeps the button from being destroyed, so that it can move to the other control.
  control.remove(button, false);
  other.add(button);
  await userEvent.click(button.el.dom);
  expect([control.getValue(), other.getValue()]).toEqual([null, 'a']);
});

test('the look of the buttons is settled before rendering', () => {
  const control = make({ defaultUI: 'plain', items: [{ text: 'A' }, { text: 'B', ui: 'default' }] });
  // `defaultUI` is for buttons without a `ui` of their own; both kinds get the scale added.
  expect(control.items.items.map(({ ui }: any) => ui)).toEqual(['plain-small', 'default-small']);
  expect(() => control.setDefaultUI('default')).toThrow('after render is not supported');
  expect(control.getDefaultUI()).toBe('plain');
});
