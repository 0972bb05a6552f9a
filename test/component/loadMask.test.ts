/*
 * Drives masks in a real browser and looks at what people would notice: what lies on top, where
 * the focus is, which tab stops are left and what a click or key sets off. A mask comes either
 * from a component, by setLoading() or mask(), or from a LoadMask that is given a target and
 * perhaps a store, whose beforeload and load events then open and close it. Many tests run in
 * three steps, cover, act, uncover, and then act again to show that the same action works without
 * the cover. Results that follow scrolling, resizing or a late change of focus are polled, the
 * others are read at once.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Button,
  Component,
  ComponentManager,
  Container,
  Dova,
  type DovaEvent,
  DovaWindow,
  get,
  LoadMask,
  Panel,
  Store,
  View,
} from '../../src';
import { GarbageCollector } from '../../src/dom/GarbageCollector';
import { SlowProxy } from '../data/support/SlowProxy';

/**
 * Two tests fire the load events by hand, so no request is made. The one that calls load() checks
 * everything before an answer could arrive, so the address needs nothing behind it.
 */
const makeStore = (): any =>
  Dova.create('Dova.data.Store', { fields: ['a'], proxy: { type: 'ajax', url: 'never' } });

test('a mask lies over its owner, which may come forward or stay behind', () => {
  const make = (x: number) => new Component({ floating: true, x, y: 0, width: 100, height: 50, html: 'w' });
  const [a, b] = [make(0), make(50)];
  a.show();
  b.show();
  const mask = a.setLoading(true);
  // Asks the browser for the topmost element at a point 10 pixels down and takes the component it
  // belongs to, so the real stacking is tested and not a z-index.
  const top = (x: number) => ComponentManager.fromElement(document.elementFromPoint(x, 10));
  // The first component spans 0 to 100 and the second 50 to 150. At 10 there is only the first, so
  // its mask is hit. At 75 both overlap, and the second, shown later, lies even over the mask of
  // the first.
  expect([top(10) === mask, top(75) === b]).toEqual([true, true]);
  a.toFront();
  a.setPosition(30, 5);
  // The first now spans 30 to 130 and has come forward with its mask. So 35 and 125 hit the mask,
  // the latter within the overlap, 135 hits what only the second covers, and 10 is bare page,
  // which belongs to no component.
  expect([top(35) === mask, top(125) === mask, top(135) === b, top(10)]).toEqual([true, true, true, null]);
  const said = ['aria-valuetext', 'aria-label'].map((name) => mask.el.dom.getAttribute(name));
  expect([mask.el.dom.textContent, ...said]).toEqual(['Loading...', 'Loading...', 'Loading...']);
});

test('a mask shows while a store loads, unless its owner is hidden', () => {
  const view = new Container({
    renderTo: document.body,
    items: [{ wtype: 'component', itemId: 'list', width: 100, height: 50 }],
  });
  const list = view.down('#list');
  const store = makeStore();
  const mask = new LoadMask({ target: list, store });
  store.fireEvent('beforeload', store);
  expect(mask.isVisible()).toBe(true);
  store.fireEvent('load', store);
  expect(mask.isVisible()).toBe(false);
  view.hide();
  store.fireEvent('beforeload', store);
  // The view is hidden here, not the list that is the target, so visibility is asked for with
  // true. The load has begun meanwhile, and the mask has to appear as soon as the view is shown
  // again.
  expect(mask.isVisible(true)).toBe(false);
  view.show();
  expect(mask.isVisible(true)).toBe(true);
  // The reverse case: the load ends while the view is hidden, so showing the view must not bring
  // back a mask that was waiting.
  view.hide();
  store.fireEvent('load', store);
  view.show();
  expect(mask.isVisible()).toBe(false);
  mask.destroy();
  store.destroy();
});

test('a load that somebody is against shows no mask', () => {
  const list = new Component({ renderTo: document.body, width: 100, height: 50 });
  const store = makeStore();
  const mask = new LoadMask({ target: list, store });
  // This listener is added after the mask was given the store, so the mask can't rely on hearing
  // of the refusal before it handles the event itself.
  store.on('beforeload', () => false);
  store.fireEvent('beforeload', store);
  expect(mask.isVisible()).toBe(false);
  mask.destroy();
  store.destroy();
});

