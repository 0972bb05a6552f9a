/*
 * Drives animations and visual effects on one small box in a real page and compares its inline
 * style, visibility and parent before and after. The box is made anew for each test and destroyed
 * afterwards, so no test inherits a queue or a leftover style. Most effects are awaited through
 * their callback, one at a time, because each step starts from the state that the one before has
 * left. Tests that stop or jump an animation read the result at once, without waiting. The last
 * one uses the style sheet runner directly instead of the element's own methods.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Anim, type DovaElement, get } from '../../src';
import { CssAnimationRunner } from '../../src/fx/css/CssRunner';

let box: DovaElement;

beforeEach(() => {
  document.body.innerHTML = '<div id="box" style="width:100px;height:40px;color:rgb(0,0,16)">x</div>';
  box = get('box');
});

afterEach(() => {
  // The element may be gone already, as after the effect that removes it, hence the optional call.
  get('box')?.destroy();
  document.body.innerHTML = '';
});

/**
 * Turns the callback of an effect into a promise. The function passed in must hand the options on,
 * since without their callback the promise never settles and the test hangs until its timeout.
 * Options that are spread first can still be overridden, such as the duration of 20.
 */
const ended = (animate: (options: object) => unknown) =>
  new Promise<void>((callback) => animate({ duration: 20, callback }));

test('animations of one element follow each other, from where it is to where it shall be', async () => {
  const seen: string[] = [];
  box.animate({ duration: 20, to: { width: 200 }, callback: () => seen.push(box.dom.style.width) });
  box.animate({ duration: 20, opacity: 0.5, callback: () => seen.push(box.dom.style.opacity) });
  await expect.poll(() => seen).toEqual(['200px', '0.5']);
});

test('a blocking animation keeps others off; jumping to the end still calls back', () => {
  let called = 0;
  // Nothing is awaited from here on: the height, the count of callbacks and the block are read
  // right after the jump, so all three must be settled synchronously.
  const first = box.addAnimation({ to: { height: 80 }, block: true, callback: () => called++ }) as Anim;
  expect(box.addAnimation({ to: { height: 10 } })).toBeUndefined();
  first.jumpToEnd();
  expect([box.getHeight(), called, box.hasFxBlock()]).toEqual([80, 1, false]);
});

test('effects leave the element as it was, or hidden', async () => {
  // Taken before the first effect, so that anything slideIn adds to the inline style and doesn't
  // take away shows up as a difference.
  const style = box.dom.style.cssText;
  await ended((options) => box.slideIn('l', options));
  expect([box.dom.style.cssText, box.dom.parentNode]).toEqual([style, document.body]);
  await ended((options) => box.highlight('ff0000', options));
  expect(box.dom.style.backgroundColor).toBe('');
  await ended((options) => box.slideOut('t', options));
  expect([box.isVisible(), box.dom.parentNode]).toEqual([false, document.body]);
  box.show();
  await ended((options) => box.puff(options));
  expect([box.isVisible(), box.dom.style.width]).toEqual([false, '100px']);
  await ended((options) => box.fadeIn(options));
  expect([box.isVisible(), box.getStyle('opacity')]).toEqual([true, '1']);
  await ended((options) => box.fadeOut({ ...options, opacity: 0.5 }));
  expect([box.isVisible(), box.getStyle('opacity')]).toEqual([true, '0.5']);
  await ended((options) => box.fadeOut(options));
  expect([box.isVisible(), box.show().getStyle('opacity')]).toEqual([false, '1']);
  // Not awaited, so that the beginning of the effect is seen: the element is visible already, but
  // its opacity is still near 0. The comparison turns the style's text into a number.
  box.hide().fadeIn();
  expect([box.isVisible(), box.getStyle('opacity') < 0.1]).toEqual([true, true]);
  box.stopAnimation();
  await ended((options) => box.slideOut('t', { ...options, remove: true }));
  await expect.poll(() => get('box')).toBe(null);
});

