import type { Component } from '../component/Component';
import { ComponentQuery } from '../component/ComponentQuery';
import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { MixedCollection } from '../core/collection/MixedCollection';
import type { Container } from './Container';

type Handler = ((component: any) => void) | null;

/** Tells of the components below a container that match a selector, as they come and go. */
export class Monitor extends Base {
  static {
    define(this, 'Dova.container.Monitor', {
      target: null,
      selector: '',
      scope: null,
      addHandler: null,
      removeHandler: null,
      invalidateHandler: null,
      disabled: 0,
    });
  }

  declare target: Container;
  declare selector: string;
  declare scope: unknown;
  declare addHandler: Handler;
  declare removeHandler: Handler;
  declare invalidateHandler: Handler;
  declare disabled: number;
  declare items?: MixedCollection;

  override construct(config?: Partial<Monitor>): void {
    Object.assign(this, config);
  }

  bind(target: Container): void {
    this.target = target;
    target.on('beforedestroy', this.disable, this);
    this.onContainerAdd(target);
  }

  unbind(): void {
    const { target } = this;
    if (target && !target.destroyed) {
      this.onContainerRemove(target, target);
      target.un('beforedestroy', this.disable, this);
    }
    this.items?.destroy();
    this.items = undefined;
  }

  disable(): void {
    this.disabled++;
  }

  enable(): void {
    this.disabled = Math.max(this.disabled - 1, 0);
  }

  private get listeners(): object {
    return {
      scope: this,
      add: this.handleAdd,
      dockedadd: this.handleAdd,
      remove: this.handleRemove,
      dockedremove: this.handleRemove,
      childmove: this.handleMove,
    };
  }

  onContainerAdd(container: Container, listenersOnly?: boolean): void {
    if (container.isContainer) {
      container.on(this.listeners);
    }
    if (!listenersOnly) {
      for (const component of container.query?.(this.selector) ?? []) {
        this.onItemAdd(component.ownerCt, component);
      }
    }
    for (const inner of container.query?.('>container') ?? []) {
      this.onContainerAdd(inner, true);
    }
  }

  handleAdd(_container: Container, component: any): void {
    if (ComponentQuery.is(component, this.selector)) {
      this.onItemAdd(component.ownerCt, component);
    }
    if (component.isQueryable) {
      this.onContainerAdd(component);
    }
  }

  onItemAdd(_container: Container, component: Component): void {
    if (this.disabled) {
      this.invalidateItems();
      return;
    }
    this.items?.add(component.id, component);
    this.addHandler?.call(this.scope ?? component, component);
  }

  handleRemove(container: Container, component: any): void {
    if (ComponentQuery.is(component, this.selector)) {
      this.onItemRemove(container, component);
    }
    if (component.isQueryable) {
      this.onContainerRemove(container, component);
    }
  }

  /** The items have the order of the page. */
  private handleMove(): void {
    this.invalidateItems();
  }

  onItemRemove(_container: Container, component: Component): void {
    if (this.disabled) {
      this.invalidateItems();
      return;
    }
    this.items?.removeAtKey(component.id);
    this.removeHandler?.call(this.scope ?? component, component);
  }

  onContainerRemove(container: Container, component: any): void {
    if (!component.destroyed && component.isContainer) {
      this.removeCtListeners(component);
      if (!component.destroying) {
        for (const item of component.query(this.selector)) {
          this.onItemRemove(container, item);
        }
        for (const inner of component.query('container')) {
          this.removeCtListeners(inner);
        }
      }
    }
    this.invalidateItems(true);
  }

  removeCtListeners(container: Container): void {
    container.un(this.listeners);
  }

  getItems(): MixedCollection {
    if (!this.items) {
      this.items = new MixedCollection();
      for (const component of this.target.query(this.selector)) {
        this.items.add(component.id, component);
      }
    }
    return this.items;
  }

  invalidateItems(notify?: boolean): void {
    if (notify && !this.disabled) {
      this.invalidateHandler?.call(this.scope ?? this, this);
    }
    this.items = undefined;
  }

  override destroy(): void {
    this.unbind();
    super.destroy();
  }
}
