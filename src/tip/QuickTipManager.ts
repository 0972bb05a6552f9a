import { Base } from '../core/class/Base';
import { create, define, instanceOf } from '../core/class/define';
import { Dova } from '../core/namespace';
import { isReady, onInternalReady } from '../core/ready';
import { QuickTip, type QuickTipOptions } from './QuickTip';
import type { QuickTipRegistration } from './quickTipTargets';

/** A quick tip of the application's own class may take the place of the framework's. */
type QuickTipGiven = Partial<QuickTipOptions> & { className?: string; wtype?: string };

/** Keeps the quick tip that the whole page shares. */
class ManagerClass extends Base {
  static {
    define(this, 'Dova.tip.QuickTipManager', {
      alternateClassName: 'Dova.QuickTips',
      singleton: true,
      disabled: false,
    });
  }

  declare tip: QuickTip | null;
  declare disabled: boolean;

  /** Makes the quick tip, as soon as the document is ready: false when that is still to come. */
  init(autoRender?: boolean, config?: QuickTipGiven): boolean {
    if (this.tip) {
      return true;
    }
    if (!isReady()) {
      onInternalReady(() => this.init(autoRender, config));
      return false;
    }
    const { className, wtype, ...options } = config ?? {};
    const tip: QuickTip = create(className ?? (wtype ? `widget.${wtype}` : QuickTip.$className), {
      disabled: this.disabled,
      id: 'dova-quicktips-tip',
      ...(autoRender === false ? {} : { renderTo: document.body }),
      ...options,
    });
    // Only the manager may end it.
    tip.destroy = () => {};
    this.tip = tip;
    Dova.quickTipsActive = true;
    return true;
  }

  override destroy(): void {
    const { tip } = this;
    if (tip) {
      this.tip = null;
      delete (tip as Partial<QuickTip>).destroy;
      tip.destroy();
    }
    Dova.quickTipsActive = false;
  }

  getQuickTip(): QuickTip | null {
    return this.tip;
  }

  enable(): void {
    this.tip?.enable();
    this.disabled = false;
  }

  disable(): void {
    this.tip?.disable();
    this.disabled = true;
  }

  isEnabled(): boolean {
    return !!this.tip && !this.tip.disabled;
  }

  /** Keeps quiet while something is dragged. */
  ddDisable(): void {
    if (!this.disabled) {
      this.tip?.disable();
    }
  }

  ddEnable(): void {
    if (!this.disabled) {
      this.tip?.enable();
    }
  }

  /** Gives elements a tip. The manager must have been initialised. */
  register(...configs: (QuickTipRegistration | QuickTipRegistration[])[]): void {
    (this.tip as QuickTip).register(...configs);
  }

  /** The same as `register`. */
  tips(...configs: (QuickTipRegistration | QuickTipRegistration[])[]): void {
    this.register(...configs);
  }

  unregister(element: any): void {
    (this.tip as QuickTip).unregister(element);
  }
}

export const QuickTipManager = instanceOf(ManagerClass);
