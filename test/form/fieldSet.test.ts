/*
 * Renders field sets and collapses and expands them by each way there is: method, tool, key,
 * title, check box and saved state. Two helpers carry most tests: one builds a set with defaults
 * that can be replaced, the other logs the four events around a change in the order in which they
 * come. The tests then compare that log with the `collapsed` flag, measured heights, ARIA
 * attributes and the values of the form. Clicks and keys are real input and have to be awaited
 * before anything is read.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, FieldSet, type FieldSetOptions, FormPanel, Provider, StateManager } from '../../src';

/**
 * Options are spread last, so a test can replace any default, even the title by `null`.
 */
const make = (options: Partial<FieldSetOptions> = {}) =>
  new FieldSet({
    renderTo: document.body,
    width: 300,
    title: 'Invoice',
    items: [{ wtype: 'textfield', name: 'vat' }],
    ...options,
  });

/**
 * The listeners return nothing. A listener that returns `false` to a `before…` event vetoes the
 * change, which a mere log mustn't do.
 */
function listen(set: FieldSet): string[] {
  const log: string[] = [];
  for (const event of ['beforeexpand', 'expand', 'beforecollapse', 'collapse']) {
    set.on(event, () => void log.push(event));
  }
  return log;
}

test('a field set collapses to its legend, by code, tool, key and title, and tells it once', async () => {
  const set = make({ collapsible: true });
  const log = listen(set);
  const { height } = set.getSize();
  expect(set.el.dom.firstElementChild.tagName).toBe('LEGEND');
  await userEvent.click(set.titleCmp.el.dom);
  expect([log, set.getHeight() < height, set.el.dom.getAttribute('aria-expanded')]).toEqual([
    ['beforecollapse', 'collapse'],
    true,
    'false',
  ]);
  // The set is collapsed already, so this call has nothing to tell and the log keeps its two
  // entries.
  set.collapse();
  expect(log).toHaveLength(2);
  await userEvent.click(set.toggleCmp?.el.dom);
  // Puts the focus into the set after the tool has opened it. Collapsing now hides the focused
  // field, and the focus has to go to the tool, or the key further down would reach nothing.
  await userEvent.click(set.down('textfield').inputEl.dom);
  set.collapse();
  expect(document.activeElement).toBe(set.toggleCmp?.el.dom);
  await userEvent.keyboard(' ');
  // The space bar has opened the set again: the height is exactly the first one, and the tool
  // reports itself as checked.
  expect([set.getHeight(), set.toggleCmp?.el.dom.getAttribute('aria-checked')]).toEqual([height, 'true']);
});

test('the check box of a legend follows the set, and a veto', async () => {
  const view = new FormPanel({
    renderTo: document.body,
    items: [
      { wtype: 'fieldset', checkboxToggle: true, checkboxName: 'invoice', collapsed: true, title: 'A' },
    ],
  });
  const set = view.items.first() as FieldSet;
  const log = listen(set);
  const box = set.checkboxCmp as any;
  // The three things that must agree at each step: the flag of the set, the tick, and what the
  // form would send. A box without a tick adds no value, hence the empty object while the set is
  // collapsed.
  const states = () => [set.collapsed, box.getValue(), view.getForm().getValues()];
  expect([states(), set.hasCls('w-fieldset-collapsed')]).toEqual([[true, false, {}], true]);
  await userEvent.click(box.displayEl.dom);
  expect([log, states()]).toEqual([
    ['beforeexpand', 'expand'],
    [false, true, { invoice: 'on' }],
  ]);
  const veto = () => false;
  // It is added after the logging listener, so the attempt is still logged before it is refused.
  // The click has already changed the box by then, and the box must return to its tick.
  set.on('beforecollapse', veto);
  await userEvent.click(box.displayEl.dom);
  expect([log.slice(2), states()]).toEqual([['beforecollapse'], [false, true, { invoice: 'on' }]]);
  // Taking a listener off needs the same function that was added, which is why it has a name.
  set.un('beforecollapse', veto);
  set.collapse();
  // The log now holds `beforeexpand`, `expand`, the refused `beforecollapse`, then
  // `beforecollapse` and `collapse`. Index 4 is thus the last of them, and index 5 is where the
  // next click begins.
  expect([log.slice(4), states()]).toEqual([['collapse'], [true, false, {}]]);
  await userEvent.click(set.titleCmp.el.dom);
  expect([log.slice(5), states()]).toEqual([
    ['beforeexpand', 'expand'],
    [false, true, { invoice: 'on' }],
  ]);
});

