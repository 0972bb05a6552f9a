// What a test does with elements, done in the page of the test by `window.inPage`.
import { selectorEngine } from '@vitest/browser/locators';

// Tests may halt the time of the page.
const now = performance.now.bind(performance);
const drawn = () => new Promise(requestAnimationFrame);

function find(selector) {
  return selectorEngine.querySelector(selectorEngine.parseSelector(selector), document, true);
}

/** Where to press, or what is in the way. */
function getPoint(element, { position, force }) {
  if (!element) {
    return 'it is not there';
  }
  element.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  const { left, top, width, height } = element.getBoundingClientRect();
  if (!width || !height) {
    return 'it has no size';
  }
  const { x, y } = position
    ? { x: position.x + element.clientLeft, y: position.y + element.clientTop }
    : { x: width / 2, y: height / 2 };
  const point = [left + x, top + y];
  const hit = document.elementFromPoint(...point);
  return force || element.contains(hit) ? point : `${hit?.outerHTML.slice(0, 200)} lies over it`;
}

window.inPage = {
  run: (source) => new Function(`return (${source})()`)(),
  /** Waits until an element holds still with nothing over it, and answers where that is in the tab. */
  async locate(selector, options) {
    const deadline = now() + (options.timeout ?? 10_000);
    let before = null;
    for (;;) {
      const point = getPoint(find(selector), options);
      if (String(point) === String(before) && Array.isArray(point)) {
        const frame = window.frameElement.getBoundingClientRect();
        return [Math.round(frame.left + point[0]), Math.round(frame.top + point[1])];
      }
      if (now() > deadline) {
        throw new Error(`${selector} can't be reached: ${point}`);
      }
      before = point;
      await drawn();
    }
  },
  /** A click with another button than the left one, for drivers that can't do that. */
  pressButton(selector, button, options) {
    const [clientX, clientY] = getPoint(find(selector), options);
    const target = document.elementFromPoint(clientX, clientY);
    for (const type of [
      'pointerdown',
      'mousedown',
      ...(button === 2 ? ['contextmenu'] : []),
      'pointerup',
      'mouseup',
    ]) {
      const Event = type.startsWith('pointer') ? PointerEvent : MouseEvent;
      const buttons = type.endsWith('up') ? 0 : button === 2 ? 2 : 4;
      const at = { clientX, clientY, button, buttons, pointerType: 'mouse' };
      const goesOn = target.dispatchEvent(
        new Event(type, { bubbles: true, cancelable: true, composed: true, ...at }),
      );
      if (type === 'mousedown' && goesOn) {
        target.closest('a[href], button, input, textarea, [tabindex]')?.focus();
      }
    }
  },
  focus(selector) {
    find(selector).focus();
  },
  selectText(selector) {
    find(selector).select();
  },
  fill(selector, text) {
    const input = find(selector);
    input.focus();
    input.select();
    document.execCommand(text ? 'insertText' : 'delete', false, text);
  },
  insertText(text) {
    document.execCommand('insertText', false, text);
  },
  selectOption(selector, values) {
    const select = find(selector);
    for (const option of select.options) {
      option.selected = values.includes(option.value) || values.includes(option.label);
    }
    select.dispatchEvent(new Event('input', { bubbles: true }));
    select.dispatchEvent(new Event('change', { bubbles: true }));
  },
  setInputFiles(selector, files) {
    const input = find(selector);
    const chosen = new DataTransfer();
    for (const { name, mimeType, base64 } of files) {
      const bytes = Uint8Array.from(atob(base64), (char) => char.charCodeAt(0));
      chosen.items.add(new File([bytes], name, { type: mimeType }));
    }
    input.files = chosen.files;
    input.dispatchEvent(new Event('input', { bubbles: true }));
    input.dispatchEvent(new Event('change', { bubbles: true }));
  },
};

// Around the page of the test is room for what is pulled out of it.
const { head } = window.top.document;
if (!head.querySelector('[data-room]')) {
  head.insertAdjacentHTML('beforeend', '<style data-room>[data-scale] { margin: 250px !important; }</style>');
}
