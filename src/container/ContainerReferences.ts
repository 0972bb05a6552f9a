import type { Component } from '../component/Component';
import { ComponentManager } from '../component/ComponentManager';
import { define } from '../core/class/define';
import { Mixin } from '../core/class/Mixin';
import type { Container } from './Container';

type State = Record<string, any>;

/** Knows the components below a container by their references. */
export class ContainerReferences extends Mixin {
  static {
    define(this, 'Dova.mixin.Container', {
      mixinConfig: { id: 'container' },
      isContainer: true,
      config: { referenceHolder: false },
    });
  }

  /** The components below by their references, once one has been found. */
  declare refs?: Record<string, Component> | null;
  /** Whether the container's own reference stands in front of those below it. */
  declare isParentReference?: boolean;

  getReferences(this: Container): Record<string, any> | null {
    ComponentManager.fixReferences();
    // What is below a view with a lent controller is known where that belongs.
    return (this.getController()?.getView() ?? this).refs ?? null;
  }

  lookup(this: Container, name: string): any {
    return this.getReferences()?.[name] ?? null;
  }

  lookupReference(this: Container, name: string): any {
    const isHolder = this.getReferenceHolder() || this.getController();
    return isHolder ? this.lookup(name) : (this.lookupReferenceHolder()?.lookupReference(name) ?? null);
  }

  attachReference(this: Container, component: Component): void {
    if (!this.destroying && !this.destroyed) {
      this.refs ??= Object.create(null) as Record<string, Component>;
      this.refs[component.referenceKey as string] = component;
    }
  }

  clearReferences(this: Container): void {
    this.refs = null;
  }

  containerOnAdded(this: Container, _container: Container, instanced?: boolean): void {
    if (instanced) {
      ComponentManager.markReferencesDirty();
    }
  }

  containerOnRemoved(this: Container, destroying?: boolean): void {
    if (!destroying) {
      ComponentManager.markReferencesDirty();
    }
  }

  /** A reference that ends in ">" stands in front of those below it. */
  setupReference(this: Container, reference: string): string {
    this.isParentReference = reference.endsWith('>');
    return this.isParentReference ? reference.slice(0, -1) : reference;
  }

  initContainerInheritedState(this: Container, state: State, inner: State): void {
    const controller = this.getController();
    const isHolder = !!controller || this.getReferenceHolder();
    if (isHolder) {
      inner.referenceHolder = controller ?? this;
      inner.referencePath = '';
    } else if (this.reference && this.isParentReference) {
      inner.referencePath = `${state.referencePath ?? ''}${this.reference}.`;
    }
    const session = this.getSession?.();
    if (session) {
      inner.session = session;
    }
    if (this.getConfig('viewModel', true)) {
      inner.viewModelPath = '';
    } else if (this.reference && this.isParentReference) {
      inner.viewModelPath = `${state.viewModelPath ?? ''}${this.reference}.`;
    }
  }
}
