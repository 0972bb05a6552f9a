/*
 * Renders one border layout in the test page and again in a frame whose policy refuses inline
 * styles and style elements, then expects the same outline from both. The config is shared, while
 * the framework is loaded a second time inside the frame so that it works on that document.
 * Refused styles are gathered from before the import until after a modal dialog is shown, and
 * there must be none.
 */
import { expect, test } from 'vitest';
import { Container } from '../../src';
import { outline } from '../support/outline';

const text = (more: object) => ({ wtype: 'component', html: 'text', ...more });
const config = {
  width: 500,
  height: 400,
  layout: 'border',
  items: [
    {
      wtype: 'container',
      region: 'west',
      width: 150,
      split: true,
      layout: { type: 'vbox', align: 'stretch', overflowHandler: 'scroller' },
      items: [text({ flex: 1, margin: 5 }), text({ height: 40, padding: 3 })],
    },
    {
      wtype: 'container',
      region: 'center',
      padding: 10,
      items: [text({ width: 70, style: { opacity: 0.5 } })],
    },
    {
      wtype: 'grid',
      region: 'east',
      width: 120,
      store: { fields: ['id'], data: [{ id: 1 }] },
      columns: [{ dataIndex: 'id', width: 50 }],
      viewConfig: { plugins: ['gridviewdragdrop'] },
    },
    { wtype: 'container', region: 'south', height: 60, layout: 'table', items: [text({ width: 80 })] },
    {
      wtype: 'container',
      region: 'north',
      layout: { type: 'form', labelWidth: 50 },
      items: [text({ height: 20 })],
    },
  ],
};

test('a page whose policy forbids styles in markup looks the same', async () => {
  const frame = document.createElement('iframe');
  frame.style.cssText = 'width:600px;height:500px';
  frame.srcdoc = `<!doctype html><meta http-equiv="Content-Security-Policy" content="style-src 'none'">`;
  document.body.append(frame);
  await new Promise((resolve) => frame.addEventListener('load', resolve));
  const page = frame.contentWindow as any;
  // A document adopts only sheets that were constructed in it, so the constructor has to be the
  // frame's. Sheets filled by script are not held back by style-src, which lets the styles in
  // here.
  const sheet = new page.CSSStyleSheet();
  const styles = [...document.querySelectorAll('style')].map(({ textContent }) => textContent);
  // The page comes with another font, so a first layout that doesn't measure in the framework's own one shows.
  sheet.replaceSync(`html { font: 40px/2 monospace }${styles.join('')}`);
  page.document.adoptedStyleSheets = [sheet];
  const dropped: string[] = [];
  page.document.addEventListener('securitypolicyviolation', ({ target }: Event) => {
    dropped.push((target as Element).outerHTML);
  });
  const source = new URL('../../src/index.ts', import.meta.url).pathname;
  // Evaluated in the frame, the import gives a separate copy of the modules, whose globals such as
  // document are the frame's.
  const there = await page.eval(`import(${JSON.stringify(source)})`);
  const [view, same] = [Container, there.Container].map(
    (cls, index) => new cls({ ...config, renderTo: index ? page.document.body : document.body }),
  );
  expect(outline(same)).toBe(outline(view as Container));
  expect(same.query('component[width=70]')[0].el.dom.style.opacity).toBe('0.5');
  new there.Container({ floating: true, modal: true, html: 'dialog' }).show();
  // Violation events come in a later task, so the list would be read too early without this pause.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(dropped).toEqual([]);
  frame.remove();
});
