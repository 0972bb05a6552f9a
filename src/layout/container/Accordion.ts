import { define } from '../../core/class/define';
import { Dova } from '../../core/namespace';
import type { ContextEntry } from '../ContextEntry';
import { type BoxLayoutOptions, VBox } from './Box';

export interface AccordionLayoutOptions extends Omit<BoxLayoutOptions, 'vertical'> {
  /** Lets the expanded panels share the height that the headers leave. */
  fill: boolean;
  /** Lets a click on a title expand and collapse its panel. */
  titleCollapse: boolean;
  /** Leaves that to the titles alone. */
  hideCollapseTool: boolean;
  /** Whether the collapse tool stands before the others. */
  collapseFirst: boolean;
  animate: boolean;
  /** Moves the expanded panel to the top. */
  activeOnTop: boolean;
  /** Lets several panels be expanded. */
  multi: boolean;
  /** Lets the arrow keys go from the last title to the first. */
  wrapOver: boolean;
}

export interface Accordion extends Omit<AccordionLayoutOptions, keyof BoxLayoutOptions> {}

const hasOwnState = (panel: any) => Object.hasOwn(panel, 'collapsed');

/** Others stand between the panels as they are: nobody could open them. */
const canToggle = (item: any) => !!item.isPanel && item.header !== false;

/** Stacks panels of which one is open: opening another one closes it. */
export class Accordion extends VBox {
  static {
    define(this, 'Dova.layout.container.Accordion', {
      alias: 'layout.accordion',
      alternateClassName: 'Dova.layout.AccordionLayout',
      type: 'accordion',
      config: { align: 'stretch', enableSplitters: false },
      fill: true,
      titleCollapse: true,
      hideCollapseTool: false,
      animate: true,
      activeOnTop: false,
      multi: false,
      wrapOver: true,
      panelCollapseMode: 'header',
      targetCls: 'w-accordion-layout-ct',
      itemCls: ['w-box-item', 'w-accordion-item'],
      processing: false,
    });
  }

  declare panelCollapseMode: string;
  /** Whether the layout itself opens and closes panels. */
  declare processing: boolean;
  declare private tabList?: HTMLElement;

  override construct(config?: any): void {
    super.construct(config);
    this.animatePolicy = this.animate ? { y: true, height: true } : null;
  }

  /** What is new or toggled moves into place; when the room for all is another one they are there at once. */
  override getAnimatePolicy({ targetContext }: ContextEntry): Record<string, boolean> | null | undefined {
    const { el, props } = targetContext;
    const { lastBox } = el;
    const isResized = lastBox && (lastBox.width !== props.width || lastBox.height !== props.height);
    return Dova.enableFx && !isResized ? this.animatePolicy : null;
  }

  private getPanels(): any[] {
    return this.owner.items.items.filter(canToggle);
  }

  private getVisiblePanels(): any[] {
    return this.getPanels().filter(({ hidden }) => !hidden);
  }

  /** The panels that are open; with the flag those that were told to be. */
  getExpanded(explicitOnly?: boolean): any[] {
    return this.getVisiblePanels().filter(
      (panel) => !panel.collapsed && (!explicitOnly || hasOwnState(panel)),
    );
  }

  // ---- Preparing panels

  override getItemsRenderTree(items: readonly any[], cache?: Record<string, any>): any[] | undefined {
    this.beforeRenderItems(items);
    return super.getItemsRenderTree(items, cache);
  }

  override renderItems(items: readonly any[], target: any): void {
    this.beforeRenderItems(items);
    super.renderItems(items, target);
  }

  beforeRenderItems(items: readonly any[]): void {
    const panels = items.filter((item) => canToggle(item) && !item.rendered);
    for (const panel of panels) {
      this.preparePanel(panel);
    }
    if (this.multi || !panels.length) {
      return;
    }
    const open =
      this.getExpanded(true)[0] ??
      (this.processing || this.getExpanded().some(({ rendered }) => rendered)
        ? null
        : (panels.find(({ hidden }) => !hidden) ?? panels[0]));
    for (const panel of panels) {
      // A hidden one that is to be open takes its turn when it shows.
      const isWaiting = panel.hidden && hasOwnState(panel) && !panel.collapsed;
      panel.collapsed = panel !== open && !isWaiting;
    }
    if (open && this.activeOnTop && !this.processing) {
      this.moveToTop(open);
    }
  }

  private preparePanel(panel: any): void {
    const { multi, collapseFirst, hideCollapseTool, titleCollapse } = this;
    panel.isAccordionPanel = true;
    panel.bodyAriaRole = 'tabpanel';
    panel.accordionWrapOver = this.wrapOver;
    if (!multi || panel.collapsible !== false) {
      panel.collapsible = true;
      panel.collapseFirst = collapseFirst ?? panel.collapseFirst;
      if (hideCollapseTool) {
        panel.hideCollapseTool = true;
        panel.titleCollapse = true;
      } else if (titleCollapse) {
        panel.titleCollapse ??= true;
      }
    }
    delete panel.hideHeader;
    delete panel.width;
    if (!panel.getTitle()) {
      panel.setTitle('&#160;');
    }
    panel.addBodyCls('w-accordion-body');
    panel.headerOverCls = 'w-accordion-hd-over';
  }

