/*
 * Drives a drop-down list in a real browser through a small picker field, and compares what the
 * list then shows with short strings. `openList` renders, focuses and expands a field. `show` then
 * turns the nodes of its list into text, in which "b*<" is an item both selected and highlighted.
 * Expanding hands the keys to the list's navigation model and collapsing takes them back, so
 * keyboard steps reach the list just while it is open. The steps within a test build on each
 * other, since selection and highlight carry over. The last test makes its field by hand, because
 * its list has to exist before rendering.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { BoundList, type BoundListOptions, PickerField } from '../../src';
import { define } from '../../src/core/class/define';
import { look, makeStore } from './support';

/** A field that opens a list, as combo boxes do. */
class ListField extends PickerField {
  static {
    define(this, 'Test.ListField', { valueField: 'id', displayField: 'name' });
  }

  /**
   * `declare` emits no code for these. A real class field could be set to undefined once the base
   * constructor has run, which would wipe out what that constructor had stored under the same
   * name.
   */
  declare picker: BoundList;
  declare listOptions: Partial<BoundListOptions>;
  declare store: any;

  /**
   * The list options are spread last, so a test can replace any default here, such as the
   * `displayField`.
   */
  override createPicker(): BoundList {
    return new BoundList({
      pickerField: this,
      floating: true,
      hidden: true,
      store: this.store,
      displayField: 'name',
      ...this.listOptions,
    });
  }

  /**
   * Keys go to the field's input, which keeps the focus. Without this call they would not move the
   * highlight.
   */
  override onExpand(): void {
    this.picker.getNavigationModel().enable();
  }

  /**
   * Undoes `onExpand`. Otherwise keys meant for the closed field would go on moving the highlight.
   */
  override onCollapse(): void {
    this.picker.getNavigationModel().disable();
  }
}

/**
 * `listOptions` go to the list and `more` to the field. As `more` is spread last, a `store` in it
 * replaces the one made from `letters`.
 */
function openList(listOptions: Partial<BoundListOptions> = {}, more: object = {}, letters?: string): any {
  const field: any = new ListField({
    renderTo: document.body,
    width: 200,
    store: makeStore(letters),
    listOptions,
    ...more,
  } as any);
  // The focus comes first, since simulated typing goes to the element that has it.
  field.focus();
  field.expand();
  return field;
}

/** The items: "*" behind selected ones, "<" behind the one that stands out. */
const show = ({ picker }: any) =>
  picker
    .getNodes()
    .map((node: HTMLElement) => {
      const isSelected = node.classList.contains('w-boundlist-selected');
      const isOver = node.classList.contains('w-boundlist-item-over');
      return node.textContent + (isSelected ? '*' : '') + (isOver ? '<' : '');
    })
    .join(' ');

/**
 * Looks the node up by record id, so it still finds the right item after filtering or paging has
 * changed the indexes.
 */
const itemOf = ({ picker }: any, id: string) => picker.getNode(picker.getStore().getById(id));

test('keys typed in the field move the highlight, Enter chooses', async () => {
  const field = openList();
  const special: unknown[] = [];
  field.on(
    'specialkey',
    (_field: any, _event: any, options: any) => void special.push(options?.fromBoundList),
  );
  // Each row starts from the state that the one before has left. ArrowUp on "a" wraps round to
  // "e", and two ArrowDown from there lead over "a" to "b". The space in the fourth row also lands
  // in the input, which is why its value is ' ' at the end.
  const steps: [string, string][] = [
    ['{ArrowDown}', 'a< b c d e'],
    ['{ArrowUp}', 'a b c d e<'],
    ['{ArrowDown}{ArrowDown}', 'a b< c d e'],
    ['{ArrowLeft}{PageDown} ', 'a b*< c d e'],
    ['{End}', 'a b c d e*<'],
    ['{ArrowUp}{Enter}', 'a b c d*< e'],
  ];
  for (const [keys, expected] of steps) {
    await userEvent.keyboard(keys);
    expect(show(field), keys).toBe(expected);
  }
  expect([field.inputEl.dom.value, field.hasFocus, field.isExpanded]).toEqual([' ', true, false]);
  // Other special keys may be reported too, but without the flag. Just one event may carry it.
  expect(special.filter(Boolean)).toEqual([true]);
  // The keys are the field's own again.
  await userEvent.keyboard('{Home}');
  expect(show(field)).toBe('a b c d*< e');
});

