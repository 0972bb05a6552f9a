/*
 * Gives a panel a pin tool and switches its pinned state through it. No pinned flag is kept: the
 * state is read from `floating`, so a floating panel counts as unpinned. The tool's callback is
 * `togglePin`, which goes through `setPinned`, and that calls `updatePinned` between two events.
 */
import { widget } from '../component/widgets';
import { define } from '../core/class/define';
import { Mixin } from '../core/class/Mixin';
import type { Panel } from './Panel';
import type { Tool } from './Tool';

/** Gives a panel a tool that pins it; what that means the panel says in `updatePinned`. */
export class Pinnable extends Mixin {
  static {
    define(this, 'Dova.panel.Pinnable', {
      mixinConfig: { id: 'pinnable' },
      pinnable: true,
      pinnedTip: 'Unpin this item',
      unpinnedTip: 'Pin this item',
    });
  }

  declare pinTool: Tool;

  /** Called with the other tools of the header. */
  initPinnable(this: Panel): void {
    const pinned = this.isPinned();
    this.pinTool = widget('tool', {
      type: pinned ? 'unpin' : 'pin',
      callback: 'togglePin',
      scope: this,
      tooltip: pinned ? this.pinnedTip : this.unpinnedTip,
    });
    this.addTool(this.pinTool);
  }

  isPinned(this: Panel): boolean {
    return !this.floating;
  }

  /**
   * Asking for the state the panel already has fires nothing. When `beforepinchange` yields false,
   * neither the tool nor `pinchange` is reached.
   */
  setPinned(this: Panel, pinned: boolean): void {
    if (pinned !== this.isPinned() && this.fireEvent('beforepinchange', this, pinned) !== false) {
      this.updatePinned(pinned);
      this.fireEvent('pinchange', this, pinned);
    }
  }

  togglePin(this: Panel): void {
    this.setPinned(!this.isPinned());
  }

  updatePinned(this: Panel, pinned: boolean): void {
    // There is no check here, so `initPinnable` must have made the tool first.
    const tool = this.pinTool;
    tool.setTooltip(pinned ? this.pinnedTip : this.unpinnedTip);
    tool.setType(pinned ? 'unpin' : 'pin');
  }
}
