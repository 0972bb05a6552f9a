import { create } from '../core/class/define';
import { utility } from '../core/registry';

/** Makes plug-ins and gives them their component. */
export const PluginManager = utility(
  'Dova.plugin.Manager',
  {
    typeName: 'ptype',

    /** A plug-in from a config, whose `wclass` or `ptype` names the class; one that is a plug-in already is kept. */
    create(given: any, defaultType?: string | null, component?: any): any {
      let plugin = given;
      if (typeof given.init !== 'function') {
        const config = component ? { ...given, cmp: component } : given;
        plugin = create(config.wclass ?? `plugin.${config.ptype ?? defaultType}`, config);
      }
      const host = component ?? given.cmp;
      if (host && plugin.setCmp && !(plugin.setCmpCalled && plugin.cmp === host)) {
        plugin.setCmp(host);
        plugin.setCmpCalled = true;
      }
      return plugin;
    },
  },
  'Dova.PluginManager',
  'Dova.PluginMgr',
);