test('a legend comes with the first title, whose characters stay what they are', () => {
  const set = make({ title: null });
  expect([set.getCollapsedDockedItems(), set.hasCls('w-fieldset-with-legend')]).toEqual([[], false]);
  // The title is markup: the entity becomes a character and the `<i>` an element. The name for
  // screen readers is plain text in an attribute, so tags have to go and the quotes have to
  // survive there.
  set.setTitle('Tax &amp; <i>"more"</i>');
  const legend = set.el.dom.firstElementChild;
  expect([legend.textContent, set.el.dom.getAttribute('aria-label')]).toEqual([
    'Tax & "more"',
    'Tax & "more" field set',
  ]);
  set.setTitle('Tax');
  // A second title changes the text of the legend that is there and doesn't make another one.
  expect([set.el.dom.firstElementChild === legend, legend.textContent]).toEqual([true, 'Tax']);
  // This title is there from the start and takes the way through the first rendering instead of
  // `setTitle`.
  const other = make({ title: 'Tax &amp; "more"' });
  expect(other.el.dom.getAttribute('aria-label')).toBe('Tax & "more" field set');
});

test('a set comes back as people have left it', async () => {
  StateManager.setProvider(new Provider());
  // Both sets use one `stateId`, by which the second finds what the first has saved. Without a
  // delay the state is stored before `destroy()` follows in the same statement.
  const options = { stateful: true, stateId: 'invoice', saveDelay: 0, collapsible: true };
  make(options).collapse().destroy();
  const set = make(options);
  // Under 30 pixels there is room for little more than the legend, so the set is really drawn
  // collapsed and not just flagged so.
  expect([set.collapsed, set.hasCls('w-fieldset-collapsed'), set.getHeight() < 30]).toEqual([
    true,
    true,
    true,
  ]);
});

test('beside others a collapsed set keeps its width, and they their places', () => {
  const set = { wtype: 'fieldset', title: 'A', collapsible: true, items: [{ wtype: 'textfield' }] } as const;
  const line = new Container({ renderTo: document.body, width: 900, layout: 'hbox', items: [set, set] });
  // Position and width of each set. Should the first shrink to its legend, the second would slide
  // to the left and both numbers would tell.
  const places = () => line.items.items.map(({ el }: any) => [el.getX(), el.dom.offsetWidth]);
  const before = places();
  line.items.first().collapse();
  expect(places()).toEqual(before);
});

test('a collapsed set lets its least height go', () => {
  const view = new Container({
    renderTo: document.body,
    items: [{ wtype: 'fieldset', title: 'A', collapsible: true, minHeight: 150 }],
  });
  const set = view.items.first();
  set.collapse();
  // The height of the outer container is measured, since that is where a kept minimum of 150 would
  // leave a gap. The set has no items, so after expanding the 150 can come from `minHeight` alone.
  expect(view.getHeight()).toBeLessThan(50);
  set.expand();
  expect(set.getHeight()).toBe(150);
});

test('listeners of the check box hear of it when the set has followed', () => {
  const seen: boolean[] = [];
  // The listener reads `set`, which has no value until `make` returns. That works because the
  // change comes later, with `setValue`.
  const set = make({
    checkboxToggle: true,
    checkbox: { listeners: { change: () => seen.push(set.collapsed) } },
  });
  set.checkboxCmp?.setValue(false);
  // `true` means that the set had collapsed before this listener ran, and the single entry that
  // the change was told once.
  expect(seen).toEqual([true]);
});
