import type { Container } from '../container/Container';
import { define } from '../core/class/define';
import { Evented } from '../core/Evented';
import { isNumber, isObject, isString, id as makeId } from '../core/lang';
import { Dova } from '../core/namespace';
import { DomHelper } from '../dom/DomHelper';
import type { DovaElement } from '../dom/DovaElement';
import { setUpDocument } from '../dom/documentSetup';
import { addUnits, parseBox } from '../dom/elementStyles';
import { get, getDetachedBody, getDom } from '../dom/lookups';
import { elementCache } from '../dom/nodeRecords';
import type { DovaEvent } from '../event/DovaEvent';
import { Layout } from '../layout/Layout';
import type { LayoutItemOptions } from '../layout/types';
import { Bindable, type BindableOptions } from './Bindable';
import { Component, type ComponentOptions } from './Component';
import { ComponentManager } from './ComponentManager';
import { Inheritable } from './Inheritable';

/** An element described: its tag, classes, listeners by method name, and what it holds. */
interface WidgetElement {
  reference?: string;
  tag?: string;
  cls?: string;
  style?: any;
  listeners?: Record<string, string>;
  children?: WidgetElement[];
  [attribute: string]: any;
}

/** What a light component can be configured with. */
export interface WidgetOptions extends BindableOptions, LayoutItemOptions {
  id: string;
  itemId: string;
  baseCls: string | null;
  cls: string | null;
  ui: string | null;
  style: string | Record<string, string | number> | null;
  width: number | string | null;
  height: number | string | null;
  margin: ComponentOptions['margin'] | null;
  hidden: boolean | null;
  floated: boolean | null;
  /** Element, or its id, that the widget is put into at once. */
  renderTo: any;
  listeners: Record<string, any> | null;
}

export interface Widget
  extends Omit<WidgetOptions, keyof BindableOptions | 'listeners'>,
    Bindable,
    Inheritable {
  listeners: any;
  getBaseCls(): string | null;
  setBaseCls(cls: string | null): this;
  getCls(): string | null;
  setCls(cls: string | null): this;
  getUi(): string | null;
  setUi(ui: string | null): this;
  getStyle(): WidgetOptions['style'];
  setStyle(style: WidgetOptions['style']): this;
  getWidth(): WidgetOptions['width'];
  setWidth(width: WidgetOptions['width']): this;
  getHeight(): WidgetOptions['height'];
  setHeight(height: WidgetOptions['height']): this;
  getHidden(): boolean | null;
  setHidden(hidden: boolean | null): this;
  getFloated(): boolean | null;
  setFloated(floated: boolean | null): this;
  getRenderTo(): any;
  getRefOwner(): any;
  getSizeModel(ownerCtSizeModel?: any): any;
  getMargin(): WidgetOptions['margin'];
  setMargin(margin: WidgetOptions['margin']): this;
  restoreMargin(): void;
  up(selector?: any, limit?: any): any;
  is(selector: string): boolean;
  isWType(wtype: string, shallow?: boolean): boolean;
  isAncestor(component: any): boolean;
  onFocusEnter(event: DovaEvent): void;
  onFocusLeave(event: DovaEvent): void;
}

/** The elements of a class, and where those stand that instances refer to or listen on. */
interface WidgetElements {
  node: Element;
  parts: { path: number[]; reference?: string; listeners?: Record<string, string> }[];
}

const elementsByClass = new WeakMap<object, WidgetElements>();

/** Makes the members that a class's references name. Most instances never need the wrappers of their inner elements. */
function defineReferences(members: object, { parts }: WidgetElements): void {
  for (const { reference } of parts) {
    if (reference && reference !== 'element') {
      Object.defineProperty(members, reference, {
        get(this: Widget) {
          const element = get(this.partNodes?.[reference]);
          if (element) {
            element.skipGarbageCollection = true;
            this.addElementReferenceOnDemand(reference, element);
          }
          return element;
        },
        set(this: Widget, value: unknown) {
          Object.defineProperty(this, reference, { value, writable: true, configurable: true });
        },
        configurable: true,
      });
    }
  }
}

