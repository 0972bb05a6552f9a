import { Component } from '../component/Component';
import { widget } from '../component/widgets';
import { Container, type ContainerOptions, type ContainerTemplate } from '../container/Container';
import { define } from '../core/class/define';
import { destroy } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { StringUtil } from '../core/StringUtil';
import { markup } from '../core/text/markup';
import { XTemplate } from '../core/text/XTemplate';
import { DomHelper } from '../dom/DomHelper';
import type { DovaElement } from '../dom/DovaElement';
import { getActiveElement } from '../dom/elementTabOrder';
import type { Tool } from '../panel/Tool';
import { toPlainText } from './errorTip';
import { FieldAncestor, type FieldAncestorEvents, type FieldAncestorOptions } from './FieldAncestor';
import type { FormPanel } from './FormPanel';
import type { Checkbox, CheckboxOptions } from './field/Checkbox';

export interface FieldSetEvents extends FieldAncestorEvents {
  beforeexpand: [fieldSet: FieldSet];
  expand: [fieldSet: FieldSet];
  beforecollapse: [fieldSet: FieldSet];
  collapse: [fieldSet: FieldSet];
}

export interface FieldSetOptions extends ContainerOptions, FieldAncestorOptions {
  listeners: Listeners<FieldSetEvents> | null;
  /** Markup. */
  title: string | null;
  collapsible: boolean;
  collapsed: boolean;
  /** Whether a click on the title collapses and expands, too. */
  toggleOnTitleClick: boolean;
  /**
   * Puts a check box before the title, which is checked while the set is expanded. Without the check, forms don't mind what
   * is missing in the set.
   */
  checkboxToggle: boolean;
  /** Under which forms send the check box. */
  checkboxName: string;
  /** Options of the check box. */
  checkbox: Partial<CheckboxOptions> | null;
  checkboxUI: string;
  bodyStyle: string | Record<string, string | number>;
  descriptionText: string;
  expandText: string;
}

export interface FieldSet extends Omit<FieldSetOptions, keyof ContainerOptions>, FieldAncestor {}

/** A frame with a title around fields that belong together; it can be collapsed. */
export class FieldSet extends Container {
  static {
    define(this, 'Dova.form.FieldSet', {
      wtype: 'fieldset',
      mixins: { fieldAncestor: FieldAncestor },
      childEls: ['body'],
      baseCls: 'w-fieldset',
      layout: 'anchor',
      componentLayout: 'fieldset',
      autoEl: 'fieldset',
      ariaRole: 'group',
      focusable: false,
      maskOnDisable: false,
      collapsed: false,
      toggleOnTitleClick: true,
      checkbox: null,
      checkboxUI: 'default',
      stateEvents: ['collapse', 'expand'],
      descriptionText: '{0} field set',
      expandText: 'Expand field set',
      renderTpl: new XTemplate({
        fn(this: ContainerTemplate, out: string[], values: any) {
          values.$comp.writeLegend(out);
          values.$comp.openBody(out);
          this.renderContainer(out, values);
          out.push('</div>');
        },
      }),
    });
  }

  /** The element that holds the items. */
  declare body: DovaElement;
  /** Holds the title, and what collapses the set. */
  declare legend: Container | null;
  declare titleCmp: Component;
  declare checkboxCmp?: Checkbox;
  declare toggleCmp?: Tool;
  declare private bodyTargetCls?: string;
  /** While the check box is made to show the state. */
  declare private isSyncing?: boolean;

  constructor(options?: Partial<FieldSetOptions>) {
    super(options as Partial<ContainerOptions>);
  }

  override initComponent(): void {
    const { ariaRole, ariaLabel, collapsed } = this;
    if (ariaRole && !ariaLabel) {
      this.ariaLabel = this.getDescription();
    }
    this.ariaRenderAttributes = { ...this.ariaRenderAttributes, 'aria-expanded': !collapsed };
    this.initFieldAncestor();
    super.initComponent();
    Object.assign(this.layout, { managePadding: false, manageOverflow: false });
    if (collapsed) {
      this.collapse();
    }
    if (this.needsLegend()) {
      this.addTitleClasses();
      this.legend = this.createLegend();
    }
    this.initMonitor();
  }

