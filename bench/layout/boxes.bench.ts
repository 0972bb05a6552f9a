/*
 * Sets the layout of nested `Container` views against flexbox markup for the same arrangement. A
 * page holds a config and a markup string, and `measure` puts it through two comparisons: making,
 * laying out and removing the view, then changing the width of a view that stays in place. The
 * measured functions read `offsetHeight`, so that the browser has to finish its layout inside
 * them. The pages run one after the other as the module loads.
 */
import { Container } from '../../src';
import { compare } from '../compare';

/**
 * Absolute placing keeps the pages out of each other's flow. `styles` comes last, so its
 * declarations win over the ones before it.
 */
function host(styles = ''): HTMLElement {
  const node = document.createElement('div');
  node.style.cssText = `position:absolute;top:0;left:0;${styles}`;
  document.body.append(node);
  return node;
}

/** Resizes by a pixel, there and back, and reads a place, as the next frame would. */
function resizing(node: HTMLElement, resize: (width: number) => void, times = 1): () => void {
  // Starts at the width both sides are made with, so the first step goes to 1001 and is a real
  // change. The value lives on between calls: with `times` at 1, calls alternate between 1001 and
  // 1000, and with 50, a call ends at 1000 again.
  let width = 1000;
  return () => {
    for (let i = 0; i < times; i++) {
      width = width === 1000 ? 1001 : 1000;
      resize(width);
      // Reading the height forces a layout now. Without it, the browser could fold all the width
      // changes of the loop into one.
      node.offsetHeight;
    }
  };
}

const line = { type: 'hbox', align: 'stretch' };
const column = { type: 'vbox', align: 'stretch' };

/** The same view twice: as configs, and as markup with flex boxes. */
interface Page {
  config: object;
  markup: string;
}

function measure(name: string, { config, markup }: Page, times?: number): void {
  // `config` is spread last, so a page may override the width. The spread is shallow: all views of
  // a page get the same `items` objects, which therefore have to stay as they are.
  const make = () => new Container({ renderTo: host(), width: 1000, ...config });
  const makePlain = () => {
    const node = host('width:1000px');
    node.innerHTML = markup;
    return node;
  };
  compare(`${name}: made, laid out and removed`, {
    ours() {
      const view = make();
      view.el.dom.offsetHeight;
      view.destroy();
    },
    reference() {
      const node = makePlain();
      node.offsetHeight;
      node.remove();
    },
    rounds: 9,
  });
  // Made ahead of the comparison, so that building them doesn't count towards the resizing.
  const [view, plain] = [make(), makePlain()];
  compare(`${name}: ${times ? `${times} times ` : ''}a pixel wider`, {
    ours: resizing(view.el.dom, (width) => view.setWidth(width), times),
    reference: resizing(plain, (width) => void (plain.style.width = `${width}px`), times),
    rounds: times ? 5 : 25,
    aim: 1.5,
  });
  view.destroy();
  plain.remove();
}

const numbers = (count: number) => Array.from({ length: count }, (_, index) => index);
/**
 * A basis of 0 shares the room evenly, and `min-width:0` lets an item become narrower than its
 * text.
 */
const flex = 'flex:1 1 0;min-width:0';

// Even items are fixed and odd ones flexible. In the markup, five items of 60px take 300 of the
// 1000px, and the other five share 700, 140px for each.
measure('100 lines of 10 items', {
  config: {
    layout: column,
    items: numbers(100).map(() => ({
      wtype: 'container',
      layout: line,
      items: numbers(10).map((i) => ({
        wtype: 'component',
        html: `item ${i}`,
        ...(i % 2 ? { flex: 1 } : { width: 60 }),
      })),
    })),
  },
  markup: `<div style="display:flex">${numbers(10)
    .map((i) => `<div style="${i % 2 ? flex : 'flex:none;width:60px'}">item ${i}</div>`)
    .join('')}</div>`.repeat(100),
});

// Fifty lines share 800px, which makes 16px a line, and twenty items share 1000px, 50px an item.
// `min-height:0` in the markup lets a line shrink below the height of its text.
measure('1,000 items that share a window', {
  config: {
    height: 800,
    layout: column,
    items: numbers(50).map(() => ({
      wtype: 'container',
      flex: 1,
      layout: line,
      items: numbers(20).map((i) => ({ wtype: 'component', html: `item ${i}`, flex: 1 })),
    })),
  },
  markup: `<div style="display:flex;flex-direction:column;height:800px">${`<div style="display:flex;flex:1 1 0;min-height:0">${numbers(
    20,
  )
    .map((i) => `<div style="${flex}">item ${i}</div>`)
    .join('')}</div>`.repeat(50)}</div>`,
});

/**
 * Builds config and markup side by side, from the outside in. Depth 8 is the outermost box and the
 * one with a fixed height, so another starting depth needs that test changed as well. A level
 * calls the next one twice, once for its config and once for its markup, so `nest(8)` reaches
 * depth 0 256 times.
 */
const nest = (depth: number): Page =>
  depth === 0
    ? {
        config: { wtype: 'component', height: 900, html: 'text' },
        markup: '<div style="height:900px">text</div>',
      }
    : {
        config: {
          wtype: 'container',
          scrollable: true,
          layout: column,
          ...(depth === 8 ? { height: 800 } : { flex: 1, minHeight: 700 }),
          items: [{ wtype: 'component', html: 'title' }, nest(depth - 1).config],
        },
        markup: `<div style="display:flex;flex-direction:column;overflow:auto;${
          depth === 8 ? 'height:800px' : 'flex:1 0 auto;min-height:700px'
        }"><div>title</div>${nest(depth - 1).markup}</div>`,
      };
measure('eight nested scrolling containers', nest(8));

const texts = numbers(200).map((i) => `item ${i}`);
const region = (name: string, more: object) => ({
  wtype: 'container',
  region: name,
  layout: column,
  items: texts.map((html) => ({ wtype: 'component', html })),
  ...more,
});
const list = (styles: string) =>
  `<div style="display:flex;flex-direction:column;overflow:hidden;${styles}">${texts.map((text) => `<div>${text}</div>`).join('')}</div>`;
// Five regions of 200 texts make the 1,000 components. The center gets what the others leave: 1000
// - 200 - 200 = 600px across and 600 - 100 - 100 = 400px down. The last argument asks for 50
// resizes in a call.
measure(
  '1,000 components around a center',
  {
    config: {
      height: 600,
      layout: 'border',
      items: [
        region('north', { height: 100 }),
        region('west', { width: 200 }),
        region('center', {}),
        region('east', { width: 200 }),
        region('south', { height: 100 }),
      ],
    },
    markup: `<div style="display:flex;flex-direction:column;height:600px">${list('flex:none;height:100px')}
      <div style="display:flex;flex:1 1 0;min-height:0">${list('flex:none;width:200px')}${list(flex)}${list('flex:none;width:200px')}</div>
      ${list('flex:none;height:100px')}</div>`,
  },
  50,
);
