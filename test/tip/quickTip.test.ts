/*
 * Drives the page's one quick tip with a real pointer and compares the text that people would
 * read. Most tests put boxes on the stage through start, which also gives the manager short
 * delays, then hover over a box and wait with shows. Where a test calls read directly, the change
 * has to be there at once or a fixed wait has come before. The manager is shared by all tests, so
 * one that disables it has to enable it again.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Button, Dova, DovaWindow, get, QuickTip, QuickTipManager } from '../../src';
import { show } from '../support/stage';

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
const hover = (id: string) => userEvent.hover(get(id).dom);
/**
 * Asked for anew each time, because destroying and initialising the manager puts another tip in
 * place of the old one.
 */
const getTip = (): any => QuickTipManager.getQuickTip();
/**
 * The second argument adds attributes behind the style. The top counts from the nearest positioned
 * parent, so a box at 0 within another lies at the top of that one.
 */
const box = (top: number, more = '') =>
  `style="position:absolute;top:${top}px;width:80px;height:20px" ${more}`;

/** What people read; nothing while the tip is hidden. */
const read = () => {
  const tip = getTip();
  // A title comes first with a colon, as in "Title: B".
  const title = tip.header.isVisible() ? `${tip.header.el.dom.textContent}: ` : '';
  return tip.isVisible() ? title + tip.body.dom.textContent : '';
};
/**
 * Tries again until the text fits, which bridges the delays. An empty text fits at once while
 * nothing shows, so to prove that no tip comes a test has to wait first and then read.
 */
const shows = (text: string) => expect.poll(read).toBe(text);

const start = (markup: string) => {
  show(markup);
  QuickTipManager.init(true, { showDelay: 30, hideDelay: 30 });
};

test('attributes say what the tip says, how wide it is and where', async () => {
  start(`
    <div id="a" ${box(0, 'data-qtip="<b>A</b> text"')}><i id="within">inside</i></div>
    <div id="b" ${box(100, 'data-qtip="B" data-qtitle="Title" data-qwidth="300" data-qclass="mine"')}></div>
    <div id="c" ${box(200, 'data-qtip="C" data-qwidth="wide" data-qalign="tl-tr" data-qshowDelay="0"')}></div>
    <div id="d" ${box(300, 'data-qtip="D" data-anchor="top" data-anchorTarget="a"')}></div>
    <div id="none" ${box(400)}></div>`);
  const tip = getTip();
  // The pointer is over a child without attributes; the tip comes from the element around it. The
  // text is taken as markup, so the tags do not appear in what is read.
  await hover('within');
  await shows('A text');
  await hover('b');
  await shows('Title: B');
  expect([tip.getWidth(), tip.hasCls('mine')]).toEqual([300, true]);
  await hover('none');
  await shows('');
  // Soon after one tip the next may come without its delay. Once that time is over, only the delay
  // of 0 on the element itself can explain that the tip is there at once.
  await wait(tip.quickShowInterval + 50);
  await hover('c');
  expect(read()).toBe('C');
  // "wide" is no number, so the tip falls back to its minimum width. The class of the tip before
  // is gone too.
  expect([tip.getWidth(), tip.hasCls('mine')]).toEqual([tip.minWidth, false]);
  // The top left corner of the tip meets the top right corner of the box, whose top is 200.
  expect(tip.getXY()).toEqual([get('c').getRegion().right, 200]);
  await hover('d');
  await shows('D');
  // The tip belongs to the box at 300 but is placed by its anchor target, which ends at 20. The
  // upper limit leaves some room for the arrow.
  expect(tip.getY()).toBeGreaterThanOrEqual(20);
  expect(tip.getY()).toBeLessThan(50);
});

