/*
 * Moves the focus between three inputs in two containers and checks who is told of it, and in
 * which order. The listeners on the containers and on the page write into the shared list `seen`,
 * so one comparison covers order, source and destination. A test first puts the focus where the
 * move is to start and listens after that, which keeps the first focus out of the list.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type DovaEvent, GlobalEvents, get } from '../../src';

let seen: string[];
let handles: { destroy(): void }[];

beforeEach(() => {
  // With x alone in one container and y beside z in the other, x to y crosses a border, while y to
  // z stays inside b.
  document.body.innerHTML = `<div id="stage">
    <div id="a"><input id="x"></div>
    <div id="b"><input id="y"><input id="z"></div>
  </div>`;
  seen = [];
  handles = [];
});

afterEach(() => {
  // Page-wide listeners don't hang on the stage, so they would outlive it and write into the next
  // test's list.
  for (const handle of handles) {
    handle.destroy();
  }
  get('stage')?.destroy();
  document.body.innerHTML = '';
});

/**
 * The body has no id, so it gets a name here to show where the focus goes when no input has it.
 */
const nameOf = (node: Element | null) => (node === document.body ? 'body' : node?.id);

/** Notes what the containers hear, and each move that the page is told of. */
function hearAll(): void {
  for (const id of ['stage', 'a', 'b']) {
    for (const type of ['focusenter', 'focusleave', 'focusmove']) {
      get(id).on(type, (event: DovaEvent) => {
        seen.push(`${id} ${type.slice(5)} ${nameOf(event.target)} ${nameOf(event.relatedTarget)}`);
      });
    }
  }
  hearPage('focus', ({ toElement, fromElement }) =>
    seen.push(`page ${nameOf(fromElement)} ${nameOf(toElement)}`),
  );
}

function hearPage(name: string, fn: (event: any) => unknown): void {
  // `void` drops what the callback returns, such as the new length from `push`, so it can't pass
  // for a listener's answer.
  handles.push(GlobalEvents.on(name, (event: any) => void fn(event), null, { destroyable: true }) as any);
}

test('a move is told to those it leaves, those it enters, those around both, and the page', async () => {
  get('x').focus();
  hearAll();
  await userEvent.tab();
  await userEvent.tab();
  await userEvent.click(get('x').dom);
  get('x').blur();
  expect(seen).toEqual([
    ...['a leave x y', 'b enter y x', 'stage move y x', 'page x y'],
    ...['b move z y', 'stage move z y', 'page y z'],
    ...['b leave z x', 'a enter x z', 'stage move x z', 'page z x'],
    ...['a leave x body', 'stage leave x body', 'page x body'],
  ]);
});

test('a move that a handler makes is told after the one it was made in, even when a handler fails', async () => {
  get('x').focus();
  hearAll();
  const report = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  // Runs while the move from x to y is still being told. The nested move to z has to wait, so
  // "page x y" comes before "b move z y".
  get('a').on('focusleave', () => void get('z').focus(), null, { single: true });
  get('b').on('focusenter', () => {
    throw new Error('no');
  });
  await userEvent.tab();
  expect(seen).toEqual([
    ...['a leave x y', 'b enter y x', 'stage move y x', 'page x y'],
    ...['b move z y', 'stage move z y', 'page y z'],
  ]);
  expect(report).toHaveBeenCalledOnce();
  expect(document.activeElement?.id).toBe('z');
  report.mockRestore();
});

test('a focusleave that is stopped, or an element that keeps quiet, says no more; idle work still runs', () => {
  let idle = 0;
  get('x').focus();
  hearAll();
  hearPage('idle', () => idle++);
  // Stopped at x, the event doesn't climb to a, and the page's focus event fails to come too.
  // `single` limits this to the first move away from x.
  get('x').on('focusleave', (event: DovaEvent) => void event.stopPropagation(), null, { single: true });
  get('y').focus();
  expect([seen, idle > 0]).toEqual([[], true]);
  get('z').suspendFocusEvents();
  idle = 0;
  get('z').focus();
  get('x').focus();
  get('z').resumeFocusEvents();
  expect([seen, idle > 0]).toEqual([[], true]);
  get('z').focus();
  expect(seen.at(-1)).toBe('page x z');
});

test('who goes to another window and comes back has left nothing, unless the focus has moved meanwhile', async () => {
  // These are made-up events: the real focus stays on x, as it does when the window loses it.
  const tell = (type: string, node: Node) => node.dispatchEvent(new FocusEvent(type, { bubbles: true }));
  const x = get('x').dom;
  x.focus();
  hearAll();
  tell('focusout', x);
  tell('focusin', x);
  expect(seen).toEqual([]);
  tell('focusout', x);
  tell('focusin', get('y').dom);
  expect(seen.splice(0)).toEqual(['a leave x y', 'b enter y x', 'stage move y x', 'page x y']);
  tell('focusout', x);
  x.disabled = true;
  // Disabling the focused input takes the focus away with some delay, so the window's event must
  // wait until the body is active.
  await expect.poll(() => document.activeElement).toBe(document.body);
  window.dispatchEvent(new FocusEvent('focus'));
  expect(seen).toEqual(['a leave x body', 'stage leave x body', 'page x body']);
});

test('the browser’s own focus events reach each listener once', () => {
  for (const name of ['focusin', 'focusout', 'focus']) {
    get('x').on(name, (event: DovaEvent) => void seen.push(event.type));
  }
  get('b').on('focusin', (event: DovaEvent) => void seen.push(`b ${event.type}`), null, { delegated: false });
  get('x').focus();
  get('y').focus();
  // Container b hears the focus arriving at y but not at x, which lies in a.
  expect(seen).toEqual(['focus', 'focusin', 'focusout', 'b focusin']);
});
