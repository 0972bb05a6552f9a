/*
 * Drives a Scroller on real elements in the browser: positions, start and end events, partners,
 * bringing elements into view, and the page itself. Two panes are built before each test and given
 * a scroller each, and both are taken down afterwards. Positions can be read straight after a
 * call, whereas events and partners need a frame and a pause, so those tests wait for settled or
 * poll.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Dova, get, getBody, Scroller } from '../../src';

let scrollers: Scroller[];

beforeEach(() => {
  // The far element ends at 300 + 50 and 400 + 20, so a pane's content is 350 by 420 in a view of
  // 100 by 100.
  const pane = (id: string) =>
    `<div id="${id}" style="position:relative;width:100px;height:100px"><div id="${id}-far" style="position:absolute;left:300px;top:400px;width:50px;height:20px"></div></div>`;
  document.body.innerHTML = `<div id="stage">${pane('a')}${pane('b')}</div>`;
  scrollers = ['a', 'b'].map((element) => new Scroller({ element }));
});

afterEach(() => {
  for (const scroller of scrollers) {
    scroller.destroy();
  }
  get('stage').destroy();
});

/** The browser tells of a scroll with the next frame. Its end follows after a while. */
const settled = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 180)));

test('a burst of scrolling starts and ends once, and its position is known at once', async () => {
  const [a] = scrollers as [Scroller, Scroller];
  const seen: string[] = [];
  for (const name of ['scrollstart', 'scrollend']) {
    a.on(
      name,
      (_scroller: unknown, x: number, y: number) => void seen.push(`${name} ${x} ${y} ${Dova.isScrolling}`),
    );
  }
  a.scrollBy(0, 50);
  a.scrollBy([10, 50]);
  expect(a.getPosition()).toEqual({ x: 10, y: 100 });
  await settled();
  expect(seen).toEqual(['scrollstart 10 100 true', 'scrollend 10 100 false']);
  const max = a.getMaxPosition();
  // A negative number counts back from the furthest position, infinity stops there, and null
  // leaves its axis where it is.
  a.scrollTo(-10, 0);
  expect(a.getPosition()).toEqual({ x: max.x - 10, y: 0 });
  a.scrollTo(Number.POSITIVE_INFINITY, null);
  expect(a.getPosition()).toEqual({ x: max.x, y: 0 });
});

// Safari tells no end.
test.runIf('onscrollend' in window)(
  'the browser’s own end of a scroll is told at once, and its elements are as long as they can be',
  async () => {
    const [a] = scrollers as [Scroller, Scroller];
    const seen: string[] = [];
    const end = new Promise((done) => a.on('scrollend', done));
    a.on(
      'elementscrollend',
      (_scroller: unknown, x: number, y: number) => void seen.push(`${x} ${y} ${a.isScrolling}`),
    );
    get('a').on('scrollend', () => void seen.push('element'));
    a.scrollTo(0, 50);
    await expect.poll(() => seen.length).toBe(2);
    // Sorted, because the order in which the two listeners hear of the end isn't part of the
    // check. The scroller still counts as scrolling at that point.
    expect(seen.sort()).toEqual(['0 50 true', 'element']);
    await end;
    a.setSize({ y: 1e9 });
    const { dom } = a.getElement() as any;
    a.scrollToEnd();
    expect(dom.scrollTop).toBeGreaterThan(17_000_000);
  },
);

test('partners go together on their axis, and a follower does not lead back', async () => {
  const [a, b] = scrollers as [Scroller, Scroller];
  a.addPartner(b, 'x');
  a.scrollTo(40, 60);
  await settled();
  expect(b.getPosition()).toEqual({ x: 40, y: 0 });
  // While suspended, b moves to 0 and a stays at 40. Resuming with true pulls b back to a's x.
  b.suspendPartnerSync();
  b.scrollTo(0, 0);
  await settled();
  expect(a.getPosition()).toEqual({ x: 40, y: 60 });
  b.resumePartnerSync(true);
  expect(b.getPosition()).toEqual({ x: 40, y: 0 });
});

