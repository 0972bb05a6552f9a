import { Base } from '../class/Base';
import { define } from '../class/define';
import { apply, isFunction, tell } from '../lang';
import type { Callback } from '../timers';

/** What a before-handler answers with, now or later. */
export interface RouteAction {
  /** Runs the action, then the routes behind it. */
  resume(): void;
  /** Skips the action; with true also every further route of the token. */
  stop(all?: boolean): void;
}

/** Has the methods that routes name. */
interface RouteController {
  isActive(): boolean;
  [method: string]: any;
}

/** What a route found in a token. */
export interface RouteMatch {
  controller: RouteController;
  action: Callback | string;
  historyUrl: string;
  args: string[];
  [placeholder: string]: any;
}

const defaultGroup = '([%a-zA-Z0-9\\-\\_\\s,]+)';

/** The pattern, captured as a whole when it captures nothing itself. */
const withGroup = (pattern: string): string =>
  (new RegExp(`${pattern}|`).exec('') as RegExpExecArray).length > 1 ? pattern : `(${pattern})`;

/** A pattern of tokens, and the method of a controller that answers to them. */
export class Route extends Base {
  static {
    define(this, 'Dova.app.route.Route', {
      action: null,
      before: null,
      url: null,
      controller: null,
      allowInactive: false,
      caseInsensitive: false,
    });
  }

  declare url: string;
  declare action: Callback | string;
  declare before: Callback | string | null;
  /** Patterns of placeholders, by the placeholder with its colon. */
  declare conditions: Record<string, string>;
  declare controller: RouteController;
  declare allowInactive: boolean;
  declare caseInsensitive: boolean;
  declare paramsInMatchString: string[];
  declare matcherRegex: RegExp;

  override construct(config: object): void {
    apply(this, config, { conditions: {} });
    this.paramsInMatchString = this.url.match(/:\w*/g) ?? [];
    this.matcherRegex = this.createMatcherRegex(this.url);
  }

  recognize(token: string): RouteMatch | false {
    if (!(this.allowInactive || this.controller.isActive()) || !this.recognizes(token)) {
      return false;
    }
    const args = this.capture(token) as string[];
    // A placeholder may be called "args": the captured texts are kept apart from it.
    return {
      controller: this.controller,
      action: this.action,
      historyUrl: token,
      ...this.matchesFor(token),
      args,
    };
  }

  recognizes(token: string): boolean {
    return this.matcherRegex.test(token);
  }

  matchesFor(token: string): Record<string, string | undefined> {
    const captured = this.capture(token);
    return Object.fromEntries(
      this.paramsInMatchString.map((name, index) => [name.slice(1), captured[index]]),
    );
  }

  /** What stands in the places of the placeholders: addresses have most letters beyond A to Z as codes. */
  private capture(token: string): (string | undefined)[] {
    const [, ...captured] = token.match(this.matcherRegex) ?? [];
    return captured.map((text) => {
      try {
        return text && decodeURIComponent(text);
      } catch {
        return text;
      }
    });
  }

  createMatcherRegex(url: string): RegExp {
    const pattern = this.paramsInMatchString.reduce(
      (text, name) => text.replace(name, () => withGroup(this.conditions[name] ?? defaultGroup)),
      url,
    );
    return new RegExp(`^${pattern}$`, this.caseInsensitive ? 'i' : '');
  }

  execute(_token: string, match: RouteMatch, callback?: (all?: boolean) => void, scope?: any): void {
    const action = this.createCallback(match, callback, scope);
    // What ran before it may have closed the controller's view.
    if (!this.before || this.controller.destroyed) {
      action.resume();
      return;
    }
    const before = this.find(this.before);
    if (before) {
      this.before = before;
      before.apply(this.controller, [...match.args, action]);
    } else {
      console.warn(`No method "${this.before}" to run before the route "${this.url}"`);
      action.stop();
    }
  }

  /** The one answer that a before-handler may give. */
  createCallback(match: RouteMatch, callback?: (all?: boolean) => void, scope?: any): RouteAction {
    let answered = false;
    const answer = (run: () => void) => {
      if (!answered) {
        answered = true;
        run();
      }
    };
    return {
      resume: () =>
        answer(() => {
          const action = this.find(this.action);
          if (!action) {
            console.warn(`No method "${this.action}" for the route "${this.url}"`);
          } else if (!this.controller.destroyed) {
            this.action = action;
            tell(action, this.controller, match.args);
          }
          callback?.call(scope);
        }),
      stop: (all) => answer(() => callback?.call(scope, all)),
    };
  }

  private find(method: Callback | string): Callback | undefined {
    return isFunction(method) ? method : this.controller[method];
  }
}
