import { expect, test } from 'vitest';
import { Component, Container } from '../../src';

const showing = ['beforeshow', 'beforerender', 'render', 'afterrender', 'boxready', 'resize', 'show'];

test.each([...showing, 'activate', 'move'])(
  'a floating component may be destroyed by a listener of its "%s"',
  (name) => {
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
    const item = view.down('#b');
    view.render(document.body);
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
    const component = new Component({ renderTo: document.body, hidden: step === 'show' });
    component[step](null, () => component.destroy());
    expect(component.destroyed, step).toBe(true);
  }
});
