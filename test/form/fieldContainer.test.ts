/*
 * Renders containers of form fields into the page and checks what passes between the two: events
 * going up, defaults going down, labels and messages gathered from the items, and measured sizes.
 * Views are built from plain configs, and their fields are looked up by `itemId` or taken from
 * `items`. The tests then change or validate fields and compare logs, texts or pixels. The
 * measurements come from real layout, so the code needs a browser with the library's styles at
 * work.
 */
import { expect, test } from 'vitest';
import { Container, FieldContainer, FormPanel } from '../../src';

/**
 * The `itemId` equals the name, so `down('#deep')` finds the field. Blank isn't allowed and no
 * value is given, so a fresh field fails its first `validate()`. Options come last and can replace
 * what stands before them.
 */
const required = (name: string, options: object = {}) => ({
  wtype: 'textfield' as const,
  itemId: name,
  name,
  allowBlank: false,
  ...options,
});

test('an owner hears once of each field below it, as they come and go', () => {
  const view = new FormPanel({
    renderTo: document.body,
    items: [
      {
        wtype: 'fieldcontainer',
        items: [{ wtype: 'container', items: [required('deep'), required('cell', { excludeForm: true })] }],
      },
      { wtype: 'checkboxgroup', itemId: 'group', allowBlank: false, items: [{ name: 'a', itemId: 'box' }] },
    ],
  });
  // The field container is the form's first item and lies between the form and `deep`. A field
  // below it should therefore be heard by two owners, one below the group by the form alone.
  const inner = view.items.first();
  const log: string[] = [];
  for (const owner of [view, inner]) {
    // The first argument is the owner that fires, not the field, so each entry begins with the
    // `wtype` of whoever passed the event on.
    owner.on('fieldvaliditychange', ({ wtype }: any, field: any, valid: boolean) =>
      log.push(`${wtype} ${field.itemId} ${valid}`),
    );
    // An empty error is logged as an empty word, a message as 'marked', so the log tells marking
    // from clearing without holding the texts.
    owner.on('fielderrorchange', ({ wtype }: any, field: any, error: string) =>
      log.push(`${wtype} ${field.itemId} ${error && 'marked'}`),
    );
  }
  // Empties the log in place, because the listeners hold on to this very array. The copy it
  // returns isn't touched by events that come later.
  const tell = (...fields: string[]) => {
    log.length = 0;
    for (const field of fields) {
      view.down(`#${field}`).validate();
    }
    return log.slice();
  };
  // `cell` is as blank as `deep` but has `excludeForm`, so it leaves no entry. For `deep` the
  // error comes before the validity, and each of the two reaches the inner owner before the outer
  // one.
  expect(tell('deep', 'cell')).toEqual([
    'fieldcontainer deep marked',
    'form deep marked',
    'fieldcontainer deep false',
    'form deep false',
  ]);
  expect(tell('group')).toEqual(['form group marked', 'form group false']);
  // A box inside a group is told as a field of its own. This goes on in the log of the last
  // `tell`, hence the look at its last entry.
  view.down('#box').markInvalid('No');
  expect(log.at(-1)).toBe('form box marked');
  // The field arrives inside a panel, two levels down and after the listeners were set, so it is
  // heard only if owners also notice what is added later.
  inner.add({ wtype: 'panel', items: [required('late')] });
  expect(tell('late')).toContain('fieldcontainer late false');
  const late = view.down('#late');
  // `false` keeps the field alive after its removal. The log is emptied afterwards, so that just
  // what the loose field does from here on could show up in it.
  late.ownerCt.remove(late, false);
  log.length = 0;
  // The field is still marked from the step before. Resetting it first gives `validate()` a change
  // to tell, which no former owner may hear.
  late.reset();
  late.validate();
  expect(log).toEqual([]);
  // No owner destroys the field any more, so the test does.
  late.destroy();
});

test('defaults of inner owners stand over those further out, and under a field’s own', () => {
  const view = new FormPanel({
    renderTo: document.body,
    reference: 'form',
    viewModel: {},
    fieldDefaults: { labelWidth: 150, labelAlign: 'top' },
    items: [
      {
        wtype: 'fieldcontainer',
        reference: 'names',
        fieldDefaults: { labelWidth: 80 },
        items: [required('a'), required('b', { labelWidth: 60 })],
      },
    ],
  });
  // The query gives `a`, then `b`. For `a` the inner 80 beats the form's 150; for `b` its own 60
  // beats both. `labelAlign` is set by the form alone and still reaches the two, so defaults merge
  // key by key instead of replacing one another whole.
  const fields = view.query('textfield');
  expect(fields.map(({ labelWidth, labelAlign }) => [labelWidth, labelAlign])).toEqual([
    [80, 'top'],
    [60, 'top'],
  ]);
});

