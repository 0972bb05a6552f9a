/*
 * Supplies the bar that a collapsed panel leaves behind: a docked header lying along the right
 * axis, or else a header widget built for the purpose. A bar that was built is kept in
 * `reExpander`; the field stays empty while the panel's own header does the job. Showing and
 * hiding compare the bar with that field: a built one appears and disappears, while an own header
 * only gains or loses the collapsed look and its immunity.
 */
import { widget } from '../../component/widgets';
import { raise } from '../../core/lang';
import { Dova } from '../../core/namespace';
import { isBeside, type Side } from '../../layout/component/dockAxes';
import type { Header } from '../Header';
import type { Panel } from '../Panel';
import type { Tool } from '../Tool';

interface State {
  expandDirection?: Side;
}

export type ReExpander = typeof reExpander & State;

/** The bar that stays of a collapsed panel: its header, or one made for it. */
export const reExpander = {
  /** The bar for a side, by default the one that the panel is collapsed towards. */
  getReExpander(this: Panel, direction?: Side): Header {
    const side = direction ?? (this.getCollapsed() || this.collapseDirection);
    const { reExpander } = this;
    // Set ahead of the early returns, so it matches the side asked for even when an existing bar
    // is reused.
    this.expandDirection = this.getOppositeDirection(side);
    if (reExpander) {
      // The dock, orientation and tool type of a built bar derive from its side, so it can't serve
      // another one.
      if (reExpander.dock === side) {
        return reExpander;
      }
      // Must be empty if a header is found below, or that header would no longer be told apart
      // from a built bar.
      this.reExpander = undefined;
      this.removeDocked(reExpander, true);
    }
    const found = this.findReExpander(side);
    if (found) {
      return found;
    }
    const bar = this.createReExpander(side, {
      dock: side,
      cls: `w-docked ${this.baseCls}-${this.ui}-collapsed`,
      isCollapsedExpander: true,
      ...(this.titleCollapse
        ? { listeners: { click: { element: 'el', fn: this.toggleCollapse, scope: this } } }
        : {}),
    });
    // Stored before docking, so a request for the same side during `addDocked` gets this bar
    // instead of building a second.
    this.reExpander = bar;
    this.addDocked(bar, 0);
    return bar;
  },

  /** A header of the panel's own that lies along the side. */
  findReExpander(this: Panel, direction: Side): Header | undefined {
    if (this.collapseMode === 'mini') {
      return undefined;
    }
    if (!this.getOppositeDirection(direction)) {
      raise('Panel#findReExpander must be passed a valid collapseDirection');
    }
    // Axes are compared, not sides: a header at the top also serves a collapse towards the bottom,
    // but one towards the left needs a built bar.
    return this.dockedItems.items.find(
      ({ hidden, isHeader, dock }) => !hidden && isHeader && isBeside(dock) === isBeside(direction),
    );
  },

  /** Makes a bar that looks like the panel's header and expands the panel. */
  createReExpander(this: Panel, direction: Side, options: Record<string, any>): Header {
    const { frame, header, ownerCt } = this;
    const isPlaceholder = this.isPlaceHolderCollapse();
    const vertical = isBeside(direction);
    const opposite = this.getOppositeDirection(direction);
    const config: Record<string, any> = {
      hideMode: 'offsets',
      title: this.title ?? '',
      titleAlign: this.titleAlign,
      icon: this.icon,
      iconCls: this.iconCls,
      iconAlign: this.iconAlign,
      glyph: this.glyph,
      vertical,
      baseCls: `${this.self.prototype.baseCls}-header`,
      ui: this.ui,
      frame: frame && this.frameHeader,
      ignoreParentFrame: frame || this.overlapHeader,
      ignoreBorderManagement: frame || this.ignoreHeaderBorderManagement,
      indicateDrag: this.draggable,
      collapseImmune: true,
      ariaRole: this.ariaRole,
      preventRefocus: true,
      owner: isPlaceholder ? ownerCt : this,
      ownerLayout: this.componentLayout,
      forceOrientation: true,
      // Within the panel it needs none.
      margin: isPlaceholder ? this.margin : undefined,
      defaultFocus: '[isDefaultExpandTool]',
    };
    if (this.collapseMode === 'mini') {
      // The bar is one pixel thick across its length: in width when vertical, otherwise in height.
      config[vertical ? 'width' : 'height'] = 1;
      config.padding = 0;
    }
    if (header) {
      for (const name of [
        'enableFocusableContainer',
        'activeChildTabIndex',
        'inactiveChildTabIndex',
        'allowFocusingDisabledChildren',
      ]) {
        // The header may still be plain options. From a real one only configured values are
        // copied, and undefined ones are skipped so that the new bar keeps its defaults.
        const value = header.isHeader ? header.initialConfig[name] : header[name];
        if (value !== undefined) {
          config[name] = value;
        }
      }
    }
    if (!this.hideCollapseTool) {
      if (direction === 'left' || (direction === 'right' && isPlaceholder)) {
        config.titlePosition = 1;
      }
      // A panel collapsed towards the left gets `expand-right`. The flag is what `defaultFocus`
      // and the lookup of `expandTool` go by.
      config.tools = [
        {
          type: `expand-${opposite}`,
          isDefaultExpandTool: true,
          uiCls: ['top'],
          handler: this.toggleCollapse,
          scope: this,
          tooltip: this.expandToolText,
        },
      ];
    }
    // The caller's options come last and win over the settings above.
    const bar = widget('header', { ...config, ...options } as any) as Header;
    bar.addClsWithUI(this.getHeaderCollapsedClasses(bar));
    bar.expandTool = bar.tools.find((tool: Tool) => tool.isDefaultExpandTool);
    return bar;
  },

  /** Classes of a bar that stands for a collapsed panel. */
  getHeaderCollapsedClasses(this: Panel, { dock }: { dock: Side }): string[] {
    const { collapsedCls, border, frame } = this;
    const classes = [collapsedCls, `${collapsedCls}-${dock}`];
    if (border && this.collapseMode !== 'mini' && (!frame || Dova.supports.CSS3BorderRadius)) {
      classes.push(`${collapsedCls}-border-${dock}`);
    }
    return classes;
  },

  /** What of the panel is laid out while it is collapsed. */
  getCollapsedDockedItems(this: Panel): Header[] {
    // Only an explicit false rules the bar out. Asking may build and dock one as a side effect.
    return this.header === false || this.isPlaceHolderCollapse() ? [] : [this.getReExpander()];
  },

  showReExpander(this: Panel): void {
    const bar = this.getReExpander();
    if (bar === this.reExpander) {
      bar.setHiddenState(false);
      bar.el?.show();
      return;
    }
    // The panel's own header stays laid out, as what is inside it stays visible.
    bar.collapseImmune = true;
    bar.getInherited().collapseImmune = true;
    bar.addClsWithUI(this.getHeaderCollapsedClasses(bar));
    if (bar.rendered) {
      bar.updateFrame();
    }
  },

  hideReExpander(this: Panel): void {
    const bar = this.getReExpander();
    if (bar === this.reExpander) {
      // Read before hiding, which would take the focus away from the bar.
      this.focusHeaderCollapseTool = !!bar.containsFocus;
      bar.setHiddenState(true);
      bar.el?.hide();
      return;
    }
    bar.collapseImmune = false;
    delete bar.getInherited().collapseImmune;
    // Computed afresh, so the border, frame and mode must be as they were on showing, or classes
    // stay behind.
    bar.removeClsWithUI(this.getHeaderCollapsedClasses(bar));
    if (bar.rendered) {
      // The flag lasts only for this update, and goes even if the update throws.
      bar.expanding = true;
      try {
        bar.updateFrame();
      } finally {
        delete bar.expanding;
      }
    }
  },
};
