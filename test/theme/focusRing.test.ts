/*
 * Compares computed outlines after real clicks and keys. Widgets show a ring for the keyboard
 * alone, while a text field shows it on a click as well.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Button, GridPanel, MenuBar, TextField } from '../../src';

/** The width of the ring around what has the focus. */
const ring = () => getComputedStyle(document.activeElement as Element).outlineWidth;

test('the focus has a ring for those who use the keyboard, and none for those who point', async () => {
  const grid = new GridPanel({
    renderTo: document.body,
    height: 120,
    store: { fields: ['name'], data: [{ name: 'Bremen' }, { name: 'Kassel' }] },
    columns: [{ text: 'Name', dataIndex: 'name' }],
  });
  const button = new Button({ renderTo: document.body, text: 'Save' });
  const bar = new MenuBar({ renderTo: document.body, items: [{ text: 'File', menu: [{ text: 'New' }] }] });
  const seen: string[] = [];
  for (const element of [grid.el.down('.w-grid-cell'), button.el, bar.items.first().el]) {
    await userEvent.click(element.dom);
    seen.push(ring());
    // It goes with a click on several.
    await userEvent.keyboard('{Control>}');
    seen.push(ring());
    // Lets go of Control before the arrow is pressed, so the arrow counts as plain keyboard use.
    await userEvent.keyboard('{/Control}{ArrowDown}');
    seen.push(ring());
  }
  // Three values for each element: after the click, with Control held, after the arrow.
  expect(seen).toEqual(['0px', '0px', '2px', '0px', '0px', '2px', '0px', '0px', '2px']);
});

test('fields show the ring to all, in another colour when they are wrong', async () => {
  const field = new TextField({ renderTo: document.body, allowBlank: false });
  const colour = () => {
    // The ring is drawn round the wrapper, not the input that has the focus.
    const { outlineStyle, outlineColor } = getComputedStyle(field.triggerWrap.dom);
    return outlineStyle === 'none' ? null : outlineColor;
  };
  expect(colour()).toBe(null);
  await userEvent.click(field.inputEl.dom);
  const usual = colour();
  field.validate();
  // A set drops equal values, so a size of 3 means no ring, usual and wrong all differ.
  expect(new Set([null, usual, colour()]).size).toBe(3);
});
