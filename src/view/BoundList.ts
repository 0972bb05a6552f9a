import { Queryable } from '../component/Queryable';
import { create, define } from '../core/class/define';
import { destroy } from '../core/lang';
import { Format } from '../core/text/Format';
import { markup } from '../core/text/markup';
import { XTemplate } from '../core/text/XTemplate';
import type { Model } from '../data/model/Model';
import type { Store } from '../data/store/Store';
import { DomHelper } from '../dom/DomHelper';
import type { DovaElement } from '../dom/DovaElement';
import { pageSize } from '../dom/pageSize';
import type { DovaEvent } from '../event/DovaEvent';
import type { PickerField } from '../form/field/PickerField';
import type { PagingToolbar } from '../toolbar/PagingToolbar';
import type { BoundListKeyNav } from './BoundListKeyNav';
import type { ItemNode } from './items';
import { selectorOf } from './items';
import { makeItemsTemplate } from './itemTemplate';
import { View, type ViewOptions } from './View';
import './BoundListKeyNav';

/** What a list asks of the field that it belongs to. */
export interface ListField extends PickerField {
  valueField?: string;
  multiSelect?: boolean;
  selectOnTab?: boolean;
  /** Whether people are in the middle of a text, which is what keys such as Home mean then. */
  isTyping?(): boolean;
  /** Set for a key whose release the field must not heed. */
  preventKeyUpEvent?: boolean | number;
}

export interface BoundListOptions extends ViewOptions {
  /** The field of the records that the items show, as text. */
  displayField: string;
  /** More than 0 brings a tool bar that leads through pages of that size. */
  pageSize: number;
  /** The field that opens the list, and keeps the focus. */
  pickerField: ListField | null;
  /** Whether "aria-selected" tells items that are selected from those that could be. */
  ariaSelectable: boolean;
}

export interface BoundList extends Omit<BoundListOptions, keyof ViewOptions>, Queryable {
  getNavigationModel(): BoundListKeyNav;
}

/** The list of a field that has something to choose from. */
export class BoundList extends View {
  static {
    define(this, 'Dova.view.BoundList', {
      alternateClassName: 'Dova.BoundList',
      wtype: 'boundlist',
      mixins: { queryable: Queryable },
      config: { navigationModel: 'boundlist' },
      componentLayout: 'boundlist',
      baseCls: 'w-boundlist',
      itemCls: 'w-boundlist-item',
      childEls: ['listWrap', 'listEl'],
      ariaEl: 'listEl',
      pageSize: 0,
      trackOver: true,
      hasItemIds: true,
      preserveScrollOnRefresh: true,
      refreshSelmodelOnRefresh: true,
      scrollable: true,
      shadow: false,
      tabIndex: -1,
      focusOnToFront: false,
      alignOnScroll: false,
      renderTpl: new XTemplate({
        fn(out: string[], { $comp, ariaAttributes }: any) {
          $comp.renderList(out, ariaAttributes);
        },
      }),
    });
  }

  /** The part that scrolls. */
  declare listWrap: DovaElement;
  /** The element that holds the items. */
  declare listEl: DovaElement;
  declare pagingToolbar?: PagingToolbar | null;
  /** The item that the pointer is over, until it moves there. */
  declare private enteredItem?: HTMLElement | null;
  /** Where the pointer was last. */
  declare private pointer?: [x: number, y: number];

  constructor(options?: Partial<BoundListOptions>) {
    super(options);
  }

  override initComponent(): void {
    const { baseCls, itemCls, floating } = this;
    this.selectedItemCls = `${baseCls}-selected`;
    if (this.trackOver) {
      this.overItemCls = `${baseCls}-item-over`;
    }
    this.itemSelector = selectorOf(itemCls);
    if (floating) {
      this.addCls(`${baseCls}-floating`);
    }
    if (!this.tpl) {
      this.generateTpl();
    }
    if (this.pageSize) {
      this.pagingToolbar = this.createPagingToolbar();
    }
    super.initComponent();
  }

  // ---- Items

