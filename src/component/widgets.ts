import { ClassManager } from '../core/class/ClassManager';
import { extendRoot } from '../core/namespace';
import { ComponentManager } from './ComponentManager';

/**
 * Component classes and their options by type key. Each component adds its own:
 *
 *     declare module '../component/widgets' {
 *       interface Widgets { panel: { type: Panel; options: PanelOptions } }
 *     }
 */
export interface Widgets {
  [wtype: string]: { type: any; options: any };
}

type Options<T extends keyof Widgets> = Partial<Widgets[T]['options']> & {
  items?: any;
  [option: string]: any;
};

/** A component by its type key, or by a config that names it. */
export function widget<T extends keyof Widgets>(wtype: T, options?: Options<T>): Widgets[T]['type'];
export function widget(config: { wtype?: string; wclass?: string; [option: string]: any }): any;
export function widget(first: any, options: object = {}): any {
  if (typeof first !== 'string') {
    return ComponentManager.create(first);
  }
  return ComponentManager.create({ ...options, wtype: first });
}

extendRoot({ widget, getWidgetClass: (wtype: string) => ClassManager.getByAlias(`widget.${wtype}`) });
