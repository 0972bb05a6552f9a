import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { get } from '../dom/lookups';

/** What is known of a drag: the source is an element, or has one. */
export interface DragInfo {
  source: any;
}

/** Tells which element moves with the pointer: none. */
export class NoProxy extends Base {
  static {
    define(this, 'Dova.drag.proxy.None', { alias: 'drag.proxy.none' });
  }

  getElement(_info: DragInfo): any {
    return null;
  }
}

/** Lets the source's own element move. */
export class OriginalProxy extends NoProxy {
  static {
    define(this, 'Dova.drag.proxy.Original', { alias: 'drag.proxy.original' });
  }

  override getElement({ source }: DragInfo): any {
    return get(source);
  }
}
