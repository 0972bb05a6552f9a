import { Component, type ComponentOptions } from '../component/Component';
import { define } from '../core/class/define';
import { XTemplate } from '../core/text/XTemplate';
import type { DovaElement } from '../dom/DovaElement';
import { getDetachedBody, getDom } from '../dom/lookups';

type Callback = ((this: any) => unknown) | null;

/** What a drag source shows beside the pointer. A source may bring its own. */
export interface DragProxy {
  show(): unknown;
  hide(clear?: boolean): unknown;
  /** Tells by a class whether a drop would be accepted; none means no. */
  setStatus(cls?: string | null): unknown;
  /** Shows markup or an element. */
  update(content: any): unknown;
  /** Goes back to a place in the page, if there is one, and calls back. */
  repair(xy: readonly number[] | false | null | undefined, callback?: Callback, scope?: any): unknown;
  /** Ends a repair that is under way. */
  stop?(): unknown;
  destroy?(): unknown;
}

export interface StatusProxyOptions extends ComponentOptions {
  dropAllowed: string;
  dropNotAllowed: string;
  repairCls: string;
  /** Lets a refused proxy fly back. */
  animRepair: boolean;
  /** Milliseconds of the flight: 500 by default. */
  repairDuration: number;
}

export interface StatusProxy extends Omit<StatusProxyOptions, keyof ComponentOptions> {}

/** A note beside the pointer: what is dragged, and whether it can be dropped there. */
export class StatusProxy extends Component {
  static {
    define(this, 'Dova.dd.StatusProxy', {
      dropAllowed: 'w-dd-drop-ok',
      dropNotAllowed: 'w-dd-drop-nodrop',
      dropStatus: 'w-dd-drop-nodrop',
      repairCls: 'w-dd-drag-repair',
      animRepair: false,
      ariaRole: 'presentation',
      skipLayout: true,
      alignOnScroll: false,
      // The note lies over everything, and what is active stays so.
      alwaysOnTop: true,
      activatable: false,
      focusOnToFront: false,
      childEls: ['ghost'],
      renderTpl: new XTemplate(
        '<div class="w-dd-drop-icon" role="presentation"></div>',
        '<div id="{id:htmlEncode}-ghost" data-ref="ghost" class="w-dd-drag-ghost" role="presentation"></div>',
      ),
    });
  }

  declare dropStatus: string;
  declare ghost: DovaElement;
  declare private isRepairing?: boolean;
  declare private callback?: Callback;
  declare private scope?: unknown;

  constructor(options?: Partial<StatusProxyOptions>) {
    super(options);
  }

  override construct(config: Partial<StatusProxyOptions> = {}): void {
    const { cls } = config;
    super.construct({
      ...config,
      hideMode: 'visibility',
      hidden: true,
      floating: true,
      shadow: config.shadow ?? false,
      cls: ['w-dd-drag-proxy', this.dropNotAllowed, ...[cls ?? []].flat()],
      renderTo: getDetachedBody(),
    });
  }

  setStatus(cls?: string | null): void {
    const status = cls || this.dropNotAllowed;
    if (status !== this.dropStatus) {
      this.el.replaceCls(this.dropStatus, status);
      this.dropStatus = status;
    }
  }

  reset(clearGhost?: boolean): void {
    this.setStatus();
    if (clearGhost) {
      this.ghost.dom.textContent = '';
    }
  }

  override update(content: any): void {
    const { dom } = this.ghost;
    if (typeof content === 'string') {
      dom.innerHTML = content;
    } else {
      const node = getDom(content);
      node.style.margin = '0';
      dom.replaceChildren(node);
    }
    dom.firstElementChild?.style.setProperty('float', 'none');
  }

  getGhost(): DovaElement {
    return this.ghost;
  }

  override show(): this {
    return this.isVisible() ? this : super.show();
  }

  override hide(clear?: any): this {
    super.hide();
    if (clear === true) {
      this.reset(true);
    }
    // An unseen element, too, would make the page longer.
    this.el.setStyle('top', '-10000px');
    return this;
  }

  /** Puts the shadow where the element is. */
  sync(): void {
    this.el.syncUnderlays();
  }

  stop(): void {
    this.el.stopAnimation();
    // One that waits for its first frame ends without a word.
    this.afterRepair();
  }

  repair(xy?: readonly number[] | false | null, callback?: Callback, scope?: any): void {
    this.stop();
    Object.assign(this, { isRepairing: true, callback, scope });
    if (!xy || !this.animRepair) {
      this.afterRepair();
      return;
    }
    const { el } = this;
    const [x, y] = xy;
    el.addCls(this.repairCls);
    el.setUnderlaysVisible(false);
    el.animate({
      to: { x, y },
      duration: this.repairDuration || 500,
      easing: 'ease-out',
      stopAnimation: true,
      callback: this.afterRepair,
      scope: this,
    });
  }

  afterRepair(): void {
    if (!this.isRepairing) {
      return;
    }
    const { callback, scope } = this;
    this.isRepairing = false;
    this.callback = null;
    this.scope = null;
    this.hide(true);
    this.el.removeCls(this.repairCls);
    callback?.call(scope ?? this);
  }

  override doDestroy(): void {
    this.stop();
    super.doDestroy();
  }
}
