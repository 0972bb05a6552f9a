import type { Component } from '../component/Component';
import { define } from '../core/class/define';
import { Mixin } from '../core/class/Mixin';
import { ItemCollection } from '../core/collection/MixedCollection';
import { resumeLayouts, suspendLayouts } from '../core/lang';
import { DomHelper } from '../dom/DomHelper';
import type { Docked } from '../layout/component/Dock';
import { isInFront, type Side } from '../layout/component/dockAxes';
import type { Container } from './Container';

type Host = Container & DockingContainer;

/** Has components on its four sides beside those in its body. Its component layout is "dock". */
export class DockingContainer extends Mixin {
  static {
    define(this, 'Dova.container.DockingContainer', {
      mixinConfig: { id: 'docking' },
      dockedItems: null,
      // Sides before and after the body; those that face each other add up to nothing.
      dockOrder: { top: -1, left: -2, right: 2, bottom: 1 },
      // Read top, left, body, right, bottom; bars above and below span those beside the body.
      defaultDockWeights: {
        top: { render: 1, visual: 1 },
        left: { render: 2, visual: 3 },
        right: { render: 3, visual: 4 },
        bottom: { render: 4, visual: 2 },
      },
    });
  }

  declare dockedItems: ItemCollection;
  declare dockOrder: Record<Side, number>;
  declare defaultDockWeights: Record<Side, Record<'render' | 'visual', number>>;

  initDockingItems(this: Host): void {
    const given: any = this.dockedItems;
    this.dockedItems = new ItemCollection();
    if (given) {
      this.addDocked(given.isMixedCollection ? given.items : given);
    }
  }

  /** Adds one component or config, or several. Always answers a list. */
  addDocked(this: Host, given: any, position?: number): any[] {
    if (this.destroyed) {
      return [];
    }
    const { rendered, dockedItems } = this;
    const components = this.prepareItems(given);
    if (rendered) {
      suspendLayouts();
    }
    try {
      components.forEach((component: any, index: number) => {
        const { instanced } = component;
        delete component.instanced;
        if (!this.takeOver(component)) {
          return;
        }
        component.dock ??= 'top';
        const place = position === undefined ? dockedItems.length : position + index;
        dockedItems.insert(place, component);
        component.onAdded(this, place, instanced);
        this.getComponentLayout().onAdd(component, place);
        if (this.hasListeners['dockedadd']) {
          this.fireEvent('dockedadd', this, component, place);
        }
      });
      if (rendered && components.length) {
        this.updateLayout();
      }
    } finally {
      if (rendered) {
        resumeLayouts(true);
      }
    }
    return components;
  }

  /** Takes a component off its side, and destroys it unless told otherwise. */
  removeDocked(this: Host, given: any, destroy: boolean = this.autoDestroy): any {
    const component = this.getDockedComponent(given);
    if (!component || !this.dockedItems.remove(component)) {
      return component;
    }
    const layout = this.rendered ? this.getComponentLayout() : null;
    const destroying = destroy || !!component.destroying;
    layout?.onRemove(component, destroying);
    component.onRemoved(destroying);
    if (destroy && !component.destroying) {
      component.goesWith = this.destroying ? this : null;
      component.destroy();
    } else if (!destroying) {
      layout?.afterRemove(component);
      if (component.rendered) {
        this.detachComponent(component);
      }
    }
    if (this.hasListeners['dockedremove']) {
      this.fireEvent('dockedremove', this, component);
    }
    if (!this.destroying) {
      this.updateLayout();
    }
    return component;
  }

  /** Docks a component on another side. */
  moveDocked(this: Host, component: Docked, side: Side): void {
    const layout = this.rendered ? this.getComponentLayout() : null;
    const managesCls = component.ownerLayout === layout && layout && !component.ignoreBorderManagement;
    if (managesCls) {
      component.removeClsWithUI(layout.getDockCls(component.dock));
    }
    component.dock = side;
    if (managesCls) {
      component.addClsWithUI(layout.getDockCls(side));
    }
    this.dockedItems.generation++;
    this.updateLayout();
  }

  getDockedItems(this: Host, selector?: string, beforeBody?: boolean): any[] {
    const items = this.destroyed ? [] : this.getComponentLayout().getDockedItems('render', beforeBody);
    return selector ? items.filter((item: Component) => item.is(selector)) : items;
  }

  /** A docked component by its id, item id or index, or when it is given itself. */
  getDockedComponent(this: Host, given: any): any {
    const { dockedItems } = this;
    return given?.isComponent ? (dockedItems?.contains(given) ? given : undefined) : dockedItems?.get(given);
  }

  /** The docked components and the given ones, as they are read: from the top left. */
  getDockingRefItems(this: Host, deep: boolean | undefined, items: any[]): any[] {
    const docked: any[] = this.dockedItems?.items ?? [];
    const withInner = (each: any[]) =>
      deep ? each.flatMap((item) => [item, ...(item.getRefItems?.(true) ?? [])]) : each;
    return [
      ...withInner(docked.filter((item) => isInFront(item.dock))),
      ...items,
      ...withInner(docked.filter((item) => !isInFront(item.dock))),
    ];
  }

  /** Lets the template write the docked items: those in front of the body (0), or behind it (1). */
  setupDockingRenderTpl(template: any): void {
    template.renderDockedItems = (out: string[], values: any, behind: 0 | 1, toEl?: boolean) =>
      values.$comp.doRenderDockedItems(out, behind, toEl);
  }

  doRenderDockedItems(this: Host, out: string[], behind: 0 | 1, toEl = false): void {
    const layout = this.getComponentLayout();
    const items = layout
      .getDockedItems('render', !behind)
      .filter((item: Docked) => !!item.dockToEl === toEl && !item.rendered);
    DomHelper.generateMarkup(layout.getItemsRenderTree(items) ?? [], out);
  }

  destroyDockedItems(this: Host): void {
    const { dockedItems } = this;
    while (dockedItems?.length) {
      this.removeDocked(dockedItems.last(), true);
    }
    this.dockedItems = null as never;
  }
}
