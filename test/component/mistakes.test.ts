/*
 * Makes typical mistakes on purpose and checks what the developer is told. What can't work at all
 * throws, or goes to reportError() when it turns up in a binding, while what merely looks mistyped
 * is written to the console. The console is replaced by a recorder around each test, so a test can
 * compare the complete list of warnings. That also proves the opposite, that correct or merely
 * unusual names cause none.
 */
import { afterEach, beforeEach, expect, type MockInstance, test, vi } from 'vitest';
import { Component, Container, create, Dova, define, GridPanel, Store, TextField, View } from '../../src';

let warnings: MockInstance<typeof console.warn>;

beforeEach(() => {
  // Records the warnings and keeps them out of the output. A new recorder for each test means that
  // the lists start empty.
  warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  warnings.mockRestore();
});

test('a binding that can do nothing is answered with the component and the option', () => {
  const viewModel = { data: { name: 'Ada' } };
  const bind: any = { titel: '{name}' };
  expect(() => new Component({ id: 'a', viewModel, bind, renderTo: document.body })).toThrow(
    'a can\'t bind "titel": Dova.Component has no setTitel()',
  );
  expect(() => new Component({ id: 'b', bind: '{name}', renderTo: document.body })).toThrow(
    'b can\'t bind "html": neither it nor an owner has a view model',
  );
  // Has neither an owner nor a view model yet, and that is no mistake: the container made next
  // brings the view model, so the check must wait until rendering.
  const late = new Component({ bind: '{name}' });
  const owner = new Container({ viewModel, items: [late], renderTo: document.body });
  owner.getViewModel().notify();
  expect(late.el.dom.textContent).toBe('Ada');
});

test('a viewport that comes before the body says when to make it', () => {
  const { body } = document;
  // Puts the page in the state it has while a script in its head runs. The body has to return even
  // if the check fails, or the tests after this one have nothing to render to.
  body.remove();
  try {
    expect(() => Dova.widget({ wtype: 'viewport' })).toThrow('Dova.onReady');
  } finally {
    document.documentElement.append(body);
  }
});

test('mistyped options are told of once, members of an application never', () => {
  const options = (more: object) => ({ renderTo: document.body, ...more }) as any;
  // The second container repeats the mistakes of the first, yet the list below names only "one".
  for (const id of ['one', 'two']) {
    new Container(
      options({ id, layuot: 'fit', heigth: 20, scrolable: true, itemID: 'x', items: [{ regoin: 'north' }] }),
    );
  }
  expect(warnings.mock.calls.map(([text]) => text)).toEqual([
    'one (Dova.container.Container) has no option "layuot". Is "layout" what you mean?',
    'one (Dova.container.Container) has no option "heigth". Is "height" what you mean?',
    'one (Dova.container.Container) has no option "scrolable". Is "scrollable" what you mean?',
    'one (Dova.container.Container) has no option "itemID". Is "itemId" what you mean?',
    expect.stringContaining('has no option "regoin". Is "region" what you mean?'),
  ]);
  // A class definition is checked like a config, and the warning comes from define() itself,
  // before there is any instance.
  define('Test.Mistyped', { extend: 'Dova.container.Container', defualtType: 'box' });
  expect(warnings.mock.lastCall?.[0]).toBe(
    'Test.Mistyped has no option "defualtType". Is "defaultType" what you mean?',
  );
  warnings.mockClear();
  // None of these may be reported. The child has options that only other layouts or owners would
  // read, and the container has members of its own, of which "item" and "plugin" are a single
  // letter away from real options.
  new Container(
    options({
      layout: 'hbox',
      items: [{ wtype: 'component', flex: 1, region: 'north', columnWidth: 0.5, title: 'Tab', iconCls: 'x' }],
      isField: true,
      item: {},
      loaded: true,
      plugin: null,
      weigh: 3,
      onSave() {},
    }),
  );
  expect(warnings.mock.calls).toEqual([]);
});

