import { define } from '../../core/class/define';
import { Dova } from '../../core/namespace';
import type { Panel } from '../../panel/Panel';
import type { RenderTarget } from '../Layout';
import { type BoxEntry, type BoxLayoutOptions, VBox } from './Box';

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

const headerClasses = ['w-accordion-hd', 'w-accordion-hd-sibling-expanded', 'w-accordion-hd-last-collapsed'];

/** What shows in the place of a title. */
const noTitle = '&#160;';

const hasOwnState = (panel: Panel) => Object.hasOwn(panel, 'collapsed');

/** Other items stand between the panels as they are: nobody could open them. */
const canToggle = (item: Panel) => !!item.isPanel && item.header !== false;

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

  declare panelCollapseMode: Panel['collapseMode'];
  /** Whether the layout itself opens and closes panels. */
  declare processing: boolean;
  declare private tabList?: HTMLElement;

  override construct(config?: any): void {
    super.construct(config);
    this.animatePolicy = this.animate ? { y: true, height: true } : null;
  }

  /** What is new or toggled moves into place; when the room for all is another one they are there at once. */
  override getAnimatePolicy({ targetContext }: BoxEntry): Record<string, boolean> | null | undefined {
    const { el, props } = targetContext;
    const { lastBox } = el;
    const isResized = lastBox && (lastBox.width !== props.width || lastBox.height !== props.height);
    return Dova.enableFx && !isResized ? this.animatePolicy : null;
  }

  private getPanels(): Panel[] {
    return this.owner.items.items.filter(canToggle);
  }

  private getVisiblePanels(): Panel[] {
    return this.getPanels().filter(({ hidden }) => !hidden);
  }

  /** The panels that are open; with the flag those that were told to be. */
  getExpanded(explicitOnly?: boolean): Panel[] {
    return this.getVisiblePanels().filter(
      (panel) => !panel.collapsed && (!explicitOnly || hasOwnState(panel)),
    );
  }

  // ---- Preparing panels

  override getItemsRenderTree(items: readonly Panel[], cache?: Record<string, any>): any[] | undefined {
    this.beforeRenderItems(items);
    return super.getItemsRenderTree(items, cache);
  }

  override renderItems(items: readonly Panel[], target: RenderTarget): void {
    this.beforeRenderItems(items);
    super.renderItems(items, target);
  }

  /** Prepares the panels that are new here, and opens one of them unless there is an open one. */
  beforeRenderItems(items: readonly Panel[]): void {
    const panels = items.filter(
      (item) => canToggle(item) && item.ownerLayout === this && !item.isAccordionPanel,
    );
    for (const panel of panels) {
      this.preparePanel(panel);
    }
    if (this.multi || !panels.length) {
      return;
    }
    const hasOpen = this.processing || this.getExpanded().some((panel) => !panels.includes(panel));
    const open = hasOpen
      ? null
      : (this.getExpanded(true)[0] ?? panels.find(({ hidden }) => !hidden) ?? panels[0]!);
    for (const panel of panels) {
      // A hidden one that is to be open takes its turn when it shows.
      const isWaiting = panel.hidden && hasOwnState(panel) && !panel.collapsed;
      panel.collapsed = panel !== open && !isWaiting;
      if (panel.rendered) {
        panel.enterLayout();
      }
    }
    if (open && this.activeOnTop && !this.processing) {
      this.moveToTop(open);
    }
  }

  private preparePanel(panel: Panel): void {
    const { multi, collapseFirst, hideCollapseTool, titleCollapse } = this;
    const canCollapse = !multi || panel.collapsible !== false;
    this.lend(panel, {
      isAccordionPanel: true,
      bodyAriaRole: 'tabpanel',
      accordionWrapOver: this.wrapOver,
      headerOverCls: 'w-accordion-hd-over',
      ignoreHeaderBorderManagement: true,
      animCollapse: false,
      width: undefined,
      ...(this.fill && { flex: 1 }),
      ...(canCollapse && {
        collapsible: true,
        collapseFirst: collapseFirst ?? panel.collapseFirst,
        hideCollapseTool: hideCollapseTool || panel.hideCollapseTool,
        titleCollapse: hideCollapseTool || (panel.titleCollapse ?? titleCollapse),
      }),
    });
    if (!panel.getTitle()) {
      panel.setTitle(noTitle);
    }
    panel.addBodyCls('w-accordion-body');
    if (panel.rendered) {
      panel.updateHeader(true);
      panel.syncCollapseTool();
      const { header } = panel;
      if (header.rendered) {
        header.setAccordionHeader(true);
        panel.initAccordion();
      } else {
        header.on('afterrender', panel.initAccordion, panel, { single: true });
      }
    }
  }

  override configureItem(item: Panel): void {
    super.configureItem(item);
    if (canToggle(item) && !this.multi) {
      item.on({ show: this.onComponentShow, hide: this.onComponentHide, scope: this });
    }
  }

  // ---- A run

  override beginLayout(ownerContext: BoxEntry): void {
    super.beginLayout(ownerContext);
    this.updatePanelClasses(ownerContext);
    this.updateTabList(ownerContext);
  }

  /** Says that the titles are tabs. Their list is an element of its own, since one may not contain the panels. */
  private updateTabList({ visibleItems }: BoxEntry): void {
    if (!this.tabList?.isConnected) {
      this.tabList = document.createElement('div');
      this.tabList.setAttribute('role', 'tablist');
      this.tabList.setAttribute('aria-multiselectable', 'true');
      this.innerCt.dom.prepend(this.tabList);
    }
    const ids = (visibleItems as Panel[]).flatMap(({ header }) =>
      header?.isHeader ? header.getTitle().id : [],
    );
    this.tabList.setAttribute('aria-owns', ids.join(' '));
  }

  /** Marks the headers by what is next to them, for the lines between them. */
  updatePanelClasses(ownerContext: BoxEntry): void {
    const panels = (ownerContext.visibleItems as Panel[]).filter(({ header }) => header?.isHeader);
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
  onBeforeComponentExpand(panel: Panel): false | undefined {
    if (this.processing || this.multi) {
      return undefined;
    }
    return this.process(() => {
      for (const other of this.getExpanded()) {
        if (other !== panel) {
          (this.owner as Panel).$layoutAnim?.jumpToEnd();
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
  private getNeighbors(panel: Panel): Panel[] {
    const panels = this.getPanels().filter((each) => !each.hidden || each === panel);
    const index = panels.indexOf(panel);
    return [...panels.slice(index + 1), ...panels.slice(0, index).reverse()];
  }

  /** Opens the first of some panels that nobody keeps from that. */
  private openOne(panels: readonly Panel[]): void {
    this.process(() => panels.find((panel) => !panel.expand().collapsed));
  }

  /** Called by a panel that is to close. False when no other one can open in its place. */
  onBeforeComponentCollapse(panel: Panel): false | undefined {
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
  onComponentShow(panel: Panel): void {
    if (!this.getExpanded().length) {
      this.process(() => panel.expand());
    } else if (!panel.collapsed && this.onBeforeComponentExpand(panel) === false) {
      this.process(() => panel.collapse());
    }
  }

  onComponentHide(panel: Panel): void {
    if (!this.getExpanded().length) {
      this.openOne(this.getNeighbors(panel));
    }
  }

  private moveToTop(panel: Panel): void {
    const { owner } = this;
    if (owner.items.first() !== panel) {
      owner.insert(0, panel);
    }
  }

  override onAdd(item: Panel, index: number): void {
    super.onAdd(item, index);
    if (canToggle(item)) {
      this.lend(item, {
        collapseDirection: item.headerPosition,
        ...(item.collapseMode === 'placeholder' && { collapseMode: this.panelCollapseMode }),
      });
      if (item.rendered && !this.multi) {
        // Whether it is open depends on the others.
        delete (item as Partial<Panel>).collapsed;
      }
    }
  }

  override onRemove(item: Panel, destroying?: boolean): void {
    const { owner, multi } = this;
    const { isAccordionPanel, collapsed, hidden } = item;
    super.onRemove(item, destroying);
    if (isAccordionPanel && !destroying) {
      this.releasePanel(item);
    }
    // When all go to another layout nobody has to open.
    const isAlone = !owner.destroying && !owner.items.contains(item);
    if (isAccordionPanel && isAlone && !multi && !this.processing && !collapsed && !hidden) {
      this.openOne(this.getVisiblePanels());
    }
  }

  private releasePanel(panel: Panel): void {
    panel.un({ show: this.onComponentShow, hide: this.onComponentHide, scope: this });
    panel.removeBodyCls('w-accordion-body');
    if (!this.multi) {
      delete (panel as Partial<Panel>).collapsed;
    }
    if (panel.getTitle() === noTitle) {
      panel.setTitle(null);
    }
    if (panel.rendered) {
      const { header } = panel;
      if (header.rendered) {
        panel.endAccordion();
        header.setAccordionHeader(false);
      } else {
        header.un('afterrender', panel.initAccordion, panel);
        header.isAccordionHeader = false;
      }
      header.removeCls(headerClasses);
      panel.syncCollapseTool();
      panel.dropHeader();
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
