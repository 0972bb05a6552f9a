import type { ItemHandler } from '../../component/widgets';
import type { Action } from '../../container/Action';
import { define } from '../../core/class/define';
import { callback as call, isNumber, isString, raise } from '../../core/lang';
import type { Listeners } from '../../core/Observable';
import { htmlEncode } from '../../core/StringUtil';
import { Format } from '../../core/text/Format';
import { safeAddress } from '../../core/text/safeAddress';
import type { Model } from '../../data/model/Model';
import type { Store } from '../../data/store/Store';
import { getActiveElement } from '../../dom/elementTabOrder';
import { Glyph } from '../../dom/Glyph';
import { fly } from '../../dom/lookups';
import { markNode } from '../../dom/nodeClasses';
import type { DovaEvent } from '../../event/DovaEvent';
import type { HeaderContainer } from '../header/HeaderContainer';
import { makeCellValues } from '../view/cellValues';
import type { TableView } from '../view/TableView';
import { ActionProxy } from './ActionProxy';
import { type CellRenderer, Column, type ColumnEvents, type ColumnOptions } from './Column';

type RendererArgs = Parameters<CellRenderer>;

/** A function, called with the item's scope, or the name of a method of the view controller. */
type Callback<Args extends any[]> = ((this: any, ...args: Args) => unknown) | string | null;

/** One of the icons in each cell. */
export interface ActionItem {
  /** Address of an image. */
  icon?: string | null;
  iconCls?: string | null;
  glyph?: string | number | null;
  /** Called with the view, the indexes of the row and the column, the item, the event, the record and the row. */
  handler?: ItemHandler;
  /** Scope of the handler and the other functions. */
  scope?: any;
  tooltip?: string | null;
  /** The tip of a single cell, for items without `tooltip`. Gets what renderers get. */
  getTip?: Callback<RendererArgs>;
  /** What the icon says to people who don't see it. */
  altText?: string | null;
  getAltText?: Callback<RendererArgs>;
  /** The classes in a single cell, in place of `iconCls`. */
  getClass?: Callback<RendererArgs>;
  disabled?: boolean;
  /** Whether the item is disabled in a single cell. */
  isDisabled?: Callback<[view: any, rowIndex: number, columnIndex: number, item: any, record: any]>;
  hidden?: boolean;
  tabIndex?: number;
  ariaRole?: string;
  /** Stands beside the icons of buttons and menu items that are made from the same action. */
  text?: string | null;
}

type OwnItem = Omit<
  ActionItem,
  'scope' | 'tooltip' | 'disabled' | 'hidden' | 'tabIndex' | 'ariaRole' | 'text'
>;

export interface ActionColumnOptions extends Omit<ColumnOptions, 'items'>, OwnItem {
  /** The icons: their options, actions, or "@" and the name of an action. Without any the column is the only one. */
  items: readonly (ActionItem | string | { isAction: true })[] | null;
  /** Keeps clicks on the cells from selecting rows. */
  stopSelection: boolean;
  actionIconCls: string;
  itemTabIndex: number;
  itemAriaRole: string;
  listeners: Listeners<ColumnEvents> | null;
}

export interface ActionColumn extends Omit<ActionColumnOptions, keyof ColumnOptions | 'isDisabled'> {}

/** Shows icons in each cell, which do something with the record. */
export class ActionColumn extends Column {
  static {
    define(this, 'Dova.grid.column.Action', {
      alternateClassName: 'Dova.grid.ActionColumn',
      wtype: 'actioncolumn',
      actionIdRe: /\bw-action-col-(\d+)\b/,
      actionIconCls: 'w-action-col-icon',
      altText: '',
      menuText: '<i>Actions</i>',
      itemTabIndex: 0,
      itemAriaRole: 'button',
      maskOnDisable: false,
      ignoreExport: true,
      sortable: false,
      stopSelection: true,
      innerCls: 'w-grid-cell-inner-action-col',
    });
  }

  /** The items; for one that is the column itself, the column. Containers have components there. */
  // biome-ignore lint/plugin/declared-any: no components, as in other containers
  declare items: any;
  declare actionIdRe: RegExp;
  /** The renderer that was configured, whose markup stands in front of the icons, and its scope. */
  declare origRenderer: ColumnOptions['renderer'];
  declare origScope: any;
  /** By which shared actions know the items. */
  declare private proxies: [action: Action, proxy: ActionProxy][];

  constructor(options?: Partial<ActionColumnOptions>) {
    super(options as Partial<ColumnOptions>);
  }

  override initComponent(): void {
    this.proxies = [];
    this.origRenderer = this.renderer;
    this.origScope = this.scope;
    this.renderer = this.scope = null;
    super.initComponent();
    if (!this.dataIndex) {
      this.sortable = false;
    }
  }

  // ---- The items

