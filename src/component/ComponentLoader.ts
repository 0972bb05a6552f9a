import { define } from '../core/class/define';
import { JsonUtil } from '../core/JsonUtil';
import { isString } from '../core/lang';
import { ElementLoader } from '../dom/ElementLoader';
import { ComponentManager } from './ComponentManager';

const parse = (loader: any, response: any): any => {
  const data = JsonUtil.decode(response.responseText, true);
  if (data === null) {
    loader.fireEvent('exception', loader, response, loader.active?.options);
  }
  return data;
};

/** Fills a component from an address: with markup, with data for its template, or with items. */
export class ComponentLoader extends ElementLoader {
  static {
    define(this, 'Dova.ComponentLoader', { renderer: 'html', removeAll: false });
  }

  static override readonly Renderer = {
    Html(loader: any, response: any, active: any) {
      loader.getTarget().update(response.responseText, active.scripts === true, null, active.rendererScope);
      return true;
    },
    Data(loader: any, response: any) {
      const data = parse(loader, response);
      loader.getTarget().update(data ?? {});
      return data !== null;
    },
    Component(loader: any, response: any, active: any) {
      const target = loader.getTarget();
      const items = parse(loader, response);
      if (items) {
        target.suspendLayouts();
        try {
          if (active.options.removeAll ?? loader.removeAll) {
            target.removeAll();
          }
          target.add(items);
        } finally {
          target.resumeLayouts(true);
        }
      }
      return items !== null;
    },
  };

  override setTarget(given: any): void {
    const target = isString(given) ? ComponentManager.get(given) : given;
    if (this.target && this.target !== target) {
      this.abort();
    }
    this.target = target;
  }

  override removeMask(): void {
    this.target.setLoading(false);
  }

  override addMask(mask: any): void {
    this.target.setLoading(mask);
  }

  override getRenderer(renderer: any): any {
    const { Renderer } = ComponentLoader;
    return typeof renderer === 'function'
      ? renderer
      : renderer === 'data'
        ? Renderer.Data
        : renderer === 'component'
          ? Renderer.Component
          : Renderer.Html;
  }
}
