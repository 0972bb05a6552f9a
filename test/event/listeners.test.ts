/*
 * Checks how elements, documents and the page pass browser events to listeners: under which name,
 * in which order, and after stopping, suspending or removing. A listener for `mousedown` is served
 * from the browser's `pointerdown`, so several tests make sure that this translation stays hidden
 * from those who ask. The others deal with frames, the wheel, and events about size, visibility
 * and toggling. `show` supplies the stage for most of them.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type DovaEvent, GlobalEvents, get, getDoc } from '../../src';
import { show } from '../support/stage';

test('a press reaches listeners under the name they asked for, from within', async () => {
  const stage = show('<button id="b"><i>x</i></button>');
  const seen: string[] = [];
  const note = (name: string) => (event: DovaEvent, target: Element) =>
    void seen.push(
      `${name} ${event.type} ${event.parentEvent?.type} ${target.tagName} ${(event.currentTarget as Element).id}`,
    );
  stage.on('mousedown', note('stage'));
  // Added second but heard first, since capturing runs from the outside in before the button gets
  // its turn.
  stage.on('mousedown', note('first'), null, { capture: true });
  get('b').on('mousedown', note('button'));
  get('b').on('click', (event: DovaEvent) => seen.push(`${event.type} ${event.pointerType}`));
  await userEvent.click(document.querySelector('i') as Element);
  expect(seen).toEqual([
    'first mousedown pointerdown I stage',
    'button mousedown pointerdown I b',
    'stage mousedown pointerdown I stage',
    'click mouse',
  ]);
});

test('stopping a translated event stops it for all, and the page still hears of the press, once', async () => {
  const stage = show('<button id="b">x</button>');
  let outer = 0;
  let global = 0;
  stage.on('mousedown', () => outer++);
  // Stopped twice over, to see that the count of the page-wide listener still rises by exactly
  // one.
  get('b').on('mousedown', (event: DovaEvent) => void event.stopEvent().stopPropagation());
  const handle = GlobalEvents.on('mousedown', () => global++, null, { destroyable: true });
  await userEvent.click(get('b').dom);
  expect([outer, global]).toEqual([0, 1]);
  await userEvent.click(stage.dom);
  expect([outer, global]).toEqual([1, 2]);
  handle?.destroy();
});

test('delegates, direct listeners, removal by the name given, handles', async () => {
  const stage = show('<ul><li id="a"><i>1</i></li><li id="b">2</li></ul>');
  const seen: string[] = [];
  const onItem = (_event: unknown, item: Element) => void seen.push(item.id);
  const direct = () => void seen.push('direct');
  // The click lands on the `i`, but the listener is handed the `li` around it, so `item.id` is
  // "a".
  stage.on('click', onItem, null, { delegate: 'li' });
  stage.on('mousedown', direct, null, { delegated: false });
  // The same function under a second name: one mouse press must still give a single 'direct'.
  stage.on('touchstart', direct, null, { delegated: false });
  await userEvent.click(document.querySelector('i') as Element);
  expect(seen).toEqual(['direct', 'a']);
  // Removal takes the name used in `on`, not that of the browser event behind it.
  stage.un('mousedown', direct);
  stage.un('click', onItem);
  await userEvent.click(get('b').dom);
  expect(seen.length).toBe(2);
  expect(stage.hasListeners.click ?? 0).toBe(0);
});

test('an element whose events are suspended hears nothing of the browser’s', () => {
  const stage = show('x');
  const seen: string[] = [];
  stage.on({ click: () => seen.push('click'), mousedown: () => seen.push('press') });
  const press = () => {
    stage.dom.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    stage.dom.click();
  };
  stage.suspendEvents();
  press();
  stage.resumeEvents();
  stage.suspendEvent('mousedown');
  press();
  stage.resumeEvent('mousedown');
  press();
  // The first press is lost altogether. The second gives just the click, as `mousedown` alone is
  // suspended, and the third gives both.
  expect(seen).toEqual(['click', 'press', 'click']);
});

test('listeners of a press see the marks of those before them', async () => {
  const stage = show('<button id="b">x</button>');
  let mark: unknown;
  // The button's listener runs before the stage's, as the event bubbles, so the mark must be kept
  // from one to the next.
  get('b').on('mousedown', (event: DovaEvent) => {
    event.stopSelection = true;
  });
  stage.on('mousedown', (event: DovaEvent) => {
    mark = event.stopSelection;
  });
  await userEvent.click(get('b').dom);
  expect(mark).toBe(true);
});

test('a frame has listeners of its own, and can pass its events on to the page', async () => {
  const stage = show('<iframe></iframe>');
  const frame = document.querySelector('iframe') as HTMLIFrameElement;
  const seen: string[] = [];
  const ownDocument = getDoc();
  const note = (event: DovaEvent) => void seen.push(`${event.type} ${event.getXY()}`);
  ownDocument.on('mousedown', note);
  const inner = get(frame.contentDocument);
  inner.on(
    'mousedown',
    (event: DovaEvent) => {
      // Events don't leave a frame by themselves. The position is replaced before the event is
      // passed on, so "7,9" shows that the outer page gets the changed one.
      event.xy = [7, 9];
      event.injectEvent(stage.dom);
    },
    null,
    { delegated: false },
  );
  // Asking again for a document must return the same wrapper, or listeners added earlier couldn't
  // be found. The frame's window must not share that of the page.
  expect([get(document), get(frame.contentDocument), get(frame.contentWindow) === get(window)]).toEqual([
    ownDocument,
    inner,
    false,
  ]);
  const body = frame.contentDocument?.body as HTMLElement;
  body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(seen).toEqual(['mousedown 7,9']);
  // The document outlives the stage, so its listener has to be taken off by hand.
  ownDocument.un('mousedown', note);
});

test('a listener on the document can keep a wheel from scrolling', async () => {
  const stage = show('<div style="height:3000px">long</div>');
  // Browsers may treat wheel listeners on the document as passive and ignore `preventDefault`
  // there, unless the listener is registered as not passive.
  const handle = getDoc().on('mousewheel', (event: DovaEvent) => event.preventDefault(), null, {
    destroyable: true,
  });
  const wheel = new WheelEvent('wheel', { deltaY: 100, bubbles: true, cancelable: true });
  stage.dom.dispatchEvent(wheel);
  expect(wheel.defaultPrevented).toBe(true);
  handle?.destroy();
});

test('a turn of the wheel counts as many steps in a magnified page', () => {
  const stage = show('');
  const steps: number[] = [];
  // Turning down counts as negative. 100 pixels are one step, and 6 lines upwards are two.
  stage.on('mousewheel', (event: DovaEvent) => steps.push(event.getWheelDelta()));
  const turn = (deltaY: number, deltaMode = 0) =>
    stage.dom.dispatchEvent(new WheelEvent('wheel', { deltaY, deltaMode, bubbles: true }));
  turn(100);
  turn(-6, 1);
  // At a ratio of 1.25 the same turn reports fewer pixels: 80 × 1.25 = 100, again one step.
  vi.spyOn(window, 'devicePixelRatio', 'get').mockReturnValue(1.25);
  turn(80);
  vi.restoreAllMocks();
  expect(steps).toEqual([-1, 2, -1]);
});

test('an element tells of its new size, and of the first time it can be seen', async () => {
  const stage = show('<div id="box" style="width:100px;height:10px;display:none"></div>');
  const box = get('box');
  const seen: string[] = [];
  box.on({
    painted: () => seen.push('painted'),
    resize: (_el: unknown, size: any) => seen.push(`${size.width}`),
  });
  // A frame goes by while the box is hidden. Anything told in that time would come before
  // 'painted' and fail the check on the first entry.
  await new Promise(requestAnimationFrame);
  box.setDisplayed('block');
  await expect.poll(() => seen[0]).toBe('painted');
  box.setWidth(70);
  await expect.poll(() => seen.at(-1)).toBe('70');
  expect(stage.dom).toBeTruthy();
});

test('events that stay at their target are heard there', async () => {
  document.body.insertAdjacentHTML(
    'beforeend',
    '<div id="outer"><details id="more"><summary>x</summary></details></div>',
  );
  const seen: string[] = [];
  for (const id of ['outer', 'more']) {
    // `toggle` doesn't bubble, so the listener must sit on the element itself, and the outer one
    // must stay silent.
    get(id).on('toggle', () => void seen.push(id));
  }
  await userEvent.click(get('more').dom.firstChild);
  // The browser sends `toggle` some time after the click, so this has to wait for it.
  await expect.poll(() => seen).toEqual(['more']);
  get('outer').destroy();
});
