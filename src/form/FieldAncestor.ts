import type { Component } from '../component/Component';
import type { ItemDefaults } from '../component/widgets';
import type { Container, ContainerEvents } from '../container/Container';
import { Monitor } from '../container/Monitor';
import { define } from '../core/class/define';
import { Mixin } from '../core/class/Mixin';
import { destroy } from '../core/lang';
import type { AnyField } from './AnyField';

/** What handlers of an owner of fields get of the fields below it. */
export interface FieldAncestorEvents extends ContainerEvents {
  fieldvaliditychange: [owner: Container, field: any, valid: boolean];
  fielderrorchange: [owner: Container, field: any, error: string];
}

export interface FieldAncestorOptions {
  /** Values for all fields below, at any depth, that say nothing themselves. */
  fieldDefaults: ItemDefaults;
}

/** Which fields belong to an owner: all below it but those that edit cells, or say that they don't. */
export const fieldSelector = '[isFormField]:not([excludeForm])';

type Host = Container & FieldAncestor;

export interface FieldAncestor extends FieldAncestorOptions {}

/** Lets a container hear of the fields below it, and give them defaults. */
export class FieldAncestor extends Mixin {
  static {
    define(this, 'Dova.form.FieldAncestor', {
      mixinConfig: {
        id: 'fieldAncestor',
        after: { initInheritedState: 'initFieldInheritedState' },
        before: { doDestroy: 'onBeforeDestroy' },
      },
    });
  }

  declare monitor: Monitor | null;

  /** To be called by the host's `initComponent`, before it makes its items. */
  initFieldAncestor(this: Host): void {
    this.monitor = new Monitor({
      selector: fieldSelector,
      addHandler: this.onChildFieldAdd,
      removeHandler: this.onChildFieldRemove,
      scope: this,
    });
    this.initFieldDefaults();
  }

  initFieldDefaults(this: Host): void {
    this.fieldDefaults ??= {};
  }

  /** To be called once the items are there. */
  initMonitor(this: Host): void {
    this.monitor?.bind(this);
    // This event bubbles up from all fields by itself.
    this.on('errorchange', this.handleFieldErrorChange, this);
  }

  /** Adds the host's defaults to those of owners further out. */
  initFieldInheritedState(this: Host, state: Record<string, any>): void {
    const { fieldDefaults } = this;
    if (fieldDefaults) {
      const outer = state['fieldDefaults'];
      state['fieldDefaults'] = outer ? Object.assign(Object.create(outer), fieldDefaults) : fieldDefaults;
    }
  }

  onChildFieldAdd(this: Host, field: AnyField): void {
    field.on('validitychange', this.handleFieldValidityChange, this);
    // Boxes belong together within one form.
    field.syncFormId?.();
  }

  onChildFieldRemove(this: Host, field: AnyField): void {
    field.un('validitychange', this.handleFieldValidityChange, this);
    field.syncFormId?.();
  }

  handleFieldValidityChange(this: Host, field: AnyField, isValid: boolean): void {
    if ((field as Component) !== this) {
      this.fireEvent('fieldvaliditychange', this, field, isValid);
      if (!this.destroyed) {
        this.onFieldValidityChange(field, isValid);
      }
    }
  }

  handleFieldErrorChange(this: Host, field: AnyField, error: string): void {
    if ((field as Component) !== this && field.isFormField && !field.excludeForm) {
      this.fireEvent('fielderrorchange', this, field, error);
      if (!this.destroyed) {
        this.onFieldErrorChange(field, error);
      }
    }
  }

  onFieldValidityChange(_field: AnyField, _isValid: boolean): void {}
  onFieldErrorChange(_field: AnyField, _error: string): void {}

  onBeforeDestroy(): void {
    this.monitor = destroy(this.monitor);
  }
}
