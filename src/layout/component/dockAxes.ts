import type { SizePolicy } from '../types';

export type Side = 'top' | 'right' | 'bottom' | 'left';

/** Whether what is on this side comes before the rest. */
export const isInFront = (side: Side): boolean => side === 'top' || side === 'left';

/** Whether what lies at a side of a panel stands beside the panel's body. */
export const isBeside = (side?: Side | boolean | null): boolean => side === 'left' || side === 'right';

/** Whether it lies above or below the body. */
export const isStacked = (side?: Side | boolean | null): boolean => side === 'top' || side === 'bottom';

/** What differs between the two axes along which items are docked. */
export interface AxisNames {
  name: 'horz' | 'vert';
  oppositeName: 'horz' | 'vert';
  horizontal: boolean;
  dockBegin: Side;
  dockEnd: Side;
  marginBegin: 'margin-left' | 'margin-top';
  pos: 'x' | 'y';
  size: 'width' | 'height';
  setSize: 'setWidth' | 'setHeight';
  minSize: 'minWidth' | 'minHeight';
  maxSize: 'maxWidth' | 'maxHeight';
  sizeModel: 'widthModel' | 'heightModel';
  shrinkWrapDock: 'shrinkWrapDockWidth' | 'shrinkWrapDockHeight';
}

export const horizontalAxis: AxisNames = {
  name: 'horz',
  oppositeName: 'vert',
  horizontal: true,
  dockBegin: 'left',
  dockEnd: 'right',
  marginBegin: 'margin-left',
  pos: 'x',
  size: 'width',
  setSize: 'setWidth',
  minSize: 'minWidth',
  maxSize: 'maxWidth',
  sizeModel: 'widthModel',
  shrinkWrapDock: 'shrinkWrapDockWidth',
};

export const verticalAxis: AxisNames = {
  name: 'vert',
  oppositeName: 'horz',
  horizontal: false,
  dockBegin: 'top',
  dockEnd: 'bottom',
  marginBegin: 'margin-top',
  pos: 'y',
  size: 'height',
  setSize: 'setHeight',
  minSize: 'minHeight',
  maxSize: 'maxHeight',
  sizeModel: 'heightModel',
  shrinkWrapDock: 'shrinkWrapDockHeight',
};

const policy = (reads: Partial<SizePolicy>): SizePolicy => ({
  readsWidth: 0,
  readsHeight: 0,
  setsWidth: 0,
  setsHeight: 0,
  ...reads,
});

/** Who sizes a docked item along its edge. */
export const dockPolicies = {
  nostretch: policy({ readsWidth: 1, readsHeight: 1 }),
  horz: {
    shrinkWrap: policy({ setsWidth: 1, readsWidth: 1, readsHeight: 1 }),
    stretch: policy({ setsWidth: 1, readsHeight: 1 }),
  },
  vert: {
    shrinkWrap: policy({ setsHeight: 1, readsHeight: 1, readsWidth: 1 }),
    stretch: policy({ setsHeight: 1, readsWidth: 1 }),
  },
};

/**
 * For each side, the items that reach its edge: up to the first that is docked there and keeps the rest from it. Told
 * whether there is such an item.
 */
export function itemsAtEdges<Item extends { dock: Side }>(
  items: readonly Item[],
): Record<Side, { items: Item[]; satisfied: boolean }> {
  const opposite: Record<Side, Side> = { top: 'bottom', right: 'left', bottom: 'top', left: 'right' };
  const edge = (side: Side) => {
    const found: Item[] = [];
    for (const item of items) {
      if (item.dock !== opposite[side]) {
        found.push(item);
      }
      if (item.dock === side) {
        return { items: found, satisfied: true };
      }
    }
    return { items: found, satisfied: false };
  };
  return { top: edge('top'), right: edge('right'), bottom: edge('bottom'), left: edge('left') };
}