function makeElements({ element, template = [] }: any): WidgetElements {
  const parts: WidgetElements['parts'] = [];
  const make = (given: WidgetElement | string, path: number[]): Node => {
    if (isString(given)) {
      return document.createTextNode(given);
    }
    const { reference, tag = 'div', cls, style, listeners, children = [], text, html, ...attributes } = given;
    const node = document.createElement(tag);
    for (const name of Object.keys(attributes)) {
      node.setAttribute(name, attributes[name]);
    }
    if (cls) {
      node.className = isString(cls) ? cls : (cls as any).join(' ');
    }
    if (text !== undefined) {
      node.textContent = text;
    } else if (html !== undefined) {
      node.innerHTML = html;
    }
    DomHelper.applyStyles(node, style);
    for (const child of children) {
      node.append(make(child, [...path, node.childNodes.length]));
    }
    if (reference || listeners) {
      parts.push({ path, reference, listeners });
    }
    return node;
  };
  const node = make({ ...element, children: [...(element.children ?? []), ...template] }, []) as Element;
  return { node, parts };
}

const nodeAt = (root: Node, path: readonly number[]): any =>
  path.reduce((node, index) => node.childNodes[index] as Node, root);

const elementEvents = new Set(['painted', 'resize']);
const borrowed = [
  'getSizeModel',
  'restoreMargin',
  'unitizeBox',
  'up',
  'isAncestor',
  'onFocusEnter',
  'handOnOrigin',
  'noteOrigin',
  'onFocusLeave',
  'getRefOwner',
  'isWType',
  'is',
] as const;

/** A light component: its element is there from the start, and the document lays it out. */
export class Widget extends Evented {
  static {
    define(this, 'Dova.Widget', {
      alternateClassName: 'Dova.Gadget',
      wtype: 'widget',
      mixins: { inheritable: Inheritable, bindable: Bindable },
      $configStrict: false,
      isWidget: true,
      isComponent: true,
      liquidLayout: true,
      rendered: true,
      rendering: true,
      hidden: false,
      hideMode: 'display',
      element: { reference: 'element' },
      cachedConfig: { baseCls: null, cls: null },
      config: {
        width: null,
        height: null,
        margin: null,
        style: null,
        ui: null,
        floated: null,
        renderTo: null,
        hidden: null,
      },
      floatedCls: 'w-floating',
    });
  }

  declare readonly isWidget: true;
  declare element: DovaElement;
  declare el: DovaElement;
  declare ariaEl: DovaElement;
  declare hidden: boolean;
  declare template?: WidgetElement[];
  /** The nodes that the class's references name. */
  declare partNodes: Record<string, HTMLElement>;
  declare readonly wtype: string;
  declare readonly isComponent: true;
  declare reference: string | null;
  declare ownerCt: Container | null;
  declare ownerLayout: Layout | null;
  declare componentLayout?: Layout;
  declare floating?: boolean;
  declare floatedCls: string;
  declare rendered: boolean;
  /** Until the widget has its place. */
  declare rendering: boolean;
  declare isDetached?: boolean;

  constructor(options?: Partial<WidgetOptions>) {
    super(options);
  }

  override construct(config: any = {}, ..._more: any[]): void {
    this.initialConfig = config;
    this.id = config.id ?? makeId(null, `${this.wtype ?? 'widget'}-`);
    this.initElement();
    super.construct(config);
    ComponentManager.register(this);
    const renderTo = this.getRenderTo();
    if (renderTo) {
      this.render(renderTo);
    }
  }

