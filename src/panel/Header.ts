import { ComponentManager } from '../component/ComponentManager';
import { FocusableContainer } from '../component/FocusableContainer';
import { toGlyph } from '../component/icon';
import type { ContainerEvents } from '../container/Container';
import { define } from '../core/class/define';
import { isObject, resumeLayouts, suspendLayouts } from '../core/lang';
import type { Listeners } from '../core/Observable';
import type { DovaElement } from '../dom/DovaElement';
import type { Glyph } from '../dom/Glyph';
import type { DovaEvent } from '../event/DovaEvent';
import type { KeyNav } from '../event/KeyNav';
import type { Side } from '../layout/component/dockAxes';
import { Bar, type BarOptions } from './Bar';
import type { Rotation, TextAlign, Title, TitleIcon, TitleOptions } from './Title';
import type { Tool, ToolOptions } from './Tool';

export interface HeaderEvents extends Omit<ContainerEvents, 'click' | 'dblclick'> {
  /** Clicks on tools don't count. */
  click: [header: Header, event: DovaEvent];
  dblclick: [header: Header, event: DovaEvent];
}

export interface HeaderOptions extends BarOptions {
  listeners: Listeners<HeaderEvents> | null;
  title: string | Partial<TitleOptions> | Title | null;
  /** Index of the title among the items. */
  titlePosition: number;
  titleAlign: TextAlign;
  /** "default" turns the title of a header at the side. */
  titleRotation: Rotation | 'default';
  icon: string | null;
  iconCls: string | null;
  glyph: Glyph | string | number | null;
  iconAlign: Side;
  tools: (Tool | Partial<ToolOptions>)[];
  /** Index at which the configured items stand, once the title is there. */
  itemPosition: number;
  indicateDrag: boolean;
  isAccordionHeader: boolean;
  enableFocusableContainer: boolean;
}

export interface Header
  extends TitleIcon,
    Omit<HeaderOptions, keyof BarOptions | 'title' | 'tools' | 'enableFocusableContainer'>,
    FocusableContainer {
  title: Title;
  /** In their order, and by their type. */
  tools: Tool[] & { [type: string]: any };
  getTitle(): Title;
  setTitle(title: string | Partial<TitleOptions> | null): this;
  getTitlePosition(): number;
  setTitlePosition(position: number): this;
  setTitleAlign(align: TextAlign): this;
  getTitleRotation(): Rotation | 'default';
  setTitleRotation(rotation: Rotation | 'default'): this;
}

const toRecord = (title: any) => (isObject(title) ? title : { text: title });

/** The title of a panel, with tools beside it. */
export class Header extends Bar {
  static {
    define(this, 'Dova.panel.Header', {
      wtype: 'header',
      mixins: { focusablecontainer: FocusableContainer },
      isHeader: true,
      config: {
        title: {
          $value: { wtype: 'title', flex: 1 },
          lazy: true,
          merge: (value: any, inherited: any) =>
            value?.isComponent ? value : { ...inherited, ...toRecord(value) },
        },
        titlePosition: 0,
        titleAlign: 'left',
        titleRotation: 'default',
        icon: null,
        iconCls: null,
        glyph: null,
        iconAlign: 'left',
      },
      baseCls: 'w-header',
      headerCls: 'w-header',
      defaultType: 'tool',
      ariaRole: 'presentation',
      indicateDrag: false,
      shrinkWrap: 3,
      weight: -1,
      // One of the tools is the tab stop.
      tabGuard: false,
    });
  }

  declare readonly isHeader: true;
  declare headerCls: string;
  /** Whether the header stands for a collapsed panel, and whether that expands. */
  declare isCollapsedExpander?: boolean;
  declare expanding?: boolean;
  /** The tool that expands the panel. */
  declare expandTool?: Tool;
  /** The title, once it is made. */
  declare titleCmp?: Title;
  declare private heldItems?: unknown[];
  declare private classifiedGeneration?: number;

  constructor(options?: Partial<HeaderOptions>) {
    super(options);
  }

  override initComponent(): void {
    const { itemPosition, tools } = this;
    const items = [this.items ?? []].flat();
    this.tools = [] as never;
    if (itemPosition === undefined) {
      this.items = [...items, ...(tools ?? [])] as never;
    } else {
      this.heldItems = items;
      this.items = [...(tools ?? [])] as never;
    }
    this.addCls(this.headerCls);
    if (this.indicateDrag) {
      this.addCls(`${this.headerCls}-draggable`);
    }
    this.syncNoBorderCls();
    super.initComponent();
    this.checkFocusableTools();
  }