  /** The icons are no components. */
  override initItems(): void {
    const { items } = this;
    this.items = items
      ? [items].flat().map((item) => (isString(item) || item.isAction ? item : this.decorate({ ...item })))
      : [this];
  }

  private decorate(item: ActionItem): ActionItem {
    return Object.assign(item, {
      stopSelection: this.stopSelection,
      enable: () => this.enableAction(item),
      disable: () => this.disableAction(item),
      hasActionConfiguration: true,
    });
  }

  override onAdded(container: HeaderContainer, position?: number, instanced?: boolean): void {
    super.onAdded(container, position, instanced);
    this.bindActions();
  }

  override beforeRender(): void {
    super.beforeRender();
    this.bindActions();
    const missing = this.items.find(isString);
    if (missing) {
      raise(`No action named "${missing.slice(1)}" for an action column`);
    }
  }

  /**
   * Puts items in the place of shared actions, which they follow from now on. Named ones may belong to a container that
   * the panel isn't in yet.
   */
  private bindActions(): void {
    const { items } = this;
    items.forEach((given: any, index: number) => {
      const action = isString(given) ? this.findAction(given.slice(1)) : given;
      if (action?.isAction) {
        const item = this.decorate({ ...action.initialConfig });
        const proxy = new ActionProxy(this, item, index);
        items[index] = item;
        action.addComponent(proxy);
        this.proxies.push([action, proxy]);
      }
    });
  }

  /** The panel owns its headers only once it is made. */
  private findAction(name: string): Action | null | undefined {
    return this.getAction(name) ?? this.getRootHeaderCt()?.grid?.getAction(name);
  }

  enableAction(item?: number | ActionItem, silent?: boolean): void {
    this.setActionDisabled(item, false, silent);
  }

  disableAction(item?: number | ActionItem, silent?: boolean): void {
    this.setActionDisabled(item, true, silent);
  }

  private setActionDisabled(
    given: number | ActionItem | undefined,
    disabled: boolean,
    silent?: boolean,
  ): void {
    const index = isNumber(given) ? given : Math.max(this.items.indexOf(given), 0);
    this.items[index].disabled = disabled;
    this.markItems(index);
    if (!silent) {
      this.fireEvent(disabled ? 'disable' : 'enable', this);
    }
  }

  /** Shows in each cell whether an item is disabled there. */
  private markItems(index: number): void {
    const view = this.getView() as TableView;
    const item = this.items[index];
    const columnIndex = this.getIndex() as number;
    const icons: Iterable<HTMLElement> =
      view?.el?.dom.querySelectorAll(`${this.getCellSelector()} .w-action-col-${index}`) ?? [];
    for (const icon of icons) {
      const record = view.getRecord(icon);
      const isDisabled = this.isItemDisabled(item, view, view.store.indexOf(record), columnIndex, record);
      markNode(icon, this.disabledCls, isDisabled);
      icon.setAttribute('aria-disabled', String(isDisabled));
    }
  }

  override disable(silent?: boolean, fromParent?: boolean): this {
    super.disable(silent, fromParent);
    this.markOwnItem();
    return this;
  }

  override enable(silent?: boolean, fromParent?: boolean): this {
    super.enable(silent, fromParent);
    this.markOwnItem();
    return this;
  }

  private markOwnItem(): void {
    if (this.items?.[0] === this) {
      this.markItems(0);
    }
  }

  /** Calls one of an item's functions. */
  private callItem(item: ActionItem, callback: any, args: readonly unknown[]): any {
    const scope = (item === this ? null : item.scope) || this.origScope;
    return call(callback, scope, args, 0, this, this);
  }

  private isItemDisabled(
    item: ActionItem,
    view: TableView,
    rowIndex: number,
    columnIndex: number,
    record: Model,
  ): boolean {
    const args = [view, rowIndex, columnIndex, item, record];
    return !!(item.disabled || this.callItem(item, item.isDisabled, args));
  }

  // ---- The cells

  override defaultRenderer(...args: RendererArgs): string {
    const [, cell] = args;
    const own = this.origRenderer ? call(this.origRenderer, this.origScope, args, 0, this, this) : '';
    cell.tdCls += ' w-action-col-cell';
    return (
      (own ?? '') + this.items.map((item: any, index: number) => this.renderItem(item, index, args)).join('')
    );
  }

