import type { Component } from '../../component/Component';
import { ClassManager } from '../class/ClassManager';
import { create, define } from '../class/define';
import type { AnyClass, ClassBody } from '../class/types';
import { isString } from '../lang';
import { Dova, extendRoot } from '../namespace';
import { onReady } from '../ready';
import { History } from '../route/History';
import { Router } from '../route/Router';
import { Controller } from './Controller';
import type { Profile } from './Profile';

/** The application: it brings its controllers up, shows its main view, and follows the page's address. */
export class Application extends Controller {
  static {
    define(this, 'Dova.app.Application', {
      autoCreateViewport: false,
      quickTips: true,
      config: {
        name: null,
        mainView: { $value: null, lazy: true },
        enableQuickTips: null,
        defaultToken: null,
        profiles: null,
        /** Called once everything is there. */
        launch: null,
      },
    });
  }

  declare autoCreateViewport: boolean | string;
  declare quickTips: boolean;
  declare getName: () => string | null;
  declare getMainView: () => Component;
  declare setMainView: (view: unknown) => this;
  declare getProfiles: () => readonly string[] | null;
  declare getControllers: () => readonly string[] | null;
  declare getDefaultToken: () => string | null;
  declare private instances: Map<string, Controller>;
  declare currentProfile?: Profile;
  declare getLaunch: () => ((profile?: Profile) => void) | null;

  static getDependencies(_cls: AnyClass, body: ClassBody, requires: string[]): void {
    const { autoCreateViewport } = body;
    if (autoCreateViewport) {
      const namespace = body.name ?? Controller.resolveNamespace(_cls, body);
      const name = isString(autoCreateViewport) ? autoCreateViewport : 'Viewport';
      Controller.processDependencies(body, requires, namespace, 'views', [
        ...[body.views ?? []].flat(),
        name,
      ]);
      if (isString(autoCreateViewport)) {
        requires.push('Dova.plugin.Viewport');
      }
    }
  }

  override construct(config?: object): void {
    this.instances = new Map();
    super.construct(config);
    Router.application = this;
    this.start();
  }

  updateEnableQuickTips(enabled: boolean): void {
    this.quickTips = enabled;
  }

  getQuickTips(): boolean {
    return this.quickTips;
  }

  /** The main view: a class by name, or a config; one that is no viewport gets the plugin that makes it one. */
  applyMainView(view: any): any {
    if (view?.isComponent) {
      return view;
    }
    const cls = isString(view) ? this.getView(view) : (ClassManager.getByConfig(view) as AnyClass);
    const config = isString(view) ? {} : { ...view };
    if (!cls.prototype.isViewport) {
      const plugins = cls.prototype.plugins ?? [];
      config.plugins = ['viewport', ...[config.plugins ?? plugins].flat()];
    }
    return create(cls, config);
  }

  /** One main view takes the place of another, such as that of a login. */
  updateMainView(_view: unknown, old?: Component | null): void {
    old?.destroy();
  }

  /** The controller of a name, made on first use. */
  override getController(name: string): any {
    const cls =
      ClassManager.get(Controller.getFullName(name, 'controller', this.getNamespace())) ??
      ClassManager.get(name);
    const key = cls?.$className ?? name;
    if (!this.instances.has(key) && cls) {
      const controller = new cls({ application: this });
      this.instances.set(key, controller);
      controller.initStores?.();
      controller.init?.(this);
    }
    return this.instances.get(key) ?? null;
  }

  getNamespace(): string {
    return this.getName() ?? Controller.resolveNamespace(this.self);
  }

  private start(): void {
    const profiles = (this.getProfiles() ?? []).map((name) => {
      const full = Controller.getFullName(name, 'profile', this.getNamespace());
      return create(ClassManager.get(full) ?? name, { application: this });
    });
    this.currentProfile = profiles.find((profile) => profile.isActive());
    this.initStores();
    this.init(this);
    this.currentProfile?.init();
    const names = [...(this.getControllers() ?? []), ...(this.currentProfile?.getControllers() ?? [])];
    const controllers = names.map((name) => this.getController(name));
    this.onBeforeLaunch();
    this.currentProfile?.launch();
    this.getLaunch()?.call(this, this.currentProfile);
    this.fireEvent('launch', this);
    for (const controller of controllers) {
      controller.onLaunch?.(this);
    }
    this.followAddress();
  }

  /** Starts the quick tips and makes the main view. Applications extend it. */
  onBeforeLaunch(): void {
    if (this.getQuickTips()) {
      this.initQuickTips();
    }
    if (this.autoCreateViewport) {
      this.initViewport();
    } else {
      this.showMainView();
    }
  }

  /** That of the profile goes first. */
  private showMainView(): void {
    const own = this.currentProfile?.getMainView();
    if (own) {
      this.setMainView(own);
    } else {
      this.getMainView();
    }
  }

  getViewportName(): string | null {
    const { autoCreateViewport } = this;
    return autoCreateViewport === true ? 'Viewport' : autoCreateViewport || null;
  }

  initViewport(): void {
    this.setMainView(this.getViewportName());
  }

  initQuickTips(): void {
    Dova.tip?.QuickTipManager?.init();
  }

  /** Routes the token that the address holds already. */
  private followAddress(): void {
    History.init();
    const token = History.getToken();
    const start = this.getDefaultToken();
    if (token) {
      Router.catchUp(token);
    } else if (start) {
      History.add(start);
    }
  }
}

/** Starts an application once the page is ready: from a class's name, or from the body of one. */
export function application(config: string | ClassBody): void {
  const cls = isString(config)
    ? config
    : define(config.name ? `${config.name}.$application` : null, {
        extend: 'Dova.app.Application',
        ...config,
      });
  onReady(() => {
    Dova.app.current = create(cls);
  });
}

extendRoot({ application });
