type Call = [fn: (this: any) => void, scope: { destroyed?: boolean }];

/** What waits for the button that is down, if one is. */
let waiting: Call[] | null = null;
let timer = 0;

/** Calls the method once no button is down: nobody hits what moves away from under the pointer. */
export function afterPress(...call: Call): void {
  if (waiting) {
    waiting.push(call);
  } else {
    run(call);
  }
}

function run([fn, scope]: Call): void {
  if (!scope.destroyed) {
    fn.call(scope);
  }
}

function begin(): void {
  clearTimeout(timer);
  waiting ??= [];
}

function end({ type }: Event): void {
  clearTimeout(timer);
  // The click comes first: that of a mouse at once, that of a finger a moment later.
  timer = window.setTimeout(finish, type === 'pointerup' ? 50 : 0);
}

function finish(): void {
  const calls = waiting ?? [];
  waiting = null;
  calls.forEach(run);
}

for (const event of ['pointerdown', 'mousedown']) {
  window.addEventListener(event, begin, { capture: true, passive: true });
}
// A press that becomes a drag, or opens a menu, has no "mouseup".
for (const event of ['mouseup', 'pointerup', 'dragend', 'contextmenu', 'pointercancel']) {
  window.addEventListener(event, end, { capture: true, passive: true });
}
