import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import type { Region } from '../../layout/container/borderRegion';
import type { LockingScroller } from '../../scroll/LockingScroller';
import type { TablePanel } from '../panel/TablePanel';
import { type ColumnSides, columnSides } from './columnSides';
import { type HalfOptions, halfOptions } from './halfOptions';
import type { LockingView } from './LockingView';
import type { LockableOptions } from './options';
import { type ScrollContainer, scrollContainer } from './scrollContainer';
import { type Splitting, splitting } from './splitting';

/** Names of options that the outer panel hands on to its halves. */
type OptionNames = readonly string[];

export interface Lockable
  extends Partial<LockableOptions>,
    ColumnSides,
    HalfOptions,
    ScrollContainer,
    Splitting {}

/** A table panel that is split into halves. */
export type LockingPanel = { view: LockingView; getScrollable(): LockingScroller } & TablePanel & Lockable;

/** One of the halves. */
export interface HalfPanel extends TablePanel {
  isLocked: boolean;
  /** Whether the locked half is as wide as its columns, how wide that is, and what its borders take. */
  shrinkWrapColumns?: boolean;
  columnsWidth?: number;
  gridPanelBorderWidth: number;
  /** For halves in a border layout. */
  setRegion(region: Region): Region;
}

/**
 * Splits a table panel into two halves side by side, each a table panel itself: the locked one keeps its columns in
 * sight while the normal one scrolls sideways. Table panels mix this into their class once one of them has locked
 * columns; whoever patches it does so before.
 */
export class Lockable extends Base {
  static {
    join(this, splitting, halfOptions, columnSides, scrollContainer);
    define(this, 'Dova.grid.locking.Lockable', {
      alternateClassName: 'Dova.grid.Lockable',
      syncRowHeight: true,
      headerCounter: 0,
      lockedGridCls: 'w-grid-inner-locked',
      normalGridCls: 'w-grid-inner-normal',
      lockingBodyCls: 'w-grid-locking-body',
      scrollContainerCls: 'w-grid-scroll-container',
      scrollBodyCls: 'w-grid-scroll-body',
      scrollbarClipperCls: 'w-grid-scrollbar-clipper',
      scrollbarCls: 'w-grid-scrollbar',
      scrollbarVisibleCls: 'w-grid-scrollbar-visible',
      unlockText: 'Unlock',
      lockText: 'Lock',
      bothCfgCopy: [
        'hideHeaders',
        'enableColumnHide',
        'enableColumnMove',
        'enableColumnResize',
        'sortableColumns',
        'multiColumnSort',
        'columnLines',
        'rowLines',
        'variableRowHeight',
        'numFromEdge',
        'trailingBufferZone',
        'leadingBufferZone',
        'scrollToLoadBuffer',
        'syncRowHeight',
      ],
      normalCfgCopy: ['scroll'],
      lockedCfgCopy: [],
    });
  }

  declare lockedGridCls: string;
  declare normalGridCls: string;
  declare lockingBodyCls: string;
  declare scrollContainerCls: string;
  declare scrollBodyCls: string;
  declare scrollbarClipperCls: string;
  declare scrollbarCls: string;
  declare scrollbarVisibleCls: string;
  declare unlockText: string;
  declare lockText: string;
  declare bothCfgCopy: OptionNames;
  declare normalCfgCopy: OptionNames;
  declare lockedCfgCopy: OptionNames;
}
