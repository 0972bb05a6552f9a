import type { Component } from '../../component/Component';
import { Base } from '../class/Base';
import { ClassManager } from '../class/ClassManager';
import { define } from '../class/define';
import type { AnyClass, ClassBody, ClassHooks } from '../class/types';
import { whenLoaded } from '../Loader';
import { isArray, isPlainObject, isString } from '../lang';
import { Observable } from '../Observable';
import type { Application } from './Application';
import { Controller, type DependencyKind } from './Controller';

/** What an application has beyond the rest on one kind of device. */
export class Profile extends Base {
  static {
    define(this, 'Dova.app.Profile', {
      mixins: { observable: Observable },
      isProfile: true,
      config: {
        mainView: { $value: null, lazy: true },
        application: null,
        controllers: [],
        models: [],
        views: [],
        stores: [],
      },
    });
  }

  declare readonly isProfile: true;
  declare getViews: () => readonly string[] | Record<string, string>;
  declare getControllers: () => readonly string[];
  declare getMainView: () => Component | null;
  declare getApplication: () => Application;

  override construct(config?: object): void {
    this.initConfig(config);
    Observable.prototype.initListeners.call(this as unknown as Observable);
  }

  /** Made as the application makes its own; a name may be that of one of the profile's views. */
  applyMainView(view: unknown): unknown {
    const application = this.getApplication();
    const own = Controller.getFullName(`${this.getNamespace()}.${view}`, 'view', application.getNamespace());
    return view && application.applyMainView(isString(view) && ClassManager.get(own) ? own : view);
  }

  /** Whether the profile is for this device. */
  isActive(): boolean {
    return false;
  }

  /** Gives views the type keys that the profile names them by. */
  init(): void {
    const views = this.getViews();
    if (isPlainObject(views)) {
      for (const [wtype, name] of Object.entries(views)) {
        ClassManager.setWType(ClassManager.get(name), wtype);
      }
    }
  }

  launch(): void {}

  getName(): string {
    return this.self._name;
  }

  getNamespace(): string {
    return this.self._namespace;
  }

  static onClassExtended(subclass: AnyClass, body: ClassBody, hooks: ClassHooks): void {
    const { onBeforeCreated } = hooks;
    const { name = subclass.$className.split('.').pop(), namespace = name } = body;
    delete body.name;
    delete body.namespace;
    subclass._name = name;
    subclass._namespace = namespace.toLowerCase();
    const application = Controller.resolveNamespace(subclass);
    const requires: string[] = [];
    for (const kind of ['models', 'stores', 'controllers', 'views'] as DependencyKind[]) {
      if (isArray(body[kind]) || isString(body[kind])) {
        Controller.processDependencies(body, requires, application, kind, undefined, subclass._namespace);
      }
    }
    if (isPlainObject(body.views)) {
      Profile.processViews(subclass.$className, body.views, requires);
    }
    hooks.onBeforeCreated = (...args) => whenLoaded(requires, () => onBeforeCreated(...args));
  }

  /** Replaces configs among the views by the names of classes made from them. */
  static processViews(className: string, views: Record<string, any>, requires: string[]): void {
    for (const key of Object.keys(views)) {
      const view = views[key];
      if (isString(view)) {
        requires.push(view);
      } else {
        const { wclass, ...rest } = view;
        const name = `${className}$${key}`;
        requires.push(wclass);
        define(name, { extend: wclass, ...rest });
        views[key] = name;
      }
    }
  }
}
