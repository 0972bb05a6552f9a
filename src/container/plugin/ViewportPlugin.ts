import { flushRenderConfigs } from '../../component/renderConfigs';
import { restoreTabStops } from '../../component/tabStops';
import { define, override } from '../../core/class/define';
import type { AnyClass } from '../../core/class/types';
import { raise } from '../../core/lang';
import { Dova } from '../../core/namespace';
import { getBody } from '../../dom/lookups';
import { getScrollbarSize, pageSize } from '../../dom/pageSize';
import { GlobalEvents } from '../../event/GlobalEvents';
import { SizeModel } from '../../layout/SizeModel';
import { ResponsivePlugin } from './ResponsivePlugin';

const documentEl = () => document.documentElement;

/** What makes a container fill the window. It takes the document's body as its element. */
const members: Record<string, any> = {
  isViewport: true,
  preserveElOnDestroy: true,

  initComponent(this: any) {
    this.callParent();
    this.setupViewport();
  },

  getSizeModel() {
    const { configured } = SizeModel;
    return configured.pairsByHeightOrdinal[configured.ordinal];
  },

  handleViewportResize(this: any) {
    const [width, height] = [pageSize.getViewportWidth(), pageSize.getViewportHeight()];
    if (width !== this.width || height !== this.height) {
      this.setSize(width, height);
    }
  },

  setupViewport(this: any) {
    if (!document.body) {
      raise(`${this.id} fills the page's body, which isn't there yet: make it in Dova.onReady(() => { … })`);
    }
    const el = getBody() as any;
    const { dom } = el;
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
    this.width = undefined;
    this.height = undefined;
    this.initialViewportWidth = pageSize.getViewportWidth();
    this.initialViewportHeight = pageSize.getViewportHeight();
    this.mon(GlobalEvents, 'resize', this.handleViewportResize, this);
  },

  afterLayout(this: any, layout: any) {
    if (Dova.supports.Touch) {
      document.body.scrollTop = 0;
    }
    this.callParent([layout]);
  },

  onRender(this: any, container: any, position: any) {
    this.callParent([container, position]);
    const scroller = this.getScrollable();
    getBody().toggleCls('w-viewport-still', !scroller);
    Dova.setViewportScroller(scroller ?? { element: getBody(), x: false, y: false });
    const overflowEl = this.getOverflowEl();
    if (overflowEl?.dom !== document.body) {
      getBody().setStyle('overflow', 'hidden');
    }
    this.width = this.initialViewportWidth;
    this.height = this.initialViewportHeight;
    this.initialViewportWidth = undefined;
    this.initialViewportHeight = undefined;
  },

  /** What the viewport says holds for the whole page. */
  initInheritedState(this: any, _state: any, _inner: any) {
    const root = Dova.rootInheritedState;
    root.invalid = undefined;
    this.inheritedState = root;
    this.inheritedStateInner = Object.create(root);
    this.callParent([root, this.inheritedStateInner]);
  },

  doDestroy(this: any) {
    const { rootInheritedState } = Dova;
    for (const name of Object.keys(rootInheritedState)) {
      if (name !== 'rtl') {
        delete rootInheritedState[name];
      }
    }
    const { el, formerBody, viewportCls } = this;
    if (this.rendered) {
      this.removeUIFromElement();
      el.removeCls(this.baseCls);
    }
    documentEl().classList.remove(viewportCls);
    this.callParent();
    releaseBody(el, formerBody);
  },

  addMeta(name: string, content: string) {
    const meta = document.createElement('meta');
    meta.setAttribute('name', name);
    meta.setAttribute('content', content);
    document.head.appendChild(meta);
  },

  applyTargetCls(this: any, cls: string) {
    if (this.el === this.getTargetEl()) {
      this.el.addCls(cls);
    } else {
      this.callParent([cls]);
    }
  },

  disableTabbing(this: any) {
    this.disabledStops = [...(this.disabledStops ?? []), getBody().saveTabbableState({ skipSelf: true })];
  },

  enableTabbing(this: any) {
    restoreTabStops(this.disabledStops?.pop());
  },
};

/** Leaves the body to the next viewport as this one has found it. */
function releaseBody(el: any, { classes, attributes }: any): void {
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
  for (const name of [...dom.classList]) {
    if (!classes.has(name)) {
      dom.classList.remove(name);
    }
  }
  dom.style.overflow = '';
}

/** Makes any container the page's viewport. */
export class ViewportPlugin extends ResponsivePlugin {
  static {
    define(this, 'Dova.plugin.Viewport', { alias: 'plugin.viewport' });
  }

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