test('labels and messages of the items can stand together', () => {
  const view = new FieldContainer({
    renderTo: document.body,
    combineLabels: true,
    combineErrors: true,
    msgTarget: 'under',
    layout: 'hbox',
    items: [
      required('first', { fieldLabel: 'First' }),
      required('last', { fieldLabel: 'Last', minLength: 9, validateBlank: true }),
      required('other', { validator: () => 'Odd' }),
    ],
  });
  const [, last, other] = view.items.items;
  const label = () => [view.labelTextEl.dom.textContent, view.hasVisibleLabel()];
  // The third item has no label and adds an empty part: 'First', 'Last' and '' joined by ', ' with
  // ':' behind them give 'First, Last, :'. The items themselves stop showing their labels.
  expect([label(), last.hasVisibleLabel()]).toEqual([['First, Last, :', true], false]);
  // Taken before there are messages: with `msgTarget: 'under'` these need room below the items,
  // and the container has to grow for them.
  const { height } = view.getSize();
  for (const field of view.items.items) {
    field.validate();
  }
  // Messages of labelled items begin with the label, those of the third stand bare. `last` is
  // blank as well as shorter than 9 characters, but gives just the one message about being blank.
  // The third gives two, its validator's first.
  expect([view.getActiveErrors(), view.getHeight() > height]).toEqual([
    ['First: This field is required', 'Last: This field is required', 'Odd', 'This field is required'],
    true,
  ]);
  view.items.each((field) => field.clearInvalid());
  expect([view.getActiveErrors(), view.getHeight()]).toEqual([[], height]);
  // The message comes from an item that is then removed, and has to go with it.
  other.validate();
  view.remove(other);
  expect(view.getActiveErrors()).toEqual([]);
  // The item lives on outside, so it shows its own label again, while the combined one shrinks to
  // the label that is left.
  view.remove(last, false);
  expect([label(), last.hasVisibleLabel()]).toEqual([['First:', true], true]);
  last.destroy();
});

test('a message of the container itself stays when an item goes that has none', () => {
  const view = new FieldContainer({
    renderTo: document.body,
    combineErrors: true,
    items: [{ wtype: 'textfield' }, { wtype: 'button' }],
  });
  // This message belongs to no item. Gathering messages anew when the items leave would wipe it
  // out; one of those items is a button, which isn't a field at all.
  view.setActiveErrors(['Not on a Sunday']);
  view.removeAll();
  expect(view.getActiveErrors()).toEqual(['Not on a Sunday']);
});

test('a labelled container is as large as its items with the label, wherever it lies', () => {
  // One config object is used for all the items here, so building a component from it mustn't
  // change it.
  const field = { wtype: 'component' as const, width: 50, height: 30 };
  const options = { fieldLabel: 'Size', labelWidth: 95, labelPad: 5, items: [field, field] };
  const view = new Container({
    renderTo: document.body,
    width: 400,
    layout: { type: 'vbox', align: 'begin' },
    items: [
      { wtype: 'fieldcontainer', ...options },
      { wtype: 'fieldcontainer', ...options, layout: 'hbox' },
      { wtype: 'fieldcontainer', ...options, layout: 'hbox', labelAlign: 'top', width: 200 },
    ],
  });
  const sizes = view.items.items.map((item: any) => [item.getWidth(), item.getHeight()]);
  // The label takes 95 + 5 = 100. Stacked items give 100 + 50 = 150 by 30 + 30 = 60; side by side
  // they give 100 + 50 + 50 = 200 by 30. With the label on top the width is the given 200, and the
  // height is 30 plus 21 for the label.
  expect(sizes).toEqual([
    [150, 60],
    [200, 30],
    [200, 51],
  ]);
});

test('a group is as high as its label, whoever places it', () => {
  const group = {
    wtype: 'radiogroup' as const,
    fieldLabel: 'Preferred time of delivery',
    items: [{ boxLabel: 'Morning' }, { boxLabel: 'Evening' }],
  };
  // The same group is placed by three layouts that find heights in different ways. In each of them
  // the label element decides how high the group is.
  const heights = (['anchor', 'vbox', 'hbox'] as const).map((layout) => {
    const view = new FormPanel({ renderTo: document.body, width: 420, layout, items: [group] });
    const first = view.items.first();
    expect(first.getHeight()).toBe(first.labelEl.getHeight());
    return first.getHeight();
  });
  expect(heights).toEqual([heights[0], heights[0], heights[0]]);
});

test('defaults of fields have a say in their layout', () => {
  const view = new FormPanel({
    renderTo: document.body,
    width: 500,
    fieldDefaults: { anchor: '50%' },
    items: [{ wtype: 'fieldcontainer', items: [{ wtype: 'textfield' }] }, { wtype: 'textfield' }],
  });
  const [container, field] = view.items.items as any[];
  // 249 is half of 498, so the inner width is 2 less than the 500 of the form. Neither item names
  // an anchor: it comes from `fieldDefaults`, and the field container takes it as the text field
  // does.
  expect([container.getWidth(), field.getWidth()]).toEqual([249, 249]);
});

test('a label that comes later belongs to its field as one from the start', () => {
  const view = new FormPanel({
    renderTo: document.body,
    items: [{ wtype: 'checkbox' }, { wtype: 'checkboxgroup', items: [{ boxLabel: 'x' }] }],
  });
  const [box, group] = view.items.items as any[];
  // Both labels come after rendering, so the links between label and field have to be made then,
  // not just while the first markup is written.
  box.setFieldLabel('News');
  group.setFieldLabel('Days');
  // A click on the label reaches the box only if the browser knows that the two belong together.
  box.labelEl.dom.click();
  expect(box.getValue()).toBe(true);
  // The group is named by reference: the attribute holds the id of the label element, whose text
  // includes the colon.
  const named = group.el.dom.querySelector('[aria-labelledby]').getAttribute('aria-labelledby');
  expect(document.getElementById(named)?.textContent).toBe('Days:');
});
