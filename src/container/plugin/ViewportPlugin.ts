import { ComponentManager } from '../../component/ComponentManager';
import { flushRenderConfigs } from '../../component/renderConfigs';
import { define, override } from '../../core/class/define';
import type { AnyClass } from '../../core/class/types';
import { destroy, raise } from '../../core/lang';
import { Dova } from '../../core/namespace';
import { get, getBody } from '../../dom/lookups';
import { getScrollbarSize, pageSize } from '../../dom/pageSize';
import { GlobalEvents } from '../../event/GlobalEvents';
import { SizeModel } from '../../layout/SizeModel';
import { Scroller } from '../../scroll/Scroller';
import type { Container } from '../Container';
import { ResponsivePlugin } from './ResponsivePlugin';

const documentEl = () => document.documentElement;

/** A container with the members below. */
interface Host extends Container {
  viewportCls: string;
  /** What the body had before the viewport took it; null once it has left it. */
  formerBody: { classes: Set<string>; attributes: [name: string, value: string | null][] } | null;
  /** Holds a page that doesn't scroll. */
  stillScroller?: Scroller | null;
  /** The size that the first layout gets. */
  initialViewportWidth?: number;
  initialViewportHeight?: number;
  /** The tab stops taken away by each `disableTabbing` that still holds. */
  disabledStops?: Node[][];
  setupViewport(): void;
  leaveBody(): void;
  handleViewportResize(): void;
  addMeta(name: string, content: string): void;
}

/** What makes a container fill the window. It takes the document's body as its element. */
const members: Record<string, any> = {
  isViewport: true,
  preserveElOnDestroy: true,

  initComponent(this: Host) {
    this.callParent();
    this.setupViewport();
  },

  getSizeModel() {
    const { configured } = SizeModel;
    return configured.pairsByHeightOrdinal[configured.ordinal];
  },

  handleViewportResize(this: Host) {
    const [width, height] = [pageSize.getViewportWidth(), pageSize.getViewportHeight()];
    if (width !== this.width || height !== this.height) {
      this.setSize(width, height);
    }
  },

  setupViewport(this: Host) {
    if (!document.body) {
      raise(`${this.id} fills the page's body, which isn't there yet: make it in Dova.onReady(() => { … })`);
    }
    const el = getBody();
    const { dom } = el;
    // The one that it takes the place of may be destroyed later.
    ComponentManager.get(dom.getAttribute('data-componentid') ?? '')?.leaveBody?.();
    const attributes: Record<string, string> = { 'data-componentid': this.id };
    if (!dom.id) {
      attributes.id = this.id;
    }
    if (!this.ariaStaticRoles[this.ariaRole]) {
      attributes.role = this.ariaRole;
    }
    this.formerBody = {
      classes: new Set(dom.classList),
      attributes: Object.keys(attributes).map((name) => [name, dom.getAttribute(name)]),
    };
    for (const name of Object.keys(attributes)) {
      dom.setAttribute(name, attributes[name]);
    }
    documentEl().classList.add(this.viewportCls);
    // No layout sizes the body: it is as large as the window.
    el.setWidth = () => el;
    el.setHeight = () => el;
    this.el = el;
    this.allowDomMove = false;
    this.renderTo = el;
    if (Dova.supports.Touch) {
      this.addMeta('apple-mobile-web-app-capable', 'yes');
    }
    getScrollbarSize();
    this.width = this.height = undefined as never;
    this.initialViewportWidth = pageSize.getViewportWidth();
    this.initialViewportHeight = pageSize.getViewportHeight();
    this.mon(GlobalEvents, 'resize', this.handleViewportResize, this);
  },

  /** The page scrolls, as it does without a viewport: what floats goes along. */
  getOverflowEl(this: Host) {
    const overflowEl = this.callParent();
    return overflowEl === this.el ? get(documentEl()) : overflowEl;
  },

  afterLayout(this: Host, layout: any) {
    if (Dova.supports.Touch) {
      document.body.scrollTop = 0;
    }
    this.callParent([layout]);
  },

  onRender(this: Host, container: any, position: any) {
    this.callParent([container, position]);
    const scroller = this.getScrollable();
    getBody().toggleCls('w-viewport-still', !scroller);
    Dova.setViewportScroller(scroller ?? { element: getBody(), x: false, y: false });
    this.stillScroller = scroller ? null : Scroller.viewport;
    if (this.getOverflowEl()?.dom !== documentEl()) {
      getBody().setStyle('overflow', 'hidden');
    }
    this.width = this.initialViewportWidth as number;
    this.height = this.initialViewportHeight as number;
    this.initialViewportWidth = undefined;
    this.initialViewportHeight = undefined;
  },

  /** What the viewport says holds for the whole page. */
  initInheritedState(this: Host, _state: any, _inner: any) {
    const root = Dova.rootInheritedState;
    root.invalid = undefined;
    this.inheritedState = root;
    this.inheritedStateInner = Object.create(root);
    this.callParent([root, this.inheritedStateInner]);
  },

  doDestroy(this: Host) {
    this.leaveBody();
    const { el } = this;
    const { component } = el;
    const classes = [...el.dom.classList];
    this.callParent();
    if (component !== this) {
      // Another one has the body by now.
      el.component = component;
      el.addCls(classes);
    }
  },

  /** Leaves the body to the next viewport as this one has found it. */
  leaveBody(this: Host) {
    const { el, formerBody, viewportCls } = this;
    if (!formerBody) {
      return;
    }
    this.formerBody = null;
    this.stillScroller = destroy(this.stillScroller);
    const { rootInheritedState } = Dova;
    for (const name of Object.keys(rootInheritedState)) {
      if (name !== 'rtl') {
        delete rootInheritedState[name];
      }
    }
    if (this.rendered) {
      this.removeUIFromElement();
      el.removeCls(this.baseCls);
    }
    documentEl().classList.remove(viewportCls);
    releaseBody(el, formerBody);
  },

  addMeta(name: string, content: string) {
    const meta = document.createElement('meta');
    meta.setAttribute('name', name);
    meta.setAttribute('content', content);
    document.head.appendChild(meta);
  },

  applyTargetCls(this: Host, cls: string) {
    if (this.el === this.getTargetEl()) {
      this.el.addCls(cls);
    } else {
      this.callParent([cls]);
    }
  },

  disableTabbing(this: Host) {
    this.disabledStops = [...(this.disabledStops ?? []), getBody().saveTabbableState({ skipSelf: true })];
  },
};