test('the focus comes back to the owner after the load, whether the mask hides or goes', () => {
  for (const end of ['hide', 'destroy']) {
    const box = new Component({
      renderTo: document.body,
      autoEl: 'button',
      html: 'x',
      focusable: true,
      width: 100,
      height: 30,
      maskElement: undefined,
    });
    // A description that was there before the mask. The mask puts its own id in front of it, and
    // at the end must take away that id alone.
    box.el.dom.setAttribute('aria-describedby', 'help');
    box.focus();
    const mask = box.setLoading(true);
    expect([ComponentManager.getActiveComponent(), box.el.dom.getAttribute('aria-describedby')]).toEqual([
      mask,
      `${mask.id} help`,
    ]);
    mask[end]();
    expect(
      [
        document.activeElement === box.el.dom,
        box.el.isTabbable(),
        box.el.dom.getAttribute('aria-describedby'),
      ],
      end,
    ).toEqual([true, true, 'help']);
    box.destroy();
  }
});

test('a mask gives back the tab stops that it took, no others, and asks for no layout', () => {
  const rows: any = new Component({
    renderTo: document.body,
    width: 200,
    height: 100,
    focusable: true,
    html: '<a href="#">one</a>',
  });
  const mask = rows.setLoading(true);
  // The first link was there when the mask came, the second is added under it. Both have to be out
  // of reach of Tab.
  rows.el.dom.insertAdjacentHTML('beforeend', '<p><a href="#">two</a></p>');
  const [one, two] = [...rows.el.dom.querySelectorAll('a')].map((node) => get(node));
  // Whoever renders rows may keep their links from Tab until people go into them.
  get(two.dom.parentNode).saveTabbableState();
  expect([one.isTabbable(), two.isTabbable()]).toEqual([false, false]);
  rows.setLoading(false);
  // The second link is held back twice, by the mask and by its own paragraph. The end of the mask
  // lifts one hold, so the link stays out of reach until the paragraph restores it as well.
  expect([one.isTabbable(), two.isTabbable()]).toEqual([true, false]);
  get(two.dom.parentNode).restoreTabbableState();
  expect(two.isTabbable()).toBe(true);
  expect(mask.componentLayoutCounter).toBe(0);
});

test('an element can have a mask, too', () => {
  document.body.insertAdjacentHTML('beforeend', '<div id="plain" style="height:50px">x</div>');
  const plain = get('plain');
  const mask = new LoadMask({ target: plain, msg: 'Wait' });
  // Making a LoadMask covers nothing yet. Without a store, it needs show().
  expect(plain.isMasked()).toBe(false);
  mask.show();
  expect(plain.isMasked()).toBe(true);
  mask.destroy();
  expect([plain.isMasked(), plain.dom.textContent]).toEqual([false, 'x']);
  plain.destroy();
});

/**
 * Measured from the edge of the window, so the result changes when something scrolls. Rounding
 * keeps half pixels from failing a comparison.
 */
const middleOf = ({ dom }: any) => {
  const { left, top, width, height } = dom.getBoundingClientRect();
  return [left + width / 2, top + height / 2].map(Math.round);
};

test('a message stands in the middle of what can be seen, and what lies beside the owner can be used', async () => {
  const ran: string[] = [];
  const view = new Panel({
    renderTo: document.body,
    width: 300,
    height: 200,
    header: false,
    border: false,
    scrollable: true,
    layout: { type: 'vbox', align: 'stretch' },
    items: [
      { wtype: 'container', itemId: 'long', height: 800 },
      { wtype: 'component', height: 300 },
    ],
  });
  const below = new Button({
    renderTo: document.body,
    text: 'Cancel',
    handler: () => void ran.push('below'),
  });
  const mask = view.down('#long').setLoading(true);
  const { width } = view.body.dom.getBoundingClientRect();
  // Of the 800 pixels of the masked container only the first 200 can be seen, so the middle is at
  // 100, not at 400. The width is that of the body without its scrollbar.
  expect(middleOf(mask.msgEl)).toEqual([Math.round(view.body.dom.clientWidth / 2), 100]);
  // The button follows the panel on the page. A mask that reached down all 800 pixels, past the
  // edge of the panel, would catch this click.
  await userEvent.click(below.el.dom);
  // Scrolled by 700, the container has 100 of its 800 pixels left in sight, at the top of the
  // body, so the middle is at 50. In a panel only 100 high, those same 100 pixels fill the view
  // and the message stays at 50.
  view.scrollTo(0, 700);
  await expect.poll(() => middleOf(mask.msgEl)[1]).toBe(50);
  view.setHeight(100);
  await expect.poll(() => middleOf(mask.msgEl)[1]).toBe(50);
  expect([ran, width]).toEqual([['below'], 300]);
  below.destroy();
});