test('the pointer chooses without taking the focus; a click on the value closes the list', async () => {
  // Choosing "b" leaves the list open, because its selection changes. The last click hits "d",
  // which is selected already, and that closes it.
  const field = openList();
  await userEvent.click(itemOf(field, 'b'));
  expect([show(field), field.hasFocus, field.isExpanded]).toEqual(['a b*< c d e', true, true]);
  // What stands out counts, wherever the last key has led.
  await userEvent.hover(itemOf(field, 'd'));
  await userEvent.keyboard('{Enter}');
  expect(show(field)).toBe('a b c d*< e');
  field.expand();
  await userEvent.click(itemOf(field, 'd'));
  expect([show(field), field.isExpanded]).toEqual(['a b c d*< e', false]);
});

test('Tab chooses where the field says so, and goes on', async () => {
  // A pointer left over the place where the list opens could highlight an item, and ArrowDown
  // would then start from there.
  await userEvent.unhover(document.body);
  for (const [selectOnTab, expected] of [
    [true, 'a< b c d e'],
    [false, 'a< b c d e'],
  ] as const) {
    const field = openList({}, { selectOnTab });
    await userEvent.keyboard('{ArrowDown}{Tab}');
    // Both rounds highlight "a", close the list and lose the focus. Only the mark differs: with
    // `selectOnTab`, 'a< b c d e' becomes 'a*< b c d e'.
    expect([show(field), field.isExpanded, field.hasFocus]).toEqual([
      selectOnTab ? expected.replace('a', 'a*') : expected,
      false,
      false,
    ]);
    field.destroy();
  }
});

test('a field of several values keeps the list open', async () => {
  const field = openList({ selectionModel: { mode: 'SIMPLE' }, ariaSelectable: true }, { multiSelect: true });
  const selected = () => field.picker.getNodes().map((node: Element) => node.getAttribute('aria-selected'));
  // Enter selects "a", then "c" two items further down. Home brings the highlight back to "a", and
  // Ctrl+A selects the rest without moving it.
  await userEvent.keyboard('{ArrowDown}{Enter}{ArrowDown}{ArrowDown}{Enter}{Home}{Control>}a{/Control}');
  expect([show(field), field.isExpanded]).toEqual(['a*< b* c* d* e*', true]);
  // In this mode a click on a selected item deselects it, so "b" and "e" turn to 'false' while the
  // others stay.
  await userEvent.click(itemOf(field, 'b'));
  await userEvent.click(itemOf(field, 'e'));
  expect(selected()).toEqual(['true', 'false', 'true', 'true', 'false']);
});

test('an item that is filtered out when chosen leaves the highlight to the next', async () => {
  const field = openList({}, { multiSelect: true });
  const { store, picker } = field;
  // The filter runs inside the `select` event, so the node of "b" vanishes while it is being
  // chosen. The highlight passes to "c", and ArrowUp from there must reach "a".
  picker.on('select', (_model: any, record: any) => store.filterBy((each: any) => each !== record));
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  expect(show(field)).toBe('a c< d e');
  await userEvent.keyboard('{ArrowUp}');
  expect(show(field)).toBe('a< c d e');
});

test('Space selects in a tag field as long as nothing is typed', async () => {
  const field = openList(
    { navigationModel: 'tagfield', selectionModel: { mode: 'SIMPLE' } },
    { multiSelect: true },
  );
  // With an empty input the space selects "a" and is not typed. After an "x" it is plain text, and
  // "a" stays selected instead of being toggled.
  await userEvent.keyboard('{ArrowDown} ');
  expect([show(field), field.inputEl.dom.value, field.preventKeyUpEvent]).toEqual(['a*< b c d e', '', true]);
  await userEvent.keyboard('x ');
  expect([show(field), field.inputEl.dom.value]).toEqual(['a*< b c d e', 'x ']);
});

test('a field may have a name that templates have no place for', () => {
  // Quotes and a space in the field name would break a template that took the name over as it is.
  const store = { fields: ['id', 'Company "Name"'], data: [['a', 'Hotel & Post']] };
  const field = openList({ displayField: 'Company "Name"' }, { store });
  expect(itemOf(field, 'a').textContent).toBe('Hotel & Post');
});

