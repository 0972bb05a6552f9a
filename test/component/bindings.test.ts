/*
 * Tests how view models, controllers and references connect components in a tree. Data runs from a
 * view model through bind expressions into configs, and back when a component publishes a value or
 * a user types. Listener names run the other way, from a part up to the controller that has the
 * method. Several tests move, close or destroy components and then change the data again, to see
 * that old connections are gone and shared ones survive. Bindings are delivered by notify, so a
 * test changes data, settles the models and only then looks at the result.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Component,
  type ComponentOptions,
  Container,
  create,
  define,
  type Item,
  Model,
  ViewController,
  ViewModel,
  type Widget,
} from '../../src';

/**
 * Makes a container config with a view model of its own that holds its name, so that a bound text
 * tells which place it reads from. Entries in more come last and win over the defaults.
 */
const place = (name: string, items: Item[] = [], more: object = {}): Item => ({
  wtype: 'container',
  itemId: name,
  viewModel: { data: { name } },
  items,
  ...more,
});

/**
 * Delivers outstanding bindings at once, in the order of the arguments, so that a test need not
 * wait for a timer.
 */
const settle = (...models: any[]) => {
  for (const model of models) {
    model.notify();
  }
};

test('a component that moves takes its values from the view model of its new owner', () => {
  const view = new Container({
    renderTo: document.body,
    items: [
      place('one', [
        { wtype: 'component', itemId: 'text', bind: 'in {name}' },
        {
          wtype: 'container',
          itemId: 'box',
          items: [{ wtype: 'component', itemId: 'deep', bind: 'deep in {name}' }],
        },
      ]),
      place('two'),
    ],
  });
  const [one, two] = view.items.items.map((each: any) => each.getViewModel());
  settle(one, two);
  const texts = () => ['#text', '#deep'].map((each) => view.down(each).el.dom.textContent);
  expect(texts()).toEqual(['in one', 'deep in one']);
  // The text is bound itself, while the box has no binding and just carries a bound component
  // inside. Both cases have to change over to the new view model.
  view.down('#two').add(view.down('#text'), view.down('#box'));
  settle(one, two);
  expect(texts()).toEqual(['in two', 'deep in two']);
  // The old owner changes too: a binding left over from before the move would bring 'ONE' into the
  // texts.
  one.set('name', 'ONE');
  two.set('name', 'TWO');
  settle(one, two);
  expect(texts()).toEqual(['in TWO', 'deep in TWO']);
});

test('a plain class can set its view model in initComponent', () => {
  define('Test.Greeting', {
    extend: 'Dova.Container',
    initComponent(this: any) {
      // View model and items are set before callParent, so that the inherited initComponent finds
      // them and the item can bind to the name.
      this.viewModel = { data: { name: 'Ann' } };
      this.items = [{ wtype: 'component', bind: 'Hello {name}' }];
      this.callParent();
    },
  });
  const view: any = create('Test.Greeting', { renderTo: document.body });
  settle(view.getViewModel());
  expect(view.el.dom.textContent).toBe('Hello Ann');
});

test('a record that changes is news for those who read it, also from further up, and for nobody else', () => {
  // The records lie at different depths, order at the top and customer inside a plain object, so
  // that a change has to be traced through a path of more than one step.
  const [order, customer] = [new Model({ id: 1, town: 'Ulm' }), new Model({ id: 2, name: 'Lenz' })];
  const outer = new ViewModel({ data: { order, more: { customer } } });
  const inner = new ViewModel({ parent: outer });
  const seen: string[] = [];
  for (const [index, model] of [outer, inner].entries()) {
    for (const path of ['{order}', '{order.town}', '{more.customer}', '{more.customer.name}']) {
      model.bind(path, () => void seen.push(`${index} ${path}`));
    }
  }
  outer.notify();
  // The first notify has reported the initial values. They are dropped so that what follows comes
  // from the change alone.
  seen.length = 0;
  customer.set('name', 'Voss');
  // Notifying the outer model has to be enough for the bindings of the inner one as well.
  outer.notify();
  // Four of eight bindings are expected, two for each model: the path to the record and the path
  // to its field. Sorting keeps the test independent of the order of delivery.
  expect(seen.sort()).toEqual([
    '0 {more.customer.name}',
    '0 {more.customer}',
    '1 {more.customer.name}',
    '1 {more.customer}',
  ]);
  outer.destroy();
});