test('a press on a cover reaches nothing that is covered, not even the owner', async () => {
  const ran: string[] = [];
  const owner = new Container({
    renderTo: document.body,
    width: 200,
    height: 80,
    scrollable: true,
    listeners: { click: { element: 'el', fn: () => void ran.push('owner') } },
    items: [
      { wtype: 'component', height: 300 },
      { wtype: 'button', text: 'Delete', handler: () => void ran.push('delete') },
    ],
  });
  const press = () => userEvent.click(owner.el.dom, { position: { x: 20, y: 70 } });
  // More than there is to scroll, so it stops at the end, where the button is the last thing in
  // the content. The press at 70 of 80 pixels then lands on it.
  owner.scrollTo(0, 1000);
  for (const [cover, uncover] of [
    [() => owner.mask('Saving…'), () => owner.unmask()],
    [() => owner.setLoading(true), () => owner.setLoading(false)],
    [() => owner.disable(), () => owner.enable()],
  ] as const) {
    cover();
    await press();
    expect(ran).toEqual([]);
    uncover();
  }
  await press();
  // The same press without a cover runs the button first and then, as the click bubbles, the
  // listener on the owner. This shows that the earlier presses were aimed at something that would
  // have answered.
  expect(ran).toEqual(['delete', 'owner']);
});

test('people can take back what a cover says is under way', async () => {
  const owner = new Component({ renderTo: document.body, width: 300, height: 100 });
  let count = 0;
  // Both kinds of cover take markup as their message. A button in it must get its click, although
  // a press on the cover itself reaches nothing.
  for (const cover of ['setLoading', 'mask'] as const) {
    owner[cover]('Sending … <button>Cancel</button>');
    const button = owner.el.dom.querySelector('button');
    button.addEventListener('click', () => count++);
    await userEvent.click(button);
    owner.setLoading(false);
  }
  expect(count).toBe(2);
});

test('a component is busy until the last mask over it has gone', () => {
  const panel = new Panel({ renderTo: document.body, height: 100 });
  const { dom } = panel.ariaEl;
  dom.setAttribute('aria-describedby', 'help');
  const masks = [1, 2].map(() => new LoadMask({ target: panel }));
  const state = () => [panel.isMasked(), dom.getAttribute('aria-busy'), dom.getAttribute('aria-describedby')];
  for (const mask of masks) {
    mask.show();
  }
  masks[0]?.hide();
  // One of two masks is hidden, so the panel stays masked and busy, but the id of the hidden one
  // has gone from the description.
  expect(state()).toEqual([true, 'true', `${masks[1]?.id} help`]);
  masks[1]?.hide();
  expect(state()).toEqual([false, null, 'help']);
  // Collected while both masks are hidden. The second must still be able to open afterwards, and
  // the text has to be there once, so the first adds nothing to it.
  GarbageCollector.collect();
  masks[1]?.show();
  expect(panel.el.dom.textContent).toBe('Loading...');
});

test('a dialog that was closed while it loaded has all its tab stops when it opens again', () => {
  const dialog = new DovaWindow({
    closeAction: 'hide',
    defaultFocus: 'textfield',
    items: [{ wtype: 'textfield' }, { wtype: 'textfield' }],
  }).show();
  const stops = () => dialog.body.findTabbableElements().length;
  dialog.setLoading(true);
  expect(stops()).toBe(0);
  // With this closeAction the dialog is only hidden, so the mask ends while the dialog can't be
  // seen. Whatever hiding and masking have each taken from the fields must be back after show(),
  // or fewer than two stops are found.
  dialog.close();
  dialog.setLoading(false);
  dialog.show();
  expect(stops()).toBe(2);
});