test('a tip that people hide stays until a press or the next one', async () => {
  start(`<div id="a" ${box(0, 'data-qtip="A" data-hide="user"')}></div><div id="b" ${box(50, 'data-qtip="B"')}></div>
    <div id="slow" ${box(100, 'data-qtip="slow" data-hide="user" data-qshowDelay="60000"')}></div>
    <div id="none" ${box(200)}></div>`);
  // The delay of a minute keeps this tip from showing during the test.
  await hover('slow');
  await hover('none');
  // It has been left before it could show.
  await expect.poll(() => getTip().currentTarget.dom).toBe(null);
  await hover('a');
  await shows('A');
  await hover('none');
  // Twice the delay for hiding, so an ordinary tip would be gone by now.
  await wait(60);
  expect(read()).toBe('A');
  await hover('b');
  await shows('B');
  await hover('a');
  await shows('A');
  await userEvent.click(get('none').dom);
  // Read without polling: the press itself has to hide the tip.
  expect(read()).toBe('');
});

test('registered tips win over attributes, and the nearest of all over the others', async () => {
  start(`<div id="outer" ${box(0)}><div id="a" ${box(0, 'data-qtip="attribute"')}><i id="inner">x</i></div></div>
    <div id="b" ${box(100)}></div><div id="c" ${box(150)}></div>`);
  // A target can be a list, and its entries wrapped elements or plain nodes; the ids further down
  // work as well.
  const target = [get('b'), get('c').dom];
  QuickTipManager.register([
    { target: 'outer', text: 'outer' },
    { target: 'a', text: 'registered', dismissDelay: 0 },
  ]);
  QuickTipManager.tips({ target, text: 'both', title: 'T' }, { target: 'inner', text: 'inner' });
  // "inner" lies in "a" and that in "outer", and all three are registered. Going in and out again
  // shows that the nearest one counts in both directions.
  for (const [id, text] of [
    ['inner', 'inner'],
    ['a', 'registered'],
    ['inner', 'inner'],
    ['b', 'T: both'],
    ['c', 'T: both'],
  ] as const) {
    await hover(id);
    await shows(text);
  }
  // Takes away one layer after the other: first the registered tip, which uncovers the attribute,
  // then the attribute, which uncovers the tip of the element around.
  QuickTipManager.unregister('a');
  await hover('a');
  await shows('attribute');
  get('a').dom.removeAttribute('data-qtip');
  // The pointer has to leave first, as resting on "a" would not make the tip look for its text
  // again.
  await hover('b');
  await hover('a');
  await shows('outer');
});

test('what an element says is read when the tip shows', async () => {
  start(`<div id="a" ${box(0, 'data-qtip="A"')}></div><div id="b" ${box(100, 'data-qtip="B"')}></div>`);
  const tip = getTip();
  // The timer cannot fire within the test, so showFromDelay stands for its end and the attributes
  // can change in between.
  tip.showDelay = 60_000;
  await hover('a');
  get('a').dom.removeAttribute('data-qtip');
  tip.showFromDelay();
  expect(read()).toBe('');
  await hover('b');
  get('b').dom.setAttribute('data-qtip', 'new');
  tip.showFromDelay();
  expect(read()).toBe('new');
  // Cancelling for an element other than the current one changes nothing; for the current one it
  // also hides a tip that is already visible.
  tip.cancelShow('a');
  expect(read()).toBe('new');
  tip.cancelShow('b');
  expect(read()).toBe('');
});

test("the browser's titles become tips, as the plain text that they are", async () => {
  // The parser turns the attribute into a<b> &amp; and the tip has to show exactly these
  // characters, neither as a tag nor decoded once more.
  start(`<div id="a" ${box(0, 'title="a&lt;b&gt; &amp;amp;"')}><b id="within">x</b></div>`);
  getTip().interceptTitles = true;
  await hover('within');
  await shows('a<b> &amp;');
  // With the attribute gone the browser has no title of its own to show. The second visit below
  // proves that the text was kept.
  expect(get('a').dom.hasAttribute('title')).toBe(false);
  await userEvent.hover(document.documentElement);
  await hover('within');
  await shows('a<b> &amp;');
});

