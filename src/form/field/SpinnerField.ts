import { define } from '../../core/class/define';
import { DelayedTask } from '../../core/DelayedTask';
import { destroy } from '../../core/lang';
import type { Listeners } from '../../core/Observable';
import type { DovaElement } from '../../dom/DovaElement';
import { canPageScroll } from '../../dom/pageSize';
import type { DovaEvent } from '../../event/DovaEvent';
import { KeyNav } from '../../event/KeyNav';
import type { SpinnerTrigger } from '../trigger/SpinnerTrigger';
import type { Trigger } from '../trigger/Trigger';
import '../trigger/SpinnerTrigger';
import { TextField, type TextFieldEvents, type TextFieldOptions } from './TextField';

export interface SpinnerFieldEvents<F = SpinnerField> extends TextFieldEvents<F> {
  spin: [field: SpinnerField, direction: 'up' | 'down'];
  spinup: [field: SpinnerField];
  spindown: [field: SpinnerField];
  /** Once, when people have stopped for a moment. */
  spinend: [field: SpinnerField];
}

export interface SpinnerFieldOptions extends TextFieldOptions {
  listeners: Listeners<SpinnerFieldEvents> | null;
  spinUpEnabled: boolean;
  spinDownEnabled: boolean;
  /** The arrow keys spin, too. */
  keyNavEnabled: boolean;
  /** So does the wheel, while the field has the focus: not in cells, nor where it has something to scroll. */
  mouseWheelEnabled: boolean;
}

export interface SpinnerField extends Omit<SpinnerFieldOptions, keyof TextFieldOptions> {}

/** A text that people step up and down. What a step does is up to subclasses. */
export class SpinnerField extends TextField {
  static {
    define(this, 'Dova.form.field.Spinner', {
      alternateClassName: 'Dova.form.Spinner',
      wtype: 'spinnerfield',
      triggers: {
        spinner: {
          type: 'spinner',
          upHandler: 'onSpinnerUpClick',
          downHandler: 'onSpinnerDownClick',
          endHandler: 'onSpinEnd',
          scope: 'this',
        },
      },
      spinUpEnabled: true,
      spinDownEnabled: true,
      keyNavEnabled: true,
      mouseWheelEnabled: true,
      repeatTriggerClick: true,
      ariaRole: 'spinbutton',
      wheelDelta: 0,
    });
  }

  declare spinnerKeyNav?: KeyNav | null;
  declare spinUpEl: DovaElement;
  declare spinDownEl: DovaElement;
  declare private spinEndTask?: DelayedTask;
  /** What the wheel has turned beyond the last whole step. */
  declare private wheelDelta: number;

  constructor(options?: Partial<SpinnerFieldOptions>) {
    super(options as Partial<TextFieldOptions>);
  }

  override applyTriggers(triggers: Record<string, any>): Record<string, Trigger> | undefined {
    const { spinUpEnabled: upEnabled, spinDownEnabled: downEnabled } = this;
    const { spinner } = triggers;
    return super.applyTriggers(
      spinner ? { ...triggers, spinner: { ...spinner, upEnabled, downEnabled } } : triggers,
    );
  }

  private getSpinner(): SpinnerTrigger | undefined {
    return this.getTrigger('spinner');
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    const spinner = this.getSpinner() as SpinnerTrigger;
    this.spinUpEl = spinner?.upEl;
    this.spinDownEl = spinner?.downEl;
  }

  /** Keys and wheel only count while the field has the focus. */
  override onFocus(event: DovaEvent): void {
    super.onFocus(event);
    if (this.destroyed || !this.hasFocus) {
      return;
    }
    if (this.keyNavEnabled && !this.spinnerKeyNav) {
      this.spinnerKeyNav = new KeyNav(this.inputEl, {
        scope: this,
        up: this.spinUp,
        down: this.spinDown,
        defaultEventAction: 'stopEvent',
      });
      this.inputEl.on('keyup', this.onInputElKeyUp, this);
    }
    if (this.mouseWheelEnabled) {
      this.wheelDelta = 0;
      this.bodyEl.on('mousewheel', this.onMouseWheel, this);
    }
  }

  override onBlur(event: DovaEvent): void {
    this.bodyEl?.un('mousewheel', this.onMouseWheel, this);
    super.onBlur(event);
  }

  onSpinnerUpClick(): void {
    this.spinUp();
  }

  onSpinnerDownClick(): void {
    this.spinDown();
  }

  spinUp(): void {
    if (this.spinUpEnabled && !this.disabled) {
      this.spin('up');
    }
  }

  spinDown(): void {
    if (this.spinDownEnabled && !this.disabled) {
      this.spin('down');
    }
  }

  private spin(direction: 'up' | 'down'): void {
    this.fireEvent('spin', this, direction);
    this.fireEvent(`spin${direction}`, this);
    if (!this.destroyed) {
      this[direction === 'up' ? 'onSpinUp' : 'onSpinDown']();
    }
  }

  onSpinUp(): void {}
  onSpinDown(): void {}

  setSpinUpEnabled(enabled: boolean, _byLimits?: boolean): void {
    if (enabled !== this.spinUpEnabled) {
      this.spinUpEnabled = enabled;
      this.getSpinner()?.setUpEnabled(enabled);
    }
  }

  setSpinDownEnabled(enabled: boolean, _byLimits?: boolean): void {
    if (enabled !== this.spinDownEnabled) {
      this.spinDownEnabled = enabled;
      this.getSpinner()?.setDownEnabled(enabled);
    }
  }

  /** Touchpads send many small moves, which add up to steps. */
  onMouseWheel(event: DovaEvent): void {
    if (!this.hasFocus || isScrolled(this.bodyEl.dom)) {
      return;
    }
    event.stopEvent();
    const delta = event.getWheelDelta();
    this.wheelDelta = delta * this.wheelDelta < 0 ? delta : this.wheelDelta + delta;
    const steps = Math.trunc(this.wheelDelta);
    this.wheelDelta -= steps;
    for (let i = 0; i < Math.abs(steps) && !this.destroyed; i++) {
      this[steps > 0 ? 'spinUp' : 'spinDown']();
    }
    if (steps && !this.destroyed) {
      this.onSpinEnd();
    }
  }

  onInputElKeyUp(event: DovaEvent): void {
    if (event.getKey() === event['UP'] || event.getKey() === event['DOWN']) {
      this.onSpinEnd();
    }
  }

  onSpinEnd(): void {
    this.spinEndTask ??= new DelayedTask(() => this.fireEvent('spinend', this));
    this.spinEndTask.delay(100);
  }

  override doDestroy(): void {
    this.spinEndTask?.cancel();
    this.spinnerKeyNav = destroy(this.spinnerKeyNav);
    super.doDestroy();
  }
}

/** Whether the wheel is for what lies around a node: the rows of a grid, or what scrolls, also at its end. */
function isScrolled(node: HTMLElement): boolean {
  if (node.closest('.w-grid-view, .w-grid-row-editor')) {
    return true;
  }
  const { documentElement } = document;
  for (let each: HTMLElement | null = node; each; each = each.parentElement) {
    const isOpen =
      each === documentElement ? canPageScroll() : /auto|scroll/.test(getComputedStyle(each).overflowY);
    if (isOpen && each.scrollHeight > each.clientHeight) {
      return true;
    }
  }
  return false;
}

declare module '../../component/widgets' {
  interface Widgets {
    spinnerfield: { type: SpinnerField; options: SpinnerFieldOptions };
  }
}
