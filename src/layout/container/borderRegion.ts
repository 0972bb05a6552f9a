import type { Container } from '../../container/Container';
import { define } from '../../core/class/define';
import { raise, resumeLayouts, suspendLayouts } from '../../core/lang';
import type { Panel } from '../../panel/Panel';
import type { BorderSplitter } from '../../resizer/BorderSplitter';
import type { Border } from './Border';

export type Region = 'north' | 'south' | 'east' | 'west' | 'center';

export interface RegionFlags {
  isCenter: boolean;
  /** Beside the center, or above and below it. */
  isHorz: boolean;
  isVert: boolean;
  collapseDirection?: 'top' | 'bottom' | 'left' | 'right';
}

/** Mostly a panel. Splitters, and the bars that stand for collapsed regions, have little of one. */
export type BorderItem = Panel &
  Partial<RegionFlags> & {
    readonly isSplitter?: boolean;
    /** The region of a splitter. */
    collapseTarget?: BorderItem;
    placeholderFor?: BorderItem;
    splitter?: BorderSplitter;
    splitterResize?: boolean;
    initBorderRegion?(): void;
  };

export const regionFlags: Record<Region, RegionFlags> = {
  center: { isCenter: true, isHorz: false, isVert: false },
  north: { isCenter: false, isHorz: false, isVert: true, collapseDirection: 'top' },
  south: { isCenter: false, isHorz: false, isVert: true, collapseDirection: 'bottom' },
  west: { isCenter: false, isHorz: true, isVert: false, collapseDirection: 'left' },
  east: { isCenter: false, isHorz: true, isVert: false, collapseDirection: 'right' },
};

/** Where a region's splitter stands among the items: after it, or before. */
export const splitterDelta: Record<Region, -1 | 0 | 1> = {
  center: 0,
  north: 1,
  south: -1,
  west: 1,
  east: -1,
};

export function checkRegion({ id }: { id: string }, region: string): void {
  if (!Object.hasOwn(regionFlags, region)) {
    raise(`"${id}": the region "${region}" isn't one of ${Object.keys(regionFlags).join(', ')}`);
  }
}

/** A component with what the override below gives it. */
type Host = BorderItem & {
  hasBorderRegion?: boolean;
  getOwningBorderLayout(): Border | null;
  getOwningBorderContainer(): Container | undefined;
  moveRegionSplitter(owner: Container, region: Region): void;
};

define('Dova.layout.container.border.Region', {
  override: 'Dova.Component',

  /** Called when the component becomes a region: from then on its state has its region and weight. */
  initBorderRegion(this: Host): void {
    if (!this.hasBorderRegion) {
      this.hasBorderRegion = true;
      this.addStateEvents(['changeregion', 'changeweight']);
    }
  },

  getState(this: Host): Record<string, any> | null {
    return this.savePropsToState(['region', 'weight'], this.callParent() ?? {});
  },

  getOwningBorderLayout(this: Host): Border | null {
    return this.ownerLayout?.isBorderLayout ? this.ownerLayout : null;
  },

  getOwningBorderContainer(this: Host): Container | undefined {
    return this.getOwningBorderLayout()?.owner;
  },

  /** Moves the component to another side. Answers the region that it had. */
  setRegion(this: Host, region: Region): Region {
    const { region: former } = this;
    const owner = this.getOwningBorderContainer();
    if (region === former) {
      return region;
    }
    if (!owner) {
      this.region = region;
      return former;
    }
    checkRegion(this, region);
    if (this.fireEvent('beforechangeregion', this, region) === false) {
      return former;
    }
    this.finishSliding?.();
    suspendLayouts();
    try {
      const wasCollapsed = this.collapsed || this.floated;
      this.region = region;
      Object.assign(this, regionFlags[region]);
      this.updateCollapseTool?.();
      this.moveRegionSplitter(owner, region);
      if (wasCollapsed) {
        this.expand(false);
      }
      if (this.placeholder) {
        owner.remove(this.placeholder);
        this.placeholder = null;
      }
      if (wasCollapsed) {
        this.collapse(null, false);
      }
      owner.updateLayout();
    } finally {
      resumeLayouts(true);
    }
    this.fireEvent('changeregion', this, former);
    return former;
  },

  moveRegionSplitter(this: Host, { items }: Container, region: Region): void {
    const { splitter } = this;
    if (!splitter) {
      return;
    }
    Object.assign(splitter, regionFlags[region]);
    splitter.updateOrientation();
    const delta = splitterDelta[region];
    if (delta && items.getAt(items.indexOf(this) + delta) !== splitter) {
      items.remove(splitter);
      items.insert(items.indexOf(this) + (delta > 0 ? 1 : 0), splitter);
    }
  },

  /** Gives the component another place in the order of the regions. Answers the weight that it had. */
  setWeight(this: Host, weight: number): number | null {
    const { weight: former } = this;
    if (weight !== former && this.fireEvent('beforechangeweight', this, weight) !== false) {
      this.weight = weight;
      if (this.placeholder) {
        this.placeholder.weight = weight;
      }
      this.getOwningBorderContainer()?.updateLayout();
      this.fireEvent('changeweight', this, former);
    }
    return former;
  },
});