test('partners that are scrolled at once come to rest in one place', async () => {
  get('stage').createChild({
    id: 'c',
    style: 'width:100px;height:100px',
    html: '<p style="width:400px">c</p>',
  });
  scrollers.push(new Scroller({ element: 'c' }));
  const [a, b, c] = scrollers as [Scroller, Scroller, Scroller];
  a.addPartner(b, 'x');
  b.addPartner(c, 'x');
  // This closes a ring in which each follower is also a leader, so a move could go round without
  // end.
  c.addPartner(a, 'x');
  a.scrollTo(46, null);
  c.scrollTo(54, null);
  // The frame lets the events of the first two moves arrive before the next two contradict them.
  await new Promise(requestAnimationFrame);
  a.scrollTo(44, null);
  b.scrollTo(53, null);
  await settled();
  await expect.poll(() => Dova.isScrolling).toBe(false);
  const places = scrollers.map((scroller) => scroller.getElement()?.dom.scrollLeft);
  expect(new Set(places).size).toBe(1);
});

test('an element is brought into view, no further than needed', () => {
  const [a] = scrollers as [Scroller, Scroller];
  const { x, y } = a.getClientSize();
  a.scrollIntoView('a-far');
  // The far edges meet the edges of the view: without scrollbars that is 350 - 100 = 250 and 420 -
  // 100 = 320.
  expect(a.getPosition()).toEqual({ x: 350 - x, y: 420 - y });
  expect(a.isInView('a-far')).toEqual({ x: true, y: true });
  a.scrollIntoView('a-far', false);
  expect(a.getPosition().y).toBe(420 - y);
});

test('the page is scrolled by its body as well, and to what lies out of sight', () => {
  const stage = get('stage');
  stage.setHeight(3000);
  stage.insertHtml('beforeEnd', '<i id="low" style="position:absolute;top:2000px;height:20px">low</i>');
  const low = get('low');
  const end = 2020 - document.documentElement.clientHeight;
  // Run in order, each from where the last one stopped. At 1900 the element at 2000 to 2020 is
  // already in view, so the last call moves nothing.
  const positions = [
    () => getBody().scrollTo('top', 300),
    () => getBody().scrollBy(0, 50),
    () => low.scrollIntoView(getBody()),
    () => scrollTo(0, 1900),
    () => low.scrollIntoView(),
  ].map((scroll) => {
    scroll();
    return window.scrollY;
  });
  expect(positions).toEqual([300, 350, end, 1900, 1900]);
  const page = new Scroller({ element: document.body });
  expect([page.getPosition().y, page.isInView('low').y]).toEqual([1900, true]);
  page.scrollTo(0, 0);
  expect(page.isInView('low').y).toBe(false);
  page.scrollIntoView('low');
  expect(window.scrollY).toBe(end);
  page.destroy();
});

test('a size stretches the range; a layout in the middle of a scroll moves nothing', () => {
  const [a] = scrollers as [Scroller, Scroller];
  a.setSize(1000);
  const { dom } = a.getElement() as any;
  expect([dom.scrollWidth, dom.scrollHeight]).toEqual([1000, 1000]);
  a.scrollTo(0, 700);
  // Set past the scroller, as a layout might do it; restoreState has to bring back the 700.
  dom.scrollTop = 0;
  a.restoreState();
  expect(dom.scrollTop).toBe(700);
  // Without the set size the far element decides again: 400 + 20.
  a.setSize(null);
  expect(dom.scrollHeight).toBe(420);
});

test('a scroller that goes while it scrolls leaves the page still', async () => {
  const [a] = scrollers as [Scroller, Scroller];
  a.scrollTo(0, 30);
  await expect.poll(() => Dova.isScrolling).toBe(true);
  // The afterEach hook destroys this scroller again, so a second destroy must do no harm.
  a.destroy();
  expect(Dova.isScrolling).toBe(false);
});