  /** What assistive technology calls the set. */
  private getDescription(): string {
    return StringUtil.format(this.descriptionText, toPlainText(this.title));
  }

  // ---- The legend

  private needsLegend(): boolean {
    return !!(this.title || this.checkboxToggle || this.collapsible);
  }

  addTitleClasses(): void {
    const { baseCls } = this;
    if (this.title) {
      this.addCls(`${baseCls}-with-title`);
    }
    if (this.needsLegend()) {
      this.addCls(`${baseCls}-with-legend`);
    }
  }

  createLegend(): Container {
    const { id, ui, baseCls } = this;
    if (this.checkboxToggle) {
      this.checkboxCmp = this.createCheckboxCmp();
    } else if (this.collapsible) {
      this.toggleCmp = this.createToggleCmp();
    }
    this.titleCmp = this.createTitleCmp();
    const options = {
      id: `${id}-legend`,
      ownerCt: this,
      baseCls: `${baseCls}-header`,
      layout: 'container',
      autoEl: 'legend',
      ariaRole: null,
      shrinkWrap: true,
      collapseImmune: true,
      ui,
      items: [this.checkboxCmp ?? this.toggleCmp, this.titleCmp],
    };
    return new Container(options as object);
  }

  createCheckboxCmp(): Checkbox {
    const { id, ui, baseCls, collapsed, expandText, checkboxUI } = this;
    const cls = `${baseCls}-header-checkbox`;
    const box = widget('checkbox', {
      id: `${id}-legendChk`,
      name: this.checkboxName || `${id}-checkbox`,
      cls: [cls, `${cls}-${ui}`],
      ui: checkboxUI,
      checked: !collapsed,
      hideEmptyLabel: true,
      msgTarget: 'none',
      ariaLabel: expandText,
      ...this.checkbox,
    });
    // First: others that hear of it find the set as the box says.
    box.on('change', this.onCheckChange, this, { priority: 1 });
    return box;
  }

  createToggleCmp(): Tool {
    const { id, ui, baseCls, collapsed, expandText } = this;
    const options = {
      id: `${id}-legendToggle`,
      type: 'toggle',
      cls: `${baseCls}-header-tool-${ui}`,
      ariaRole: 'checkbox',
      ariaLabel: expandText,
      ariaRenderAttributes: { 'aria-checked': !collapsed },
      cacheHeight: false,
      handler: this.toggle,
      scope: this,
    };
    return widget('tool', options);
  }

  createTitleCmp(): Component {
    const { id, ui, baseCls, title, checkboxCmp } = this;
    const cls = `${baseCls}-header-text`;
    const isToggle = this.collapsible && this.toggleOnTitleClick;
    const isLabel = checkboxCmp && this.toggleOnTitleClick && !isToggle;
    return new Component({
      id: `${id}-legendTitle`,
      html: title,
      ui,
      autoEl: isLabel ? { tag: 'label', for: checkboxCmp.getInputId() } : 'div',
      cls: isToggle ? [cls, `${cls}-collapsible`] : cls,
      ariaRole: 'presentation',
      listeners: isToggle ? { click: { element: 'el', fn: this.toggle, scope: this } } : null,
    });
  }

  setTitle(title: string | null): this {
    this.title = title;
    this.ariaLabel = this.getDescription();
    if (this.legend) {
      this.titleCmp.update(title ?? '');
    } else {
      this.legend = this.createLegend();
      if (this.rendered) {
        this.getComponentLayout().renderItem(this.legend, this.el, 0);
      }
    }
    this.addTitleClasses();
    if (this.rendered) {
      this.ariaEl.dom.setAttribute('aria-label', this.ariaLabel);
      this.updateLayout();
    }
    return this;
  }

  override getRefItems(deep?: boolean): any[] {
    const { legend } = this;
    const items = super.getRefItems(deep);
    return legend ? [...(deep ? legend.getRefItems(true) : []), legend, ...items] : items;
  }

  // ---- Rendering

  /** @internal These write the set's own elements. */
  writeLegend(out: string[]): void {
    const { legend } = this;
    if (legend) {
      this.getComponentLayout().configureItem(legend);
      DomHelper.generateMarkup(legend.getRenderTree() ?? [], out);
    }
  }

