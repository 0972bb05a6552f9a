import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Button,
  DirectManager,
  DovaWindow,
  type FormAction,
  FormPanel,
  type FormPanelOptions,
  type Model,
  Store,
} from '../../src';
import { numbersFrom } from '../support/random';
import { makeLateStore } from './lateServer';

const url = '/test-server/form';
const answer = (value: unknown) => `${url}?answer=${encodeURIComponent(JSON.stringify(value))}`;

const make = (options: Partial<FormPanelOptions> = {}) =>
  new FormPanel({
    renderTo: document.body,
    url,
    items: [
      { wtype: 'textfield', name: 'town', value: 'Ulm & <b>' },
      { wtype: 'textfield', name: 'tag', value: 'a' },
      { wtype: 'textfield', name: 'tag', value: 'b' },
    ],
    ...options,
  }).getForm();

type Run = (form: ReturnType<typeof make>, options: object) => void;

/** Runs an action to its end. */
function run(
  form: ReturnType<typeof make>,
  options: object = {},
  start: Run = (each, given) => each.submit(given),
) {
  return new Promise<[success: boolean, action: FormAction]>((resolve) => {
    start(form, {
      ...options,
      success: (_form: unknown, action: FormAction) => resolve([true, action]),
      failure: (_form: unknown, action: FormAction) => resolve([false, action]),
    });
  });
}

test('a form is sent with the parameters of its action, which win', async () => {
  const form = make({ baseParams: { user: 1 } });
  const [success, { result }] = await run(form, { params: { town: 'Bonn' } });
  expect([success, result.method, result.sent]).toEqual([
    true,
    'POST',
    [
      ['town', 'Bonn'],
      ['tag', 'a'],
      ['tag', 'b'],
      ['user', '1'],
    ],
  ]);
  const [, put] = await run(make(), { method: 'PUT' });
  expect([put.result.method, put.result.sent.length]).toEqual(['PUT', 3]);
  const [, json] = await run(make({ jsonSubmit: true }), { method: 'PUT', params: 'x=1&x=2' });
  expect([json.result.method, json.result.sent]).toEqual([
    'PUT',
    { town: 'Ulm & <b>', tag: ['a', 'b'], x: ['1', '2'] },
  ]);
});

test('files go with the other values, and the fields are there as before', async () => {
  const form = make({ jsonSubmit: true });
  const [one, two] = form.owner.add([
    { wtype: 'filefield', name: 'list' },
    { wtype: 'filefield', name: 'kept', clearOnSubmit: false },
  ]);
  for (const field of [one, two]) {
    await userEvent.upload(field.fileInputEl.dom, new File(['x'], `${field.name}.txt`));
  }
  const [, { result }] = await run(form, { method: 'GET' });
  expect([result.type, result.sent]).toEqual([
    'multipart/form-data',
    [
      ['town', 'Ulm & <b>'],
      ['tag', 'a'],
      ['tag', 'b'],
      ['list', 'list.txt'],
      ['kept', 'kept.txt'],
    ],
  ]);
  expect([one.getValue(), two.getValue(), document.querySelector('form[action]')]).toEqual([
    '',
    'kept.txt',
    null,
  ]);
});

test.each<[string, object, object, string]>([
  ['empty', {}, {}, 'multipart/form-data'],
  ['empty', {}, { jsonSubmit: true }, 'application/json'],
  ['not to be sent', { submitValue: false }, { jsonSubmit: true }, 'application/json'],
  ['disabled', { disabled: true }, {}, 'application/x-www-form-urlencoded'],
])('a file field that is %s: %j, %j', async (_name, own, options, type) => {
  const form = make(options);
  const field = form.owner.add({ wtype: 'filefield', name: 'list', ...own });
  if ('submitValue' in own) {
    await userEvent.upload(field.fileInputEl.dom, new File(['x'], 'list.txt'));
  }
  const [, { result }] = await run(form);
  expect(result.type).toBe(type);
});

test('a file that the server refuses, and one chosen since, stay in the field', async () => {
  const form = make();
  const field = form.owner.add({ wtype: 'filefield', name: 'list' });
  const choose = (name: string) => userEvent.upload(field.fileInputEl.dom, new File(['x'], name));
  const sent = ({ result }: FormAction) => result.sent.at(-1);
  await choose('one.txt');
  await run(form, { url: answer({ success: false, errors: { town: 'No' } }) });
  await run(form, { url: `${url}?drop` });
  expect(field.getValue()).toBe('one.txt');
  const done = run(form, { url: `${url}?delay=300` });
  await choose('two.txt');
  expect(sent((await done)[1])).toEqual(['list', 'one.txt']);
  expect(sent((await run(form))[1])).toEqual(['list', 'two.txt']);
  expect([field.getValue(), field.fileInputEl.dom.files.length]).toEqual(['', 0]);
});

