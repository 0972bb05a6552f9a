import type { Binding } from '../core/app/Binding';
import { ViewController } from '../core/app/ViewController';
import { ViewModel } from '../core/app/ViewModel';
import { Base } from '../core/class/Base';
import { Config } from '../core/class/Config';
import { define } from '../core/class/define';
import { Factory } from '../core/class/Factory';
import { clone, destroy, isPlainObject, isString, raise } from '../core/lang';
import { ComponentManager } from './ComponentManager';
import type { InheritableHost } from './Inheritable';

type Values = Record<string, any>;

/** Configs that are written as markup. */
const markupConfigs = new Set(['html', 'title', 'text', 'tooltip', 'fieldLabel', 'boxLabel']);

export interface BindableOptions {
  /** A controller, its config, or its alias. */
  controller: any;
  /**
   * A view model, its data (`{ data: { order: null } }`), or the type of an application's own. Data are added to those of
   * the component's class.
   */
  viewModel:
    | { type?: undefined; data?: Record<string, any> | null }
    | { type: string; [option: string]: any }
    | { readonly isViewModel: true }
    | string
    | true
    | null;
  session: any;
  /**
   * Expressions by config name: `{ title: '{order.number}' }`. One without a name feeds the component's main value;
   * where that is `html`, record values in it are markup as well. What formatters answer (`{name:trim}`) is text.
   * Those of the component's class, and of its container's `defaults`, hold beside them.
   */
  bind: string | Record<string, any> | null;
  /** Name under which the nearest reference holder above finds the component. */
  reference: string | null;
  /** Names of configs that the view model gets under `reference`, unless a value or a record is there. */
  publishes: string | string[] | Record<string, boolean> | null;
  twoWayBindable: string | string[] | Record<string, boolean> | null;
  /** The main value: the config that `bind` feeds when it names none. */
  defaultBindProperty: string | null;
  /** Whether listeners below find methods that they name here. */
  defaultListenerScope: boolean;
}

export interface Bindable {
  getController(): any;
  setController(controller: any): this;
  getViewModel(): any;
  setViewModel(viewModel: any): this;
  getSession(): any;
  setSession(session: any): this;
  /** Bindings by config name. */
  getBind(): Record<string, Binding> | null;
  setBind(bind: BindableOptions['bind']): this;
  getReference(): string | null;
  setReference(reference: string | null): this;
  getPublishes(): Record<string, boolean> | null;
  getTwoWayBindable(): Record<string, boolean> | null;
  getDefaultListenerScope(): boolean;
}

/** A component of either kind. */
interface BindableHost extends Bindable, InheritableHost {
  id: string;
  rendered: boolean;
  getRefOwner(): any;
  /** Called after each value that a binding has brought. */
  afterBind?(name: string): void;
}

/** Connects a component with a view controller, and its configs with the data of a view model. */
export class Bindable extends Base {
  static {
    define(this, 'Dova.mixin.Bindable', {
      mixinId: 'bindable',
      defaultBindProperty: null,
      config: {
        bind: { $value: null, lazy: true, merge: mergeBindings },
        controller: null,
        defaultListenerScope: false,
        publishes: { $value: null, lazy: true, merge: mergeNames },
        reference: null,
        session: { $value: null, lazy: true },
        twoWayBindable: { $value: null, lazy: true, merge: mergeNames },
        viewModel: { $value: null, lazy: true, merge: mergeViewModels },
      },
    });
  }

  declare reference: BindableOptions['reference'];
  declare defaultBindProperty: BindableOptions['defaultBindProperty'];
  /** The option `bind` as it was given: new owners mean new bindings. */
  declare private bindExpressions: BindableOptions['bind'];
  /** The reference, behind those of owners that end in ">": the key for its holder and for the view model. */
  declare referenceKey?: string | null;
  declare viewModelKey?: string | null;

  // ---- Controller