test('there is one tip for the page, which drags and the application can keep quiet', async () => {
  start(`<div id="a" ${box(0, 'data-qtip="A"')}></div><div id="none" ${box(200)}></div>`);
  const tip = getTip();
  // A second init keeps the tip that exists, and destroying the tip directly has no effect. Only
  // the manager's own destroy ends it.
  QuickTipManager.init();
  tip.destroy();
  expect([getTip() === tip, tip.destroyed, tip.id, Dova.quickTipsActive]).toEqual([
    true,
    false,
    'dova-quicktips-tip',
    true,
  ]);
  QuickTipManager.ddDisable();
  expect(QuickTipManager.isEnabled()).toBe(false);
  QuickTipManager.ddEnable();
  expect(QuickTipManager.isEnabled()).toBe(true);
  QuickTipManager.disable();
  // The end of a drag lifts only what its start has disabled, not a disable by the application.
  QuickTipManager.ddEnable();
  await hover('a');
  await wait(60);
  expect([QuickTipManager.isEnabled(), read()]).toEqual([false, '']);
  QuickTipManager.destroy();
  expect([tip.destroyed, QuickTipManager.isEnabled(), Dova.quickTipsActive]).toEqual([true, false, false]);
  QuickTipManager.init();
  // Being disabled outlasts the tip: the new one starts that way.
  expect(getTip().disabled).toBe(true);
  QuickTipManager.enable();
});

test('buttons have tips, which a click takes away', async () => {
  start('');
  const button = new Button({
    renderTo: 'stage',
    text: 'Save',
    tooltip: { title: 'Save', text: 'Ctrl + S' },
  });
  await userEvent.hover(button.el.dom);
  await shows('Save: Ctrl + S');
  await userEvent.click(button.el.dom);
  expect(read()).toBe('');
  button.setTooltip('Plain');
  // Leaves the button, so that the next hover enters it anew.
  await userEvent.hover(document.documentElement);
  // For a moment after a press the pointer brings no tip.
  await wait(100);
  await userEvent.hover(button.el.dom);
  await shows('Plain');
});

test('a second quick tip reads attributes of its own', async () => {
  start(`<div id="a" ${box(0, 'data-errorqtip="wrong" data-anchor="top"')}><b id="within">x</b></div>`);
  const said: string[] = [];
  const tip = new QuickTip({
    showDelay: 0,
    anchor: 'left',
    listeners: { beforeshow: (each: any) => void said.push(each.activeTarget.el.dom.id) },
  });
  // The other entries of the tag configuration stay; only the attribute with the text has another
  // name.
  tip.setTagConfig({ ...tip.tagConfig, attribute: 'errorqtip' });
  await hover('within');
  await expect.poll(() => tip.body?.dom.textContent).toBe('wrong');
  // The listener ran once, for the element with the attribute and not its child. The shared tip
  // stayed silent, and the anchor of the tip's own options held against the one in the markup.
  expect([said, read(), tip.anchorEl.hasCls('w-tip-anchor-left')]).toEqual([['a'], '', true]);
});

test('a tip goes with the window of its button, and shows for none that has gone', async () => {
  QuickTipManager.init(true, { showDelay: 30, dismissDelay: 0 });
  const window = new DovaWindow({
    title: 'W',
    closeAction: 'hide',
    items: [{ wtype: 'button', text: 'Save', tooltip: 'Saves' }],
  });
  // Shows the window on each call, so the second use further down also brings it back after Escape
  // has hidden it.
  const button = () => (window.show() as any).down('button').el.dom;
  await userEvent.hover(button());
  await shows('Saves');
  await userEvent.keyboard('{Escape}');
  expect([window.isVisible(), read()]).toEqual([false, '']);
  getTip().showDelay = 100;
  await userEvent.hover(document.body, { position: { x: 1, y: 1 } });
  // Without this pause the tip could come at once, and the window would not be gone before it.
  await wait(getTip().quickShowInterval + 50);
  await userEvent.hover(button());
  window.hide();
  // Longer than the delay of 100, so a timer that was still running would have shown the tip.
  await wait(150);
  expect(read()).toBe('');
});
