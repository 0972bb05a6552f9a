/*
 * Turns the `plugins` config into instances and, as a separate step, starts them. A `processed`
 * mark on the list tells finished plug-ins from raw config, so lookups can build the list early
 * and a later construction returns it as it is. `pluginsInitialized` decides whether an added
 * plug-in starts at once or waits.
 */
import { destroy } from '../../core/lang';
import type { Component } from '../Component';
import { PluginManager } from '../PluginManager';

interface State {
  pluginsInitialized: boolean;
  /** Plug-ins that have been started; a plain object may serve several components. */
  startedPlugins?: Set<object>;
}

export type Plugins = typeof plugins & State;

/** Behaviour that is added to single components. */
export const plugins = {
  constructPlugins(this: Component): any[] | undefined {
    const given = this.plugins;
    this.pluginsInitialized = true;
    if (!given) {
      return undefined;
    }
    if (given.processed) {
      return given;
    }
    // Accepts one plug-in or an array: `'a'` becomes `['a']`, and `['a', 'b']` stays a list of
    // two.
    const list: any = [given].flat().map((plugin: any) => this.constructPlugin(plugin));
    list.processed = true;
    return list;
  },

  constructPlugin(this: Component, plugin: any): any {
    return typeof plugin === 'string'
      ? PluginManager.create({}, plugin, this)
      : PluginManager.create(plugin, null, this);
  },

  getPlugins(this: Component): any[] | null {
    if (this.plugins && !this.plugins.processed) {
      // `constructPlugins` sets this flag, so its earlier value has to be kept.
      const { pluginsInitialized } = this;
      this.plugins = this.constructPlugins();
      // Their time comes with those that the component makes itself.
      this.pluginsInitialized = pluginsInitialized;
    }
    return this.plugins ?? null;
  },

  addPlugin(this: Component, given: any): any {
    const plugin = this.constructPlugin(given);
    // A new array leaves holders of the old list undisturbed, but a spread drops the mark, which
    // must be set again.
    const list: any = [...(this.getPlugins() ?? []), plugin];
    list.processed = true;
    this.plugins = list;
    return this.pluginsInitialized ? this.initPlugin(plugin) : plugin;
  },

  removePlugin(this: Component, plugin: any): void {
    const list: any = this.plugins.filter((each: any) => each !== plugin);
    list.processed = true;
    this.plugins = list;
    this.startedPlugins?.delete(plugin);
    destroy(plugin);
  },

  findPlugin(this: Component, ptype: string): any {
    return this.getPlugins()?.find((plugin: any) => plugin.ptype === ptype);
  },

  getPlugin(this: Component, id: string): any {
    return this.getPlugins()?.find((plugin: any) => plugin.id === id) ?? null;
  },

  /** Starts a plug-in, once. */
  initPlugin(this: Component, plugin: any): any {
    const started = (this.startedPlugins ??= new Set());
    if (!started.has(plugin)) {
      // Noted before `init`, so a nested call from there can't start it twice.
      started.add(plugin);
      plugin.init(this);
    }
    return plugin;
  },
};