test('what a server refuses stands at its field, as text', async () => {
  const form = make();
  const refused = { success: false, errors: { town: 'Where is <b>Ulm</b>?' } };
  const log: unknown[] = [];
  form.on('actionfailed', (_form: unknown, action: FormAction) => log.push(action.failureType));
  const [success, action] = await run(form, { url: answer(refused) });
  expect([success, log, action.result]).toEqual([false, ['server'], refused]);
  const town = form.findField('town');
  form.clearInvalid();
  const [, byStatus] = await run(form, { url: `${answer(refused)}&status=422` });
  expect([byStatus.failureType, byStatus.result]).toEqual(['server', refused]);
  const messages = ['Where is &lt;b&gt;Ulm&lt;/b&gt;?'];
  expect(town.getActiveErrors()).toEqual(messages);
  // It stays until the value changes.
  town.focus();
  await userEvent.tab();
  expect(town.getActiveErrors()).toEqual(messages);
  await userEvent.type(town.inputEl.dom, '!{Tab}');
  expect(town.getActiveErrors()).toEqual([]);
  // Once it is gone, leaving the field checks it again.
  form.markInvalid({ town: 'No' });
  form.clearInvalid();
  expect(town.validateOnBlur).toBe(true);

  const group: any = form.owner.add({ wtype: 'radiogroup', items: [{ name: 'size' }] });
  const reader = { rootProperty: 'wrong' };
  const read = make({ errorReader: reader });
  expect((await run(read, { url: `${url}?status=200` }))[1].failureType).toBe('connect');
  const [, other] = await run(read, {
    url: answer({ success: false, wrong: [{ id: 'town', msg: 'No' }] }),
  });
  expect([other.result.errors, read.findField('town').getActiveErrors()]).toEqual([
    [{ id: 'town', msg: 'No' }],
    ['No'],
  ]);
  form.markInvalid({ size: 'Which?' });
  expect(group.getActiveErrors()).toEqual(['Which?']);
});

test.each<[string, object, string | undefined]>([
  ['no answer', { url: `${url}?drop` }, 'connect'],
  ['an error of the server', { url: `${url}?status=500` }, 'connect'],
  ['what is no JSON, such as a login page', { url: '/test-server/form?status=200' }, 'connect'],
  ['JSON that says nothing', { url: answer('signed out') }, 'connect'],
  [
    'a refusal by a status, and of no field',
    { url: `${answer({ errors: { user: 'No' } })}&status=400` },
    'connect',
  ],
  ['a refusal without reasons', { url: answer({}) }, 'server'],
  ['a refusal as a text', { url: answer({ success: '0' }) }, 'server'],
  ['no content', { url: `${url}?status=204` }, undefined],
])('an action ends with %s', async (_name, options, failureType) => {
  const [success, action] = await run(make(), options);
  expect([success, action.failureType]).toEqual([!failureType, failureType]);
});

test('an invalid form isn’t sent, unless that is asked for', async () => {
  const form = make({ items: [{ wtype: 'textfield', name: 'town', allowBlank: false }] });
  const [, action] = await run(form);
  expect([action.failureType, action.response, form.findField('town').hasActiveError()]).toEqual([
    'client',
    undefined,
    true,
  ]);
  const [success] = await run(form, { clientValidation: false });
  expect(success).toBe(true);
});

test('a form waits until a server has said what was typed, and so does a save of its record', async () => {
  for (const wtype of ['combobox', 'tagfield'] as const) {
    const { store, server } = makeLateStore();
    const form = make({ items: [{ wtype, name: 'town', store, valueField: 'id', forceSelection: true }] });
    const orders = new Store({ fields: ['town'], data: [{}] });
    const order = orders.getAt(0) as Model;
    const type = async (text: string) => {
      form.findField('town').focus(true);
      await userEvent.keyboard(`{Control>}a{/Control}${text}{Tab}`);
    };
    form.loadRecord(order);
    await type('Ulm');
    form.updateRecord();
    const saved = new Promise((callback) => orders.sync({ callback }));
    const sent = run(form);
    server.answer('Ulm');
    const [success, { result }] = await sent;
    expect([success, result.sent]).toEqual([true, [['town', '5']]]);
    await saved;
    expect(order.get('town')).toEqual(wtype === 'combobox' ? 5 : [5]);
    await type('Bonn');
    const refused = run(form);
    server.answer('Bonn');
    expect((await refused)[1].failureType).toBe('client');
  }
});

