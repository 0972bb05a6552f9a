import { Base } from '../class/Base';
import { define, instanceOf } from '../class/define';
import { MixedCollection } from '../collection/MixedCollection';
import { id, isObject } from '../lang';
import type { Callback } from '../timers';
import { History } from './History';
import { Route, type RouteMatch } from './Route';

interface QueuedRoute {
  route: Route;
  args: RouteMatch;
}

/** The routes that match one token, run one after the other. */
export class Queue extends Base {
  static {
    define(this, 'Dova.app.route.Queue', {});
  }

  declare token: string;
  declare queue: MixedCollection<QueuedRoute>;

  override construct({ token }: { token: string }): void {
    this.token = token;
    this.queue = new MixedCollection(false, () => id(null, 'route-'));
  }

  queueAction(route: Route, args: RouteMatch): void {
    this.queue.add({ route, args });
  }

  clearQueue(): void {
    this.queue.clear();
  }

  runQueue(): void {
    const next = this.queue.removeAt(0);
    if (next) {
      next.route.execute(this.token, next.args, this.onActionExecute, this);
    }
  }

  onActionExecute(clear?: boolean): void {
    if (clear) {
      this.clearQueue();
    } else {
      this.runQueue();
    }
  }
}

/** Brings the tokens of the page's address to the controllers that connected routes for them. */
class RouterClass extends Base {
  static {
    define(this, 'Dova.app.route.Router', { singleton: true, multipleToken: '|', queueRoutes: true });
  }

  /** Stands between several tokens in one address. */
  declare multipleToken: string;
  /** Whether the routes of a token wait for each other. */
  declare queueRoutes: boolean;
  declare routes: Route[];
  /** Hears of tokens that no route matches. */
  declare application?: { fireEvent(event: 'unmatchedroute', token: string): unknown };
  /** The routes that have been asked about the latest token. */
  declare private asked?: { token: string; routes: WeakSet<Route> };

  override construct(): void {
    this.clear();
    History.on('change', this.onStateChange, this);
  }

  /** Brings the token that the address holds to the routes that have come since it was told. */
  catchUp(token: string): void {
    this.onStateChange(token, this.asked?.token === token ? this.asked.routes : undefined);
  }

  onStateChange(token: string, asked?: WeakSet<Route>): void {
    this.asked = { token, routes: new WeakSet(this.routes) };
    for (const part of token.split(this.multipleToken)) {
      const queue = this.queueRoutes ? new Queue({ token: part }) : null;
      let matched = false;
      for (const route of this.routes.slice()) {
        const match = route.recognize(part);
        if (match) {
          matched = true;
          if (asked?.has(route)) {
            continue;
          }
          if (queue) {
            queue.queueAction(route, match);
          } else {
            route.execute(part, match);
          }
        }
      }
      queue?.runQueue();
      if (!matched) {
        this.application?.fireEvent('unmatchedroute', part);
      }
    }
  }

  connect(url: string, action: Callback | string | Record<string, unknown>, controller: object): void {
    if (!History.ready) {
      History.init();
    }
    const config = isObject(action) ? action : { action };
    this.routes.push(new Route({ url, controller, ...config }));
  }

  disconnectAll(controller: object): void {
    this.routes = this.routes.filter((route) => route.controller !== controller);
  }

  recognize(token: string): { route: Route; args: RouteMatch } | false {
    for (const route of this.routes) {
      const args = route.recognize(token);
      if (args) {
        return { route, args };
      }
    }
    return false;
  }

  draw(fn: (router: this) => void): void {
    fn.call(this, this);
  }

  clear(): void {
    this.routes = [];
  }
}

export const Router = instanceOf(RouterClass);
