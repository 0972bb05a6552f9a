import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Component, Container, Dova, define, type PickerField, Tool } from '../../src';
import { mouse } from '../support/pointer';

const TownField = define(null, {
  extend: 'Dova.form.field.Picker',
  triggerCls: 'w-form-arrow-trigger',
  createPicker: () =>
    new Component({
      floating: true,
      hidden: true,
      height: 100,
      baseCls: 'towns',
      scrollable: true,
      html: '<div style="height:300px">Kassel</div>',
    }),
});

function make(options: Record<string, any> = {}): { field: PickerField; log: string[] } {
  const log: string[] = [];
  const field = new TownField({ renderTo: document.body, value: 'Ulm', ...options });
  for (const event of ['expand', 'collapse', 'specialkey']) {
    field.on(event, () => log.push(event));
  }
  return { field, log };
}

test('trigger and keys open and close the picker below the field, as wide as it is', async () => {
  const { field, log } = make({ width: 230 });
  const trigger = field.getTrigger('picker').el.dom;
  await userEvent.click(trigger);
  const { picker, inputEl, triggerWrap, ariaEl } = field;
  expect([picker.getWidth(), picker.getX(), picker.getY() >= triggerWrap.getY() + 20]).toEqual([
    field.bodyEl.getWidth(),
    triggerWrap.getX(),
    true,
  ]);
  expect([
    ariaEl.dom.getAttribute('aria-expanded'),
    ariaEl.dom.getAttribute('aria-owns'),
    field.hasFocus,
  ]).toEqual(['true', picker.el.id, true]);
  await userEvent.click(trigger);
  expect([picker.isVisible(), ariaEl.dom.getAttribute('aria-expanded')]).toEqual([false, 'false']);

  field.setWidth(300);
  await userEvent.type(inputEl.dom, '{ArrowDown}');
  expect([picker.isVisible(), picker.getWidth()]).toEqual([true, field.bodyEl.getWidth()]);
  log.length = 0;
  // Open, the field keeps Esc to itself.
  await userEvent.keyboard('{Escape}');
  expect(log).toEqual(['collapse']);
  await userEvent.keyboard('{Escape}');
  expect(log).toEqual(['collapse', 'specialkey']);
});

test('whatever takes people elsewhere closes the picker', async () => {
  const { field } = make();
  const other = new Component({ renderTo: document.body, html: 'x', scrollable: true, height: 20 });
  other.el.dom.innerHTML = '<input><div style="height:200px"></div>';
  const input = other.el.dom.firstChild as HTMLInputElement;
  const tool = new Tool({ renderTo: document.body, type: 'gear' });
  const scroll = async (component: any) => {
    component.el.dom.scrollTop = 10;
    await new Promise((resolve) => setTimeout(resolve, 100));
  };
  const ways: [string, () => unknown, boolean][] = [
    ['scrolling the picker', () => scroll(field.picker), true],
    ['scrolling something else', () => scroll(other), false],
    ['focus elsewhere', () => input.focus(), false],
    ['a click that leaves the focus', () => userEvent.click(tool.el.dom), false],
    ['a field that can only be read', () => field.setReadOnly(true), false],
    ['a disabled field', () => field.disable(), false],
    ['a hidden field', () => field.hide(), false],
  ];
  for (const [name, act, staysOpen] of ways) {
    field.setReadOnly(false);
    field.focus();
    field.expand();
    expect(field.isExpanded).toBe(true);
    await act();
    expect([name, field.isExpanded, field.picker.isVisible()]).toEqual([name, staysOpen, staysOpen]);
    field.enable();
    field.show();
  }
  field.onTriggerClick();
  field.destroy();
  expect(field.destroyed).toBe(true);
});

test('browsers have nothing to offer over a picker, unless the application names what it wants', async () => {
  const { inputEl } = make().field;
  const hintAfter = async (act: () => Promise<unknown>) => {
    await act();
    return inputEl.dom.getAttribute('autocomplete');
  };
  const press = () => mouse.press(inputEl);
  const release = () => mouse.release(inputEl);
  const hints = [
    await hintAfter(press),
    await hintAfter(release),
    await hintAfter(() => userEvent.keyboard('a')),
  ];
  expect(hints).toEqual(Dova.isGecko ? ['off ', 'off ', 'off'] : ['one-time-code', 'off', 'off']);
  inputEl.set({ autocomplete: 'address-level2' });
  expect([await hintAfter(press), await hintAfter(release)]).toEqual(['address-level2', 'address-level2']);
});

test('a short click opens the picker of a field that it has first to bring into sight', async () => {
  const view = new Container({
    renderTo: document.body,
    height: 100,
    scrollable: true,
    items: Array.from({ length: 9 }, () => new TownField()),
  });
  const field = view.items.items.find(({ el }: any) => el.getBottom() > view.el.getBottom());
  const { left, top } = field.getTrigger('picker').el.dom.getBoundingClientRect();
  await mouse.press([left + 5, top + 2]);
  await mouse.release([left + 5, top + 2]);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([view.getScrollY() > 0, field.isExpanded]).toEqual([true, true]);
});

test('without room below, the picker opens above', () => {
  const { field } = make({ style: { position: 'absolute', bottom: '10px', left: '0' } });
  field.expand();
  const { picker, bodyEl } = field;
  expect([
    picker.getY() < field.inputEl.getY(),
    bodyEl.hasCls('w-pickerfield-open-above'),
    picker.hasCls('towns-above'),
  ]).toEqual([true, true, true]);
  field.collapse();
  expect([bodyEl.hasCls('w-pickerfield-open-above'), picker.hasCls('towns-above')]).toEqual([false, false]);
});

test('a field without free text opens by a click on it, and knows its place in a floating owner', async () => {
  const view = new Container({
    floating: true,
    width: 300,
    height: 200,
    x: 50,
    y: 60,
    autoShow: true,
    items: [new TownField({ editable: false })],
  });
  const [field] = view.items.items;
  expect([field.inputEl.dom.readOnly, field.readOnly]).toEqual([true, false]);
  await userEvent.click(field.inputEl.dom);
  expect(field.isExpanded).toBe(true);
  expect(view.query('[baseCls=towns]')).toEqual([field.picker]);
  await userEvent.click(field.inputEl.dom);
  expect(field.isExpanded).toBe(false);
  field.setEditable(true);
  await userEvent.click(field.inputEl.dom);
  expect([field.isExpanded, field.inputEl.dom.readOnly]).toEqual([false, false]);
});

test.each(['remove', 'destroy'])(
  'a field goes with its open picker, and leaves the focus to others: %s',
  async (way) => {
    const view = new Container({
      renderTo: document.body,
      items: [{ wtype: 'textfield' }, { wtype: 'datefield' }, { wtype: 'textfield' }],
    });
    const [first, field, last] = view.items.items;
    field.focus();
    field.expand();
    await expect.poll(() => field.picker.containsFocus).toBe(true);
    const { picker } = field;
    view.remove(field, way === 'destroy');
    expect([picker.destroyed || !picker.isVisible(), first.hasFocus || last.hasFocus]).toEqual([true, true]);
    field.destroy();
  },
);