  override configureItem(item: any): void {
    super.configureItem(item);
    if (!canToggle(item)) {
      return;
    }
    item.ignoreHeaderBorderManagement = true;
    item.animCollapse = false;
    if (this.fill) {
      if (item.rendered && item.collapsed) {
        // It takes its share when it opens.
        item.getMemento('collapse').data.flex = 1;
      } else {
        item.flex = 1;
      }
    }
    if (!this.multi) {
      item.on({ show: this.onComponentShow, hide: this.onComponentHide, scope: this });
    }
  }

  // ---- A run

  override beginLayout(ownerContext: ContextEntry): void {
    super.beginLayout(ownerContext);
    this.updatePanelClasses(ownerContext);
    this.updateTabList(ownerContext);
  }

  /** Says that the titles are tabs. Their list is an element of its own, since one may not contain the panels. */
  private updateTabList({ visibleItems }: ContextEntry): void {
    if (!this.tabList?.isConnected) {
      this.tabList = document.createElement('div');
      this.tabList.setAttribute('role', 'tablist');
      this.tabList.setAttribute('aria-multiselectable', 'true');
      this.innerCt.dom.prepend(this.tabList);
    }
    const ids = visibleItems.flatMap(({ header }: any) => (header?.isHeader ? header.getTitle().id : []));
    this.tabList.setAttribute('aria-owns', ids.join(' '));
  }

  /** Marks the headers by what is next to them, for the lines between them. */
  updatePanelClasses(ownerContext: ContextEntry): void {
    const panels: any[] = ownerContext.visibleItems.filter(({ header }: any) => header?.isHeader);
    panels.forEach(({ header, collapsed }, index) => {
      const former = panels[index - 1];
      header.addCls('w-accordion-hd');
      header.toggleCls('w-accordion-hd-sibling-expanded', !!former && !former.collapsed);
      header.toggleCls('w-accordion-hd-last-collapsed', index === panels.length - 1 && !!collapsed);
    });
  }

  // ---- Keeping one panel open

  /** Opens and closes panels in one layout, without answering to that again. */
  private process<T>(change: () => T): T {
    const { owner } = this;
    const { deferLayouts } = owner;
    this.processing = true;
    owner.deferLayouts = true;
    try {
      return change();
    } finally {
      owner.deferLayouts = deferLayouts;
      this.processing = false;
    }
  }

  /** Called by a panel that is to open. False when the open one is against that. */
  onBeforeComponentExpand(panel: any): false | undefined {
    if (this.processing || this.multi) {
      return undefined;
    }
    return this.process(() => {
      for (const other of this.getExpanded()) {
        if (other !== panel) {
          this.owner.$layoutAnim?.jumpToEnd();
          other.collapse();
          if (!other.collapsed) {
            return false;
          }
        }
      }
      if (this.activeOnTop && !this.animate) {
        this.moveToTop(panel);
      }
      return undefined;
    });
  }

  /** The other panels that show: those below from the next one on, then those above. */
  private getNeighbors(panel: any): any[] {
    const panels = this.getPanels().filter((each) => !each.hidden || each === panel);
    const index = panels.indexOf(panel);
    return [...panels.slice(index + 1), ...panels.slice(0, index).reverse()];
  }

  /** Opens the first of some panels that nobody keeps from that. */
  private openOne(panels: readonly any[]): void {
    this.process(() => panels.find((panel) => !panel.expand().collapsed));
  }

  /** Called by a panel that is to close. False when no other one can open in its place. */
  onBeforeComponentCollapse(panel: any): false | undefined {
    const [neighbor] = this.getNeighbors(panel);
    if (this.processing) {
      return undefined;
    }
    if (!neighbor) {
      return false;
    }
    const hasOthers = this.getExpanded().some((other) => other !== panel);
    if (hasOthers) {
      return undefined;
    }
    return this.process(() => {
      neighbor.expand();
      return neighbor.collapsed ? false : undefined;
    });
  }

  /** A panel that is open when it comes to be seen closes the one that was. */
  onComponentShow(panel: any): void {
    if (!this.getExpanded().length) {
      this.process(() => panel.expand());
    } else if (!panel.collapsed && this.onBeforeComponentExpand(panel) === false) {
      this.process(() => panel.collapse());
    }
  }

  onComponentHide(panel: any): void {
    if (!this.getExpanded().length) {
      this.openOne(this.getNeighbors(panel));
    }
  }

  private moveToTop(panel: any): void {
    const { owner } = this;
    if (owner.items.first() !== panel) {
      owner.insert(0, panel);
    }
  }

  override onAdd(item: any, index: number): void {
    super.onAdd(item, index);
    if (!canToggle(item)) {
      return;
    }
    if (item.collapseMode === 'placeholder') {
      item.collapseMode = this.panelCollapseMode;
    }
    item.collapseDirection = item.headerPosition;
    if (this.layoutCount && !this.multi && this.getVisiblePanels().length > 1) {
      this.process(() => item.collapse());
    }
  }

  override onRemove(item: any, destroying?: boolean): void {
    super.onRemove(item, destroying);
    if (!canToggle(item)) {
      return;
    }
    item.un({ show: this.onComponentShow, hide: this.onComponentHide, scope: this });
    if (!this.owner.destroying && !this.multi && !this.processing && !item.collapsed && !item.hidden) {
      this.openOne(this.getVisiblePanels());
    }
  }

  /** Panels open and close within a layout of their owner. */
  override afterCollapse(): void {}
  override afterExpand(): void {}
}

declare module '../types' {
  interface Layouts {
    accordion: AccordionLayoutOptions;
  }
}