  applyController(this: BindableHost, given: any): any {
    const controller = given?.isController ? given : given ? Factory.controller?.(given) : null;
    if (!isLent(this, controller)) {
      controller?.setView(this);
    }
    return controller ?? null;
  }

  updateController(this: BindableHost, _controller: any, old: any): void {
    if (!isLent(this, old)) {
      destroy(old);
    }
  }

  /** Calls one of the controller's hooks, which are about its own view. */
  tellController(this: BindableHost, hook: string, ...args: unknown[]): void {
    const controller = this.getController();
    if (!isLent(this, controller)) {
      controller?.[hook]?.(this, ...args);
    }
  }

  lookupController(this: BindableHost, skipThis?: boolean): any {
    for (let each = skipThis ? this.getRefOwner() : this; each; each = each.getRefOwner?.()) {
      const controller = each.getController?.();
      if (controller) {
        return controller;
      }
    }
    return null;
  }

  /**
   * What a listener's method name is looked up on: a component that says so, else the nearest controller. A name that
   * neither the component nor its own controller knows comes from its owner.
   */
  resolveListenerScope(this: BindableHost, scope?: any, method?: string): any {
    if (scope && typeof scope === 'object') {
      return scope;
    }
    if (scope === 'this' || scope === 'self') {
      return this;
    }
    for (let each = this; each; each = each.getRefOwner?.()) {
      const isForeign = (receiver: object) => each === this && !!method && !(method in receiver);
      if (scope !== 'controller' && !isForeign(each) && each.getDefaultListenerScope?.()) {
        return each;
      }
      const controller = each.getController?.();
      if (controller && !isForeign(controller)) {
        return controller;
      }
    }
    return scope === 'controller' ? undefined : this;
  }

  /** The same for helpers that belong to the component. */
  resolveSatelliteListenerScope(this: BindableHost, satellite: any, scope?: any): any {
    return scope === 'this' || scope === 'self' ? satellite : this.resolveListenerScope(scope);
  }

  // ---- View model and bindings

  applyViewModel(this: BindableHost, given: any): ViewModel | null {
    if (!given) {
      return null;
    }
    if (given.isViewModel) {
      return given;
    }
    const config = isString(given) ? { type: given } : given;
    // A window has no owner, but may be given the view model of the view that opens it.
    const parent = this.lookupViewModel(true) ?? config.parent ?? null;
    return Factory.viewmodel?.({ ...config, view: this, parent });
  }

  /** What was bound to the former one goes on with the new one. */
  updateViewModel(this: BindableHost, _model: ViewModel | null, old: ViewModel | null): void {
    if (!old) {
      return;
    }
    this.rebind();
    if (old.getView() === (this as unknown)) {
      // Views that aren't drawn yet may have asked for theirs.
      for (const child of [...old.children]) {
        child.setParent(this.lookupViewModel());
      }
      old.destroy();
    }
  }

  /** The component's own view model, or that of the nearest owner that has one. */
  lookupViewModel(this: BindableHost, skipThis?: boolean): ViewModel | null {
    for (let each = skipThis ? this.getRefOwner() : this; each; each = each.getRefOwner?.()) {
      const model = each.getViewModel?.();
      if (model) {
        return model;
      }
    }
    return null;
  }

  /** Turns expressions into bindings that set the config of their name. */
  applyBind(
    this: BindableHost,
    given: any,
    old?: Record<string, Binding> | null,
  ): Record<string, Binding> | null {
    destroyBindings(old);
    // A component that moves binds the same expressions anew.
    this.bindExpressions = given;
    const expressions = given && nameBindings(given, this.defaultBindProperty);
    const model = expressions && this.lookupViewModel();
    if (!model) {
      return null;
    }
    const bindings: Record<string, Binding> = {};
    const written = this.getTwoWayBindable();
    for (const name of Object.keys(expressions)) {
      const expression = expressions[name];
      if (expression) {
        const { set } = Config.get(name).names;
        if (!(this as any)[set]) {
          raise(`${this.id} can't bind "${name}": ${this.$className} has no ${set}()`);
        }
        bindings[name] = model.bind(
          expression,
          (value: unknown, _old: unknown, binding: Binding) => this.onBindNotify(name, value, binding),
          undefined,
          {
            forMarkup: markupConfigs.has(name),
            writer: written?.[name] ? this : undefined,
            name,
          },
        );
      }
    }
    return bindings;
  }

