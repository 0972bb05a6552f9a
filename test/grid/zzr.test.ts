/*
 * Sorts the store of a data view, a nested grid and a grid that collapses itself while each is
 * collapsed, and prints the text found after expanding, with animation on and off.
 */
import { expect, test } from 'vitest';
import { widget, Panel } from '../../src';
import { makeStore, makeGrid, rows } from './support';
test.each([false, true])('collapsed', async (anim) => {
  const make = (item: any) => new Panel({ renderTo: document.body, width: 200, height: 200, title: 'p', animCollapse: anim, layout: 'fit', collapsible: true, items: [item] } as any) as any;
  const dv = make({ wtype: 'dataview', itemSelector: 'p', tpl: '<tpl for="."><p>{name}</p></tpl>', store: makeStore('abc') });
  const gr = make({ wtype: 'grid', columns: [{dataIndex: 'name'}], store: makeStore('abc') });
  const me = makeGrid({ title: 'x', collapsible: true, animCollapse: anim } as any);
  for (const p of [dv, gr, me]) {
    p.collapse();
    await new Promise((r) => setTimeout(r, anim ? 600 : 0));
    // A component with a store of its own is sorted directly, a panel through its first item.
    (p.store ?? p.items.getAt(0).store).sort('name', 'DESC');
    p.expand();
    await new Promise((r) => setTimeout(r, anim ? 600 : 0));
    console.log(anim, p.items.getAt(0).getView?.().el.dom.innerText ?? p.items.getAt(0).el.dom.innerText);
  }
});
