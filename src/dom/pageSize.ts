import { supports } from '../core/env/environment';
import { Dova, extendRoot } from '../core/namespace';

/** The page's own measures, and those of the part of it that can be seen. */
export const pageSize = {
  getViewportWidth: (): number => window.innerWidth,
  getViewportHeight: (): number => window.innerHeight,
  getDocumentWidth: (): number => Math.max(root().scrollWidth, window.innerWidth),
  getDocumentHeight: (): number => Math.max(root().scrollHeight, window.innerHeight),
  /** How far the user has zoomed in with two fingers. */
  getViewportTouchScale: (_force?: boolean): number => window.visualViewport?.scale ?? 1,
  /** Device pixels of one pixel of the page. */
  getViewportScale(): number {
    const touch = pageSize.getViewportTouchScale();
    return (Dova.isiOS || Dova.isAndroid ? 1 : window.devicePixelRatio) * touch;
  },
  _onWindowResize(): void {},
  _onWindowFocusChange(): void {},
};

/**
 * Where the seen part of the window begins and ends. A keyboard on the screen lies over the rest, and leaves the window as
 * high as it is. Who has magnified the page can move to all of it.
 */
export function getSeenEnds(): [top: number, bottom: number] {
  const { visualViewport: view, innerHeight } = window;
  return view?.scale === 1
    ? [view.offsetTop, Math.min(innerHeight, Math.ceil(view.offsetTop + view.height))]
    : [0, innerHeight];
}

const root = () => (document.compatMode === 'CSS1Compat' ? document.documentElement : document.body);

/** Whether people can get to what lies below the part of the page that they see. */
export const canPageScroll = (): boolean =>
  [document.documentElement, document.body].every((node) => getComputedStyle(node).overflowY !== 'hidden');

let scrollbarSize: { width: number; height: number } | undefined;

/** What scroll bars take of an element, in whole pixels: 0 where they lie over the content. */
export function getScrollbarSize(force?: boolean): { width: number; height: number } {
  if (!scrollbarSize || force) {
    const probe = document.createElement('div');
    probe.style.cssText = 'position:absolute;top:-1000px;width:100px;height:100px;overflow:scroll';
    const inside = probe.appendChild(document.createElement('div'));
    inside.style.height = '100%';
    document.body.append(probe);
    const { width, height } = getComputedStyle(inside);
    // In a magnified page they end within a pixel.
    const take = (room: string) => Math.max(0, Math.ceil(99.99 - Number.parseFloat(room)));
    scrollbarSize = { width: take(width), height: take(height) };
    probe.remove();
  }
  return scrollbarSize;
}

extendRoot({ getScrollbarSize });
// Known only now that something can be measured.
Object.defineProperty(supports, 'touchScroll', { get: () => 0, configurable: true });
