/*
 * Checks in a real browser that the theme and the styles of a page or an application do not spoil
 * each other. Most tests render components into the body, add rules through addStyles and then
 * compare what comes out: pixels of a screenshot, computed styles or measures. Two others only
 * read the rules of the style sheets that are loaded. Where a test compares before and after, the
 * first reading has to come before addStyles. The added sheets go when their test ends, so that
 * none reaches the next.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { Container, type DateField, Viewport } from '../../src';
import { inChromium } from '../support/browser';

/**
 * The attributes have single quotes because the text goes into a url in double quotes. The colour
 * is a name, as a # would start a fragment there and cut the picture off.
 */
const square = `<svg xmlns='http://www.w3.org/2000/svg' width='48' height='48'><path fill='red' d='M0 0h48v48h-48z'/></svg>`;

/**
 * Has to be called while a test runs, since the removal is registered with that test. By default
 * the sheet comes last in the head and wins over rules of the same specificity before it; in front
 * it loses to them.
 */
function addStyles(css: string, isInFront = false): void {
  const style = document.createElement('style');
  style.textContent = css;
  document.head.insertBefore(style, isInFront ? document.head.firstChild : null);
  onTestFinished(() => style.remove());
}

/** The colours that a picture of the page has in the middle of some elements. */
async function coloursOf(elements: readonly Element[]): Promise<string[]> {
  // Without saving, the screenshot comes back as base64 text and leaves no file behind.
  const base64 = await page.screenshot({ save: false });
  const image = await createImageBitmap(await (await fetch(`data:image/png;base64,${base64}`)).blob());
  const canvas = new OffscreenCanvas(image.width, image.height).getContext(
    '2d',
  ) as OffscreenCanvasRenderingContext2D;
  canvas.drawImage(image, 0, 0);
  // The picture can have more pixels than the page has CSS pixels. With an image 800 wide for a
  // window of 400 the scale is 2, and a middle at 50 is read at 100.
  const scale = image.width / innerWidth;
  return elements.map((element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    const { data } = canvas.getImageData((left + width / 2) * scale, (top + height / 2) * scale, 1, 1);
    // The fourth value, the opacity, is left out, so plain red reads "255 0 0".
    return data.slice(0, 3).join(' ');
  });
}

/**
 * The escaped character is the full block, which fills its box. A letter could leave the very
 * middle of the icon unpainted, and that is the pixel that gets read.
 */
const character =
  '.own { display: inline-block; width: 1.25em } .own::before { color: red; content: "\\2588" }';

test.runIf(inChromium).each([
  ['an image', `.own { background-image: url("data:image/svg+xml,${square}") }`, false],
  ['a character', character, false],
  ['a character whose style sheet stands in front', character, true],
])('an icon of the application is seen wherever there is one: %s', async (_name, css, isInFront) => {
  addStyles(css, isInFront);
  const iconCls = 'own';
  const children = [{ text: 'Leaf', iconCls, leaf: true }];
  new Container({
    renderTo: document.body,
    width: 400,
    items: [
      { wtype: 'button', iconCls, text: 'Button' },
      { wtype: 'menu', floating: false, items: [{ iconCls, text: 'Entry' }] },
      { wtype: 'tabpanel', items: [{ title: 'Tab', iconCls }] },
      { wtype: 'panel', title: 'Title', iconCls, tools: [{ iconCls }] },
      { wtype: 'textfield', triggers: { own: { cls: iconCls } } },
      { wtype: 'treelist', store: { root: { expanded: true, children } } },
      { wtype: 'treelist', store: { root: { expanded: true, children } }, micro: true },
      { wtype: 'treepanel', store: { root: { expanded: true, children } }, rootVisible: false },
      {
        wtype: 'grid',
        store: { fields: [], data: [{}] },
        columns: [{ wtype: 'actioncolumn', items: [{ iconCls }] }],
      },
    ],
  } as object);
  // An element that is not displayed has an offsetWidth of 0 and no colour to read.
  const icons = [...document.querySelectorAll<HTMLElement>('.own')].filter((icon) => icon.offsetWidth);
  // The class stands in ten places: button, menu entry, tab, panel title, tool, trigger, two tree
  // lists, tree panel and action column. Without this count, a missing icon would go unnoticed, as
  // the next line only compares those that were found.
  expect(icons.length).toBe(10);
  expect(await coloursOf(icons)).toEqual(icons.map(() => '255 0 0'));
});