test('texts are shown as they are, templates may call their functions', () => {
  const field = openList();
  // Were the name inserted as markup, it would create an element and be missing from
  // `textContent`.
  field.store.getAt(0).set('name', '<img src=x onerror=alert(1)> a<b');
  expect(itemOf(field, 'a').textContent).toBe('<img src=x onerror=alert(1)> a<b');
  // The template function sees the field and the store through `this`: "a", the field name "town"
  // and two records give "atown2".
  const own = openList(
    {
      tpl: [
        '<tpl for="."><li class="w-boundlist-item"><b>{name}</b>{[this.field.name + this.store.getCount()]}</li></tpl>',
        {},
      ] as any,
    },
    { name: 'town' },
    'ab',
  );
  expect(look(own.picker)).toBe('atown2 btown2');
});

test('a long list scrolls, and a tool bar below it turns its pages', async () => {
  const rows = Array.from({ length: 60 }, (_, id) => ({ id, name: `Stop ${id}` }));
  // `data` is cleared so that the rows come from the paging proxy: 60 rows in pages of 20 make
  // three pages.
  const store = makeStore('', {
    data: undefined,
    pageSize: 20,
    proxy: { type: 'memory', enablePaging: true, data: rows },
  });
  store.load();
  const field = openList({ pageSize: 20, maxHeight: 200 }, { store });
  const { picker } = field;
  expect(picker.down('#refresh').el.getRight()).toBeLessThan(picker.el.getRight());
  const { listWrap, pagingToolbar } = picker;
  expect([picker.getHeight(), pagingToolbar.getY() - listWrap.getY()]).toEqual([200, listWrap.getHeight()]);
  expect(pagingToolbar.getHeight() + listWrap.getHeight()).toBe(200 - picker.el.getBorderWidth('tb'));
  // ArrowUp leads to the far end of the page and scrolls the list down. Changing a record and
  // laying out again must then move neither the scroll position nor the list.
  await userEvent.keyboard('{ArrowUp}');
  const position = [listWrap.dom.scrollTop, ...picker.getXY()];
  expect(listWrap.dom.scrollTop).toBeGreaterThan(100);
  store.getAt(3).set('name', 'x');
  picker.updateLayout();
  expect([listWrap.dom.scrollTop, ...picker.getXY()]).toEqual(position);

  await userEvent.click(picker.down('#next').el.dom);
  const first = picker.getNode(0);
  // Positions count over all pages, so the first item of page two is number 21 of 60.
  expect([first.textContent, first.ariaPosInSet, first.ariaSetSize, field.isExpanded]).toEqual([
    'Stop 20',
    '21',
    '60',
    true,
  ]);
  const page = picker.down('#inputItem').inputEl.dom;
  await userEvent.click(page);
  // Page three starts at row (3 - 1) * 20 = 40. Typing in the tool bar keeps the list open, and
  // Escape gives the focus back to the field.
  await userEvent.keyboard('3{Enter}');
  expect([picker.getNode(0).textContent, document.activeElement === page]).toEqual(['Stop 40', true]);
  await userEvent.keyboard('{Escape}');
  expect([field.isExpanded, field.hasFocus]).toEqual([false, true]);
});

test('says how many records there are, and which the highlight is on', () => {
  const store = makeStore('abc');
  // The total is larger than the three loaded records, which shows that the set size is taken from
  // the total and not from the nodes.
  store.getTotalCount = () => 100;
  const field = openList({ store });
  const { picker } = field;
  const node = itemOf(field, 'b');
  expect([node.getAttribute('aria-setsize'), node.getAttribute('aria-posinset')]).toEqual(['100', '2']);
  expect([picker.listEl.dom.getAttribute('role'), picker.el.dom.getAttribute('role')]).toEqual([
    'listbox',
    null,
  ]);
  store.filterBy(({ id }: any) => id !== 'a');
  expect(itemOf(field, 'b').hasAttribute('aria-setsize')).toBe(false);
  picker.getNavigationModel().setPosition(1);
  // The id is read before the record changes and looked up afterwards, so the redrawn node must
  // keep both its id and the highlight.
  const { id } = itemOf(field, 'c');
  store.getById('c').set('name', 'C');
  expect([document.getElementById(id)?.textContent, show(field)]).toEqual(['C', 'b C<']);
});

test('a list can be there before its field is rendered', async () => {
  const field: any = new ListField({ store: makeStore() } as any);
  // Selects "c" by index before anything is rendered. ArrowDown still starts at "a", so the early
  // selection doesn't place the highlight.
  field.getPicker().getSelectionModel().select(2);
  field.render(document.body);
  field.focus();
  field.expand();
  await userEvent.keyboard('{ArrowDown}');
  expect(show(field)).toBe('a< b c* d e');
});