test('a text holds for one time, and what comes under a cover later is no tab stop either', () => {
  const panel = new Panel({ renderTo: document.body, height: 100 });
  const text = (load: unknown) => panel.setLoading(load).el.dom.textContent;
  // setLoading() returns the mask even when it closes it, so the text can be read then, too. It
  // stays "Saving" while the mask closes and falls back to the default with the next plain true.
  expect([text('Saving'), text(false), text(true)]).toEqual(['Saving', 'Saving', 'Loading...']);
  const row: any = panel.add({
    wtype: 'fieldcontainer',
    items: [{ wtype: 'textfield' }, { wtype: 'button', text: 'Run' }],
  });
  const stops = () => row.el.findTabbableElements().length;
  expect(stops()).toBe(0);
  panel.setLoading(false);
  expect(stops()).toBe(2);
});

test('a mask of its own goes with its target, and opens when nothing loads any more', () => {
  const [first, second] = [makeStore(), makeStore()];
  const panel = new Panel({ renderTo: document.body, height: 100 });
  // Counts the panel but not yet the mask. When both have gone, the number must be one less than
  // this.
  const count = ComponentManager.getCount();
  const mask = new LoadMask(panel, { store: first });
  first.load();
  expect(panel.isMasked()).toBe(true);
  // The first store is still loading, but the mask no longer listens to it, and the second is
  // idle, so the mask has to open at once.
  mask.bindStore(second);
  expect(panel.isMasked()).toBe(false);
  second.load();
  // Destroyed in the middle of a load, the store will never fire its load event, so the mask must
  // not wait for that.
  second.destroy();
  expect(panel.isMasked()).toBe(false);
  panel.destroy();
  expect([mask.destroyed, ComponentManager.getCount(), first.hasListeners.load]).toEqual([
    true,
    count - 1,
    undefined,
  ]);
  first.destroy();
});

test('no key runs again what is covered because it is under way', async () => {
  const ran: string[] = [];
  const run = (name: string) => () => void ran.push(name);
  // Other keys than Enter may arrive as special keys as well, so only Enter is noted.
  const onKey = (_field: unknown, event: DovaEvent) =>
    void (event.getKey() === event.ENTER && ran.push('key'));
  const view = new Panel({
    renderTo: document.body,
    referenceHolder: true,
    defaultButton: 'send',
    keyMap: { 'CTRL+S': run('save'), ESC: run('leave') },
    items: [
      {
        wtype: 'form',
        items: [{ wtype: 'textfield', listeners: { specialkey: onKey } }, { wtype: 'button' }],
      },
    ],
    buttons: [{ text: 'Send', reference: 'send', handler: run('send') }],
  });
  const form = view.down('form');
  for (const [cover, uncover] of [
    [() => view.setLoading(true), () => view.setLoading(false)],
    [() => form.setLoading(true), () => form.setLoading(false)],
    [() => form.mask(), () => form.unmask()],
  ] as const) {
    for (const wtype of ['textfield', 'button']) {
      form.down(wtype).focus();
      cover();
      // The letter may still reach a text field, but Enter, F2 and the key for saving must run
      // nothing.
      await userEvent.keyboard('a{Enter}{F2}{Control>}s{/Control}');
      expect(ran.splice(0), wtype).toEqual([]);
      // Escape does work under the cover: "leave" is the first entry in the list below, ahead of
      // what the keys after uncovering add.
      await userEvent.keyboard('{Escape}');
      uncover();
      form.down('textfield').focus();
      await userEvent.keyboard('{Enter}{Control>}s{/Control}');
      expect(ran.splice(0)).toEqual(['leave', 'key', 'send', 'save']);
    }
  }
  // One letter for each of the three covers, typed when the text field had the focus. In the
  // rounds with the button it goes nowhere.
  expect(form.down('textfield').getValue()).toBe('aaa');
});