/** An article, of which a slow server has to say which one is meant. */
const articleField = {
  wtype: 'combobox',
  store: { fields: ['name'], proxy: { type: 'ajax', url: '/test-server/articles?delay=500' } },
  valueField: 'id',
  displayField: 'name',
  forceSelection: true,
};

test.each([
  ['a binding, while the list is loading', true, 10],
  ['updateRecord, before the list is asked for', false, 5000],
])('a save has what was typed though its dialog closes at once: by %s', async (_, isBound, queryDelay) => {
  const orders = new Store({ fields: ['article'], data: [{ article: 8 }] });
  const order = orders.getAt(0) as Model;
  const saved: unknown[] = [];
  const dialog: any = new DovaWindow({
    viewModel: { data: { order } },
    // Above the list that opens.
    tbar: [{ text: 'OK', handler: () => save() }],
    items: {
      wtype: 'form',
      items: {
        ...articleField,
        name: 'article',
        bind: isBound ? '{order.article}' : null,
        queryDelay,
      },
    },
  } as never);
  const form = dialog.down('form').getForm();
  const save = () => {
    if (!isBound) {
      form.updateRecord();
    }
    orders.sync({ callback: (_operations, successful) => saved.push(successful, order.get('article')) });
    dialog.close();
  };
  dialog.show();
  form.loadRecord(order);
  form.findField('article').focus(true);
  await userEvent.keyboard('Lamp');
  await userEvent.click(dialog.down('button[text=OK]').el.dom);
  await expect.poll(() => saved).toEqual([true, 7]);
});

test('a save that waits for an earlier one has all rows that were typed in its dialog', async () => {
  const lines = new Store({
    fields: ['article'],
    data: [{ article: 8 }, { article: 8 }, { article: 8 }],
    proxy: { type: 'ajax', url: '/test-server/orders?delay=300' },
  });
  const dialog: any = new DovaWindow({
    width: 300,
    height: 200,
    layout: 'fit',
    items: {
      wtype: 'grid',
      plugins: 'cellediting',
      store: lines,
      columns: [{ dataIndex: 'article', flex: 1, editor: articleField }],
    },
  } as never);
  dialog.show();
  lines.getAt(2)?.set('article', 9);
  lines.sync();
  dialog.down('grid').editingPlugin.startEdit(0, 0);
  await userEvent.keyboard('Lamp{Tab}Lamp{Tab}');
  const saved = new Promise((callback) => lines.sync({ callback }));
  dialog.close();
  await saved;
  expect(lines.getRange().map(({ data, dirty }) => [data['article'], dirty])).toEqual([
    [7, false],
    [7, false],
    [9, false],
  ]);
});

test('a form that waits is covered, and one that has gone hears nothing more', async () => {
  const form = make({ viewModel: {} });
  const ended = run(form, { url: `${url}?delay=30`, waitMsg: 'Saving …', reset: true });
  expect(form.owner.isMasked()).toBe(true);
  form.findField('town').setValue('Bonn');
  await ended;
  expect([form.owner.isMasked(), form.getValues()['town']]).toEqual([false, 'Ulm & <b>']);

  const log: unknown[] = [];
  form.submit({ url: `${url}?delay=30`, success: () => log.push('success') });
  form.owner.destroy();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(log).toEqual([]);
});

test('a double click beside a form that waits sends it once', async () => {
  const log: unknown[] = [];
  const form = make({ waitTitle: 'Saving …' });
  form.on('beforeaction', () => void log.push('sent'));
  const button = new Button({
    renderTo: document.body,
    text: 'Save',
    handler: () => form.submit({ url: `${url}?delay=100`, waitMsg: true, success: () => log.push('saved') }),
  });
  await userEvent.dblClick(button.el.dom);
  await expect.poll(() => log).toEqual(['sent', 'saved']);
  await userEvent.click(button.el.dom);
  await expect.poll(() => log).toEqual(['sent', 'saved', 'sent', 'saved']);
});

test('values come from a server', async () => {
  const form = make({ trackResetOnLoad: true });
  const load: Run = (each, options) => each.load(options);
  const [success] = await run(form, { params: { town: 'Bonn', other: 1 } }, load);
  expect([success, form.getValues(), form.isDirty()]).toEqual([
    true,
    { town: 'Bonn', tag: ['a', 'b'] },
    false,
  ]);
  const [, failed] = await run(form, { url: answer({ success: true }) }, load);
  expect(failed.failureType).toBe('load');
  const [, lost] = await run(form, { url: `${url}?status=200` }, load);
  expect(lost.failureType).toBe('connect');
});