test("what there isn't is answered with what may be meant", () => {
  const viewModel = { data: { name: 'Ada' } };
  // Each case pairs a call with a part of its message. Where a known name is close, it is
  // suggested. For "rest" nothing is, so the message begins to list what there is.
  const cases: [make: () => any, message: string][] = [
    [
      () => Dova.widget({ wtype: 'contianer' }),
      'No component has the type "contianer". Is "container" what you mean?',
    ],
    [
      () => new Component({ plugins: 'mousenter' as any }),
      'alias "plugin.mousenter". Is "mouseenter" what you mean?',
    ],
    [() => new Store({ proxy: 'rest' as any }).getProxy(), 'alias "proxy.rest". There are: ajax, '],
    [
      () => new Store({ fields: [{ name: 'id', type: 'itn' as any }] }),
      'No type of fields has the name "itn"',
    ],
    [() => new View({ store: 'nobodys' }), 'No store has the id "nobodys"'],
    [() => new TextField({ vtype: 'emial', value: 'a' }).isValid(), 'there is no "vtype" named "emial"'],
  ];
  for (const [make, message] of cases) {
    expect(make, message).toThrow(message);
  }
  // A missing formatter shows up only when the binding is worked out, and is then reported to the
  // window instead of thrown to the caller.
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  new Component({ viewModel, bind: '{name:uper}', renderTo: document.body }).getViewModel().notify();
  expect(String(reported.mock.calls)).toContain('No formatter named "uper"');
  reported.mockRestore();
});

test('other slips are told in the console', () => {
  new Store({ autoload: true } as any).destroy();
  // Leaves out the call to the parent's initComponent, which is noticed only when an instance is
  // made.
  define('Test.Forgetful', { extend: 'Dova.Component', initComponent() {} });
  create('Test.Forgetful', { id: 'forgetful' });
  expect(warnings.mock.calls.flat()).toEqual([
    'The store Dova.data.Store has no option "autoload". Is "autoLoad" what you mean?',
    "forgetful (Test.Forgetful): its initComponent doesn't call that of the parent class",
  ]);
});

test('a column for a mistyped field is told of, one whose values come late never', () => {
  // Two of the six are reported, since a field with a similar name exists. "total" is no field but
  // the record has a value for it, "note" is a field without a value, and "late" resembles
  // nothing, so its values may still come.
  const columns = ['name', 'nmae', 'adress', 'total', 'note', 'late'].map((dataIndex) => ({
    text: `Column ${dataIndex}`,
    dataIndex,
  }));
  const store = { fields: ['name', 'address', 'note'], data: [{ name: 'Ada', total: 3 }] };
  const grid = new GridPanel({ renderTo: document.body, store, columns });
  expect(warnings.mock.calls.map(([text]) => text)).toEqual([
    'The column "Column nmae" shows "nmae", which its records haven\'t. Is "name" what you mean?',
    'The column "Column adress" shows "adress", which its records haven\'t. Is "address" what you mean?',
  ]);
  grid.destroy();
});

test('names in bindings that look mistyped are told of, also once the right one is there', () => {
  const viewModel: any = { data: { customer: 'Ada' }, formulas: {} };
  // "custmer" resembles what is there from the start. "ordrs" has nothing to resemble until
  // "orders" is set below. "customers" differs from "customer" by its plural alone and is left in
  // peace, and "later" simply gets its value later.
  const items = ['{custmer}', '{ordrs.selection.id}', '{customers}', '{later}'].map((bind) => ({
    wtype: 'component' as const,
    bind,
  }));
  const model = new Container({ viewModel, items, renderTo: document.body }).getViewModel();
  model.notify();
  // Creates "orders" along the way. Only now can the second notify() tell what "ordrs" was meant
  // to be.
  model.set('orders.selection', null);
  model.set('later', 'now');
  model.notify();
  expect(warnings.mock.calls.map(([text]) => text)).toEqual([
    'A view model has no option "formulas"',
    'The binding "{custmer}" reads "custmer", which isn\'t there. Is "customer" what you mean?',
    'The binding "{ordrs.selection.id}" reads "ordrs", which isn\'t there. Is "orders" what you mean?',
  ]);
});