test('a view model that stays lets go of the records that it has shown', () => {
  const model = new ViewModel({ data: { order: null, other: new Model({ town: 'Ulm' }) } });
  const seen: unknown[] = [];
  model.bind('{order.name} in {other.town}', (text: string) => void seen.push(text));
  const orders = Array.from({ length: 50 }, (_, index) => new Model({ name: `order ${index}` }));
  for (const order of orders) {
    model.set('order', order);
    model.notify();
  }
  // A record that is still being watched carries a stores member. The limit allows a few to be
  // kept for a while, but not a number that grows with the fifty records shown.
  expect(orders.filter(({ stores }: any) => stores).length).toBeLessThan(20);
  // The other record was never replaced, so letting go of the orders must not have cut its
  // connection.
  model.get('other').set('town', 'Bonn');
  model.notify();
  expect(seen.at(-1)).toBe('order 49 in Bonn');
  model.destroy();
});

test.each(['testslider', 'testknob'] as const)(
  'others read what a %s publishes by its reference',
  (wtype) => {
    // The two types are defined further down in the module. That works because module code runs to
    // its end before the test functions do.
    const view = new Container({
      renderTo: document.body,
      viewModel: true,
      referenceHolder: true,
      items: [
        { wtype, reference: 'volume', value: 3 },
        {
          wtype: 'component',
          itemId: 'label',
          bind: { html: 'Volume {volume.value}', hidden: '{!volume.value}' },
        },
      ],
    });
    const model = view.getViewModel();
    const label = view.down('#label');
    settle(model);
    expect(label.el.dom.textContent).toBe('Volume 3');
    // Zero is falsy, so '{!volume.value}' becomes true and hides the label.
    view.lookupReference('volume').setValue(0);
    settle(model);
    expect(label.isVisible()).toBe(false);
    view.remove(view.lookupReference('volume'));
    expect(view.lookupReference('volume')).toBe(null);
  },
);

test.each([
  ['name', 'a value'],
  ['customer.name', 'a record’s field'],
])('a field that is called like the data it shows, {%s}, leaves them alone: %s', async (path) => {
  const customer = new Model({ id: 1, name: 'Ann' });
  // The reference is the first step of the path, 'customer' for 'customer.name'. What the field
  // publishes under its reference therefore has the same name as the data it is bound to.
  const [reference = ''] = path.split('.');
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { name: 'Ann', customer } },
    items: [{ wtype: 'textfield', reference, bind: `{${path}}` }],
  });
  const model = view.getViewModel();
  const [field] = view.items.items;
  settle(model);
  // Showing the value must not write to the record, so it may not be dirty yet.
  expect([field.getValue(), customer.dirty]).toEqual(['Ann', false]);
  await userEvent.type(field.inputEl.dom, 'a');
  await userEvent.tab();
  // The typed 'a' turns 'Ann' into 'Anna' in the data. The keys of the record prove that no state
  // of the field was stored in it as an additional field.
  expect([model.get(path), Object.keys(customer.data)]).toEqual(['Anna', ['id', 'name']]);
});

test.each([null, true] as const)('so does a grid that is called like its selection: %s', (viewModel) => {
  // Run with and without a view model of the grid's own, because this decides where the grid's
  // published state could collide with the customer of the outer model.
  const item: Item = {
    wtype: 'grid',
    reference: 'customer',
    viewModel,
    bind: { selection: '{customer}' },
    columns: [{ dataIndex: 'name' }],
    store: { fields: ['name'], data: [{ name: 'Lenz' }, { name: 'Voss' }] },
  };
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { customer: null } },
    items: [item],
  });
  const model = view.getViewModel();
  const [grid] = view.items.items;
  settle(model);
  for (const record of grid.getStore().getRange()) {
    grid.getSelectionModel().select(record);
    settle(model);
    // The model must hold the selected record itself, not an object with the grid's state, and
    // selecting must leave the record unchanged.
    expect([model.get('customer'), record.dirty]).toEqual([record, false]);
  }
});

test('a component with a view model of its own is read by its reference in it and around it', () => {
  // The same text is bound inside both grids and beside them, so a difference in the results comes
  // from the place of the reader alone.
  const text = '{orders.selection.name} {changes}';
  const grid: Item = {
    wtype: 'grid',
    reference: 'orders',
    viewModel: { data: { changes: 'inside' } },
    columns: [{ dataIndex: 'name' }],
    store: { fields: ['name'], data: [{ name: 'Lenz' }, { name: 'Voss' }] },
    bbar: [{ wtype: 'component', bind: text }],
  };
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { changes: 'outside' } },
    items: [grid, grid, { wtype: 'component', bind: text }],
  });
  // Row 0 is selected in the first grid, then row 1 in the second. Both publish as 'orders'.
  for (const [row, each] of view.query('grid').entries()) {
    each.getSelectionModel().select(row);
    settle(view.getViewModel());
  }
  const texts = view.query('component[bind]').map((each: any) => each.el.dom.textContent);
  // Inside, a reader gets the selection of its own grid, Lenz or Voss. Outside, the two grids
  // share one name and the later selection wins, so it reads Voss.
  expect(texts).toEqual(['Lenz inside', 'Voss inside', 'Voss outside']);
});

