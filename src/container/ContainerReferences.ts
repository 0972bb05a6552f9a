import { ComponentManager } from '../component/ComponentManager';
import { define } from '../core/class/define';
import { Mixin } from '../core/class/Mixin';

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

  getReferences(this: any): Record<string, any> | null {
    ComponentManager.fixReferences();
    return this.refs ?? null;
  }

  lookup(this: any, name: string): any {
    return this.getReferences()?.[name] ?? null;
  }

  lookupReference(this: any, name: string): any {
    const isHolder = this.getReferenceHolder() || this.getController();
    return isHolder ? this.lookup(name) : (this.lookupReferenceHolder()?.lookupReference(name) ?? null);
  }

  attachReference(this: any, component: any): void {
    if (!this.destroying && !this.destroyed) {
      this.refs ??= Object.create(null);
      this.refs[component.referenceKey] = component;
    }
  }

  clearReference(this: any, component: any): void {
    const { referenceKey } = component;
    if (this.refs && referenceKey) {
      this.refs[referenceKey] = null;
      component.referenceKey = null;
      component.viewModelKey = null;
    }
  }

  clearReferences(this: any): void {
    this.refs = null;
  }

  containerOnAdded(this: any, _container: any, instanced?: boolean): void {
    if (instanced) {
      ComponentManager.markReferencesDirty();
    }
  }

  containerOnRemoved(this: any, destroying?: boolean): void {
    const holder = destroying ? null : this.lookupReferenceHolder();
    if (holder) {
      ComponentManager.markReferencesDirty();
      (holder.isViewController ? holder.getView() : holder).clearReferences();
    }
  }

  /** A reference that ends in ">" stands in front of those below it. */
  setupReference(this: any, reference: string): string {
    this.isParentReference = reference.endsWith('>');
    return this.isParentReference ? reference.slice(0, -1) : reference;
  }

  initContainerInheritedState(this: any, state: State, inner: State): void {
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
