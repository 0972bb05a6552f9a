import { os } from '../core/env/environment';
import { Dova, extendRoot } from '../core/namespace';
import { onInternalReady } from '../core/ready';
import type { DovaEvent } from '../event/DovaEvent';
import { getBody, getDoc } from './lookups';

/** Classes that tell style sheets of the browser. */
function environmentClasses(): string[] {
  const { supports } = Dova;
  const classes: [when: unknown, name: string][] = [
    [!Dova.scopeCss, 'w-body'],
    [supports.Touch, 'w-touch'],
    [Dova.isEdge, 'w-edge'],
    [Dova.isGecko, 'w-gecko'],
    [Dova.isOpera, 'w-opera'],
    [Dova.isWebKit, 'w-webkit'],
    [Dova.isSafari, 'w-safari'],
    [Dova.isChrome, 'w-chrome'],
    [Dova.isMac, 'w-mac'],
    [Dova.isLinux, 'w-linux'],
    [os.deviceType, `w-${os.deviceType?.toLowerCase()}`],
  ];
  return classes.filter(([when]) => when).map(([, name]) => name);
}

/** Whether text may be selected from a node on. */
function isSelectable(node: any): boolean {
  if (/^(?:input|textarea)$/i.test(node.tagName)) {
    return true;
  }
  const guarded = node.closest?.('.w-selectable,.w-unselectable');
  return !guarded || guarded.classList.contains('w-selectable');
}

/** Tells style sheets whether people point or use the keyboard. Keys that go with a click don't count. */
function markInput({ type, key }: Partial<KeyboardEvent>): void {
  if (!/^(?:Shift|Control|Alt|Meta)$/.test(key ?? '')) {
    document.documentElement.classList.toggle('w-pointing', type === 'pointerdown');
  }
}

extendRoot({
  isBorderBox: true,
  /** Focus events reach listeners before the call that moves the focus returns. */
  asyncFocus: false,
  isSafari2: false,

  /** Listens on all elements that a selector finds: `{'a.more@click': handler}`. */
  addBehaviors(behaviors: Record<string, (...args: any[]) => unknown>): void {
    onInternalReady(() => {
      for (const key of Object.keys(behaviors)) {
        // A selector may hold the sign too.
        const at = key.lastIndexOf('@');
        if (at > 0) {
          getDoc()
            .select(key.slice(0, at), true)
            .on(key.slice(at + 1), behaviors[key]);
        }
      }
    });
  },
});

let isSetUp = false;

/** Readies the document, once: when the page is ready or, since layouts measure texts, as soon as somebody renders. */
export function setUpDocument(): void {
  if (isSetUp || !document.body) {
    return;
  }
  isSetUp = true;
  getDoc().on('selectstart', (event: DovaEvent) => {
    if (!isSelectable(event.target)) {
      event.stopEvent();
    }
  });
  getBody().addCls(environmentClasses());
  // Before anybody can stop them.
  window.addEventListener('pointerdown', markInput, true);
  window.addEventListener('keydown', markInput, true);
}

onInternalReady(setUpDocument, null, { priority: 1500 });
