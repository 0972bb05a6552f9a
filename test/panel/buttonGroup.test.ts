/*
 * Checks the layout, look, ARIA labels and keyboard movement of rendered button groups. `make`
 * renders six text buttons unless the options replace them, and `looks` reduces a group's buttons
 * to their distinct `ui` values, so a single entry means that they all look alike.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Button, ButtonGroup, ComponentManager } from '../../src';

const make = (options: object = {}) =>
  new ButtonGroup({
    renderTo: document.body,
    items: ['a', 'b', 'c', 'd', 'e', 'f'].map((text) => ({ text })),
    ...options,
  });
const looks = (group: ButtonGroup) => [...new Set(group.items.items.map(({ ui }: Button) => ui))];

test('buttons stand in columns, in the look of tool bars', () => {
  const group = make({ columns: 3 });
  const places = group.items.items.map(({ el }: Button) => el.getXY().join());
  // Six buttons in three columns share three x positions and two y positions.
  expect(new Set(places.map((place: string) => place.split(',')[0])).size).toBe(3);
  expect(new Set(places.map((place: string) => place.split(',')[1])).size).toBe(2);
  expect(looks(group)).toEqual(['default-toolbar-small']);
  expect(looks(make({ defaultButtonUI: 'plain' }))).toEqual(['plain-small']);
  expect(looks(make({ defaultButtonUI: 'plain', items: [{ text: 'a', ui: 'default' }] }))).toEqual([
    'default-toolbar-small',
  ]);
  // The button already has the tool bar look when it joins a second group, so the name must not be
  // extended twice.
  const moved = group.items.first();
  make({ items: [] }).add(moved);
  expect(moved.ui).toBe('default-toolbar-small');
});

test('the buttons are a tool bar that the title names', () => {
  const label = (group: ButtonGroup) =>
    ['role', 'aria-labelledby', 'aria-label'].map((name) => group.body.dom.getAttribute(name));
  const group = make({ title: 'Clip &amp; board' });
  // With a header the label refers to the title's element. Without one the text itself is the
  // label, with its entity decoded.
  expect(label(group)).toEqual(['toolbar', `${group.header.id}-title-textEl`, null]);
  expect(label(make({ title: 'Clip &amp; board', header: false }))).toEqual([
    'toolbar',
    null,
    'Clip & board',
  ]);
  const bare = make();
  expect(bare.hasCls('w-btn-group-notitle')).toBe(true);
  bare.setTitle('Clip');
  expect([bare.hasCls('w-btn-group-notitle'), ...label(bare)]).toEqual([
    false,
    'toolbar',
    `${bare.header.id}-title-textEl`,
    null,
  ]);
});

test('one tab stop, with arrow keys from button to button', async () => {
  const group = make();
  new Button({ renderTo: document.body, text: 'after' });
  group.items.first().focus();
  const press = async (keys: string) => {
    await userEvent.keyboard(keys);
    return ComponentManager.getActiveComponent().text;
  };
  // Movement wraps around: left from 'a' gives 'f', two steps right pass 'a' and reach 'b', and
  // Tab leaves the whole group at once.
  expect([await press('{ArrowLeft}'), await press('{ArrowRight}{ArrowRight}'), await press('{Tab}')]).toEqual(
    ['f', 'b', 'after'],
  );
});