  /** Takes a copy of the elements that the class describes, with a member for each that has a reference. */
  private initElement(): void {
    const { self, id } = this;
    let elements = elementsByClass.get(self);
    if (!elements) {
      elements = makeElements(self.prototype);
      elementsByClass.set(self, elements);
      defineReferences(self.prototype, elements);
    }
    const node = elements.node.cloneNode(true) as HTMLElement;
    node.setAttribute('id', id);
    node.setAttribute('data-componentid', id);
    this.el = get(node);
    this.el.component = this;
    this.partNodes = {};
    for (const { path, reference, listeners } of elements.parts) {
      const part = nodeAt(node, path);
      this.partNodes[reference ?? `part${path}`] = part;
      if (listeners) {
        const element = get(part);
        element.skipGarbageCollection = true;
        for (const event in listeners) {
          element.on(event, listeners[event], this);
        }
      }
    }
    this.element = this.el;
    this.ariaEl = this.el;
    this.element.skipGarbageCollection = true;
  }

  /** Called once for each class, by its first instance: what shared defaults have done to its elements is for all. */
  onDefaultsCached(): void {
    const { parts } = elementsByClass.get(this.self) as WidgetElements;
    const node = this.element.dom.cloneNode(true);
    for (const { path } of parts) {
      nodeAt(node, path).removeAttribute('id');
    }
    elementsByClass.set(this.self, { node, parts });
  }

  addElementReference(name: string, element: any): void {
    (this as any)[name] = element;
  }

  addElementReferenceOnDemand(name: string, element: any): void {
    this.addElementReference(name, element);
  }

  // ---- Options

  updateBaseCls(cls: string | null, old?: string | null): void {
    this.element.replaceCls(old, cls);
  }

  updateCls(cls: string | null, old?: string | null): void {
    this.element.replaceCls(old, cls);
  }

  updateUi(ui: string | null, old?: string | null): void {
    const prefix = this.getBaseCls() ?? 'w-widget';
    this.element.replaceCls(old && `${prefix}-${old}`, ui && `${prefix}-${ui}`);
  }

  updateStyle(style: any): void {
    this.element.applyStyles(style);
  }

  // Layouts read these as members, as they do with other items.

  updateWidth(width: any): void {
    this.width = width;
    this.element.setStyle('width', addUnits(width));
    this.ownerCt?.updateLayout();
  }

  updateHeight(height: any): void {
    this.height = height;
    this.element.setStyle('height', addUnits(height));
    this.ownerCt?.updateLayout();
  }

  updateMargin(margin: WidgetOptions['margin']): void {
    this.margin = margin;
    this.restoreMargin();
  }

  updateFloated(floated: boolean | null): void {
    this.element.toggleCls(this.floatedCls, !!floated);
  }

  updateHidden(hidden: boolean | null): void {
    // Layouts pass it over.
    const changes = this.hidden !== !!hidden;
    this.hidden = !!hidden;
    this.element.toggleCls('w-hidden-display', this.hidden);
    if (changes) {
      this.updateLayout();
    }
  }

  getId(): string {
    return this.id;
  }

  getItemId(): string {
    return this.itemId ?? this.id;
  }

  getEl(): any {
    return this.element;
  }

  getFocusEl(): any {
    return this.element;
  }

  getTargetEl(): any {
    return this.element;
  }

  addCls(...names: any[]): void {
    this.element.addCls(names.flat());
  }

  removeCls(...names: any[]): void {
    this.element.removeCls(names.flat());
  }

  addClsWithUI(classes: any): void {
    this.element.addCls(classes);
  }

  removeClsWithUI(classes: any): void {
    this.element.removeCls(classes);
  }

  getTdType(): string {
    return this.wtype;
  }

  getTdCls(): string {
    return `w-${this.getTdType()}-${this.getUi() || 'default'}-cell`;
  }

  isVisible(deep?: boolean): boolean {
    return this.element.isVisible(deep);
  }

  // ---- What layouts ask of all their items

  setHiddenState(hidden: boolean): void {
    this.setHidden(hidden);
  }

