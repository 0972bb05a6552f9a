import { define } from '../core/class/define';
import { DomHelper } from './DomHelper';
import { DovaElement } from './DovaElement';
import { getDom, idOf } from './lookups';
import { elementCache } from './nodeRecords';

export interface LayerOptions {
  parentEl?: any;
  /** The description of a new node. */
  dh?: object;
  fixed?: boolean;
  id?: string;
  cls?: string;
  preventSync?: boolean;
  constrain?: boolean;
  hideMode?: 'display' | 'visibility' | 'offsets' | 'clip';
  useDisplay?: boolean;
  shadow?: boolean | string;
  shadowOffset?: number;
  shim?: boolean;
  hidden?: boolean;
}

/** An element made to lie above the page. */
export class Layer extends DovaElement {
  static {
    define(this, 'Dova.dom.Layer', { alternateClassName: 'Dova.Layer', isLayer: true });
  }

  declare readonly isLayer: true;
  declare constrain: boolean;
  declare shadowOffset: number;

  override construct(config: LayerOptions = {}, existing?: any): void {
    const { fixed, shadow, shim, hidden, hideMode } = config;
    const parent = getDom(config.parentEl) ?? document.body;
    const layerCls = fixed ? 'w-fixed-layer' : 'w-layer';
    let node = getDom(existing);
    if (!node) {
      node = DomHelper.append(parent, config.dh ?? { tag: 'div', cls: layerCls });
    } else if (!node.parentNode) {
      parent.appendChild(node);
    }
    if (config.id) {
      node.setAttribute('id', config.id);
    }
    // The layer becomes the node's only wrapper.
    const former = elementCache[idOf(node)];
    if (former) {
      delete elementCache[idOf(node)];
      former.dom = null;
    }
    super.construct(node);
    if (existing) {
      this.addCls(layerCls);
    }
    if (config.preventSync) {
      this.preventSync = true;
    }
    this.addCls(config.cls);
    this.constrain = config.constrain !== false;
    const mode = hideMode?.toUpperCase() as 'DISPLAY' | undefined;
    this.setVisibilityMode(
      mode ? DovaElement[mode] : config.useDisplay ? DovaElement.DISPLAY : DovaElement.VISIBILITY,
    );
    this.shadowOffset = shadow ? (config.shadowOffset ?? 4) : 0;
    if (shadow) {
      this.enableShadow({ offset: this.shadowOffset, fixed, ...(shadow === true ? {} : { mode: shadow }) });
    }
    if (shim) {
      this.enableShim({ fixed });
    }
    if (hidden === true) {
      this.hide();
    } else if (hidden === false) {
      this.show();
    }
  }
}
