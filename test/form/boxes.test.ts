import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Checkbox,
  CheckboxManager,
  Container,
  FormPanel,
  type Model,
  type Radio,
  RadioManager,
  Store,
} from '../../src';

/** What components tell, in order, each by its item id. */
function listen(event: string, ...sources: any[]): unknown[] {
  const log: unknown[] = [];
  for (const source of sources) {
    source.on(event, ({ itemId }: any, value: unknown) => log.push([itemId, value]));
  }
  return log;
}

const form = (items: object[], options: object = {}) =>
  new FormPanel({ renderTo: document.body, items: items as never, ...options });

test.each<[value: unknown, inputValue: unknown, checked: boolean]>([
  [true, 'a', true],
  ['true', 'a', true],
  ['ON', 'on', true],
  [1, 'on', true],
  ['1', 'on', true],
  ['yes', 'on', false],
  ['yes', 'yes', true],
  [0, 0, true],
  ['0', 0, true],
  ['', 0, false],
  [1, 2, false],
  [null, 'a', false],
])('the value %j checks a box that stands for %j: %j', (value, inputValue, checked) => {
  expect(new Checkbox({ value, inputValue } as object).getValue()).toBe(checked);
});

test('a box is checked by mouse, by label and by key, and tells each change once', async () => {
  const told: unknown[] = [];
  const box = new Checkbox({
    renderTo: document.body,
    boxLabel: 'Call first',
    name: 'call',
    uncheckedValue: 'no',
    handler: (_box: Checkbox, checked: boolean) => told.push(checked),
  });
  const log = listen('change', box);
  await userEvent.click(box.displayEl.dom);
  await userEvent.click(box.boxLabelEl.dom);
  await userEvent.keyboard(' ');
  expect([log.length, told, box.hasCls(box.checkedCls), box.getSubmitData()]).toEqual([
    3,
    [true, false, true],
    true,
    { call: 'on' },
  ]);
  expect(box.displayEl.hasCls('w-form-checkbox-focus')).toBe(true);
  // What a browser puts back into a tab is the difference to this.
  expect(box.inputEl.dom.defaultChecked).toBe(true);
  box.setReadOnly(true);
  await userEvent.click(box.boxLabelEl.dom, { force: true });
  expect([box.getValue(), box.inputEl.dom.hasAttribute('aria-readonly')]).toEqual([true, false]);
  box.disable();
  box.setReadOnly(false);
  expect(box.inputEl.dom.disabled).toBe(true);
  box.enable();
  box.reset();
  expect([box.isDirty(), box.getSubmitData()]).toEqual([false, { call: 'no' }]);
});

test('a list checks the boxes of a name in their form, and of no other', () => {
  const sizes = () => ['s', 'm', 'l'].map((inputValue) => ({ wtype: 'checkbox', name: 'size', inputValue }));
  const [one, other] = [form(sizes()), form([...sizes(), { wtype: 'checkbox', checked: true }])];
  one.items.getAt(1).setValue(['s', 'l']);
  expect([one, other].map((each) => each.getForm().getValues())).toEqual([{ size: ['s', 'l'] }, {}]);
  expect(CheckboxManager.getByName('size', one.id).length).toBe(3);
  one.items.first().resetOriginalValue();
  expect(one.getForm().isDirty()).toBe(false);
});

test('of the radio buttons of a name and form one is checked, rendered or not', async () => {
  const kinds = () =>
    ['a', 'b', 'c'].map((id) => ({ wtype: 'radio', name: 'kind', itemId: id, inputValue: id }));
  const [shown, other] = [form(kinds()), form(kinds(), { renderTo: undefined })];
  const values = () => [shown, other].map((each) => each.getForm().getValues());
  const [a, b, c] = shown.items.items;
  const log = listen('change', a, b, c);
  a.setValue(true);
  other.items.getAt(1).setValue('c');
  other.items.getAt(1).setValue(true);
  await userEvent.click(b.displayEl.dom);
  expect([values(), log]).toEqual([
    [{ kind: 'b' }, { kind: 'b' }],
    [
      ['a', true],
      ['b', true],
      ['a', false],
    ],
  ]);
  await userEvent.keyboard('{ArrowDown}');
  expect([a.getGroupValue(), RadioManager.getChecked('kind', shown.id)]).toEqual(['c', c]);
  a.setValue('none');
  expect(values()[0]).toEqual({ kind: 'c' });
  a.setValue('');
  expect([values()[0], shown.el.dom.querySelectorAll('.w-form-cb-checked').length]).toEqual([{}, 0]);

  // In another form it belongs to the others there.
  other.render(document.body);
  c.setValue(true);
  other.add(c);
  expect(new Set(other.query('radio').map((radio: Radio) => radio.inputEl.dom.name)).size).toBe(1);
  other.items.first().setValue(true);
  expect(c.getValue()).toBe(false);
});