  setSize(given: any, height?: any): this {
    const size = isObject(given) ? (given as any) : { width: given, height };
    this.setWidth(size.width ?? this.getWidth());
    this.setHeight(size.height ?? this.getHeight());
    this.updateLayout();
    return this;
  }

  show(): this {
    this.element.show();
    return this.setHidden(false);
  }

  hide(): this {
    return this.setHidden(true);
  }

  // ---- Among components

  render(container: any, position?: number): void {
    setUpDocument();
    const target = getDom(container);
    if (!this.ownerCt || this.floating) {
      this.element.addCls('w-border-box');
      if (Dova.scopeCss) {
        this.element.addCls('w-body');
      }
    }
    target.insertBefore(this.element.dom, (isNumber(position) && target.childNodes[position]) || null);
    this.finishRender();
  }

  finishRender(): void {
    if (this.rendering) {
      this.rendering = false;
      this.initBindable();
    }
  }

  getComponentLayout(): any {
    if (!this.componentLayout) {
      this.componentLayout = Layout.create('autocomponent') as Layout;
      this.componentLayout.setOwner(this as unknown as Component);
    }
    return this.componentLayout;
  }

  beforeLayout(): void {}
  afterComponentLayout(): void {}

  updateLayout(): void {
    this.getRefOwner()?.updateLayout();
  }

  isLayoutChild(container: any): boolean {
    const owner = this.getRefOwner();
    return !!owner && (owner === container || owner.isLayoutChild(container));
  }

  onAdded(container: Container, _position?: number, instanced?: boolean): void {
    this.ownerCt = container;
    this.onInheritedAdd(this, instanced);
    if (this.reference) {
      ComponentManager.markReferencesDirty();
    }
    if (!this.rendering) {
      this.rebind();
    }
  }

  onRemoved(destroying?: boolean): void {
    if (!destroying) {
      this.removeBindings();
    }
    this.dropReference();
    this.onInheritedRemove(destroying);
    this.ownerCt = null;
    this.ownerLayout = null;
  }

  setPosition(x: number, y: number): void {
    this.element.setLocalXY(x, y);
  }

  parseBox(box: any): any {
    return parseBox(box);
  }

  getAnimationProps(): object {
    return {};
  }

  detachFromBody(): void {
    getDetachedBody().dom.appendChild(this.element.dom);
    this.isDetached = true;
  }

  reattachToBody(): void {
    this.isDetached = false;
  }

  /** What the method names of listeners are looked up on. */
  override resolveListenerScope(scope?: any, method?: string): any {
    return Bindable.prototype.resolveListenerScope.call(this, scope, method);
  }

  override doAddListener(event: string, fn: any, scope?: any, ...more: any[]): boolean {
    if (elementEvents.has(event)) {
      this.element.doAddListener(event, fn, scope ?? this, ...more);
    }
    return super.doAddListener(event, fn, scope, ...more);
  }

  override doRemoveListener(event: string, fn: any, scope?: any): boolean {
    if (elementEvents.has(event)) {
      this.element?.doRemoveListener(event, fn, scope ?? this);
    }
    return super.doRemoveListener(event, fn, scope);
  }

  override destroy(): void {
    if (this.destroyed || this.destroying) {
      return;
    }
    this.destroying = true;
    this.ownerCt?.remove?.(this, false);
    ComponentManager.unregister(this);
    this.removeBindings();
    this.destroyBindable();
    this.componentLayout?.destroy();
    for (const { id } of Object.values(this.partNodes)) {
      // Most of them have never had a wrapper.
      elementCache[id]?.destroy();
    }
    this.partNodes = {};
    this.destroying = false;
    super.destroy();
  }
}

for (const name of borrowed) {
  Object.defineProperty(Widget.prototype, name, {
    value: (Component.prototype as any)[name],
    writable: true,
    configurable: true,
  });
}

declare module './widgets' {
  interface Widgets {
    widget: { type: Widget; options: WidgetOptions };
  }
}