/**
 * Shared by a component and a plain widget, so that the same tests can run against both base
 * classes.
 */
const withValue = {
  config: { value: 0 },
  publishes: 'value',
  twoWayBindable: 'value',
  // Publishing in the update hook covers changes from setValue as well as those that arrive
  // through a binding.
  updateValue(this: any, value: number) {
    this.publishState('value', value);
  },
};
define('Test.Slider', { extend: 'Dova.Component', wtype: 'testslider', ...withValue });
define('Test.Knob', { extend: 'Dova.Widget', wtype: 'testknob', ...withValue });

/**
 * Adds the two test types to the typed list of widgets, so that configs with these wtypes pass the
 * compiler.
 */
declare module '../../src/component/widgets' {
  interface Widgets {
    testslider: { type: Component; options: ComponentOptions & { value: number } };
    testknob: { type: Widget; options: { value: number; bind: any } };
  }
}

test.each(['testslider', 'testknob'] as const)('a controller hears what a %s tells', (wtype) => {
  const seen: unknown[] = [];
  const controller = Object.assign(new ViewController(), { onTurn: (value: number) => seen.push(value) });
  const view = new Container({ controller, items: [{ wtype }] });
  const item: any = view.items.first();
  // The item has no controller. The name has to be found in the controller of the container around
  // it.
  item.on('turn', 'onTurn');
  item.fireEvent('turn', 3);
  expect(seen).toEqual([3]);
});

test('a name that an owner gives to hear a part with a controller of its own is found with the owner', () => {
  const seen: string[] = [];
  // Makes a controller with one logging method for each name, so that the entry shows which method
  // ran and for which event.
  const logic = (...names: string[]) =>
    Object.assign(
      new ViewController(),
      ...names.map((name) => ({ [name]: (by: string) => seen.push(`${name} ${by}`) })),
    );
  const outer = logic('onSaved', 'onBoth');
  const view = new Container({
    controller: outer,
    items: [{ wtype: 'container', controller: logic('onBoth') }],
  });
  const part = view.items.first();
  // Replaced to tell the two onBoth apart: if the outer one were called, the log would show 'not
  // mine'.
  outer.onBoth = () => seen.push('not mine');
  // The part's controller lacks onSaved, so that name goes on to the owner, even where the scope
  // 'controller' is given. For onBoth the nearer controller wins.
  part.on({ saved: 'onSaved', sent: { fn: 'onSaved', scope: 'controller' }, both: 'onBoth' });
  for (const event of ['saved', 'sent', 'both']) {
    part.fireEvent(event, event);
  }
  expect(seen).toEqual(['onSaved saved', 'onSaved sent', 'onBoth both']);
});

test.each(['testslider', 'testknob'] as const)(
  'a bound %s gives its value back only when it is its own',
  (wtype) => {
    const sets: unknown[] = [];
    const view = new Container({
      renderTo: document.body,
      viewModel: { data: { count: 1 } },
      items: [{ wtype, bind: { value: '{count}' } }],
    });
    const model = view.getViewModel();
    settle(model);
    // Bound after the first settling, so the list starts with the next value and the initial 1
    // does not appear.
    model.bind('{count}', (value: unknown) => void sets.push(value));
    const slider = view.items.first();
    model.set('count', 2);
    settle(model);
    slider.setValue(5);
    settle(model);
    // The 2 that came from the model appears once, so the slider did not send it back as news. The
    // 5 was set on the slider and had to reach the model.
    expect([sets, model.get('count')]).toEqual([[2, 5], 5]);
    slider.destroy();
    // With the slider gone, the model must still accept values and serve its other binding.
    model.set('count', 7);
    settle(model);
    expect(sets).toEqual([2, 5, 7]);
  },
);

test('a view model without an owner serves its component, and goes with it', () => {
  const component = new Component({ viewModel: { data: { a: 1 } }, bind: '{a}' });
  component.render(document.body);
  const model = component.getViewModel();
  settle(model);
  expect(component.el.dom.textContent).toBe('1');
  component.destroy();
  expect(model.destroyed).toBe(true);
});