test.each([
  ['covered', (form: any, on: boolean) => form.setLoading(on)],
  ['disabled', (form: any, on: boolean) => form.setDisabled(on)],
])('Tab leads on in a form that is %s for a moment, and to no button behind it', async (_how, cover) => {
  let pressed = 0;
  const view = new Container({
    renderTo: document.body,
    items: [
      {
        wtype: 'form',
        items: [
          { wtype: 'textfield', name: 'zip' },
          { wtype: 'checkbox', name: 'own' },
          { wtype: 'textfield', name: 'street' },
        ],
      },
      { wtype: 'button', text: 'Delete', handler: () => pressed++ },
    ],
  });
  const form = view.down('form');
  form.down('[name=zip]').focus();
  cover(form, true);
  // From zip, two steps lead over the checkbox to street. The space after each step must neither
  // tick the checkbox nor, if the focus had left the form, press Delete.
  await userEvent.keyboard('{Tab} {Tab} ');
  cover(form, false);
  await expect.poll(() => ComponentManager.getActiveComponent()?.name).toBe('street');
  expect([pressed, form.getForm().getValues().own]).toEqual([0, undefined]);
});

test('rows that somebody has clicked in stay where they are while they load anew', async () => {
  const data = Array.from({ length: 99 }, (_, id) => ({ id }));
  const store = new Store({ fields: ['id'], pageSize: 0, proxy: new SlowProxy({ data }) });
  // The proxy holds its answer back until this is called, so the view can be looked at in the
  // middle of a load.
  const answer = () => (store.getProxy() as SlowProxy).answer();
  const itemTpl = '<div style="height: 20px">{id}</div>';
  const view: any = new View({
    renderTo: document.body,
    height: 200,
    scrollable: true,
    store,
    itemTpl,
  } as object);
  store.load();
  answer();
  // With rows of 20 pixels this puts row 50 at the top, so row 52 is in sight and the click on it
  // needs no scrolling of its own.
  view.el.dom.scrollTop = 1000;
  await userEvent.click(view.getNode(52));
  store.load();
  expect(view.el.dom.scrollTop).toBe(1000);
  answer();
  expect(view.el.dom.scrollTop).toBe(1000);
});

test('who types goes on typing when the rows load anew, and no button keeps the focus', async () => {
  const view = new Container({
    renderTo: document.body,
    items: [{ wtype: 'textfield' }, { wtype: 'button', text: 'Send' }],
  });
  const [field, button] = view.items.items;
  for (const [cover, uncover] of [
    [() => view.setLoading(true), () => view.setLoading(false)],
    [() => view.mask(), () => view.unmask()],
  ] as const) {
    field.focus();
    cover();
    // The text field keeps the focus under a cover, so the letter arrives. A button must hand the
    // focus to the mask instead and gets it back at the end.
    await userEvent.keyboard('a');
    uncover();
    button.focus();
    cover();
    expect(document.activeElement).toBe(view.el.dom.querySelector(':scope > .w-mask'));
    uncover();
    expect(button.hasFocus).toBe(true);
  }
  expect(field.getValue()).toBe('aa');
});

test.each(['setLoading', 'mask'] as const)(
  'what is enabled, shown or added under the cover of %s is no tab stop',
  (cover) => {
    const panel: any = new Panel({
      renderTo: document.body,
      items: [
        { wtype: 'button', text: 'Delete', disabled: true },
        { wtype: 'textfield', hidden: true },
        { wtype: 'button', text: 'Save' },
      ],
    });
    const [remove, field, save] = panel.items.items;
    // The mask can take the focus itself, so it is passed as excludeRoot to leave the tab stops of
    // the components.
    const stops = () => panel.el.findTabbableElements({ excludeRoot: document.querySelector('.w-mask') });
    panel[cover](true);
    remove.enable();
    field.show();
    // Ends disabled after going back and forth under the cover, so uncovering must not make a tab
    // stop of it.
    save.disable().enable().disable();
    panel.add({ wtype: 'button', text: 'New' });
    expect(stops()).toEqual([]);
    if (cover === 'mask') {
      panel.unmask();
    } else {
      panel.setLoading(false);
    }
    // The button that was enabled, the field that was shown and the button that was added. The
    // disabled one is missing.
    expect(stops().length).toBe(3);
    expect(save.el.dom.hasAttribute('tabindex')).toBe(false);
  },
);
