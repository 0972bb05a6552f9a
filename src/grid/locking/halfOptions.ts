import { applyIf, destroy, isArray } from '../../core/lang';
import { Format } from '../../core/text/Format';
import type { Column, ColumnItem } from '../column/Column';
import { type Feature, makeFeature } from '../feature/Feature';
import { HeaderContainer, type HeaderContainerOptions } from '../header/HeaderContainer';
import { areHeadersEmpty } from '../panel/viewCreation';
import type { LockingPanel } from './Lockable';

/** What each half gets. */
export interface Halves<Part> {
  locked: Part;
  normal: Part;
}

export type Options = Record<string, any>;

export type HalfOptions = typeof halfOptions;

/** The options of a panel that have these names, its class's defaults included. */
const pick = (panel: Options, names: readonly string[]): Options =>
  Object.fromEntries(names.filter((name) => name in panel).map((name) => [name, panel[name]]));

/** Sharing out what a panel is configured with: options, columns, features and plug-ins. */
export const halfOptions = {
  configureHalves(this: LockingPanel, features: Halves<Feature[]>, plugins: Halves<any[]>): Halves<Options> {
    const { store, bufferedRenderer, viewConfig } = this;
    const columns = this.processColumns(this.columns ?? []);
    const shared = {
      $initParent: this,
      ownerGrid: this,
      ownerLockable: this,
      store,
      bufferedRenderer,
      scrollerOwner: false,
      border: false,
      ariaLabel: Format.stripTags(this.getTitle()) || this.ariaLabel,
      // Else the headers could grow on one side alone.
      isLayoutRoot: () => !!(this.lockedGrid?.floatedFromCollapse || this.normalGrid?.floatedFromCollapse),
      ...pick(this, this.bothCfgCopy),
      // Headers of one half alone would put its rows above the others.
      hideHeaders:
        this.getHideHeaders() ?? areHeadersEmpty([...columns.locked.items, ...columns.normal.items]),
    };
    const locked: Options = {
      ...shared,
      id: `${this.id}-locked`,
      wtype: this.determineWTypeToCreate(true),
      isLocked: true,
      animate: false,
      cls: this.lockedGridCls,
      features: features.locked,
      plugins: plugins.locked,
      ...pick(this, this.lockedCfgCopy),
      ...this.lockedGridConfig,
      columns: columns.locked,
      hidden: !columns.locked.items.length,
      viewConfig: { ...this.lockedViewConfig, loadingUseMsg: false, loadMask: false },
    };
    const normal: Options = {
      ...shared,
      id: `${this.id}-normal`,
      wtype: this.determineWTypeToCreate(false),
      isLocked: false,
      reserveScrollbar: this.reserveScrollbar,
      emptyText: this.emptyText,
      cls: this.normalGridCls,
      features: features.normal,
      plugins: plugins.normal,
      ...pick(this, this.normalCfgCopy),
      ...this.normalGridConfig,
      columns: columns.normal,
      hidden: !columns.normal.items.length,
      flex: 1,
      viewConfig: { ...this.normalViewConfig, loadMask: false },
    };
    for (const name of this.normalCfgCopy) {
      // What both halves need, the panel's own methods do too.
      if (!this.lockedCfgCopy.includes(name)) {
        delete (this as Options)[name];
      }
    }
    applyIf(locked.viewConfig, viewConfig);
    applyIf(normal.viewConfig, viewConfig);
    if (normal.viewConfig.plugins && normal.viewConfig.plugins === locked.viewConfig.plugins) {
      // A plug-in serves one view.
      normal.viewConfig.plugins = [normal.viewConfig.plugins]
        .flat()
        .map((plugin: any) => (plugin.isPlugin ? plugin.clonePlugin() : plugin));
    }
    return { locked, normal };
  },

  /** The type of a half: that of this panel's parent for a class with a type of its own. */
  determineWTypeToCreate(this: LockingPanel, isLocked: boolean): string {
    const [parent, own] = this.wtypesChain.slice(-2) as [string, string];
    return this.subGridWType ?? (!isLocked ? 'gridpanel' : parent === 'tablepanel' ? own : parent);
  },

  /** Gives each half its features. One for both is there twice, and each of the two knows the other. */
  constructLockableFeatures(this: LockingPanel): Halves<Feature[]> {
    const halves: Halves<Feature[]> = { locked: [], normal: [] };
    for (const given of [this.features ?? []].flat() as any[]) {
      const feature = makeFeature(given);
      const { lockableScope: scope } = feature;
      if (scope === 'locked' || scope === 'normal') {
        halves[scope].push(feature);
      } else {
        const copy = feature.clone();
        feature.lockableScope = copy.lockableScope = 'both';
        feature.lockingPartner = copy;
        copy.lockingPartner = feature;
        halves.locked.push(feature);
        halves.normal.push(copy);
      }
    }
    this.features = undefined as never;
    return halves;
  },

  /** The same for plug-ins, most of which stay with the panel. */
  constructLockablePlugins(this: LockingPanel): Halves<any[]> {
    const halves: Halves<any[]> = { locked: [], normal: [] };
    const own: any = [];
    for (const plugin of [this.plugins ?? []].flat() as any[]) {
      const { lockableScope: scope } = plugin;
      if (scope === 'both') {
        const [locked, normal] = [plugin.clonePlugin(), plugin.clonePlugin()];
        locked.lockingPartner = normal;
        normal.lockingPartner = locked;
        halves.locked.push(locked);
        halves.normal.push(normal);
        destroy(plugin);
      } else if (scope === 'locked' || scope === 'normal') {
        halves[scope as keyof Halves<any>].push(plugin);
      } else {
        own.push(plugin);
      }
    }
    own.processed = true;
    this.plugins = own;
    return halves;
  },

  // ---- Columns

  /** Makes the columns and the options of both root headers, each with the columns of its side. */
  processColumns(
    this: LockingPanel,
    given: readonly ColumnItem[] | Partial<HeaderContainerOptions>,
  ): Halves<Options & { items: Column[] }> {
    const { items = [], ...shared }: any = isArray(given) ? { items: given } : takeOptions(given);
    const maker: HeaderContainer = new HeaderContainer({ ...shared, $initParent: this } as object);
    try {
      const columns: Column[] = maker.prepareItems([...items], true);
      const isForLocked = (column: Column) => !!column.locked || !!column.autoLock;
      const locked = columns.filter(isForLocked);
      const normal = columns.filter((column) => !isForLocked(column));
      for (const column of columns as any[]) {
        // Else the half would split itself.
        column.processed = true;
      }
      this.fireEvent('processcolumns', this, locked, normal);
      for (const [side, isLocked] of [
        [locked, true],
        [normal, false],
      ] as const) {
        for (const column of side) {
          if (!!column.locked !== isLocked) {
            column.locked = isLocked;
          }
        }
      }
      return {
        locked: {
          ...shared,
          itemId: 'lockedHeaderCt',
          stretchMaxPartner: '^^>>#normalHeaderCt',
          items: locked,
        },
        normal: {
          ...shared,
          itemId: 'normalHeaderCt',
          stretchMaxPartner: '^^>>#lockedHeaderCt',
          items: normal,
        },
      };
    } finally {
      maker.destroy();
    }
  },
};

/** Options for both root headers. A header container that is there already gives its columns away. */
function takeOptions(given: any): Partial<HeaderContainerOptions> {
  if (!given.isRootHeader) {
    return given;
  }
  const items = given.removeAll(false);
  given.destroy();
  return { items };
}
