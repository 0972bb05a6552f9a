import { ClassManager } from '../core/class/ClassManager';
import { extendRoot } from '../core/namespace';
import type { PanelOptions } from '../panel/Panel';
import type { Component, ComponentOptions } from './Component';
import { ComponentManager } from './ComponentManager';

/**
 * Component classes and their options by type key. Each component adds its own, also one of an application:
 *
 *     declare module '../component/widgets' {
 *       interface Widgets { panel: { type: Panel; options: PanelOptions } }
 *     }
 */
export interface Widgets {
  component: { type: Component; options: ComponentOptions };
  /** The same by its other key. */
  box: Widgets['component'];
}

/** The config of one kind of component. */
export type ConfigOf<K extends keyof Widgets> = { wtype: K } & Partial<Widgets[K]['options']>;

/** What an item can be when it is there already: a component, or a light one. */
interface Instance {
  readonly isComponent: true;
}

/**
 * One item of a container: a component or its config. Without a type key it is what the container makes by default,
 * whose options are `Default`, or what `wclass` names. A text is the id of a component, or names an action: "@save".
 */
export type Item<Default = PanelOptions> =
  | Instance
  | string
  | { [K in keyof Widgets]: ConfigOf<K> }[keyof Widgets]
  | ({ wtype?: undefined; wclass?: string } & Partial<Default>);

/**
 * What buttons, menu items and others call when they are used: a function, or the name of a method. One type for all of
 * them, so that compilers know the function's arguments in configs without a type key.
 */
export type ItemHandler = string | ((this: any, ...args: any[]) => unknown) | null;

/**
 * What a container is given: a list, in which null stands for no item, or a single component. The config of a single
 * item needs its brackets: were they optional, editors would take twice as long over nested lists.
 */
export type Items<Default = PanelOptions> = readonly (Item<Default> | null | undefined)[] | Instance | string;

/** Values for items of any kind. */
export type ItemDefaults = { [K in keyof Widgets]: Partial<Widgets[K]['options']> }[keyof Widgets] & {
  wtype?: keyof Widgets;
};

/** A component by its type key, or by a config that names it. */
export function widget<K extends keyof Widgets>(
  wtype: K,
  options?: Partial<Widgets[K]['options']>,
): Widgets[K]['type'];
/** For keys and class names that are known only when the code runs. */
export function widget<const T extends string>(config: {
  wtype: string extends T ? T : never;
  [option: string]: any;
}): any;
export function widget(config: { wtype?: undefined; wclass: string; [option: string]: any }): any;
export function widget<K extends keyof Widgets>(config: ConfigOf<K>): Widgets[K]['type'];
export function widget(first: any, options: object = {}): any {
  if (typeof first !== 'string') {
    return ComponentManager.create(first);
  }
  return ComponentManager.create({ ...options, wtype: first });
}

extendRoot({ widget, getWidgetClass: (wtype: string) => ClassManager.getByAlias(`widget.${wtype}`) });