function releaseBody(el: any, { classes, attributes }: NonNullable<Host['formerBody']>): void {
  const { dom } = el;
  delete el.setWidth;
  delete el.setHeight;
  for (const [name, value] of attributes) {
    if (value === null) {
      dom.removeAttribute(name);
    } else {
      dom.setAttribute(name, value);
    }
  }
  el.removeCls([...dom.classList].filter((name) => !classes.has(name)));
  dom.style.overflow = '';
  documentEl().style.overflow = '';
}

/** Makes any container the page's viewport. */
export class ViewportPlugin extends ResponsivePlugin {
  static {
    define(this, 'Dova.plugin.Viewport', { alias: 'plugin.viewport' });
  }

  declare cmp: Host;

  /** Gives a class or a single component what viewports have. */
  static decorate(target: AnyClass | any): void {
    const host = typeof target === 'function' ? target.prototype : target;
    const { ariaRole, viewportCls } = host;
    override(target, {
      ...members,
      ariaRole: ariaRole && ariaRole !== 'presentation' ? ariaRole : 'application',
      viewportCls: viewportCls ?? 'w-viewport',
    });
  }

  decorate(target: AnyClass | any): void {
    ViewportPlugin.decorate(target);
  }

  setCmp(component: any): void {
    this.cmp = component;
    if (!component.isViewport) {
      this.decorate(component);
      flushRenderConfigs(component);
      component.setupViewport();
    }
  }

  override updateResponsiveState(): void {
    this.cmp.handleViewportResize();
    super.updateResponsiveState();
  }
}