test('frames are named by their percentage; an animation that cannot begin ends, and lets others start', async () => {
  // Integer keys of an object are listed before other strings, so these frames are enumerated as
  // 100, 0%, 50%. Ending at 20px shows that the percentage decides, not the order of keys.
  const keyframes = { '0%': { left: 10 }, '50%': { left: 200 }, 100: { left: 20 } };
  await ended((options) => box.animate({ ...options, keyframes }));
  expect(box.dom.style.left).toBe('20px');
  // The failure must not leave anything in the queue, or the next animation would wait forever and
  // its callback would not come.
  expect(() => box.animate({ keyframes: { 50: null } })).toThrow();
  await ended((options) => box.animate({ ...options, to: { left: 30 } }));
  expect(box.dom.style.left).toBe('30px');
});

test('stopping an effect half way cleans up after it', () => {
  box.slideOut('t');
  expect(box.dom.style.clipPath).not.toBe('');
  box.stopAnimation();
  expect(box.dom.style.clipPath).toBe('');
  box.show().switchOff();
  box.stopAnimation();
  expect([box.getStyle('overflow'), box.isVisible()]).toEqual(['visible', false]);
  box.frame();
  box.stopAnimation();
  expect(document.getElementById('box-anim-proxy')).toBe(null);
});

test('a slide goes over the edge, and leaves frames and the focus alone', async () => {
  box.dom.innerHTML = '<iframe srcdoc="x"></iframe><input>';
  const frame = box.dom.firstChild;
  // The first load has to be over before loads are counted. A browser loads an iframe again when
  // it is moved in the document, so a count of 0 later proves that the slide has not put the box
  // elsewhere.
  await new Promise((loaded) => frame.addEventListener('load', loaded, { once: true }));
  let loads = 0;
  frame.addEventListener('load', () => loads++);
  box.dom.lastChild.focus();
  const { left, top } = box.dom.getBoundingClientRect();
  const seen: boolean[] = [];
  const look = () => {
    const { x, y } = box.dom.getBoundingClientRect();
    // It moves up, and what is above its own place can't be hit.
    seen.push(x === left && y <= top, document.elementFromPoint(left + 5, top - 1) !== frame);
  };
  // Each direction adds two answers to the list, which makes the four that are expected. The
  // longer duration replaces the 20 of the options, so that the look in the next frame falls
  // within the movement.
  for (const slide of ['slideOut', 'slideIn'] as const) {
    await ended((options) =>
      box[slide]('t', {
        ...options,
        duration: 60,
        listeners: { beforeanimate: () => requestAnimationFrame(look) },
      }),
    );
  }
  expect([seen, loads]).toEqual([[true, true, true, true], 0]);
  expect([box.isVisible(), box.dom.getBoundingClientRect().top]).toEqual([true, top]);
  box.slideIn('t');
  expect(document.activeElement).toBe(box.dom.lastChild);
  box.stopAnimation();
});

test('colours for effects', () => {
  // The blue part 16 is 10 in hexadecimal, and zeros are kept in front, which gives 000010. The
  // third argument replaces the # before it.
  expect([box.getColor('color', 'none'), box.getColor('color', 'none', '')]).toEqual(['#000010', '000010']);
  expect(box.getColor('backgroundColor', 'none')).toBe('none');
});

test('style sheet animations run beside each other and leave no rule behind', async () => {
  const runner = new CssAnimationRunner();
  const done: string[] = [];
  const animation = (type: string) => ({ type, element: box, duration: 20, onEnd: () => done.push(type) });
  runner.run([animation('fade'), animation('slideOut')]);
  // Both names have to be in the list at once, since an animation whose name is dropped from the
  // style is cancelled by the browser and would not end.
  expect(box.dom.style.animationName).toBe('animation-1, animation-2');
  await expect.poll(() => done.length).toBe(2);
  expect(runner.getStyleSheet().cssRules.length).toBe(0);
});