test('tabs and titles of field sets look the same where a style sheet has rules for links and legends', () => {
  const box = new Container({
    renderTo: document.body,
    width: 400,
    items: [
      { wtype: 'tabpanel', items: [{ title: 'Tab' }] },
      { wtype: 'fieldset', title: 'Title', items: [{ wtype: 'textfield' }] },
    ],
  });
  const [tab, legend] = ['.w-tab', 'legend'].map((selector) => box.el.dom.querySelector(selector) as Element);
  const read = () => {
    const { x, y, width, height } = (legend as Element).getBoundingClientRect();
    const { fontSize } = getComputedStyle(legend as Element);
    return [getComputedStyle(tab as Element).textDecorationLine, x, y, width, height, fontSize];
  };
  // Taken from the same elements before the rules for links and legends arrive, so that any
  // difference comes from those rules.
  const before = read();
  addStyles(`
    a { text-decoration: underline }
    legend { float: left; width: 100%; margin-bottom: 8px; font-size: 24px }
  `);
  expect(read()).toEqual(before);
});

test('colours and measures of a page have names that the theme leaves alone', () => {
  const rules = [...document.styleSheets].flatMap(({ cssRules }) => [...cssRules]);
  // The lookbehind skips double hyphens inside a longer name: "a--b" gives nothing, while
  // "var(--w-x)" gives "--w-x". Both definitions and uses are found.
  const names = rules.flatMap(({ cssText }) => cssText.match(/(?<![\w-])--[\w-]+/g) ?? []);
  // Makes sure that names were found at all, since an empty list would pass the next check.
  expect(names).toContain('--w-text-color');
  expect(names.filter((name) => !name.startsWith('--w-'))).toEqual([]);
});

test('whoever reads the rule of the icons, to darken the page, finds their whole background', () => {
  const rules = [...document.styleSheets].flatMap(({ cssRules }) => [...cssRules]) as CSSStyleRule[];
  // Some rules, such as those for media or key frames, have no style, hence the question mark.
  const backgrounds = rules
    .filter(({ style }) => style?.getPropertyValue('mask').includes('var(--w-icon)'))
    .map(({ style }) => style.getPropertyValue('background'));
  // Exactly one rule may match. A shorthand reads as an empty string when the rule sets only some
  // of its parts, so this fails if the background is split up.
  expect(backgrounds).toEqual([expect.stringContaining('currentcolor')]);
});

test('a page keeps its texts, and what it takes in has those of the theme', () => {
  addStyles('html { color: white } body { font-family: serif }');
  const page = document.body.appendChild(document.createElement('p'));
  onTestFinished(() => page.remove());
  const read = (element: Element) => {
    const { color, fontFamily, fontSize } = getComputedStyle(element);
    return [color, fontFamily, fontSize];
  };
  const box = new Container({ renderTo: page, html: 'Text' });
  // Colour and font come down from html and body, and 16px is the browser's own default size.
  const own = ['rgb(255, 255, 255)', 'serif', '16px'];
  const themed = ['rgb(36, 49, 58)', expect.stringContaining('system-ui'), '13px'];
  expect([page, box.el.dom].map(read)).toEqual([own, themed]);
  new Viewport({});
  // A viewport takes over the body: colour and size are now the theme's, but the font that the
  // page has set for its body stays.
  expect(read(document.body)).toEqual([themed[0], 'serif', '13px']);
});

test('fields and lists are where they belong among rules for labels, for transitions and for other scripts', () => {
  const make = () =>
    new Container({
      renderTo: document.body,
      width: 400,
      items: [
        { wtype: 'datefield', fieldLabel: 'Due', labelAlign: 'top' },
        { wtype: 'checkbox', boxLabel: 'Express' },
      ],
    });
  // Measured on a first form without the added rules. The second one is built after them, and a
  // margin of 8px below its label would make it higher.
  const height = make().getHeight();
  addStyles('label { margin: 0 0 8px } * { transition: all 1s }');
  const form = make();
  expect(form.getHeight()).toBe(height);
  const date = form.down('datefield') as DateField;
  date.expand();
  // The rule for every element would otherwise let the picker glide for a second to its place.
  expect(getComputedStyle(date.getPicker().el.dom).transitionDuration).toBe('0s');
  // From right to left, what lies beyond the left edge can be scrolled to and adds to scrollWidth;
  // from left to right it would not show up in this measure.
  document.documentElement.dir = 'rtl';
  onTestFinished(() => document.documentElement.removeAttribute('dir'));
  expect(document.documentElement.scrollWidth).toBe(document.documentElement.clientWidth);
});
