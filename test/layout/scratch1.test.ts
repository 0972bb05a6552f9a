/*
 * Prints the sizes and the outline of a set of small box layouts, for reading and comparing by
 * eye. There are no expectations, so the test fails only when something throws. Each view with a
 * width is printed three times: as made, wider, and back at its first width, where the last output
 * can be held against the first.
 */
import { afterEach, test } from 'vitest';
import { ComponentManager, Container } from '../../src';
import { outline } from '../support/outline';

// A component may already have been destroyed along with another one earlier in this loop, hence
// the check before each.
afterEach(() => {
  for (const component of ComponentManager.getAll()) {
    if (!component.destroyed) {
      component.destroy();
    }
  }
});
const item = (itemId: string, more: object = {}) => ({ wtype: 'component', itemId, ...more });
/**
 * Some widths don't divide evenly, which brings rounding into the output: 101 shared by flex 1, 1
 * and 2 gives 25.25, 25.25 and 50.5, and half of 101 is 50.5 as well.
 */
const views: Record<string, any> = {
  flex: { layout: 'hbox', width: 101, height: 50, items: [item('a', { flex: 1 }), item('b', { flex: 1 }), item('c', { flex: 2 })] },
  stretch: { layout: { type: 'hbox', align: 'stretch', padding: 5 }, width: 200, height: 50, items: [item('a', { flex: 1, margin: '1 2 3 4' }), item('b', { width: 20, height: 20 })] },
  stretchmaxShrink: { layout: { type: 'hbox', align: 'stretch' }, width: 200, items: [item('a', { flex: 1, html: 'one' }), item('b', { width: 20, height: 40 })] },
  center: { layout: { type: 'hbox', align: 'middle', pack: 'center', padding: 5 }, width: 200, height: 50, items: [item('a', { width: 20, height: 10 }), item('b', { width: 20, height: 20 })] },
  end: { layout: { type: 'vbox', align: 'end', pack: 'end', padding: 5 }, width: 200, height: 100, items: [item('a', { width: 20, height: 10 }), item('b', { width: 30, height: 20, margin: 3 })] },
  vboxText: { layout: { type: 'vbox' }, width: 100, height: 100, items: [item('a', { html: 'a long text that does not fit into the line' }), item('b', { html: 'b' })] },
  vboxStretchText: { layout: { type: 'vbox', align: 'stretch' }, width: 100, items: [item('a', { html: 'a long text that does not fit into the line' }), item('b', { html: 'b' })] },
  hboxText: { layout: { type: 'hbox' }, width: 100, items: [item('a', { html: 'a long text that' }), item('b', { html: 'does not fit' })] },
  hboxFlexText: { layout: { type: 'hbox' }, width: 100, items: [item('a', { flex: 1, html: 'a long text that' }), item('b', { flex: 1, html: 'does not fit' })] },
  scrollY: { layout: { type: 'vbox', align: 'stretch' }, scrollable: true, width: 100, height: 100, items: [item('a', { height: 60 }), item('b', { height: 60 })] },
  scrollX: { layout: { type: 'hbox', align: 'stretch' }, scrollable: true, width: 100, height: 100, items: [item('a', { width: 60 }), item('b', { width: 60 })] },
  scrollMinFlex: { layout: { type: 'hbox', align: 'stretch' }, scrollable: true, width: 100, height: 100, items: [item('a', { minWidth: 60, flex: 1 }), item('b', { flex: 1, minWidth: 60 })] },
  constrain: { layout: { type: 'hbox', constrainAlign: true, align: 'middle', padding: 5 }, width: 200, height: 50, items: [item('a', { width: 40, html: 'a long text that does not fit into the line' }), item('b', { html: 'b' })] },
  constrainV: { layout: { type: 'vbox', constrainAlign: true, padding: 5 }, width: 100, items: [item('a', { margin: 5, html: 'a long text that does not fit into the line' }), item('b', { html: 'b' })] },
  shrinkBoth: { layout: 'hbox', floating: true, style: 'position:absolute', border: 1, padding: 3, items: [item('a', { flex: 1, width: 40, height: 10 }), item('b', { html: 'b text' })] },
  percent: { layout: 'hbox', width: 101, height: 50, padding: '0', items: [item('a', { width: '50%', height: '50%' }), item('b', { width: '50%', height: 10 })] },
  nested: { layout: { type: 'vbox', align: 'stretch' }, width: 200, height: 100, items: [{ wtype: 'container', layout: 'hbox', itemId: 'x', items: [item('a', { flex: 1, html: 'one two three four five six seven eight nine' }), item('b', { html: 'b' })] }, item('c', { flex: 1 })] },
};
test('all', () => {
  for (const [name, config] of Object.entries(views)) {
    // This is written into the shared config before it is spread, so that such a view is rendered
    // into the body like the others. Its style still positions it absolutely.
    if (config.floating) { config.floating = false; }
    const view: any = new Container({ renderTo: document.body, itemId: 'view', ...config });
    // The offset sizes include borders and scroll bars, the client sizes leave out both, and the
    // scroll sizes cover the content that reaches beyond. Comparing them shows whether a bar takes
    // room.
    const s = (v: any) => `${v.el.dom.offsetWidth}x${v.el.dom.offsetHeight} sc ${v.el.dom.scrollWidth}x${v.el.dom.scrollHeight} narrow=${v.tooNarrow} client ${v.el.dom.clientWidth}x${v.el.dom.clientHeight}`;
    console.log(`${name} ${s(view)}\n${outline(view)}`);
    if (config.width) {
      // A width of 200 becomes 300 and then 200 again, so sizes left over from the wider layout
      // would show in the last output. Views without a width are printed once.
      view.setWidth(config.width * 1.5);
      console.log(`   wider ${s(view)}\n${outline(view)}`);
      view.setWidth(config.width);
      console.log(`   back ${s(view)}\n${outline(view)}`);
    }
    // The views share one page body, and one that stayed could move those after it.
    view.destroy();
  }
});
