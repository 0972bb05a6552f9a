import { ClassManager } from '../class/ClassManager';
import { create, define } from '../class/define';
import type { AnyClass, ClassBody, ClassHooks } from '../class/types';
import { whenLoaded } from '../Loader';
import { isArray, isString, raise } from '../lang';
import { Dova } from '../namespace';
import type { Application } from './Application';
import { BaseController } from './BaseController';

const kinds = { models: 'model', views: 'view', stores: 'store', controllers: 'controller' } as const;
export type DependencyKind = keyof typeof kinds;

/** An application's controller: it names the classes it needs and reaches them by their short names. */
export class Controller extends BaseController {
  static {
    define(this, 'Dova.app.Controller', {
      config: { models: null, views: null, stores: null, controllers: null },
    });
  }

  declare getStores: () => string | readonly string[] | null;

  /** The full name of a class that a controller names shortly: "Main" of `My` is "My.view.Main". */
  static getFullName(name: string, kind: string, namespace: string): string {
    return name.includes('.') &&
      (ClassManager.get(name) || name.startsWith(`${namespace}.`) || name.includes('@'))
      ? name
      : namespace
        ? `${namespace}.${kind}.${name}`
        : name;
  }

  /** The application's namespace: the body's own, else what stands before ".controller." and the like. */
  static resolveNamespace(cls: AnyClass | string, body?: object): string {
    const name = isString(cls) ? cls : cls.$className;
    const own = (body ?? {}) as { namespace?: string; $namespace?: string };
    return (
      own.$namespace ??
      own.namespace ??
      name.match(/^(.*)\.(?:controller|profile|view|model|store|app|Application)\b/)?.[1] ??
      name.split('.')[0] ??
      ''
    );
  }

  /** Adds the classes that a member of a body names to the list of what is required, under their full names. */
  static processDependencies(
    body: ClassBody,
    requires: string[],
    namespace: string,
    kind: DependencyKind,
    names: string | readonly string[] | undefined = body[kind],
    profileNamespace?: string,
  ): void {
    if (!names) {
      return;
    }
    const folder = profileNamespace ? `${kinds[kind]}.${profileNamespace}` : kinds[kind];
    const full = [names].flat().map((name) => Controller.getFullName(name as string, folder, namespace));
    body[kind] = full;
    for (const name of full) {
      if (!requires.includes(name)) {
        requires.push(name);
      }
    }
  }

  static override onClassExtended(subclass: AnyClass, body: ClassBody, hooks: ClassHooks): void {
    const { onBeforeCreated } = hooks;
    const namespace = Controller.resolveNamespace(subclass, body);
    const requires: string[] = [];
    for (const kind of Object.keys(kinds) as DependencyKind[]) {
      if (isArray(body[kind]) || isString(body[kind])) {
        Controller.processDependencies(body, requires, namespace, kind);
      }
    }
    if (subclass.getDependencies) {
      subclass.getDependencies(subclass, body, requires);
    }
    if (requires.length) {
      hooks.onBeforeCreated = (...args) => whenLoaded(requires, () => onBeforeCreated(...args));
    }
  }

  /** Called before the application launches. */
  init(_application?: Application): void {}

  onLaunch(_application?: Application): void {}

  private find(name: string, kind: DependencyKind): any {
    const namespace = Controller.resolveNamespace(this.self, this as object);
    return ClassManager.get(Controller.getFullName(name, kinds[kind], namespace)) ?? ClassManager.get(name);
  }

  getView(name: string): AnyClass {
    return this.find(name, 'views') ?? raise(`No view "${name}"`);
  }

  getModel(name: string): AnyClass {
    return this.find(name, 'models') ?? raise(`No model "${name}"`);
  }

  getController(name: string): any {
    return this.getApplication()?.getController(name);
  }

  /** The store of an id, made from the class of that name when it isn't there yet. */
  getStore(name: string): any {
    const { StoreManager } = Dova.data;
    const held = StoreManager.get(name);
    if (held) {
      return held;
    }
    const cls = this.find(name, 'stores') ?? raise(`No store "${name}"`);
    return create(cls, { storeId: name });
  }

  /** Makes the stores that the controller names, so that views find them by their short names. */
  initStores(): void {
    for (const name of [this.getStores() ?? []].flat()) {
      this.getStore(name.replace(/^.*\.store\./, ''));
    }
  }
}