test('values of several loads are there as if they had come in the order of asking', async () => {
  const load: Run = (each, options) => each.load(options);
  const random = numbersFrom(7);
  for (let i = 0; i < 20; i++) {
    const form = make({ items: ['a', 'b', 'c'].map((name) => ({ wtype: 'textfield', name }) as const) });
    const expected: Record<string, string> = { a: '', b: '', c: '' };
    const steps = Array.from({ length: 3 }, (_, step) => {
      const names = ['a', 'b', 'c'].filter(() => random(10) < 7);
      const data = Object.fromEntries(names.map((name) => [name, `${step}`]));
      Object.assign(expected, data);
      return { data, delay: random(3) * 40 };
    });
    await Promise.all(
      steps.map(({ data, delay }) =>
        run(form, { url: `${answer({ success: true, data })}&delay=${delay}` }, load),
      ),
    );
    expect(form.getValues(), JSON.stringify(steps)).toEqual(expected);
    form.owner.destroy();
  }
});

test('what people enter while values are on their way is kept', async () => {
  const form = make({ trackResetOnLoad: true });
  const [town, tag] = form.getFields().items;
  const done = run(
    form,
    { url: answer({ success: true, data: { town: 'Bonn', tag: 'c' } }) },
    (each, options) => each.load(options),
  );
  town.setValue('Trier');
  await done;
  expect([town.getValue(), tag.getValue()]).toEqual(['Trier', 'c']);
  town.reset();
  expect(town.getValue()).toBe('Bonn');
});

test.each([
  ['datefield', { start: '2024-05-06' }, '7/', '8/24', '07/08/2024'],
  ['numberfield', { start: 7 }, '-', '5', '-5'],
  ['combobox', { start: 'Bonn' }, 'Tri', 'e', 'Trier'],
  ['numberfield', { start: 7 }, '1..2', '{Tab}', '1..2'],
  ['timefield', { start: '8:00' }, '25:99{Tab}', '{Tab}', '25:99'],
] as const)(
  'values that arrive while somebody types leave the text alone: %s',
  async (wtype, data, begun, more, shown) => {
    const list = { store: ['Bonn', 'Trier'], forceSelection: true };
    const item = { wtype, name: 'start', ...(wtype === 'combobox' ? list : {}) } as object;
    const form = make({ items: [item] });
    const [field] = form.getFields().items;
    field.focus();
    const late = { url: `${answer({ success: true, data })}&delay=300` };
    const done = run(form, late, (each, options) => each.load(options));
    await userEvent.keyboard(begun);
    await done;
    await userEvent.keyboard(more);
    await userEvent.tab();
    expect(field.inputEl.dom.value).toBe(shown);
  },
);

test('the browser itself can send a form, whatever its fields are called', async () => {
  const frame = document.createElement('iframe');
  frame.name = 'answers';
  document.body.append(frame);
  const form = make({
    standardSubmit: true,
    items: [{ wtype: 'textfield', name: 'submit', value: 'yes' }],
  });
  form.submit({ target: frame });
  await expect.poll(() => frame.contentDocument?.body.textContent).toContain('"sent":[["submit","yes"]]');
  expect(document.querySelector('form[action]')).toBe(null);
  frame.remove();
});

test('remote methods load and take forms', async () => {
  const provider = DirectManager.addProvider({
    type: 'remoting',
    url: '/test-server/direct',
    actions: {
      Forms: [
        { name: 'who', params: [], strict: false },
        { name: 'save', formHandler: true },
        { name: 'none', len: 0 },
      ],
    },
    namespace: 'Test.remote',
  });
  const form = make({ api: { load: 'Forms.who', submit: 'Forms.save' } });
  const load: Run = (each, options) => each.load(options);
  // The method answers its parameters.
  const [, loaded] = await run(form, { params: { success: true, data: { town: 'Trier' } } }, load);
  expect([loaded.type, form.getValues()['town']]).toEqual(['directload', 'Trier']);
  const [success, saved] = await run(form, { params: { success: 1 }, timeout: 5 });
  expect([success, saved.type, saved.result]).toMatchObject([
    true,
    'directsubmit',
    { town: 'Trier', tag: 'b', dovaMethod: 'save' },
  ]);
  const lost = make({ api: { load: 'Forms.none' } });
  const [, action] = await run(lost, {}, load);
  expect(action.failureType).toBe('connect');
  expect(() => make({ api: { load: 'Forms.who' } }).doAction('directsubmit')).toThrow(
    'Cannot resolve Dova Direct API method undefined for submit action',
  );
  DirectManager.removeProvider(provider);
});
