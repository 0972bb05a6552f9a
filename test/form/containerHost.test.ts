/*
 * Checks a container that is a form field as well: it lays out items in the room its label leaves,
 * and keeps a value, tells changes and shows errors without an input of its own. Positions are
 * compared as the text that `outline` gives.
 */
import { expect, test } from 'vitest';
import { Container } from '../../src';
import { outline } from '../support/outline';
import { Group } from './support';

const item = (itemId: string, options: object = {}) => ({
  wtype: 'component' as const,
  itemId,
  height: 20,
  ...options,
});

// Beside the items, the label takes 95 plus 5 of padding, so `a` starts at 100 and `b` gets 300 -
// 100 - 50 = 150. Above them it takes no width, and `b` gets 250.
test.each<[string, object, string]>([
  ['beside its items', { labelWidth: 95 }, 'a 100,0 50x20\nb 150,0 150x20'],
  ['above them', { labelAlign: 'top' }, 'a 0,21 50x20\nb 50,21 250x20'],
])('a labelled container with its label %s lays them out in the rest', (_name, options, expected) => {
  const group = new Group({
    renderTo: document.body,
    width: 300,
    layout: 'hbox',
    fieldLabel: 'Size',
    labelPad: 5,
    items: [item('a', { width: 50 }), item('b', { flex: 1 })],
    ...options,
  } as object);
  expect(outline(group)).toBe(expected);
});

test('a container can be a field without raw text or input', () => {
  const owner = new Container({ renderTo: document.body });
  const told: unknown[] = [];
  owner.on('errorchange', (_field: unknown, error: string) => told.push(error));
  const group: any = owner.add(
    new Group({ value: 1, fieldLabel: 'Size', msgTarget: 'under', items: [item('a')] } as object),
  );
  const log: unknown[] = [];
  group.on('change', (_group: unknown, ...values: unknown[]) => log.push(values));
  group.setValue(2);
  expect([log, group.isDirty(), group.getSubmitData(), group.errorEl.dom.dataset.anchortarget]).toEqual([
    [[2, 1]],
    true,
    { undefined: '2' },
    'anchor',
  ]);
  const height = group.getHeight();
  const { className } = group.el.dom;
  // Two messages must make the field more than 20 pixels higher, yet reach the owner as one
  // `errorchange`. Taking them back restores the first height exactly.
  group.setActiveErrors(['One', 'Two']);
  expect([group.getHeight() > height + 20, group.el.dom.className, told.length]).toEqual([
    true,
    className,
    1,
  ]);
  group.unsetActiveError();
  expect([group.getHeight(), told.at(-1)]).toEqual([height, '']);
});