  generateTpl(): void {
    this.tpl = makeItemsTemplate(
      markup`li role="option" unselectable="on" class="${this.itemCls}" tabindex="-1"`,
      this.getInnerTpl(this.displayField),
    );
  }

  /** What an item shows, as the text of a template: markup, so values need encoding. */
  getInnerTpl(displayField: string): string {
    // Columns of databases may have names with spaces and other signs, which no slot has.
    return /^[\p{ID_Continue}$.-]+$/u.test(displayField)
      ? `{${displayField}:htmlEncode}`
      : `{[Dova.String.htmlEncode(values[${JSON.stringify(displayField)}])]}`;
  }

  /** Shows another field from the next refresh on. */
  setDisplayField(displayField: string): void {
    this.displayField = displayField;
    this.generateTpl();
  }

  override refresh(): void {
    const { tpl } = this;
    // For functions of the template.
    Object.assign(tpl, { field: this.pickerField, store: this.store });
    try {
      super.refresh();
    } finally {
      Object.assign(tpl, { field: null, store: null });
    }
    if (this.rendered && !this.destroyed) {
      this.el.toggleCls(`${this.baseCls}-empty`, !this.all.getCount());
      if (!this.ariaStaticRoles[this.ariaRole as string]) {
        this.refreshAriaAttributes();
      }
    }
  }

  /** A closed list draws its items when it opens. */
  override refreshView(startIndex?: number): void {
    if (this.hidden && this.floating) {
      this.refreshNeeded = true;
    } else {
      super.refreshView(startIndex);
    }
  }

  /** Templates of the application's own don't write the ids by which fields name the item that stands out. */
  override describeNodes(nodes: readonly ItemNode[], records: readonly Model[], startIndex: number): void {
    super.describeNodes(nodes, records, startIndex);
    if (!this.tpl?.describesItems) {
      nodes.forEach((node, position) => {
        node.id ||= `${this.id}-${records[position]?.internalId}`;
      });
    }
  }

  /** Tells how many records there are, when not all are here, and which of them are selected. */
  refreshAriaAttributes(): void {
    const { store, pickerField, all } = this;
    const count = store.getCount();
    // Records that have come since the last load aren't in the total.
    const total = store.isFiltered() ? count : Math.max(store.getTotalCount(), count);
    const isPart = total !== all.getCount();
    const { currentPage } = store;
    const size = store.pageSize as number;
    const before = isPart && count <= size ? (currentPage - 1) * size : 0;
    const model = this.getSelectionModel();
    if (!isPart && !pickerField?.multiSelect) {
      return;
    }
    for (const node of this.getNodes()) {
      const record = this.getRecord(node);
      if (isPart) {
        node.setAttribute('aria-setsize', String(total));
        node.setAttribute('aria-posinset', String(before + store.indexOf(record) + 1));
      }
      if (pickerField?.multiSelect) {
        node.setAttribute('aria-selected', String(model.isSelected(record)));
      }
    }
  }

  override onItemSelect(record: Model): HTMLElement | null {
    const node = super.onItemSelect(record);
    if (!this.ariaSelectable) {
      node?.removeAttribute('aria-selected');
    }
    return node;
  }

  override onItemDeselect(record: Model): HTMLElement | null {
    const node = super.onItemDeselect(record);
    if (this.ariaSelectable && !this.pickerField?.multiSelect) {
      node?.removeAttribute('aria-selected');
    }
    return node;
  }

  // ---- Elements

  renderList(out: string[], ariaAttributes: Record<string, any>): void {
    const { id, baseCls, pagingToolbar } = this;
    out.push(
      markup`<div id="${id}-listWrap" data-ref="listWrap" class="${baseCls}-list-ct w-unselectable">`,
      markup`<ul id="${id}-listEl" data-ref="listEl" class="w-list-plain"${Format.attributes(ariaAttributes)}></ul></div>`,
    );
    if (pagingToolbar) {
      pagingToolbar.ownerLayout = this.getComponentLayout();
      DomHelper.generateMarkup(pagingToolbar.getRenderTree() ?? [], out);
    }
  }

