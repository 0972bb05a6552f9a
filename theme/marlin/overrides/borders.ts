import type { DovaRoot } from '../../../src/core/namespace';

declare const Dova: DovaRoot;

// Where a panel, its bars and its body meet, one line shows. Bars and body get classes for it, never inline widths.

/** Sets of edges are sums of these. */
const edgeMasks = { top: 8, right: 4, bottom: 2, left: 1 };
const allEdges = 15;
const opposite = (edge: number) => (edge > 2 ? edge >> 2 : edge << 2);

const noBorderClassTable = Array.from({ length: 16 }, (_, mask) => {
  const letters = [...'trbl'].filter((_letter, index) => mask & (8 >> index));
  return mask && `w-noborder-${letters.join('')}`;
});

/** What a bar or body shows at present. The classes themselves are kept: the owner's look can have changed since. */
interface Shown {
  noBorder?: string | 0;
  outerBorder?: string | 0;
}

Dova.define('Dova.theme.marlin.layout.component.Dock', {
  override: 'Dova.layout.component.Dock',
  edgeMasks,
  noBorderClassTable,

  handleItemBorders(this: any) {
    const { owner } = this;
    const generation = owner.dockedItems?.generation;
    const outerTable = this.getBorderCollapseTable();
    if (generation === this.initializedBorders && outerTable === this.lastOuterTable) {
      return;
    }
    this.initializedBorders = generation;
    this.lastOuterTable = outerTable;
    const noBorderTable = this.getBorderClassTable?.() ?? this.noBorderClassTable;
    const { border, bodyBorder } = owner;

    /** Edges that face an earlier bar have the border of what they belong to, the others that of the owner. */
    const sumsOf = (edges: number, claimed: number, ownBorder: unknown) => {
      const outer = edges & ~claimed;
      const inner = edges & claimed;
      return {
        noBorder: (ownBorder === false ? inner : 0) + (border === false ? outer : 0),
        outerBorder: border === false ? 0 : outer,
      };
    };
    /** The classes that have to go, and those that come. */
    const exchange = (shown: Shown, noBorder: number, outerBorder: number) => {
      const former = [shown.noBorder, shown.outerBorder];
      shown.noBorder = noBorderTable[noBorder];
      shown.outerBorder = outerTable[outerBorder];
      const next = [shown.noBorder, shown.outerBorder];
      return [
        former.filter((cls) => cls && !next.includes(cls)),
        next.filter((cls) => cls && !former.includes(cls)),
      ];
    };

    let claimed = 0;
    for (const item of this.getDockedItems('visual')) {
      if (item.ignoreBorderManagement) {
        continue;
      }
      const side = this.edgeMasks[item.dock];
      const { noBorder, outerBorder } = sumsOf(allEdges - opposite(side), claimed, item.border);
      item.lastBorderMask = noBorder;
      item.lastBorderCollapse = outerBorder;
      item.shownBorders ??= {};
      const [gone, added] = exchange(item.shownBorders, noBorder, outerBorder);
      item.removeCls(gone);
      item.addCls(added);
      claimed |= side;
    }
    const { noBorder, outerBorder } = sumsOf(allEdges, claimed, bodyBorder);
    this.lastBodyBorderMask = noBorder;
    this.lastBodyBorderCollapse = outerBorder;
    this.shownBodyBorders ??= {};
    const [gone, added] = exchange(this.shownBodyBorders, noBorder, outerBorder);
    owner.removeBodyCls(gone);
    owner.addBodyCls(added);
  },

  onRemove(this: any, item: any) {
    const { shownBorders } = item;
    if (shownBorders && !item.destroyed) {
      item.removeCls(Object.values(shownBorders).filter(Boolean));
      item.lastBorderMask = item.lastBorderCollapse = 0;
      item.shownBorders = null;
    }
    this.callParent([item]);
  },
});

Dova.define('Dova.theme.marlin.Component', {
  override: 'Dova.Component',

  initComponent(this: any) {
    this.callParent();
    if (this.dock && this.border === undefined) {
      this.border = false;
    }
  },

  privates: {
    initStyles(this: any, target: any) {
      if (!this.dock) {
        this.callParent([target]);
        return;
      }
      const isOwn = Object.hasOwn(this, 'border');
      const { border } = this;
      this.border = null;
      try {
        this.callParent([target]);
      } finally {
        if (isOwn) {
          this.border = border;
        } else {
          delete this.border;
        }
      }
    },
  },
});

Dova.define('Dova.theme.marlin.panel.Panel', {
  override: 'Dova.panel.Panel',
  border: false,
  bodyBorder: false,
  initBorderProps() {},

  initBodyBorder(this: any) {
    if (this.bodyBorder !== true) {
      this.callParent();
    }
  },
});

Dova.define('Dova.theme.marlin.panel.Table', {
  override: 'Dova.panel.Table',
  /** False leaves grids whose columns can be locked without a border around their body. */
  lockableBodyBorder: true,

  initComponent(this: any) {
    this.callParent();
    const isAllowed = this.lockableBodyBorder || !this.lockable;
    if (isAllowed && !Object.hasOwn(this, 'bodyBorder') && !this.getHideHeaders()) {
      this.bodyBorder = true;
    }
  },
});