test('a group is one field, whose value names what is checked', async () => {
  const view = form([
    {
      wtype: 'checkboxgroup',
      itemId: 'group',
      fieldLabel: 'Options',
      allowBlank: false,
      items: [
        { name: 'a', inputValue: 1 },
        { name: 'b', inputValue: 1 },
        { name: 'b', inputValue: 2 },
      ],
    },
  ]);
  const group = view.down('#group');
  const log = listen('change', group);
  expect(group.isValid()).toBe(false);
  expect([group.getActiveErrors(), group.containerEl.dom.getAttribute('role')]).toEqual([
    ['You must select at least one item in this group'],
    'group',
  ]);
  await userEvent.click(group.items.first().displayEl.dom);
  expect([group.getValue(), group.getActiveErrors(), group.isDirty()]).toEqual([{ a: 1 }, [], true]);
  group.setValue({ b: [1, 2] });
  expect([log.length, group.getValue(), view.getForm().getValues()]).toEqual([
    2,
    { b: [1, 2] },
    { b: [1, 2] },
  ]);
  group.setValue(5);
  expect(log.length).toBe(2);
  group.reset();
  expect([group.getValue(), group.isDirty(), log.length]).toEqual([{}, false, 3]);
  group.setValue({ a: 1 });
  group.resetOriginalValue();
  group.setValue(null);
  group.reset();
  expect(group.getValue()).toEqual({ a: 1 });
});

test('a radio group tells whole choices, and keeps to itself when it is local', async () => {
  const choice = (itemId: string, options: object) => ({
    wtype: 'radiogroup',
    itemId,
    items: ['s', 'm'].map((inputValue) => ({ name: 'size', boxLabel: inputValue, inputValue })),
    ...options,
  });
  const view = form([choice('one', { local: true }), choice('two', { local: true, value: { size: 's' } })]);
  const [one, two] = view.items.items;
  const log = listen('change', one, two);
  one.setValue({ size: 'm' });
  await userEvent.click(two.items.getAt(1).displayEl.dom);
  await userEvent.click(one.items.getAt(0).displayEl.dom);
  expect(log).toEqual([
    ['one', { size: 'm' }],
    ['two', { size: 'm' }],
    ['one', { size: 's' }],
  ]);
  expect(view.getForm().getValues()).toEqual({ size: ['s', 'm'] });
  one.reset();
  two.reset();
  expect([one.getValue(), two.getValue()]).toEqual([{}, { size: 's' }]);
});

test.each([
  ['checkboxgroup', {}, 's'],
  ['checkboxgroup', { s: 's', m: 'm' }, 's'],
  ['radiogroup', {}, 's'],
  ['radiogroup', { m: 'm' }, 'm'],
])('the focus of a %s with %j goes to %s', (wtype, value, focused) => {
  const items = ['s', 'm'].map((name) => ({ name, inputValue: name }));
  const view = form([{ wtype, value, items }]);
  view.items.first().focus();
  expect(view.query('[hasFocus]').map(({ name }: any) => name)).toEqual([focused]);
});

test('outside of forms, radio groups of the same names show a record each', () => {
  const items = ['s', 'm'].map((inputValue) => ({ name: 'size', inputValue }));
  const orders = [{ size: 's' }, { size: 'm' }];
  const groups = orders.map((order) => {
    const view = new Container({
      renderTo: document.body,
      viewModel: { data: { order } },
      items: [{ wtype: 'radiogroup', simpleValue: true, bind: '{order.size}', items }],
    });
    view.getViewModel().notify();
    return view.items.first();
  });
  expect([orders, groups.map((group) => group.getValue())]).toEqual([
    [{ size: 's' }, { size: 'm' }],
    ['s', 'm'],
  ]);
});

test('the value of a simple radio group is that of the button; nameless ones send theirs under the group’s name', () => {
  const view = form(
    ['size', undefined].map((name) => ({
      wtype: 'radiogroup',
      simpleValue: true,
      name,
      allowBlank: false,
      items: ['s', 'm'].map((inputValue) => ({ inputValue })),
    })),
    { renderTo: undefined },
  );
  const [named, nameless] = view.items.items;
  expect([named.getValue(), named.isValid(), named.blankText]).toEqual([
    undefined,
    false,
    'You must select one item in this group',
  ]);
  for (const group of [named, nameless]) {
    group.setValue('s');
    group.setValue('m');
    expect([group.getValue(), group.query('[checked]').length]).toEqual(['m', 1]);
  }
  expect(view.getForm().getValues()).toEqual({ size: 'm' });
  named.reset();
  expect([named.getValue(), view.getForm().getValues()]).toEqual([undefined, {}]);
});

test('boxes and groups follow a view model, and lead it', async () => {
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { call: true, size: 'm' } },
    items: [
      { wtype: 'checkbox', bind: { checked: '{call}' } },
      {
        wtype: 'radiogroup',
        simpleValue: true,
        bind: '{size}',
        items: ['s', 'm'].map((inputValue) => ({ inputValue })),
      },
    ],
  });
  const model = view.getViewModel();
  const [box, group] = view.items.items;
  model.notify();
  expect([box.getValue(), group.getValue()]).toEqual([true, 'm']);
  await userEvent.click(box.displayEl.dom);
  await userEvent.click(group.items.first().displayEl.dom);
  expect([model.get('call'), model.get('size')]).toEqual([false, 's']);
});

