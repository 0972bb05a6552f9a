/*
 * Sets the handling of pointer events by `QuickTipManager`, with 5,000 registered targets, against
 * one pair of listeners and a map of texts. Each side has a document of its own with the same
 * rows, and `moveOver` sends both the same events.
 */
import { onReady, QuickTipManager } from '../../src';
import '../../theme/base/index.scss';
import { compare } from '../compare';

// The bodies are replaced and the manager started only after the page is ready.
await new Promise<void>((resolve) => onReady(resolve));

const ids = Array.from({ length: 5000 }, (_, index) => `row-${index}`);

// The second page is one that the framework doesn't listen to.
const other = document.implementation.createHTMLDocument();
// Equal ids don't clash, because they are in separate documents, and events in one don't reach the
// other.
for (const { body } of [document, other]) {
  body.innerHTML = `<div>${ids.map((id) => `<div id="${id}"><span>text</span></div>`).join('')}</div>`;
}

QuickTipManager.init();
QuickTipManager.register(ids.map((id) => ({ target: id, text: `Tip of ${id}` })));

/** The same by hand: texts by id, and a timer. */
const texts = new Map(ids.map((id) => [id, `Tip of ${id}`]));
let timer: ReturnType<typeof setTimeout> | undefined;
other.addEventListener('pointerover', ({ target }) => {
  let node = target as Element | null;
  // The events start at the `span`, so the search climbs until it meets a known id or runs out of
  // parents.
  while (node && !texts.has(node.id)) {
    node = node.parentElement;
  }
  if (node) {
    const text = texts.get(node.id) as string;
    timer = setTimeout(() => other.body.setAttribute('title', text), 500);
  }
});
// `moveOver` runs without a pause, so a timer is cleared by the next move long before its 500ms
// are over. Just the last one is left waiting.
other.addEventListener('pointerout', () => clearTimeout(timer));

/** Sends the pointer from row to row. */
function moveOver(page: Document): void {
  const cells = page.querySelectorAll('span');
  const send = (type: string, target?: Element, relatedTarget?: Element) =>
    target?.dispatchEvent(new PointerEvent(type, { bubbles: true, relatedTarget, pointerType: 'mouse' }));
  for (let i = 0; i < 5000; i++) {
    // The remainder leads from the last row back to the first.
    const [from, to] = [cells[i], cells[(i + 1) % cells.length]];
    send('pointerout', from, to);
    send('pointerover', to, from);
    send('pointermove', to);
  }
}

compare('5000 moves of the pointer over as many registered tips', {
  ours: () => moveOver(document),
  reference: () => moveOver(other),
});
