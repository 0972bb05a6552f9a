import { os } from '../core/env/environment';
import { Dova, extendRoot } from '../core/namespace';
import { onInternalReady } from '../core/ready';
import { resolveTextNode } from '../event/Event';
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
function isSelectable(start: any): boolean {
  if (/^(?:input|textarea)$/i.test(start?.tagName)) {
    return true;
  }
  const guarded = start?.closest?.('.w-selectable,.w-unselectable');
  return !guarded || guarded.classList.contains('w-selectable');
}

extendRoot({
  isBorderBox: true,
  useShims: false,
  plainTableCls: 'w-table-plain',
  plainListCls: 'w-list-plain',
  /** Focus events reach listeners before the call that moves the focus returns. */
  asyncFocus: false,

  /** Listens on all elements that a selector finds: `{'a.more@click': handler}`. */
  addBehaviors(behaviors: Record<string, (...args: any[]) => unknown>): void {
    onInternalReady(() => {
      for (const key of Object.keys(behaviors)) {
        const [selector, event] = key.split('@');
        if (selector && event) {
          getDoc().select(selector, true).on(event, behaviors[key]);
        }
      }
    });
  },
});

onInternalReady(
  () => {
    getDoc().on('selectstart', (event: any) => {
      if (!isSelectable(resolveTextNode(event.target))) {
        event.stopEvent();
      }
    });
    getBody().addCls(environmentClasses());
  },
  null,
  { priority: 1500 },
);