  override beforeRender(): void {
    const { heldItems, titlePosition } = this;
    const title = this.getTitle();
    if (!this.items.contains(title)) {
      this.insert(Math.min(titlePosition, this.items.length), title);
    }
    if (heldItems) {
      this.heldItems = undefined;
      this.insert(Math.min(this.itemPosition, this.items.length), heldItems);
    }
    this.checkFocusableTools();
    this.classifyItems();
    this.protoEl.unselectable();
    super.beforeRender();
  }

  override afterRender(): void {
    super.afterRender();
    this.el.on({
      click: this.onClick,
      dblclick: this.onDblClick,
      mousedown: this.onToolEvent,
      mouseover: this.onToolEvent,
      mouseout: this.onToolEvent,
      scope: this,
    });
  }

  // ---- The title

  applyTitle(given: any, title?: Title): Title {
    if (given?.isComponent) {
      return given;
    }
    const config = toRecord(given);
    if (!title) {
      return this.createTitle(config);
    }
    suspendLayouts();
    try {
      title.setConfig({ ...config, ...('text' in config ? { text: config.text || '' } : {}) });
    } finally {
      resumeLayouts(true);
    }
    return title;
  }

  private createTitle(config: Partial<TitleOptions>): Title {
    const { id, ui, vertical, titleRotation, titleAlign, icon, iconCls, glyph, iconAlign } = this;
    const inherited = this.self.getConfigurator().defaults.title;
    const turned = titleRotation === 'default' ? (vertical ? 1 : 0) : titleRotation;
    this.titleCmp = ComponentManager.create({
      ui,
      id: `${id}-title`,
      textAlign: titleAlign,
      rotation: turned,
      icon,
      iconCls,
      glyph,
      iconAlign,
      ...(this.isAccordionHeader ? { ariaRole: 'tab', textElRole: null, focusable: true } : {}),
      ...inherited,
      ...config,
    });
    return this.titleCmp as Title;
  }

  applyTitlePosition(position: number): number {
    const others = this.titleCmp && this.items.contains(this.titleCmp) ? this.items.length - 1 : undefined;
    return Math.max(0, Math.min(position, others ?? position));
  }

  updateTitlePosition(position: number): void {
    if (this.titleCmp && this.items?.contains?.(this.titleCmp)) {
      this.move(this.titleCmp, position);
    }
  }

  updateTitleAlign(align: TextAlign): void {
    this.titleCmp?.setTextAlign(align);
  }

  updateTitleRotation(rotation: Rotation | 'default'): void {
    this.titleCmp?.setRotation(rotation === 'default' ? (this.vertical ? 1 : 0) : rotation);
  }

  updateIcon(icon: string | null): void {
    this.titleCmp?.setIcon(icon);
  }

  updateIconCls(iconCls: string | null): void {
    this.titleCmp?.setIconCls(iconCls);
  }

  applyGlyph(glyph: Glyph | string | number | null, old: Glyph | null): Glyph | null {
    return toGlyph(glyph, old);
  }

  updateGlyph(glyph: Glyph | null): void {
    this.titleCmp?.setGlyph(glyph);
  }

  updateIconAlign(align: Side): void {
    this.titleCmp?.setIconAlign(align);
  }

  // ---- Items

  addTool(tool: Tool | Partial<ToolOptions>): void {
    this.add(tool);
    this.checkFocusableTools();
  }

  getTools(): Tool[] {
    return [...this.tools];
  }

  override onAdd(item: any, index?: number): void {
    super.onAdd(item, index);
    if (item.isTool) {
      this.tools.push(item);
      this.tools[item.type] = item;
    }
  }

  override onRemove(item: any, destroying?: boolean): void {
    super.onRemove(item, destroying);
    const index = this.tools.indexOf(item);
    if (index >= 0) {
      this.tools.splice(index, 1);
      if (this.tools[item.type] === item) {
        delete this.tools[item.type];
      }
    }
  }

  override beforeLayout(): void {
    super.beforeLayout();
    this.classifyItems();
  }

  /** Lets the theme keep the right distance between the title and what stands beside it. */
  private classifyItems(): void {
    const { items, titleCmp, classifiedGeneration } = this;
    const { generation } = items;
    if (generation === classifiedGeneration) {
      return;
    }
    this.classifiedGeneration = generation;
    const place = titleCmp ? items.indexOf(titleCmp) : -1;
    items.items.forEach((item: any, index: number) => {
      if (item !== titleCmp) {
        const isBefore = place < 0 || index < place;
        if (classifiedGeneration !== undefined) {
          item.removeCls(`${item.baseCls}-${isBefore ? 'after' : 'before'}-title`);
        }
        item.addCls(`${item.baseCls}-${isBefore ? 'before' : 'after'}-title`);
      }
    });
  }

  // ---- The keyboard