  onBindNotify(this: BindableHost, name: string, value: unknown, binding: Binding): void {
    if (this.destroyed || this.destroying) {
      return;
    }
    binding.syncing = true;
    try {
      (this as any)[Config.get(name).names.set](value);
    } finally {
      binding.syncing = false;
    }
    if (!this.destroyed) {
      this.afterBind?.(name);
    }
  }

  /** The value is about to come from another object, such as the next record. */
  beforeBindMove(_name: string): void {}

  /** Starts the bindings: from here on the owners are known. */
  initBindable(this: BindableHost): void {
    // Either may be set as a plain property, as plain scripts do in `initComponent`.
    const given = startedConfig(this, 'viewModel');
    if (given && !given.isInstance) {
      (this as any)[memberOf(this, 'viewModel')] = null;
      this.setViewModel(given);
    }
    const bind = startedConfig(this, 'bind');
    if (bind && !this.bindExpressions) {
      (this as any)[memberOf(this, 'bind')] = null;
      this.bindExpressions = bind;
    }
    const model = startedConfig(this, 'viewModel');
    if (model && !model.getParent()) {
      // A view model that is asked for early is made before there is an owner.
      model.setParent(this.lookupViewModel(true));
    }
    this.startBindings();
    const { bindExpressions } = this;
    if (bindExpressions && !this.getBind()) {
      const names = Object.keys(nameBindings(bindExpressions, this.defaultBindProperty));
      raise(`${this.id} can't bind "${names.join('", "')}": neither it nor an owner has a view model`);
    }
  }

  private startBindings(this: BindableHost): void {
    if (!this.getBind() && this.bindExpressions) {
      this.setBind(this.bindExpressions);
    }
    this.publishAll();
  }

  /** Tells those who read the component through its reference how it stands. */
  private publishAll(this: BindableHost): void {
    const published = this.getPublishes?.();
    if (this.reference && published) {
      // What is bound comes from the view model, which mustn't get a first value from here.
      for (const name of Object.keys(published).filter((each) => !this.getBind()?.[each])) {
        this.publishState(name, (this as any)[Config.get(name).names.get]?.());
      }
    }
  }

  removeBindings(this: BindableHost): void {
    const bindings = startedConfig(this, 'bind');
    if (bindings) {
      destroyBindings(bindings);
      (this as any)[memberOf(this, 'bind')] = null;
    }
  }

  /** Binds the component and those below to the view models of new owners. */
  rebind(this: BindableHost): void {
    startedConfig(this, 'viewModel')?.setParent(this.lookupViewModel(true));
    this.removeBindings();
    this.startBindings();
    for (const item of this.getRefItems?.() ?? []) {
      if (item.rendered) {
        item.rebind?.();
      }
    }
  }

  /**
   * Tells a two-way binding, and those who read the component through its reference, of a new value. What a component
   * begins with is never written back.
   */
  publishState(this: BindableHost, property: string, value: unknown): void {
    const binding = startedConfig(this, 'bind')?.[property];
    const isNew = this.rendered && !this.isConfiguring && !binding?.syncing;
    if (isNew && this.getTwoWayBindable?.()?.[property]) {
      binding?.setValue(value);
    }
    const published = this.getPublishes?.();
    if (this.reference && published?.[property]) {
      const path = this.getInheritedConfig('viewModelPath', true) ?? '';
      // A component with a view model of its own is read beside it, too.
      for (const model of new Set([this.lookupViewModel(), this.lookupViewModel(true)])) {
        model?.setOwn(`${path}${this.reference}.${property}`, value, true);
      }
    }
  }

  // ---- References

