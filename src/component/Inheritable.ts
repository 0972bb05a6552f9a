import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { Dova, extendRoot } from '../core/namespace';

type State = Record<string, any>;

extendRoot({ rootInheritedState: {} as State });

/** A component of either kind. */
export interface InheritableHost extends Inheritable {
  ownerCt: any;
  floatParent?: any;
  $initParent?: any;
  isContainer?: boolean;
  getRefItems?(deep?: boolean): any[];
}

/** Gives components what their owners say for everything below them. */
export class Inheritable extends Base {
  static {
    define(this, 'Dova.mixin.Inheritable', {
      mixinId: 'inheritable',
      inheritedState: null,
      inheritedStateInner: null,
    });
    Object.defineProperty(this.prototype, 'ownerCmp', {
      get(this: InheritableHost) {
        return this.$ownerCmp;
      },
      set(this: InheritableHost, owner: any) {
        if (owner !== this.$ownerCmp) {
          this.$ownerCmp = owner;
          this.invalidateInheritedState();
        }
      },
      configurable: true,
    });
  }

  /** The component that this one belongs to without being its item. */
  // biome-ignore lint/plugin/declared-any: owners of any class
  declare ownerCmp: any;
  declare private $ownerCmp: Inheritable['ownerCmp'];
  /** What the component and its owners say, as `getInherited` has made it. */
  declare inheritedState: State | null;
  /** The same for the components below. */
  declare inheritedStateInner: State | null;

  /** The component's own state over that of its owners; made anew when it is out of date. */
  getInherited(this: InheritableHost): State {
    const { inheritedState } = this;
    if (inheritedState && !inheritedState.invalid) {
      return inheritedState;
    }
    const outer = this.getOuterState();
    const state: State = Object.create(outer);
    const inner: State = this.isContainer || this.getRefItems ? Object.create(state) : state;
    if (inheritedState) {
      // Descendants still chain to the old state, and see by this mark that it is out of date.
      inheritedState.invalid = true;
    }
    this.inheritedState = state;
    this.inheritedStateInner = inner;
    this.initInheritedState(state, inner);
    return state;
  }

  getInheritedOwner(this: InheritableHost): any {
    return this.ownerCt ?? this.ownerCmp ?? this.floatParent ?? this.$initParent ?? null;
  }

  /** What the owners say for those below them. */
  getOuterState(this: InheritableHost): State {
    const owner = this.getInheritedOwner();
    owner?.getInherited();
    return owner ? owner.inheritedStateInner : Dova.rootInheritedState;
  }

  getInheritedConfig(this: InheritableHost, name: string, skipThis?: boolean): any {
    const state = this.getInherited();
    if (!skipThis) {
      return state[name];
    }
    return this.getOuterState()[name];
  }

  initInheritedState(_state: State, _inner?: State): void {}

  onInheritedAdd(this: InheritableHost, _target?: any, _instanced?: boolean): void {
    this.invalidateInheritedState();
  }

  onInheritedRemove(this: InheritableHost, _destroying?: boolean): void {
    this.invalidateInheritedState();
  }

  invalidateInheritedState(this: InheritableHost): void {
    if (this.inheritedState) {
      this.inheritedState.invalid = true;
    }
  }
}
