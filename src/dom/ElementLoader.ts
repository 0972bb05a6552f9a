import { define } from '../core/class/define';
import { Ajax } from '../core/http/Connection';
import { isFunction, tell } from '../core/lang';
import { Observable } from '../core/Observable';
import { interval } from '../core/timers';
import { get } from './lookups';

type Options = Record<string, any>;
type Renderer = (this: any, loader: any, response: any, active: Options) => unknown;

/** Fills an element with markup from an address. */
export class ElementLoader extends Observable {
  static {
    define(this, 'Dova.ElementLoader', {
      isLoader: true,
      url: null,
      params: null,
      baseParams: null,
      autoLoad: false,
      target: null,
      loadMask: false,
      ajaxOptions: null,
      scripts: false,
    });
  }

  static readonly Renderer: Record<string, Renderer> = {
    Html(loader, response, active) {
      loader.getTarget().setHtml(response.responseText, active.scripts === true, null, active.rendererScope);
      return true;
    },
  };

  declare url: string | null;
  declare params: Options | null;
  declare baseParams: Options | null;
  declare autoLoad: boolean | Options;
  /** An element, or what a subclass fills in its place. */
  // biome-ignore lint/plugin/declared-any: subclasses have others
  declare target: any;
  /** True, or the text of the mask. */
  declare loadMask: boolean | string;
  declare ajaxOptions: Options | null;
  declare scripts: boolean;
  declare active: Options | null;
  declare autoRefresh?: number;
  [option: string]: any;

  override construct(config?: Options): void {
    super.construct(config);
    const { target, autoLoad } = this;
    this.target = null;
    this.setTarget(target);
    if (autoLoad) {
      this.load(autoLoad === true ? undefined : autoLoad);
    }
  }

  setTarget(given: any): void {
    const target = get(given);
    if (this.target && this.target !== target) {
      this.abort();
    }
    this.target = target;
  }

  getTarget(): any {
    return this.target ?? null;
  }

  abort(): void {
    const { active } = this;
    if (active) {
      this.active = null;
      Ajax.abort(active.request);
      if (active.mask) {
        this.removeMask();
      }
    }
  }

  removeMask(): void {
    this.target?.unmask();
  }

  addMask(mask: boolean | string): void {
    this.target.mask(mask === true ? null : mask);
  }

  load(given?: Options): void {
    const { baseParams, params, url, ajaxOptions } = this;
    const options: Options = { ...ajaxOptions, ...given?.ajaxOptions, ...given };
    const mask = given && 'loadMask' in given ? given.loadMask : this.loadMask;
    const active: Options = {
      options,
      mask,
      scope: options.scope ?? this.scope ?? this,
      callback: options.callback ?? this.callback,
      success: options.success ?? this.success,
      failure: options.failure ?? this.failure,
      renderer: options.renderer ?? this.renderer,
      scripts: options.scripts ?? this.scripts,
    };
    delete options.success;
    delete options.failure;
    Object.assign(options, {
      url: options.url ?? url,
      params: { ...params, ...options.params, ...baseParams },
      scope: this,
      callback: this.onComplete,
    });
    if (this.fireEvent('beforeload', this, options) === false) {
      return;
    }
    // Who asks for something else doesn't wait for the former any more.
    this.abort();
    if (mask) {
      this.addMask(mask);
    }
    this.active = active;
    active.request = Ajax.request(options);
    this.setOptions(active, options);
  }

  setOptions(active: Options, options: Options): void {
    active.rendererScope = options.rendererScope ?? this.rendererScope ?? this;
  }

  onComplete(options: Options, answered: boolean, response: any): void {
    const { active } = this;
    if (!active) {
      return;
    }
    this.active = null;
    try {
      const { scope, rendererScope } = active;
      const success =
        answered && this.getRenderer(active.renderer).call(rendererScope, this, response, active) !== false;
      tell(success ? active.success : active.failure, scope, [this, response, options]);
      this.fireEvent(success ? 'load' : 'exception', this, response, options);
      tell(active.callback, scope, [this, success, response, options]);
    } finally {
      if (active.mask) {
        this.removeMask();
      }
    }
  }

  getRenderer(renderer: any): Renderer {
    return isFunction(renderer) ? renderer : (ElementLoader.Renderer.Html as Renderer);
  }

  startAutoRefresh(milliseconds: number, options?: Options): void {
    this.stopAutoRefresh();
    this.autoRefresh = interval(() => this.load(options), milliseconds);
  }

  stopAutoRefresh(): void {
    clearInterval(this.autoRefresh);
    this.autoRefresh = undefined;
  }

  isAutoRefreshing(): boolean {
    return this.autoRefresh !== undefined;
  }

  override destroy(): void {
    this.stopAutoRefresh();
    this.abort();
    super.destroy();
  }
}