test('a window reads what the view model has that it is given as parent, unless its owner has one', () => {
  const [parent, other] = ['Ann', 'Bob'].map((name) => new ViewModel({ data: { name } }));
  // Both get the same config with Ann's model as parent. The plain component is then added to a
  // container whose own model says Bob.
  const [window, item] = ['window', 'component'].map((wtype) =>
    create({ wtype, viewModel: { parent, data: { place: 'Ulm' } }, html: '', bind: '{name} {place}' }),
  );
  new Container({ viewModel: other, items: [item] });
  // The window stands alone and keeps the given parent. For the component the view model of its
  // owner takes precedence.
  expect([window, item].map((each: any) => each.getViewModel().get('name'))).toEqual(['Ann', 'Bob']);
});

test.each(['beside', 'in'])(
  'a view model and a controller that a screen lends to a dialog %s it stay its own',
  (place) => {
    const told: string[] = [];
    const clicks = (name: string) => ({ click: () => told.push(name) });
    // One instance serves screen and dialog. Its init entry shows how often it is started, and its
    // selectors name one button in each of the two views.
    class Logic extends ViewController {
      override init(view: any) {
        told.push(`init ${view.wtype}`);
        this.control({ '#pay': clicks('pay'), '#send': clicks('send') });
      }
    }
    const screen = new Container({
      renderTo: document.body,
      controller: new Logic(),
      viewModel: { data: { customer: 'Ann' } },
      items: [
        { wtype: 'component', itemId: 'name', bind: '{customer}' },
        { wtype: 'button', itemId: 'pay' },
      ],
    });
    const [model, logic] = [screen.getViewModel(), screen.getController()];
    const dialog: any = create({
      wtype: 'window',
      viewModel: model,
      controller: logic,
      items: [
        { wtype: 'textfield', reference: 'field', bind: '{customer}' },
        { wtype: 'button', itemId: 'send' },
      ],
    });
    // The dialog is either a child of the screen or stands on its own. The expectations are the
    // same for both.
    if (place === 'in') {
      screen.add(dialog);
    }
    dialog.show();
    settle(model);
    // While the dialog is open, the controller has to find references in it, not just in its first
    // view.
    expect(logic.lookupReference('field')).toBe(dialog.lookupReference('field'));
    expect(dialog.lookupReference('field').getValue()).toBe('Ann');
    dialog.down('#send').el.dom.click();
    dialog.close();
    expect(dialog.destroyed).toBe(true);
    // The dialog is destroyed by now, yet the selector on the screen's button must still be in
    // force.
    screen.down('#pay').el.dom.click();
    // A single 'init' shows that lending the controller did not start it again.
    expect(told).toEqual(['init container', 'send', 'pay']);
    // The controller belongs to the screen again, and the model was not hung below another one by
    // being lent.
    expect([logic.getView(), model.getParent()]).toEqual([screen, null]);
    model.set('customer', 'Bob');
    settle(model);
    expect(screen.down('#name').el.dom.textContent).toBe('Bob');
  },
);

test('dialogs that follow each other can share a controller', () => {
  const saved: unknown[] = [];
  class Logic extends ViewController {
    save() {
      saved.push(this.lookup('number').getValue());
      // getView has to return the dialog that is open now. If it still gave an earlier one, the
      // current dialog would stay open.
      this.getView().close();
    }
  }
  define('Test.OrderDialog', {
    extend: 'Dova.window.Window',
    controller: new Logic(),
    items: [
      { wtype: 'numberfield', reference: 'number' },
      { wtype: 'button', handler: 'save' },
    ],
  });
  // The controller instance sits in the class definition, so the four dialogs get the same one.
  // Each is closed by its button before the next is made.
  for (const number of [1, 2, 3, 4]) {
    const dialog: any = create('Test.OrderDialog');
    dialog.show();
    dialog.lookup('number').setValue(number);
    dialog.down('button').el.dom.click();
  }
  expect(saved).toEqual([1, 2, 3, 4]);
});

test('who is destroyed or taken out is no longer found by its reference, and a new one is', () => {
  const view = new Container({
    renderTo: document.body,
    referenceHolder: true,
    items: [{ wtype: 'container', itemId: 'tab', items: [{ wtype: 'textfield', reference: 'name' }] }],
  });
  const name = view.lookup('name');
  // With false the tab is taken out but not destroyed, so adding it again must bring back the same
  // field under its reference.
  const tab = view.remove('tab', false);
  expect(view.lookup('name')).toBe(null);
  view.add(tab);
  expect(view.lookup('name')).toBe(name);
  // Without false the tab is destroyed together with the field inside it.
  view.remove('tab');
  expect(view.lookup('name')).toBe(null);
  for (let count = 0; count < 2; count++) {
    // In the second round the lookup must come back empty, so that a new window is made. A stale
    // hit would show the window that was closed before.
    const edit = view.lookup('edit') ?? view.add({ wtype: 'window', reference: 'edit' });
    edit.show();
    expect(edit.isVisible()).toBe(true);
    edit.close();
  }
});
