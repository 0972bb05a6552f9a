/*
 * Puts containers with view models inside each other and checks whose data their fields show and
 * change. A name that a view's own model lacks is looked up in its owner's, and writing follows
 * the same path. Fields that carry a reference publish their value into the view model around
 * them, where bindings can read it. Helpers call notify first, because texts and options follow
 * the data only then.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, create, define } from '../../../src';

test.each([
  ['made by it', false],
  ['made before, with a view model that was asked for', true],
])('what a view has of its own stays apart from its owner’s: %s', async (_name, isAsked) => {
  // Both containers use the same definitions, so equal names must be told apart by the view model
  // they belong to.
  const fields = [
    { wtype: 'textfield', itemId: 'customer', bind: '{customer}' },
    { wtype: 'textfield', itemId: 'town', bind: '{town}' },
    { wtype: 'textfield', reference: 'note', value: 'none' },
    { wtype: 'component', itemId: 'text', bind: '{customer} {town} {note.value}' },
  ] as const;
  const main = new Container({
    renderTo: document.body,
    viewModel: { data: { customer: 'Ann', town: 'Ulm' } },
    items: [...fields],
  });
  const options = {
    wtype: 'container',
    viewModel: { data: { customer: 'Bob' } },
    items: [...fields],
  } as const;
  // In the second case the inner view and its view model exist before there is an owner, so
  // '{town}' cannot be found at first.
  const made = isAsked ? new Container(options) : null;
  const early = made?.getViewModel()?.bind('{town}', () => {});
  const inner: any = main.add(made ?? options);
  const texts = () =>
    [main, inner].map((view: any) => {
      view.getViewModel().notify();
      return view.down('#text').el.dom.textContent;
    });
  expect(texts()).toEqual(['Ann Ulm none', 'Bob Ulm none']);
  // Once the view is added, the early binding finds the owner's town. In the other case there is
  // no such binding and the value stays undefined.
  await expect.poll(() => early?.getValue()).toBe(isAsked ? 'Ulm' : undefined);
  for (const [name, text] of [
    ['#customer', 'Cleo'],
    ['#town', 'Bonn'],
    ['[reference=note]', 'some'],
  ] as const) {
    await userEvent.fill(inner.down(name).inputEl.dom, text);
    // Makes the field take up the typed text at once, so that the texts can be compared without
    // waiting.
    inner.down(name).finishCheckChange();
  }
  // The inner view has its own customer, so Cleo stays there. The town belongs to the owner, so
  // Bonn shows in both. Each note belongs to the view around it.
  expect(texts()).toEqual(['Ann Bonn none', 'Cleo Bonn some']);
  main.remove(inner);
  main.getViewModel().notify();
  // Removing the inner view, which had a note of the same name, must leave the outer note in
  // place.
  expect(main.down('#text').el.dom.textContent).toBe('Ann Bonn none');
});

test('what classes, containers and instances bind holds side by side', async () => {
  define('Test.Note', {
    extend: 'Dova.form.field.Text',
    wtype: 'testnote',
    viewModel: { data: { own: { text: 'own' }, hint: 'of the class' } },
    bind: { emptyText: '{hint}' },
  });
  const view: any = new Container({
    renderTo: document.body,
    viewModel: { data: { locked: true, name: 'Ann' } },
    defaults: { bind: { readOnly: '{locked}', value: '{own.text}' } },
    items: [
      { wtype: 'testnote', bind: '{name}' },
      { wtype: 'testnote', viewModel: { data: { hint: 'given' } } },
      { wtype: 'testnote', bind: null },
      create('Test.Note', { bind: '{name}' }),
    ] as never,
  });
  const shown = () => {
    view.getViewModel().notify();
    return view.items.items.map((field: any) => [field.getValue(), field.readOnly, field.emptyText]);
  };
  // Field two replaces the hint but keeps the class's own.text. Field three, with null, drops all
  // bindings, those of its class included. Field four was created beforehand and still gets the
  // container's defaults.
  expect(shown()).toEqual([
    ['Ann', true, 'of the class'],
    ['own', true, 'given'],
    ['', false, ''],
    ['Ann', true, 'of the class'],
  ]);
  view.items.getAt(1).getViewModel().set('own.text', 'changed');
  // A further instance still starts with 'own', so the change before it did not reach the data of
  // the class.
  expect(view.add({ wtype: 'testnote' }) && shown()[4]).toEqual(['own', true, 'of the class']);
});

test('a view model’s class says what there is beside the data that are given', () => {
  define('Test.Order', {
    extend: 'Dova.app.ViewModel',
    alias: 'viewmodel.testorder',
    data: { order: null, filter: { text: '' } },
  });
  define('Test.Dialog', { extend: 'Dova.container.Container', viewModel: 'testorder' });
  const [one, two] = [1, 2].map((order) =>
    create('Test.Dialog', { viewModel: { data: { order } } }).getViewModel(),
  );
  one.set('filter.text', 'x');
  // The filter of one dialog was changed, yet the other's is still empty: nested data of the class
  // must not be shared. The order given to the instance is merged in beside it.
  expect([one.$className, two.getData()]).toEqual(['Test.Order', { order: 2, filter: { text: '' } }]);
  for (const model of [one, two]) {
    model.getView().destroy();
  }
});

test('a view model’s class can do what it likes, whatever components publish', () => {
  define('Test.Article', {
    extend: 'Dova.app.ViewModel',
    alias: 'viewmodel.testarticle',
    // Bears a name that components might call to publish; the title must reach the data without
    // going through it.
    publish: () => 'sent',
  });
  const view = new Container({
    renderTo: document.body,
    viewModel: 'testarticle',
    items: [{ wtype: 'textfield', reference: 'title', value: 'Spring' }],
  });
  const model: any = view.getViewModel();
  expect([model.get('title.value'), model.publish()]).toEqual(['Spring', 'sent']);
});

test('a drawn view goes on with another view model, and tells it how its parts stand', () => {
  const texts = { wtype: 'component', itemId: 'text', bind: '{name} {form.note.value}' } as const;
  const view: any = new Container({
    renderTo: document.body,
    viewModel: { data: { name: 'Ann' } },
    items: [
      texts,
      {
        wtype: 'container',
        reference: 'form>',
        items: [{ wtype: 'textfield', reference: 'note', value: 'some' }],
      },
    ],
  });
  // Has a view model of its own but is hidden, so it must follow the change of its owner's model
  // without having been drawn.
  const undrawn = view.add({ wtype: 'container', hidden: true, viewModel: { data: { own: 1 } } });
  const shown = (each = view) => {
    each.getViewModel().notify();
    return each.down('#text').el.dom.textContent;
  };
  expect([shown(), undrawn.getViewModel().get('name')]).toEqual(['Ann some', 'Ann']);
  const former = view.getViewModel();
  view.setViewModel({ data: { name: 'Bob' } });
  // The note did not change, yet the new model knows it, so the parts have told it their state
  // again. The old model is destroyed, and the hidden container now inherits from the new one.
  expect([shown(), former.destroyed, undrawn.getViewModel().get('name')]).toEqual(['Bob some', true, 'Bob']);
  const other: any = new Container({
    renderTo: document.body,
    viewModel: { data: { name: 'Cleo' } },
    items: [texts],
  });
  // Moving the form to another container carries its published values into that container's view
  // model.
  other.add(view.items.getAt(1));
  expect(shown(other)).toBe('Cleo some');
});