  applyReference(this: BindableHost, reference: string | null): string | null {
    return reference ? this.setupReference(reference) : null;
  }

  updateReference(this: BindableHost, reference: string | null): void {
    // Light components keep their options under other names.
    this.reference = reference;
    ComponentManager.markReferencesDirty();
    if (this.rendered) {
      this.publishAll();
    }
  }

  setupReference(this: BindableHost, reference: string): string {
    return reference.replace(/>$/, '');
  }

  /** The nearest owner that knows components by their references. */
  lookupReferenceHolder(this: BindableHost, skipThis = true): any {
    return this.getInheritedConfig('referenceHolder', skipThis) ?? null;
  }

  /** Whether the component itself knows others by their references; containers may. */
  getReferenceHolder(): boolean {
    return false;
  }

  lookupReference(this: BindableHost, name: string): any {
    return this.lookupReferenceHolder(false)?.lookupReference(name) ?? null;
  }

  fixReference(this: BindableHost): void {
    const holder = this.lookupReferenceHolder();
    const view = holder?.isViewController ? holder.getView() : holder;
    this.referenceKey = (this.getInheritedConfig('referencePath', true) ?? '') + this.reference;
    this.viewModelKey = (this.getInheritedConfig('viewModelPath', true) ?? '') + this.reference;
    view?.attachReference?.(this);
  }

  /** The component goes elsewhere, or for good: its holder is to forget it. */
  dropReference(this: BindableHost): void {
    if (this.reference) {
      this.referenceKey = null;
      this.viewModelKey = null;
      ComponentManager.markReferencesDirty();
    }
  }

  destroyBindable(this: BindableHost): void {
    this.dropReference();
    for (const name of ['viewModel', 'controller', 'session']) {
      const owned = startedConfig(this, name);
      if (owned) {
        (this as any)[memberOf(this, name)] = owned.isInstance ? destroy(owned) : null;
      }
    }
  }
}

const memberOf = (component: any, name: string) =>
  component.$configPrefixed === false ? name : Config.get(name).names.internal;

/** Whether a controller or view model belongs to another view, which goes on with it. */
const isLent = (component: unknown, given: any): boolean => {
  const view = given?.getView?.();
  return !!view && !view.destroyed && view !== component;
};

/** A config's value, unless nobody has asked for it yet, or it is lent. */
const startedConfig = (component: any, name: string): any => {
  const value = component.$pending?.[name] ? null : component[memberOf(component, name)];
  return isLent(component, value) ? null : value;
};

function destroyBindings(bindings: Record<string, Binding> | null | undefined): void {
  for (const name in bindings) {
    bindings[name]?.destroy();
  }
}

/** Expressions by config name. Until it is known whose they are, that of the main value has no name. */
function nameBindings(given: any, mainName: string | null = ''): Values {
  return isPlainObject(given)
    ? Object.fromEntries(Object.entries(given).map(([name, each]) => [name || mainName, each]))
    : { [mainName as string]: given };
}

function mergeBindings(value: any, inherited: any): any {
  return value && inherited ? { ...nameBindings(inherited), ...nameBindings(value) } : value;
}

/** Data are added to those of the parent class, and belong to its type of view model unless they name another. */
function mergeViewModels(value: any, inherited: any): any {
  if (!isPlainObject(value) || !inherited || inherited.isViewModel) {
    return value;
  }
  const base: Values = isString(inherited) ? { type: inherited } : clone(inherited);
  return { ...base, ...value, data: { ...base.data, ...value.data } };
}

/** Names as an object, with those of the parent class. */
function mergeNames(value: any, inherited: any): Record<string, boolean> | null {
  const toObject = (names: any): Record<string, boolean> =>
    isString(names)
      ? { [names]: true }
      : Array.isArray(names)
        ? Object.fromEntries(names.map((name) => [name, true]))
        : (names ?? {});
  return value || inherited ? { ...toObject(inherited), ...toObject(value) } : null;
}

// Controllers and view models are made by their factories.
void [ViewController, ViewModel];
