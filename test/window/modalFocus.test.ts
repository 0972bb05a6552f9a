/*
 * Checks where the focus ends up when modal windows and message boxes lie over fields, panels,
 * menus or elements that belong to no component. A test asks for the focus by a call or by a key
 * and then has focused name the element that really has it. Fields from makeField also write their
 * focus and blur events into a shared list, which shows whether a covered field heard of anything
 * too early.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  ComponentManager,
  DovaWindow,
  Menu,
  MessageBox,
  Panel,
  TextField,
  Viewport,
  widget,
} from '../../src';

/** The field, button or item that has the focus: its name, or its text. */
function focused(): string {
  const active = document.activeElement as HTMLElement;
  // An element without a component, like the foreign inputs below, is named by its id.
  const component: any = ComponentManager.fromElement(active);
  return component?.name ?? component?.text ?? active.id;
}

/**
 * Fields of other tests write into this list as well, so a test that compares it has to empty it
 * first.
 */
const heard: string[] = [];

function makeField(name: string, options: object = {}): any {
  const tell = (what: string) => () => heard.push(`${what} ${name}`);
  const listeners = { focus: tell('focus'), blur: tell('blur') };
  return new TextField({ name, renderTo: document.body, listeners, ...options });
}

const openDialog = (options: object = {}): any =>
  new DovaWindow({
    modal: true,
    width: 300,
    items: [{ wtype: 'textfield', name: 'inside' }],
    ...options,
  }).show();

test('what lies below a question gets the focus once that is answered, and hears nothing before', async () => {
  heard.length = 0;
  const [first, second] = [makeField('first'), makeField('second')];
  const message: any = new MessageBox();
  first.focus();
  const dialog = openDialog();
  dialog.down('textfield').focus();
  message.alert('Stock', 'Only 3 left');
  // The field lies below two modal layers, so the wish isn't granted yet. It is remembered,
  // though: after both have closed, the focus goes to second and not to first, which had it before
  // them.
  second.focus();
  expect(focused()).toBe('OK');
  await userEvent.keyboard('{Enter}');
  expect(focused()).toBe('inside');
  dialog.close();
  expect(focused()).toBe('second');
  expect(heard).toEqual(['focus first', 'blur first', 'focus second']);
  message.destroy();
});

test('a window keeps the focus from nothing but what it covers', () => {
  const [one, other] = ['one', 'other'].map(
    (name) =>
      new Panel({ renderTo: document.body, height: 100, items: [{ wtype: 'textfield', name }] }) as any,
  ) as [any, any];
  const focus = (component: any) => {
    component.focus();
    return focused();
  };
  // Added to a panel, the modal window covers that panel alone. A field of the same panel sends
  // the focus back to "own", while the other panel's field keeps it.
  const dialog = one.add({ wtype: 'window', modal: true, items: [{ wtype: 'textfield', name: 'own' }] });
  dialog.show();
  dialog.down('textfield').focus();
  expect([focus(one.down('textfield')), focus(other.down('textfield'))]).toEqual(['own', 'other']);
  dialog.destroy();

  const modal = openDialog({ html: '<div id="place"></div>' });
  const foreign = document.body.appendChild(document.createElement('input'));
  foreign.id = 'foreign';
  const placed = makeField('placed', { renderTo: 'place' });
  const later = openDialog({ modal: false }).down('textfield');
  const menu: any = new Menu({ items: [{ text: 'Cut' }] });
  menu.showAt(0, 0);
  // None of these is covered by the modal window: the menu and the later window lie above it, the
  // foreign input is no component, and the placed field is rendered inside it.
  expect([menu.items.first(), foreign, placed, later].map(focus)).toEqual([
    'Cut',
    'foreign',
    'placed',
    'inside',
  ]);
  expect(modal.isVisible()).toBe(true);
  foreign.remove();
});

test('what a page lays over a window can be typed in, also where a viewport fills the page', () => {
  const view = new Viewport({ items: [{ wtype: 'textfield', name: 'below' }] });
  openDialog().down('textfield').focus();
  view.down('textfield')?.focus();
  expect(focused()).toBe('inside');
  const foreign = document.body.appendChild(document.createElement('input'));
  foreign.id = 'foreign';
  foreign.focus();
  expect(focused()).toBe('foreign');
  foreign.remove();
});

test('a window that only asks people to wait leaves the focus to who goes on below', () => {
  const field = makeField('field');
  const message: any = new MessageBox();
  message.wait('Saving …');
  field.focus();
  expect(focused()).toBe('field');
  message.destroy();
  // No items, a bar, and a disabled field: nothing in these windows can take the focus, so they
  // must not hold it back from the field below.
  for (const items of [[], [{ wtype: 'progressbar' }], [{ wtype: 'textfield', disabled: true }]]) {
    const own = openDialog({ html: 'Saving …', items });
    field.focus();
    expect(focused()).toBe('field');
    own.destroy();
  }
});

test('who leaves a typed choice by Tab answers the question that it brings up', async () => {
  const message: any = new MessageBox();
  const listeners = { select: () => message.confirm('Colour', 'Paint all of them?') };
  const options = { store: ['red', 'blue'], forceSelection: true, renderTo: document.body, listeners };
  const combo: any = widget('combobox', options);
  // Gives Tab a field to go to, so that the focus would land there if the question didn't claim
  // it.
  makeField('next');
  combo.focus();
  // Leaving the field turns the typed text into a choice. That fires select, whose listener opens
  // the question while the focus is moving.
  await userEvent.keyboard('blue{Tab}');
  expect([focused(), combo.getValue()]).toEqual(['Yes', 'blue']);
  message.destroy();
});