test.each<[string, object[], unknown[], string[]]>([
  [
    'a radio group',
    [{ wtype: 'radiogroup', simpleValue: true, items: [{ inputValue: 's' }, { inputValue: 'm' }] }],
    ['m', 'xl', null, 's'],
    ['m', '', '', 's'],
  ],
  [
    'a radio group with names',
    [{ wtype: 'radiogroup', items: ['s', 'm'].map((inputValue) => ({ name: 'z', inputValue })) }],
    [{ z: 'm' }, { z: 'xl' }, { z: 's' }],
    ['m', '', 's'],
  ],
  [
    'a group of boxes',
    [{ wtype: 'checkboxgroup', items: [{ inputValue: 's' }, { inputValue: 'm' }] }],
    [['s'], ['s', 'm'], []],
    ['s', 's,m', ''],
  ],
  [
    'radio buttons of one name',
    ['s', 'm'].map((inputValue) => ({ wtype: 'radio', name: 'z', inputValue })),
    ['m', 'xl', 's', null],
    ['m', '', 's', ''],
  ],
  [
    'a button for yes and one for no',
    [true, false].map((inputValue) => ({ wtype: 'radio', name: 'z', inputValue })),
    [false, true, null],
    ['false', 'true', ''],
  ],
  [
    'a box that stands for something',
    [{ wtype: 'checkbox', inputValue: 'm' }],
    ['m', 's', 'm'],
    ['m', '', 'm'],
  ],
  ['a plain box', [{ wtype: 'checkbox' }], [true, false, true], ['on', '', 'on']],
])(
  'bound, %s shows what each record has, and changes none before people do',
  async (_name, items, values, shown) => {
    const records = values.map((size) => ({ size }));
    const view = new Container({
      renderTo: document.body,
      viewModel: { data: { order: null } },
      items: items.map((item) => ({ ...item, bind: '{order.size}' })) as never,
    });
    const model = view.getViewModel();
    const boxes: Checkbox[] = view.query('[isCheckbox]');
    const seen = records.map((order) => {
      model.set('order', order);
      model.notify();
      return boxes.flatMap((box) => (box.getValue() ? box.inputValue : [])).join();
    });
    expect([seen, records.map(({ size }) => size)]).toEqual([shown, values]);
    // Each but the one that is checked by now, so that the first record's choice comes last.
    model.set('order', records[1]);
    model.notify();
    await userEvent.click((boxes.at(-1) as Checkbox).inputEl.dom);
    expect(records[1]?.size).toEqual(values[0]);
  },
);

test.each([
  [['days', 'days'], ['s']],
  [[undefined, undefined], ['s']],
  [['one', 'two'], { one: 's' }],
])(
  'a record that has nothing as yet gets what is checked of boxes named %j as %j',
  async (names, expected) => {
    const record = new Store({ fields: ['days'], data: [{ id: 1, days: null }] }).first() as Model;
    const items = names.map((name, index) => ({ name, inputValue: 'sm'[index] }));
    const view = form([{ wtype: 'checkboxgroup', bind: '{order.days}', items }], {
      viewModel: { data: { order: record } },
    });
    view.getViewModel().notify();
    await userEvent.click(view.down('checkbox').inputEl.dom);
    expect(record.get('days')).toEqual(expected);
  },
);

test('a form is locked with the groups in it', () => {
  const view = form([{ wtype: 'textfield' }, { wtype: 'checkboxgroup', items: [{ boxLabel: 'Call' }] }], {
    viewModel: { data: { locked: true } },
    defaults: { bind: { readOnly: '{locked}' } },
  });
  const model = view.getViewModel();
  const [field, group] = view.items.items;
  for (const locked of [true, false]) {
    model.set('locked', locked).notify();
    group.add({ boxLabel: 'Write' });
    expect([field, ...group.getBoxes()].map(({ readOnly }) => readOnly)).toEqual(
      Array(locked ? 3 : 4).fill(locked),
    );
  }
});

test.each([
  [{ wtype: 'radiogroup', value: { z: 'm' } }, { z: 'm' }],
  [{ wtype: 'radiogroup', value: 'm', simpleValue: true }, { z: 'm' }],
  [{ wtype: 'checkboxgroup', value: { z: ['s', 'm'] } }, { z: ['s', 'm'] }],
])('what a group is made with is no change, and a reset brings it back: %j', (options, expected) => {
  const heard: unknown[] = [];
  const handler = () => heard.push('handler');
  const items = ['s', 'm'].map((inputValue) => ({ name: 'z', inputValue, handler }));
  const view = form([{ ...options, items }]);
  const basic = view.getForm();
  const [group] = view.items.items;
  expect([heard, basic.isDirty()]).toEqual([[], false]);
  group.items.first().setValue(options.wtype === 'radiogroup');
  expect([heard.length, basic.isDirty()]).toEqual([group.isRadioGroup ? 2 : 1, true]);
  basic.reset();
  expect([basic.getValues(), basic.isDirty()]).toEqual([expected, false]);
  group.setValue(null);
  group.resetOriginalValue();
  basic.reset();
  expect([basic.getValues(), basic.isDirty()]).toEqual([{}, false]);
});
