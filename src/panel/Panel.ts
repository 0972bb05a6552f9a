import { toGlyph } from '../component/icon';
import { ProtoElement } from '../component/ProtoElement';
import { Container, type ContainerOptions, type ContainerTemplate } from '../container/Container';
import { DockingContainer } from '../container/DockingContainer';
import type { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { join } from '../core/class/join';
import type { ItemCollection } from '../core/collection/MixedCollection';
import type { DelayedTask } from '../core/DelayedTask';
import { destroy, isNumber, resumeLayouts, suspendLayouts } from '../core/lang';
import { Dova } from '../core/namespace';
import type { ListenerHandle } from '../core/Observable';
import { htmlDecode } from '../core/StringUtil';
import { markup } from '../core/text/markup';
import { XTemplate } from '../core/text/XTemplate';
import { DovaElement } from '../dom/DovaElement';
import type { Glyph } from '../dom/Glyph';
import type { KeyNav } from '../event/KeyNav';
import { isStacked, type Side } from '../layout/component/dockAxes';
import type { Splitter } from '../resizer/Splitter';
import type { Tab } from '../tab/Tab';
import type { Header } from './Header';
import { type Accessibility, accessibility } from './members/accessibility';
import { type Borders, borders } from './members/borders';
import { type Collapse, type CollapseStep, collapse } from './members/collapse';
import { type FloatedRegion, floatedRegion } from './members/floatedRegion';
import { type Ghost, ghost } from './members/ghost';
import { type HeaderMembers, headerMembers } from './members/header';
import { type Placeholder, placeholder } from './members/placeholder';
import { type ReExpander, reExpander } from './members/reExpander';
import { getToolbars } from './members/toolbars';
import type { PanelEvents, PanelOptions } from './options';
import type { Pinnable } from './Pinnable';
import type { Rotation, TextAlign, TitleIcon } from './Title';
import type { Tool } from './Tool';

export type { PanelEvents, PanelOptions };

type OwnOptions = Omit<PanelOptions, keyof ContainerOptions | 'header' | 'tools' | 'glyph' | 'dockedItems'>;

export interface Panel
  extends OwnOptions,
    Omit<DockingContainer, keyof Base | 'dockedItems'>,
    Accessibility,
    Omit<Borders, 'setBorder'>,
    Collapse,
    FloatedRegion,
    Omit<Ghost, 'initDraggable' | 'createGhost'>,
    HeaderMembers,
    Placeholder,
    ReExpander,
    Pinnable,
    TitleIcon {
  alwaysFramed: boolean;
  header: any;
  tools: any;
  glyph: Glyph | null;
  dockedItems: ItemCollection;
  /** The element that holds the items. */
  body: DovaElement;
  bodyWrap: DovaElement;
  headingEl?: DovaElement | null;
  createGhost(cls?: string): Record<string, any>;
  getTitle(): string | null;
  setTitle(title: string | null): this;
  getTitleAlign(): TextAlign;
  setTitleAlign(align: TextAlign): this;
  getTitleRotation(): Rotation | 'default';
  setTitleRotation(rotation: Rotation | 'default'): this;
  getHeaderPosition(): Side;
  setHeaderPosition(position: Side): this;
  getClosable(): boolean;
  setClosable(closable: boolean): this;
}

interface PanelTemplate extends ContainerTemplate {
  renderDockedItems(out: string[], values: any, behind: 0 | 1, toEl?: boolean): void;
}

const ownedNames = [
  'placeholder',
  'ghostPanel',
  'dd',
  'accordionHeaderKeyNav',
  'accordionBodyKeyNav',
  'defaultButtonKeyNav',
  'pointerLeaveListener',
  'ownerLayoutListener',
] as const;

/** A container with a title, tools, bars on its sides and a body. */
export class Panel extends Container {
  static {
    join(
      this,
      accessibility,
      borders,
      collapse,
      floatedRegion,
      ghost,
      headerMembers,
      placeholder,
      reExpander,
    );
    define(this, 'Dova.panel.Panel', {
      alternateClassName: 'Dova.Panel',
      wtype: 'panel',
      mixins: { docking: DockingContainer },
      isPanel: true,
      config: {
        title: null,
        icon: null,
        iconCls: null,
        glyph: null,
        iconAlign: 'left',
        titleAlign: 'left',
        titleRotation: 'default',
        headerPosition: 'top',
        closable: false,
      },
      baseCls: 'w-panel',
      componentLayout: 'dock',
      defaultBindProperty: 'title',
      contentPaddingProperty: 'bodyPadding',
      maskElement: 'el',
      preventHeader: false,
      closeAction: 'destroy',
      closeToolText: 'Close panel',
      border: true,
      frame: false,
      frameHeader: true,
      minButtonWidth: 75,
      manageHeight: true,
      shrinkWrapDock: false,
      collapsed: false,
      collapseFirst: true,
      collapsedCls: 'collapsed',
      isCollapsingOrExpanding: 0,
      floated: false,
      floatedFromCollapse: null,
      placeholderCollapseHideMode: DovaElement.VISIBILITY,
      animCollapse: Dova.enableFx,
      floatable: true,
      hideCollapseTool: false,
      collapseToolText: 'Collapse panel',
      expandToolText: 'Expand panel',
      constrain: false,
      constrainHeader: false,
      childEls: ['headingEl', 'bodyWrap', 'body'],
      renderTpl: new XTemplate({
        fn(this: PanelTemplate, out: string[], values: any) {
          const { $comp, hasTabGuard } = values;
          $comp.writeHeading(out);
          if (hasTabGuard) {
            this.renderTabGuard(out, values, 'before');
          }
          this.renderDockedItems(out, values, 0, true);
          $comp.openBodyWrap(out);
          this.renderDockedItems(out, values, 0);
          $comp.openBody(out);
          this.renderContainer(out, values);
          out.push('</div>');
          this.renderDockedItems(out, values, 1);
          out.push('</div>');
          this.renderDockedItems(out, values, 1, true);
          if (hasTabGuard) {
            this.renderTabGuard(out, values, 'after');
          }
        },
      }),
    });
  }

  declare readonly isPanel: true;
  /** The class of a region while it floats over the others. */
  static readonly floatCls = 'w-border-region-slide-in';

  declare protoBody?: ProtoElement;
  declare headingText?: string | null;
  /** Whether rendering has decided about the header. */
  declare afterHeaderInit?: boolean;
  declare manageBodyBorders?: boolean;
  declare animCollapseDuration?: number;
  /** 0 when at rest, 1 while the panel collapses, 2 while it expands. */
  declare isCollapsingOrExpanding: CollapseStep;
  /** The side that a floated panel floats from. */
  declare floated: Side | false;
  declare floatedFromCollapse: Side | null;
  /** The splitter of a region, at its inner edge. */
  declare splitter?: Splitter;
  /** Whether the side to collapse to is only the usual one, which a splitter knows better. */
  declare collapsesAnywhere?: boolean;
  /** The tab that stands for the panel. */
  declare tab?: Tab;
  declare isAccordionPanel?: boolean;
  declare isViewportBorderChild?: boolean;
  declare isRenderingCollapsed?: boolean;
  declare collapseTool?: Tool;
  /** The same one, by the name that the headers of collapsed panels have for theirs. */
  declare expandTool?: Tool;
  /** The bar that stays of the collapsed panel. */
  declare reExpander?: Header;
  declare ghostPanel?: Panel;
  /** Sends a floated region back; made when the first one floats. */
  declare slideOutTask: DelayedTask;
  declare pointerLeaveListener?: ListenerHandle | null;
  declare accordionHeaderKeyNav?: KeyNav | null;
  declare accordionBodyKeyNav?: KeyNav | null;
  declare defaultButtonKeyNav?: KeyNav;

  constructor(options?: Partial<PanelOptions>) {
    super(options);
  }

  override initComponent(): void {
    if (this.collapsible) {
      this.addStateEvents(['expand', 'collapse']);
    }
    if (this.unstyled) {
      this.ui = 'plain';
    }
    if (this.frame) {
      this.ui = `${this.ui}-framed`;
    }
    this.bridgeToolbars();
    this.initBorderProps();
    super.initComponent();
    this.collapsesAnywhere = !this.collapseDirection;
    this.collapseDirection ??= this.headerPosition ?? 'top';
    if (isNumber(this.animCollapse)) {
      this.animCollapseDuration = this.animCollapse;
    }
  }

  /** Turns the shorthands for tool bars into docked items. */
  private bridgeToolbars(): void {
    const toolbars = getToolbars(this);
    if (!toolbars.length) {
      return;
    }
    this.tbar = this.bbar = this.fbar = this.buttons = this.lbar = this.rbar = null;
    const given: any = this.dockedItems ?? [];
    this.dockedItems = [...(given.isMixedCollection ? given.items : [given].flat()), ...toolbars] as never;
  }

  override initItems(): void {
    super.initItems();
    this.initDockingItems();
  }

  applyGlyph(glyph: Glyph | string | number | null, old: Glyph | null): Glyph | null {
    return toGlyph(glyph, old);
  }

  // ---- Rendering

  override beforeRender(): void {
    this.getProtoBody();
    super.beforeRender();
    this.initHeader();
    if (this.collapsed) {
      this.renderCollapsed();
    }
  }

  /** @internal Makes the header and its tools, also before the panel is rendered if somebody needs what is in them. */
  initHeader(): void {
    if (!this.afterHeaderInit) {
      this.initTools();
      this.updateHeader();
      this.afterHeaderInit = true;
    }
  }

  /** Lets a panel that starts collapsed do so, without telling of it. */
  renderCollapsed(): void {
    if (!this.isPlaceHolderCollapse()) {
      this.collapsed = this.getCollapsed();
      this.getInherited().collapsed = true;
      this.beginCollapse();
      this.addClsWithUI(this.collapsedCls);
      if (this.rendered) {
        this.hideContents();
        this.componentLayout.lastCollapsedState = this.collapsed;
      }
    } else if (!this.hidden) {
      this.setHiddenState(true);
      this.isRenderingCollapsed = true;
      try {
        this.placeholderCollapse(this.getCollapsed() || null);
      } finally {
        this.isRenderingCollapsed = false;
      }
    }
  }

  /** Takes the body's classes and styles until there is a body. */
  getProtoBody(): ProtoElement {
    const { bodyCls, bodyStyle, baseCls } = this;
    this.protoBody ??= new ProtoElement({ cls: [`${baseCls}-body`, bodyCls].flat() as never });
    if (bodyStyle) {
      this.bodyStyle = null as never;
      this.setBodyStyle(bodyStyle);
    }
    return this.protoBody;
  }

  override setupRenderTpl(tpl: any): void {
    super.setupRenderTpl(tpl);
    this.setupDockingRenderTpl(tpl);
  }

  override initRenderData(): Record<string, any> {
    const data = super.initRenderData();
    this.initBodyStyles();
    return data;
  }

  /** @internal These write the panel's own elements. */
  writeHeading(out: string[]): void {
    const { headingText, id } = this;
    if (headingText) {
      out.push(
        markup`<div id="${id}-headingEl" data-ref="headingEl" role="heading" aria-level="2" class="w-hidden-clip">${headingText}</div>`,
      );
    }
  }

  /** @internal */
  openBodyWrap(out: string[]): void {
    const { id, baseCls, bodyWrapAriaRole = 'presentation' } = this;
    out.push(
      markup`<div id="${id}-bodyWrap" data-ref="bodyWrap" class="${baseCls}-bodyWrap" role="${bodyWrapAriaRole}">`,
    );
  }

  /** @internal */
  openBody(out: string[]): void {
    const { id, bodyAriaRole = 'presentation' } = this;
    const protoBody = this.protoBody as ProtoElement;
    const { style } = protoBody;
    const { cls } = protoBody.writeTo({}) as { cls: string };
    out.push(markup`<div id="${id}-body" data-ref="body" class="${cls}" role="${bodyAriaRole}">`);
    protoBody.flush();
    // Strict pages drop styles from markup.
    protoBody.style = style;
  }

  override onRender(container?: any, position?: any): void {
    const { protoBody } = this;
    super.onRender(container, position);
    protoBody?.replay(this.body);
    this.protoBody = undefined;
    this.describe(this.body, this.bodyAriaRole, this.bodyAriaRenderAttributes);
    this.describe(this.bodyWrap, this.bodyWrapAriaRole, this.bodyWrapAriaRenderAttributes);
  }

  private describe(element: DovaElement, role?: string, attributes?: Record<string, any>): void {
    if (role && attributes && !this.ariaStaticRoles[role]) {
      const { 'aria-label': label, ...others } = attributes;
      // Titles are markup.
      element.set({ ...others, 'aria-label': label && htmlDecode(label) });
    }
  }

  override applyTargetCls(cls?: string): void {
    this.addBodyCls(cls as string);
  }

  override getTargetEl(): any {
    return this.body ?? this.protoBody ?? this.frameBody ?? this.el;
  }

  override getDefaultContentTarget(): any {
    return this.body;
  }

  override onBoxReady(width: number, height: number): void {
    super.onBoxReady(width, height);
    if (this.collapsed && !this.isPlaceHolderCollapse()) {
      this.hideContents();
    }
    if (this.isAccordionPanel && this.header?.isHeader) {
      this.initAccordion();
    }
    if (this.defaultButton) {
      this.initDefaultButton();
    }
  }

  override initResizable(config: any): void {
    super.initResizable(config);
    if (this.collapsed) {
      this.resizer.disable();
    }
  }

  override isLayoutRoot(): boolean {
    return !!this.floated || super.isLayoutRoot();
  }

  override getAnimationProps(): Record<string, any> {
    const { animCollapse, animCollapseDuration } = this;
    const duration = animCollapseDuration ?? (isNumber(animCollapse) ? animCollapse : undefined);
    return { ...super.getAnimationProps(), ...(duration === undefined ? {} : { duration }) };
  }

  // ---- Showing and hiding; a collapsed region is what stands for it

  private hasPlaceholder(): boolean {
    return !!this.collapsed && this.isPlaceHolderCollapse() && !!this.placeholder?.isComponent;
  }

  override isVisible(deep?: boolean): boolean {
    return this.hasPlaceholder() ? this.placeholder.isVisible(deep) : super.isVisible(deep);
  }

  override onShow(animateTarget?: any, callback?: any, scope?: any): void {
    if (!this.collapsed || !this.isPlaceHolderCollapse()) {
      super.onShow(animateTarget, callback, scope);
      return;
    }
    this.setHiddenState(true);
    this.splitter?.show();
    this.placeholderCollapse(this.getCollapsed() || null, false);
  }

  override onHide(animateTarget?: any, callback?: any, scope?: any): void {
    const { dd, splitter } = this;
    if (this.draggable) {
      // First: ending a drag shows the element again.
      dd?.[dd.cancelDrag ? 'cancelDrag' : 'endDrag']();
    }
    this.finishSliding();
    if (this.floated) {
      this.slideOutFloatedPanel(true);
    }
    if (!this.hasPlaceholder()) {
      super.onHide(animateTarget, callback, scope);
      return;
    }
    suspendLayouts();
    try {
      splitter?.hide();
      this.placeholder.hide();
    } finally {
      resumeLayouts(true);
    }
    this.afterHide(callback, scope);
  }

  override canFocus(skipVisibility?: boolean, includeFocusTarget?: boolean): boolean {
    return this.hasPlaceholder()
      ? this.placeholder.canFocus(skipVisibility, includeFocusTarget)
      : super.canFocus(skipVisibility, includeFocusTarget);
  }

  override focus(...args: any[]): any {
    return this.hasPlaceholder() ? this.placeholder.focus(...args) : super.focus(...args);
  }

  override onFocusEnter(event: any): void {
    super.onFocusEnter(event);
    this.selectAccordionTab(true);
  }

  override onFocusLeave(event: any): void {
    super.onFocusLeave(event);
    this.selectAccordionTab(false);
  }

  private selectAccordionTab(selected: boolean): void {
    if (this.isAccordionPanel && this.rendered && !this.destroying) {
      this.ariaEl?.dom?.setAttribute('aria-selected', String(selected));
    }
  }

  override calculateConstrainedPosition(
    given?: any,
    position?: [number, number] | null,
    local?: boolean,
    proposed?: [number, number] | null,
  ): [number, number] | false {
    const { header } = this;
    let [target, size] = [given, proposed];
    if (this.constrainHeader && header?.lastBox) {
      const { width, height } = header.lastBox;
      size = header.vertical ? [width, size ? size[1] : height] : [size ? size[0] : width, height];
      target ??=
        this.constrainTo ?? this.floatParent?.getTargetEl() ?? this.container ?? this.el.dom.parentNode;
    }
    return super.calculateConstrainedPosition(target, position, local, size);
  }

  // ---- State

  override getState(): Record<string, any> | null {
    const { floatedFromCollapse } = this;
    const state = floatedFromCollapse
      ? this.addPropertyToState(super.getState(), 'collapsed', floatedFromCollapse)
      : this.addPropertyToState(super.getState(), 'collapsed');
    const side = this.getCollapsed();
    return side && state ? this.getCollapsedState(state, side) : state;
  }

  /** While the panel is collapsed, its state has the sizes that it will expand to. */
  private getCollapsedState(state: Record<string, any>, side: Side): Record<string, any> {
    const { data } = this.getMemento('collapse');
    const [size, other] = isStacked(side) ? (['height', 'width'] as const) : (['width', 'height'] as const);
    const collapsed: Record<string, any> = { ...state, collapsed: { ...data } };
    if (this.isPlaceHolderCollapse()) {
      delete collapsed[other];
      return this.addPropertyToState(collapsed, size);
    }
    delete collapsed[size];
    return data[size] === undefined ? collapsed : this.addPropertyToState(collapsed, size, data[size]);
  }

  override applyState(state: Record<string, any> | null): void {
    const collapsed = state?.collapsed;
    if (collapsed) {
      const sizes = Object.entries(collapsed).filter(([, size]) => isNumber(size));
      Object.assign(this.getMemento('collapse').data, Object.fromEntries(sizes));
      super.applyState({ ...state, collapsed: true });
    } else {
      super.applyState(state);
    }
  }

  // ---- Looks

  override addUIClsToElement(name: string): string[] {
    const classes = super.addUIClsToElement(name);
    this.addBodyCls(this.getBodyUICls(name));
    return classes;
  }

  override removeUIClsFromElement(name: string): string[] {
    const classes = super.removeUIClsFromElement(name);
    this.removeBodyCls(this.getBodyUICls(name));
    return classes;
  }

  private getBodyUICls(name: string): string[] {
    const { baseCls, ui } = this;
    return [`w-${name}`, `${baseCls}-body-${name}`, `${baseCls}-body-${ui}-${name}`];
  }

  override addUIToElement(): void {
    super.addUIToElement();
    this.addBodyCls(`${this.baseCls}-body-${this.ui}`);
  }

  override removeUIFromElement(): void {
    super.removeUIFromElement();
    this.removeBodyCls(`${this.baseCls}-body-${this.ui}`);
  }

  override setUI(ui: string): void {
    super.setUI(ui);
    const { header } = this;
    if (header?.isHeader && header.rendered) {
      header.setUI(ui);
    }
  }

  // ---- Items

  override getComponent(given: any): any {
    return super.getComponent(given) ?? (isNumber(given) ? undefined : this.getDockedComponent(given));
  }

  override remove(given: any, options?: boolean | { destroy?: boolean; detach?: boolean }): any {
    const docked = this.getDockedComponent(isNumber(given) ? null : this.getComponent(given));
    if (docked) {
      return this.removeDocked(docked, typeof options === 'object' ? options.destroy : options);
    }
    return super.remove(given, options);
  }

  override getRefItems(deep?: boolean): any[] {
    const { placeholder: bar } = this;
    const items = this.getDockingRefItems(deep, super.getRefItems(deep));
    return bar?.isComponent ? [bar, ...(deep ? bar.getRefItems(true) : []), ...items] : items;
  }

  // ---- Closing

  updateClosable(closable: boolean): void {
    if (!this.isConfiguring) {
      this.tab?.setClosable?.(closable);
    }
  }

  /** Closes the panel, unless that is done already or somebody is against it. */
  close(): this {
    if (!this.destroyed && this.fireEvent('beforeclose', this) !== false) {
      this.doClose();
    }
    return this;
  }

  doClose(): void {
    this.fireEvent('close', this);
    if (!this.destroyed) {
      (this as any)[this.closeAction]();
    }
  }

  override doDestroy(): void {
    // The owner makes one new layout, when all of the panel is gone.
    suspendLayouts();
    try {
      for (const name of ownedNames) {
        if (this[name]) {
          this[name] = destroy(this[name]);
        }
      }
      this.slideOutTask?.cancel();
      this.destroyDockedItems();
      super.doDestroy();
    } finally {
      resumeLayouts(true);
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    panel: { type: Panel; options: PanelOptions };
  }
}
