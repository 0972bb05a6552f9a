/*
 * Covers the triggers beside a text field's input: their order, when they show, whom they call,
 * and how long their components live. Configurations are given by id, and the field turns them
 * into objects found by `getTrigger(id)` or, sorted by weight, in `orderedTriggers`. Visibility
 * depends on the trigger's own hidden flag together with the state of the field, so the tests
 * switch `setReadOnly` back and forth and compare the ids that remain.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Button, ComboBox, define, TextField, TriggerField } from '../../src';

const make = (triggers: Record<string, any>, options: Record<string, any> = {}) =>
  new TextField({ renderTo: document.body, triggers, ...options });

const shown = (field: TextField) =>
  field.orderedTriggers.filter((each) => each.el.isVisible()).map(({ id }) => id);

test('triggers stand in the order of their weights and call their handlers', async () => {
  const log: unknown[] = [];
  const handler = (field: TextField, trigger: any) => log.push([field.getValue(), trigger.id]);
  // A trigger without a weight counts as 0, which puts `middle` between -5 and 10. Its handler is
  // a name, and the scope `this` has it looked up on the field itself.
  const field = make(
    {
      last: { weight: 10, handler },
      first: { weight: -5, handler },
      middle: { handler: 'onTriggerClick', scope: 'this' },
    },
    { value: 'a', onTriggerClick: () => log.push('own') },
  );
  // The ids are listed in the expected order, so their left edges must already be ascending.
  const lefts = ['first', 'middle', 'last'].map((id) => field.getTrigger(id).el.getX());
  expect(lefts).toEqual(lefts.toSorted((a, b) => a - b));
  for (const { el } of field.orderedTriggers) {
    await userEvent.click(el.dom);
  }
  expect(log).toEqual([['a', 'first'], 'own', ['a', 'last']]);
  // The press has brought the focus, and the next one leaves it.
  expect(field.hasFocus).toBe(true);

  field.setReadOnly(true);
  // A direct DOM click gets through even where the element is hidden, so the log would grow if the
  // handler didn't depend on the field's state.
  field.getTrigger('first').el.dom.click();
  field.setReadOnly(false);
  field.disable();
  field.getTrigger('first').el.dom.click();
  expect(log).toHaveLength(3);
});

test('the cross of a combo box may call "onClear", which nobody else does', async () => {
  const log: string[] = [];
  const options: object = {
    onClear: () => log.push('own'),
    triggers: { clear: { handler: 'onClear', scope: 'this' } },
  };
  const field = new ComboBox({ renderTo: document.body, store: ['a', 'b'], ...options });
  // Emptying the store must not reach a method of the field merely because it is called `onClear`.
  field.getStore().removeAll();
  expect(log).toEqual([]);
  await userEvent.click(field.getTrigger('clear').el.dom);
  expect(log).toEqual(['own']);
});

test('a trigger that the program hides stays hidden when people can write again', () => {
  const field = make({ a: {}, b: {} });
  field.setReadOnly(true);
  // Hidden while read-only has hidden it already: the field must remember this as the program's
  // wish and not undo it along with its own hiding.
  field.getTrigger('a').setHidden(true);
  field.setReadOnly(false);
  expect(shown(field)).toEqual(['b']);
});

test('a trigger can be narrower or wider than others', () => {
  const field = make({ narrow: { width: '18px' }, wide: { width: '60px' } });
  expect(['narrow', 'wide'].map((id) => field.getTrigger(id).el.getWidth())).toEqual([18, 60]);
});

test('the pointer marks triggers of enabled fields', async () => {
  const field = make({ a: {} });
  const { el } = field.getTrigger('a');
  await userEvent.hover(el.dom);
  expect(el.hasCls('w-form-trigger-over')).toBe(true);
  // The pointer has to leave first, so that the next hover enters the trigger anew.
  await userEvent.unhover(el.dom);
  field.disable();
  await userEvent.hover(el.dom);
  expect(el.hasCls('w-form-trigger-over')).toBe(false);
});

test.each<[string, object, string[], string[]]>([
  ['a field', {}, ['plain', 'always'], ['always']],
  ['hidden triggers', { hideTrigger: true }, [], []],
  ['a read-only field', { readOnly: true }, ['plain', 'always'], ['always']],
])('%s shows the triggers that people can use', (_name, options, writeable, readOnly) => {
  const field = make({ plain: {}, always: { hideOnReadOnly: false }, clear: { hidden: true } }, options);
  // For the row that starts read-only this call changes nothing, so it shows that the first
  // rendering was right. `always` stays visible because of `hideOnReadOnly: false`, and `clear`
  // never shows, being hidden by itself.
  field.setReadOnly(true);
  expect(shown(field)).toEqual(readOnly);
  field.setReadOnly(false);
  expect(shown(field)).toEqual(writeable);
});

test('triggers of an instance join those of its class; null takes one away', () => {
  const Search = define(null, {
    extend: 'Dova.form.field.Text',
    triggers: { search: { cls: 'w-form-search-trigger', weight: 1 }, more: {} },
  });
  // Configurations with the same id are merged: `search` keeps the class's `cls` and takes the new
  // weight of 2, which puts it behind `clear` with 0.
  const field = new Search({ triggers: { clear: {}, search: { weight: 2 }, more: null } });
  expect(field.orderedTriggers.map(({ id, cls }: any) => [id, cls])).toEqual([
    ['clear', undefined],
    ['search', 'w-form-search-trigger'],
  ]);
  // The triggers of the subclass must not leak into the class that it extends.
  expect(new TextField().getTrigger('search')).toBeUndefined();
});

test('other triggers take the place of those that show', async () => {
  let clicks = 0;
  const field = make({ old: {} });
  field.setTriggers({ late: { weight: 1 }, early: { handler: () => clicks++ } });
  await userEvent.click(field.getTrigger('early').el.dom);
  expect([shown(field), field.hasFocus, clicks]).toEqual([['early', 'late'], true, 1]);
  // Two new triggers and one other child; a third trigger element would mean that `old` was left
  // in the page.
  expect(field.triggerWrap.dom.children).toHaveLength(3);
});

test('older fields name classes of triggers', async () => {
  const field = new TriggerField({ renderTo: document.body });
  let clicks = 0;
  field.onTriggerClick = () => void clicks++;
  // `TriggerField` has a first trigger without being given one, with the arrow class and an index
  // that counts from 1.
  expect(field.getTrigger('trigger1').el.dom.className).toMatch(
    /w-form-trigger .*w-form-arrow-trigger .*w-trigger-index-1/,
  );
  const own = new TextField({
    renderTo: document.body,
    trigger1Cls: 'a',
    trigger2Cls: 'b',
    // The number in the name ties the method to `trigger2Cls`, so a click there calls this one and
    // adds 1.
    onTrigger2Click: () => clicks++,
  } as object);
  await userEvent.click(own.getTrigger('trigger2').el.dom);
  expect(clicks).toBe(1);
});

test('tips are texts, and components live as long as their field', () => {
  const button = new Button({ text: 'Go' });
  const field = make({
    tip: { tooltip: 'a <b>' },
    given: { type: 'component', component: button },
    made: { type: 'component', component: { wtype: 'button', text: 'Made' } },
    light: { type: 'component', component: { wtype: 'progress', width: 20 } },
  });
  // The attribute holds encoded text, because a tip shows its content as markup and `<b>` would
  // otherwise vanish as a tag.
  expect(field.getTrigger('tip').el.dom.getAttribute('data-qtip')).toBe('a &lt;b&gt;');
  const made = field.getTrigger('made').component;
  expect([button.el.isVisible(), made.getText()]).toEqual([true, 'Made']);
  // The component fills the height inside the borders of the wrap.
  expect(made.el.getHeight()).toBe(field.triggerWrap.getHeight() - field.triggerWrap.getBorderWidth('tb'));
  field.disable();
  expect(button.disabled).toBe(true);
  field.enable();
  expect(button.disabled).toBe(false);
  // One that is disabled by itself stays so.
  button.disable();
  field.disable();
  field.enable();
  expect(button.disabled).toBe(true);
  // The field owns its components, so the button that was passed in ready-made is destroyed along
  // with the one made from a configuration.
  field.destroy();
  expect([button.destroyed, made.destroyed]).toEqual([true, true]);
});