  override getTargetEl(): DovaElement {
    return this.listEl;
  }

  override getNodeContainer(): DovaElement {
    return this.listEl;
  }

  override getOverflowEl(): DovaElement {
    return this.listWrap;
  }

  override afterComponentLayout(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.afterComponentLayout(width, height, oldWidth, oldHeight);
    if (!this.destroyed) {
      this.pickerField?.alignPicker?.();
    }
  }

  // ---- The field, which keeps the focus

  override getRefOwner(): any {
    return this.pickerField ?? super.getRefOwner();
  }

  override onShow(...args: any[]): void {
    const { pickerField: field } = this;
    super.onShow(...args);
    if (field?.rendered && !field.hasFocus) {
      field.focus();
    }
  }

  /** The highlight is what other views use the focus for. */
  override focusItems(): void {}

  /** A click on what the field shows already closes the list. */
  override onItemClick(record: Model): unknown {
    const { pickerField: field } = this;
    const [selected] = field && !field.multiSelect ? this.getSelection() : [];
    if (field && selected) {
      const name = field.valueField as string;
      if (field.isEqual(record.get(name), selected.get(name))) {
        field.collapse();
      }
    }
    return undefined;
  }

  /** Clicks on the tool bar leave the selection alone. */
  override onContainerClick(event: DovaEvent): unknown {
    return this.pagingToolbar?.rendered && event.within(this.pagingToolbar.el) ? false : undefined;
  }

  // ---- The pointer, which may rest where the list opens, or where keys scroll it: then it has no say

  override afterRender(): void {
    super.afterRender();
    this.mon(this.el, 'mousemove', this.onPointerMove, this);
  }

  onPointerMove(event: DovaEvent): void {
    const { enteredItem } = this;
    this.pointer = event.getXY();
    this.enteredItem = null;
    if (enteredItem && this.trackOver) {
      this.highlightItem(enteredItem);
    }
  }

  override onItemMouseEnter(_record: Model, item: HTMLElement, _index: number, event: DovaEvent): unknown {
    this.pointer = event.getXY();
    this.enteredItem = item;
    return undefined;
  }

  override onItemMouseLeave(record: Model, item: HTMLElement, index: number, event: DovaEvent): unknown {
    const { pointer } = this;
    const [x, y] = event.getXY();
    this.enteredItem = null;
    return pointer?.[0] === x && pointer[1] === y
      ? undefined
      : super.onItemMouseLeave(record, item, index, event);
  }

  // ---- Pages

  createPagingToolbar(): PagingToolbar {
    return create('widget.pagingtoolbar', {
      id: `${this.id}-paging-toolbar`,
      pageSize: this.pageSize,
      store: this.dataSource,
      border: false,
      // The list gets as wide as it takes.
      enableOverflow: false,
      ownerCt: this,
      ownerLayout: this.getComponentLayout(),
      listeners: { afterlayout: this.fitToolbar, scope: this },
    });
  }

  /** The list may be wider than its field, so that all of the tool bar can be reached. */
  private fitToolbar(toolbar: PagingToolbar): void {
    const needed = toolbar.items.last().el.getRight() + toolbar.el.getPadding('r') - toolbar.el.getX();
    const width = Math.min(needed + this.getWidth() - toolbar.getWidth(), pageSize.getViewportWidth());
    if (this.floating && width > this.getWidth()) {
      this.setMinWidth(width);
    }
  }

  override getRefItems(deep?: boolean): any[] {
    const { pagingToolbar } = this;
    return [
      ...super.getRefItems(deep),
      ...(pagingToolbar ? [pagingToolbar, ...(deep ? pagingToolbar.getRefItems(deep) : [])] : []),
    ];
  }

  override onBindStore(store: Store, old?: Store | null): void {
    super.onBindStore(store, old);
    this.pagingToolbar?.bindStore(store);
  }

  override doDestroy(): void {
    this.pagingToolbar = destroy(this.pagingToolbar);
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    boundlist: { type: BoundList; options: BoundListOptions };
  }
}