  private renderItem(item: ActionItem, index: number, args: RendererArgs): string {
    const [, , record, rowIndex, columnIndex, , view] = args;
    const isOwn = item === this;
    const { icon } = item;
    const isDisabled = this.isItemDisabled(item, view, rowIndex, columnIndex, record);
    const tip = item.tooltip || this.callItem(item, item.getTip, args);
    const alt = this.callItem(item, item.getAltText, args) || item.altText || this.altText;
    const tabIndex = (isOwn ? undefined : item.tabIndex) ?? this.itemTabIndex;
    const role = (isOwn ? undefined : item.ariaRole) ?? this.itemAriaRole;
    const name = alt || Format.stripTags(tip) || (isOwn ? '' : item.text);
    const cls = item.getClass ? this.callItem(item, item.getClass, args) : item.iconCls || this.iconCls;
    const glyph = item.glyph && !icon ? Glyph.fly(item.glyph) : null;
    const attributes: Record<string, unknown> = {
      class: [
        this.actionIconCls,
        `w-action-col-${index}`,
        glyph && 'w-action-col-glyph',
        isDisabled && this.disabledCls,
        !isOwn && item.hidden && 'w-hidden-display',
        cls,
      ]
        .filter(Boolean)
        .join(' '),
      role: role || 'presentation',
      ...(isNumber(tabIndex) ? { tabindex: tabIndex } : {}),
      ...(icon ? { alt, src: safeAddress(icon) } : {}),
      'aria-label': name ?? '',
      'aria-disabled': isDisabled,
      ...(tip ? { 'data-qtip': tip } : {}),
      ...(glyph?.fontFamily ? { style: `font-family:${glyph.fontFamily}` } : {}),
    };
    return icon
      ? `<img${Format.attributes(attributes)}>`
      : `<div${Format.attributes(attributes)}>${glyph ? htmlEncode(glyph.character) : ''}</div>`;
  }

  override shouldUpdateCell(): 2 {
    return 2;
  }

  /** Changes only what differs: the focus may be on one of the icons. */
  override updater(cell: HTMLElement, value: unknown, record: Model, view: TableView, store: Store): void {
    const rowIndex = view.store.indexOf(record);
    const columnIndex = this.getIndex() as number;
    const fresh = cell.querySelector(view.innerSelector)?.cloneNode() as HTMLElement;
    fresh.innerHTML = this.defaultRenderer(
      value,
      makeCellValues(),
      record,
      rowIndex,
      columnIndex,
      store,
      view,
    );
    fly(cell.querySelector(view.innerSelector), '_actionColumn').syncContent(fresh);
    view.toggleCellTabbability(cell);
  }

  // ---- Events in the cells

  override processEvent(
    type: string,
    view: TableView,
    cell: HTMLElement | null,
    recordIndex: number,
    cellIndex: number,
    event: DovaEvent,
    record: Model,
    row: HTMLElement,
  ): boolean | undefined {
    const isKey = type === 'keydown';
    const key = isKey ? event.getKey() : 0;
    event.stopSelection = !isKey && this.stopSelection;
    const icon = cell ? this.findIcon(cell, event, isKey) : null;
    if (isKey && !icon) {
      return undefined;
    }
    const item = this.items[Number(this.actionIdRe.exec(icon?.className ?? '')?.[1])];
    // Handlers look the row up in the store, which has those of closed groups, too.
    const rowIndex = view.store.indexOf(record);
    const isPress = isKey && (key === event.ENTER || key === event.SPACE);
    if (item && isPress) {
      // The key would scroll the rows, or press a button that the handler gives the focus to.
      event.preventDefault();
      event.hasWorkedCell = true;
    }
    if (item && !this.isItemDisabled(item, view, rowIndex, cellIndex, record)) {
      if (type === 'mousedown' && !view.actionableMode) {
        // The focus goes to the cell.
        event.preventDefault();
      } else if (type === 'click' || isPress) {
        const handler = item.handler || this.handler;
        this.callItem(item, handler, [view, rowIndex, cellIndex, item, event, record, row]);
        if (view.destroyed) {
          return false;
        }
        if (!event.position.getCell()) {
          event.position.refresh();
        }
        if (!view.el.contains(getActiveElement())) {
          // The handler has moved the focus, which the view isn't to take back.
          return false;
        }
      }
    }
    return super.processEvent(type, view, cell, recordIndex, cellIndex, event, record, row);
  }

  /** The icon that an event is for: a key pressed in the cell itself means the only one. */
  private findIcon(cell: HTMLElement, { target }: DovaEvent, isKey: boolean): HTMLElement | null {
    if (isKey && (target === cell || !cell.contains(target))) {
      const icons = cell.querySelectorAll<HTMLElement>(`.${this.actionIconCls}:not(.w-hidden-display)`);
      return icons.length === 1 ? (icons[0] as HTMLElement) : null;
    }
    return target.closest(`.${this.actionIconCls}`) ?? target;
  }

  // ---- The items are no components

  override cascade(fn: (...args: any[]) => unknown, scope?: any): this {
    fn.call(scope ?? this, this);
    return this;
  }

  override contains(): boolean {
    return false;
  }

  override getRefItems(): any[] {
    return [];
  }

  override getFocusables(): any[] {
    return [];
  }

  override doDestroy(): void {
    for (const [action, proxy] of this.proxies) {
      action.removeComponent(proxy);
    }
    this.renderer = this.items = null;
    super.doDestroy();
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    actioncolumn: { type: ActionColumn; options: ActionColumnOptions };
  }
}