  /** @internal */
  openBody(out: string[]): void {
    const { id, ui, baseCls, bodyTargetCls = '' } = this;
    const cls = `${baseCls}-body`;
    out.push(
      markup`<div id="${id}-body" data-ref="body" class="${cls} ${cls}-${ui} ${bodyTargetCls}" role="presentation">`,
    );
  }

  override finishRenderChildren(): void {
    super.finishRenderChildren();
    if (this.bodyStyle) {
      this.body.applyStyles(this.bodyStyle);
    }
    this.legend?.finishRender();
  }

  override applyTargetCls(cls?: string): void {
    this.bodyTargetCls = cls;
  }

  override getTargetEl(): DovaElement {
    return this.body ?? this.el;
  }

  override getDefaultContentTarget(): DovaElement {
    return this.body;
  }

  // ---- Collapsing

  expand(): this {
    return this.setExpanded(true);
  }

  collapse(): this {
    return this.setExpanded(false);
  }

  setCollapsed(collapsed: boolean): this {
    return this.setExpanded(!collapsed);
  }

  toggle(): void {
    this.setExpanded(!!this.collapsed);
  }

  private onCheckChange(_box: Checkbox, checked: boolean): void {
    this.setExpanded(checked);
  }

  setExpanded(expanded: boolean): this {
    const { rendered } = this;
    if (this.isSyncing || (rendered && expanded === !this.collapsed)) {
      return this;
    }
    if (rendered && this.fireEvent(expanded ? 'beforeexpand' : 'beforecollapse', this) === false) {
      this.syncToggle();
      return this;
    }
    if (this.destroyed) {
      return this;
    }
    this.collapsed = !expanded;
    this.syncToggle();
    if (rendered && !expanded && this.body.contains(getActiveElement())) {
      // The focus would be lost with what is hidden.
      (this.checkboxCmp ?? this.toggleCmp ?? this.findFocusTarget())?.focus();
    }
    this.toggleCls(`${this.baseCls}-collapsed`, !expanded);
    const state = this.getInherited();
    if (expanded) {
      delete state['collapsed'];
    } else {
      state['collapsed'] = true;
    }
    if (rendered) {
      this.updateLayout({ isRoot: false });
      this[expanded ? 'afterExpand' : 'afterCollapse']();
      this.fireEvent(expanded ? 'expand' : 'collapse', this);
      if (this.checkboxToggle && !this.destroyed) {
        (this.up('form') as FormPanel | null)?.getForm().checkValidity(true);
      }
    }
    return this;
  }

  /** Lets the legend, and assistive technology, tell the state. */
  private syncToggle(): void {
    const { checkboxCmp, toggleCmp, collapsed } = this;
    this.isSyncing = true;
    try {
      checkboxCmp?.setValue(!collapsed);
    } finally {
      this.isSyncing = false;
    }
    for (const [component, name] of [
      [toggleCmp, 'aria-checked'],
      [this, 'aria-expanded'],
    ] as const) {
      if (component?.rendered) {
        component.ariaEl.dom.setAttribute(name, !collapsed);
      } else if (component) {
        component.ariaRenderAttributes = { ...component.ariaRenderAttributes, [name]: !collapsed };
      }
    }
  }

  afterCollapse(): void {}
  afterExpand(): void {}

  // What layouts ask of whatever collapses

  getCollapsed(): 'top' | false {
    return this.collapsed ? 'top' : false;
  }

  collapsedHorizontal(): boolean {
    return true;
  }

  collapsedVertical(): boolean {
    return true;
  }

  getCollapsedDockedItems(): Container[] {
    return this.legend ? [this.legend] : [];
  }

  // ---- State

  override getState(): Record<string, any> | null {
    return this.addPropertyToState(super.getState(), 'collapsed');
  }

  override applyState(state: Record<string, any> | null): void {
    const { collapsed, ...rest } = state ?? {};
    super.applyState(rest);
    if (collapsed !== undefined) {
      this.setCollapsed(!!collapsed);
    }
  }

  override doDestroy(): void {
    const { legend } = this;
    if (legend) {
      legend.ownerCt = null;
      this.legend = destroy(legend);
    }
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    fieldset: { type: FieldSet; options: FieldSetOptions };
  }
}
