import { define } from '../class/define';
import { Evented } from '../Evented';
import { isString, raise } from '../lang';
import type { Listeners } from '../Observable';
import { History } from '../route/History';
import { Router } from '../route/Router';
import type { Application } from './Application';
import { EventDomain } from './EventDomain';

/** What application controllers and view controllers have in common. */
export class BaseController extends Evented {
  static {
    define(this, 'Dova.app.BaseController', {
      isController: true,
      config: {
        id: null,
        application: null,
        routes: null,
        control: null,
        listen: null,
      },
    });
  }

  declare readonly isController: true;
  declare getId: () => string | null;
  declare getApplication: () => Application | null;

  applyId(id: string | null): string | null {
    return id ?? this.$className;
  }

  /** Connects tokens of the page's address: pattern to method name, or to a config of the route. */
  updateRoutes(routes: Record<string, any>): void {
    for (const url of Object.keys(routes)) {
      const route = routes[url];
      Router.connect(url, isString(route) ? route : { ...route }, this);
    }
  }

  updateControl(selectors: Record<string, Listeners>): void {
    this.control(selectors);
  }

  updateListen(domains: Record<string, Record<string, Listeners>>): void {
    this.listen(domains);
  }

  /** Listens to components: (selectors) or (selector, listeners). */
  control(selectors: string | Record<string, Listeners>, listeners?: Listeners): void {
    const map = isString(selectors) ? { [selectors]: listeners as Listeners } : selectors;
    EventDomain.instances.view?.listen(map, this);
  }

  /** Listens in several domains: domain name to selectors. */
  listen(domains: Record<string, Record<string, Listeners>>): void {
    for (const type of Object.keys(domains)) {
      const domain =
        EventDomain.instances[type] ??
        raise(
          `${this.$className} listens in the domain "${type}". There are "${Object.keys(EventDomain.instances).join('", "')}"`,
        );
      domain.listen(domains[type] as Record<string, Listeners>, this);
    }
  }

  isActive(): boolean {
    return true;
  }

  /** Changes the token of the page's address. */
  redirectTo(token: string | { toUrl(): string }, force?: boolean): boolean {
    const isNew = History.add(isString(token) ? token : token.toUrl());
    if (force && !isNew) {
      Router.onStateChange(History.getToken());
    }
    return isNew || !!force;
  }

  override destroy(): void {
    for (const type in EventDomain.instances) {
      EventDomain.instances[type]?.unlisten(this);
    }
    Router.disconnectAll(this);
    super.destroy();
  }
}
