/*
 * Destroys components at awkward moments and checks that the code around them carries on: inside
 * listeners of their own events, inside callbacks, while they hold the focus in a window, and
 * before calls that come too late. The tests of events run once for each event name and drive the
 * component through the calls that fire it, then look at what is left.
 */
import { expect, test } from 'vitest';
import { Component, ComponentManager, Container, Dova, DovaWindow } from '../../src';

/**
 * The first show of a component can reach all of these, because it may have to render the
 * component as well. Both tables of events build on the list.
 */
const showing = ['beforeshow', 'beforerender', 'render', 'afterrender', 'boxready', 'resize', 'show'];

test.each([...showing, 'activate', 'move'])(
  'a floating component may be destroyed by a listener of its "%s"',
  (name) => {
    // Nothing says where to render, so `show()` has to do that too, which brings the events of
    // rendering within reach.
    const component = new Component({
      floating: true,
      focusable: true,
      tabIndex: 0,
      html: 'x',
      constrain: true,
      hidden: true,
      listeners: { [name]: (each: any) => each.destroy() },
    });
    component.show();
    expect(component.destroyed).toBe(true);
    // Comparing the markup and not a count makes a failure show which element stayed behind.
    expect([...document.querySelectorAll('.w-component')].map((each) => each.outerHTML)).toEqual([]);
  },
);

test.each([...showing, 'beforehide', 'hide', 'disable', 'enable', 'focus', 'focusenter'])(
  'an item may be destroyed by a listener of its "%s"',
  (name) => {
    const view = new Container({
      items: [
        { wtype: 'component', itemId: 'a', html: 'a' },
        {
          wtype: 'component',
          itemId: 'b',
          html: 'b',
          focusable: true,
          tabIndex: 0,
          hidden: true,
          listeners: { [name]: (each: any) => each.destroy() },
        },
        { wtype: 'component', itemId: 'c', html: 'c' },
      ],
    });
    // Looked up before rendering, because a listener of a render event destroys the item and it
    // could not be found afterwards.
    const item = view.down('#b');
    view.render(document.body);
    // The item starts hidden, so it has to be shown before it can take the focus or be hidden
    // again. Once a listener has destroyed it, the remaining steps are skipped.
    for (const step of ['show', 'focus', 'disable', 'enable', 'hide']) {
      if (!item.destroyed) {
        item[step]();
      }
    }
    expect(item.destroyed).toBe(true);
    expect(view.items.items.map((each: any) => [each.itemId, each.el.isVisible()])).toEqual([
      ['a', true],
      ['c', true],
    ]);
  },
);

test('callbacks may destroy the component that calls them', () => {
  for (const step of ['show', 'hide'] as const) {
    // The component starts in the opposite state, so that the step has something to do before it
    // calls back.
    const component = new Component({ renderTo: document.body, hidden: step === 'show' });
    component[step](null, () => component.destroy());
    expect(component.destroyed, step).toBe(true);
  }
});

test('a window closes up behind an item that is destroyed, as behind one that it removes', () => {
  // Builds the same window for each way of taking the middle field away while it has the focus.
  // Only the two results are compared, so the test fixes neither the height nor which field is
  // focused next.
  const takeAway = (take: (item: any) => void) => {
    const window = new DovaWindow({
      autoShow: true,
      width: 300,
      defaultType: 'textfield',
      items: [{ itemId: 'a' }, { itemId: 'b' }, { itemId: 'c' }],
    } as object);
    window.down('#b').focus();
    take(window.down('#b'));
    return [window.getHeight(), ComponentManager.getActiveComponent()?.itemId];
  };
  expect(takeAway((item) => item.destroy())).toEqual(takeAway((item) => item.ownerCt.remove(item)));
});

test.each<object>([
  { wtype: 'panel', title: 'x' },
  { wtype: 'window', title: 'x', width: 200, autoShow: true },
  { wtype: 'form', title: 'x' },
  { wtype: 'combobox', store: ['a'] },
  { wtype: 'grid', columns: [{ dataIndex: 'a' }], store: { fields: ['a'] } },
])('who learns late that a component has gone is not stopped by that: $wtype', async (config) => {
  const component: any = Dova.widget({ renderTo: document.body, ...config } as any);
  // The mask is still up when the component goes, so later calls to `unmask` and `setLoading` meet
  // what it left.
  component.mask('Saving');
  component.destroy();
  // References are let go behind the running code.
  await new Promise((resolve) => setTimeout(resolve, 10));
  const calls = {
    ...{ unmask: [], mask: [], setLoading: [false], hide: [], show: [], close: [], focus: [], disable: [] },
    ...{ enable: [], setTitle: ['y'], setIconCls: ['y'], setHtml: ['y'], update: ['y'], removeAll: [] },
    ...{
      add: [{ html: 'y' }],
      setStore: [null],
      setValue: ['a'],
      reset: [],
      markInvalid: ['y'],
      setWidth: [9],
    },
    ...{ getWidth: [], getSize: [], getPosition: [], getRegion: [], getXY: [], setX: [5], setUI: ['light'] },
    ...{ alignTo: [document.body], animate: [{ to: { width: 5 } }], getDockedItems: [], addDocked: [{}] },
    ...{ setReadOnly: [true], updateLayout: [], fireEvent: ['change'], collapse: [], expand: [] },
  };
  for (const [name, args] of Object.entries(calls)) {
    // The optional call passes over names that a component doesn't have, so one table serves all
    // the types.
    expect(() => component[name]?.(...args), name).not.toThrow();
  }
});