  /** Makes the title the tab of an accordion, or a mere title again. */
  setAccordionHeader(isTab: boolean): void {
    const title = this.getTitle();
    this.isAccordionHeader = isTab;
    title.focusable = isTab;
    title.ariaRole = isTab ? 'tab' : 'presentation';
    title.ariaEl.set({ role: title.ariaRole, tabindex: undefined });
    if (isTab) {
      title.initFocusableElement();
    }
    this.checkFocusableTools();
    // Themes give the two different ones.
    this.resetItemMargins();
  }

  /** A header whose tools take the focus is a tool bar; others are mere decoration. */
  private checkFocusableTools(): void {
    const isToolbar =
      !this.isAccordionHeader &&
      this.initialConfig?.enableFocusableContainer !== false &&
      this.tools.some((tool) => tool.focusable);
    const changes = this.enableFocusableContainer !== isToolbar;
    this.enableFocusableContainer = isToolbar;
    this.ariaRole = isToolbar ? 'toolbar' : 'presentation';
    if (this.rendered) {
      this.ariaEl.dom.setAttribute('role', this.ariaRole);
      if (changes || isToolbar) {
        this.initFocusableContainer(true);
      }
    }
  }

  /** Makes one of the tools the tab stop, where other containers have guards. */
  activateFocusableContainer(activate = true): void {
    if (activate && !this.destroying && this.enableFocusableContainer) {
      const first = this.findNextFocusableChild({ step: 1, beforeRender: true });
      if (first) {
        this.activateFocusable(first);
      }
    }
  }

  /** Most headers never see the keyboard: their keys wait until they get the focus. */
  createFocusableContainerKeyNav(element: DovaElement): KeyNav | null {
    return this.containsFocus ? this.makeKeyNav(element) : null;
  }

  private makeKeyNav(element: DovaElement): KeyNav | null {
    return FocusableContainer.prototype.createFocusableContainerKeyNav.call(this, element);
  }

  override onFocusEnter(event: DovaEvent): void {
    super.onFocusEnter(event);
    if (this.enableFocusableContainer && !this.destroyed) {
      this.focusableKeyNav ??= this.makeKeyNav(this.el);
    }
  }

  // ---- The mouse

  private onClick(event: DovaEvent): void {
    if (event.getTarget('.w-tool')) {
      this.onToolEvent(event);
    } else {
      this.fireEvent('click', this, event);
    }
  }

  private onDblClick(event: DovaEvent): void {
    if (!event.getTarget('.w-tool')) {
      this.fireEvent('dblclick', this, event);
    }
  }

  /** Hands an event to the tool that it is for. */
  private onToolEvent(event: DovaEvent): void {
    const node = event.getTarget('.w-tool', this.el);
    const tool: any = node && ComponentManager.get(node.id);
    if (!tool?.isTool || tool.ownerCt !== this) {
      return;
    }
    if (event.type === 'click') {
      tool.onClick(event, event.target);
    } else if (event.type === 'mousedown') {
      tool.onMouseDown(event);
    } else {
      tool[event.type === 'mouseover' ? 'onMouseOver' : 'onMouseOut'](event);
    }
  }

  // ---- Its place

  override setDock(dock: Side): this {
    suspendLayouts();
    try {
      super.setDock(dock);
      const { titleCmp, vertical } = this;
      if (titleCmp && this.titleRotation === 'default') {
        titleCmp.setRotation(vertical ? 1 : 0);
        if (this.rendered) {
          this.resetItemMargins();
        }
      }
    } finally {
      resumeLayouts(true);
    }
    return this;
  }

  override onAdded(container: any, position?: number, instanced?: boolean): void {
    super.onAdded(container, position, instanced);
    this.syncNoBorderCls();
  }

  override onRemoved(destroying?: boolean): void {
    super.onRemoved(destroying);
    if (!destroying) {
      this.syncNoBorderCls();
    }
  }

  private syncNoBorderCls(): void {
    const { ownerCt, border, headerCls } = this;
    const hasNone = ownerCt ? ownerCt.border === false && !ownerCt.frame : border === false;
    this[hasNone ? 'addCls' : 'removeCls'](`${headerCls}-noborder`);
  }

  override getFramingInfoCls(): string {
    const { ownerCt, dock, isCollapsedExpander, expanding, baseCls, ui } = this;
    const collapsed = !expanding && (isCollapsedExpander || ownerCt?.collapsed);
    const cls = collapsed && ownerCt ? `-${ownerCt.collapsedCls}` : '';
    return `${baseCls}-${ui}${cls}-${dock}`;
  }

  override doDestroy(): void {
    const { titleCmp } = this;
    super.doDestroy();
    if (titleCmp && !titleCmp.destroyed) {
      titleCmp.destroy();
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    header: { type: Header; options: HeaderOptions };
  }
}
