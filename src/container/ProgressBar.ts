import { Component, type ComponentOptions } from '../component/Component';
import { define } from '../core/class/define';
import { isString, tell } from '../core/lang';
import { type Task, TaskManager } from '../core/TaskRunner';
import { markup } from '../core/text/markup';
import { type TemplateSource, XTemplate } from '../core/text/XTemplate';
import { CompositeElement } from '../dom/CompositeElement';
import type { DovaElement } from '../dom/DovaElement';
import { get } from '../dom/lookups';
import { ProgressBase } from './ProgressBase';

export interface ProgressBarOptions extends ComponentOptions {
  /** From 0 to 1. */
  value: number;
  text: string;
  textTpl: TemplateSource | null;
  /** An element outside the bar that shows the text, or its id. */
  textEl: any;
  animate: boolean | object;
}

export interface WaitOptions {
  /** Milliseconds between steps, and steps until the bar is full. */
  interval: number;
  increment: number;
  /** Milliseconds until waiting ends by itself. */
  duration: number;
  text: string;
  animate: boolean;
  /** Called when waiting has ended by itself. */
  fn: (this: any) => unknown;
  scope: any;
}

export interface ProgressBar {
  getTextTpl(): XTemplate | null;
}

const percentOf = (value: number) => `${Math.round(value * 100)}%`;

/** Shows how far something has come, or that it goes on. */
export class ProgressBar extends Component {
  static {
    define(this, 'Dova.ProgressBar', {
      wtype: 'progressbar',
      mixins: { progressbase: ProgressBase },
      baseCls: 'w-progress',
      animate: false,
      text: '',
      waitTimer: null,
      componentLayout: 'progressbar',
      ariaRole: 'progressbar',
      ariaLabel: 'Progress',
      focusable: true,
      // Programs may focus it; for Tab there is nothing to do here.
      tabIndex: -1,
      autoEl: { 'aria-valuemin': '0', 'aria-valuenow': '0', 'aria-valuemax': '100' },
      defaultBindProperty: 'value',
      childEls: ['bar'],
      renderTpl: new XTemplate({
        fn(_out: string[], values: any) {
          const { baseCls, ui, id, text, internalText } = values;
          if (internalText) {
            _out.push(
              markup`<div class="${baseCls}-text ${baseCls}-text-back" role="presentation">${text}</div>`,
            );
          }
          _out.push(
            markup`<div id="${id}-bar" data-ref="bar" class="${baseCls}-bar ${baseCls}-bar-${ui}"`,
            ' role="presentation">',
          );
          if (internalText) {
            _out.push(
              markup`<div class="${baseCls}-text" role="presentation"><div role="presentation">${text}</div></div>`,
            );
          }
          _out.push('</div>');
        },
      }),
    });
  }

  declare value: number;
  declare text: string;
  declare textTpl: XTemplate | null;
  /** What shows the text: the element given, or all those in the bar. */
  // biome-ignore lint/plugin/declared-any: one element or several
  declare textEl: any;
  declare bar: DovaElement;
  declare autoText?: boolean;
  declare waitTimer: Task | null;

  constructor(options?: Partial<ProgressBarOptions>) {
    super(options);
  }

  override getElConfig(): Record<string, any> {
    return { ...super.getElConfig(), 'aria-valuenow': Math.round(this.value * 100) };
  }

  override initRenderData(): Record<string, any> {
    const { value, text, textEl } = this;
    return {
      ...super.initRenderData(),
      internalText: !textEl,
      text: text || percentOf(value),
      percentage: value * 100,
    };
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    this.bar.setStyle('width', `${this.value * 100}%`);
    this.textEl = this.textEl
      ? get(this.textEl)
      : new CompositeElement([...this.el.dom.querySelectorAll(`.${this.baseCls}-text`)]);
  }

  override afterRender(): void {
    super.afterRender();
    if (this.text) {
      this.ariaEl.dom.setAttribute('aria-valuetext', this.text);
    }
  }

  updateValue(value: number): void {
    this.showProgress(value, null, undefined);
  }

  /** Shows a value, and a text if one is given. */
  updateProgress(value: number | null, text?: string | null, animate?: boolean): this {
    const former = this.value;
    this.value = value || 0;
    this.showProgress(this.value, text, animate, former);
    return this;
  }

  private showProgress(value: number, text?: string | null, animate?: boolean, former = value): void {
    // At the start the template may come after the value.
    const textTpl = this.getTextTpl();
    if (text != null) {
      this.autoText = false;
      this.updateText(text);
    } else if (textTpl) {
      this.autoText = false;
      this.updateText(textTpl.apply({ value, percent: Math.round(value * 100) }));
    } else if (!this.text && this.autoText !== false) {
      this.autoText = true;
      this.updateText(percentOf(value));
    } else if (this.text && this.rendered) {
      this.ariaEl.dom.removeAttribute('aria-valuetext');
    }
    const { bar } = this;
    if (this.rendered && !this.destroyed) {
      if (animate === true || (animate !== false && this.animate)) {
        bar.stopAnimation();
        bar.animate({
          from: { width: `${former * 100}%` },
          to: { width: `${value * 100}%` },
          ...(typeof this.animate === 'object' ? this.animate : {}),
        });
      } else {
        bar.setStyle('width', `${value * 100}%`);
      }
      this.ariaEl.dom.setAttribute('aria-valuenow', String(Math.round(value * 100)));
    }
    if (!this.isConfiguring) {
      this.fireEvent('update', this, value, text);
    }
  }

  updateText(text: string): this {
    if (!this.autoText) {
      this.text = text;
    }
    if (this.rendered) {
      this.textEl.setHtml(text);
      const { dom } = this.ariaEl;
      if (this.autoText) {
        dom.removeAttribute('aria-valuetext');
      } else {
        dom.setAttribute('aria-valuetext', text);
      }
    }
    return this;
  }

  getText(): string {
    return this.text;
  }

  // ---- Waiting

  /** Fills the bar again and again, for something that takes nobody knows how long. */
  wait(config: Partial<WaitOptions> = {}): this {
    if (this.waitTimer) {
      return this;
    }
    const { interval = 1000, increment = 10, duration, text, animate, fn, scope } = config;
    if (isString(text)) {
      this.autoText = false;
      this.updateText(text);
    }
    this.waitTimer = TaskManager.start({
      run: (count: number) => this.updateProgress((((count - 1) % increment) + 1) / increment, null, animate),
      interval,
      duration,
      onStop: () => {
        this.waitTimer = null;
        tell(fn, scope ?? this);
        if (!this.destroyed) {
          this.reset();
        }
      },
    });
    return this;
  }

  isWaiting(): boolean {
    return this.waitTimer !== null;
  }

  reset(hide?: boolean): this {
    this.clearTimer();
    this.updateProgress(0);
    if (this.rendered) {
      this.ariaEl.dom.removeAttribute('aria-valuetext');
    }
    if (hide) {
      this.hide();
    }
    return this;
  }

  clearTimer(): void {
    const { waitTimer } = this;
    if (waitTimer) {
      this.waitTimer = null;
      waitTimer.onStop = undefined;
      TaskManager.stop(waitTimer);
    }
  }

  override doDestroy(): void {
    this.clearTimer();
    if (this.rendered) {
      this.bar.stopAnimation();
      if (this.textEl.isComposite) {
        this.textEl.clear();
      }
    }
    this.textEl = null;
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    progressbar: { type: ProgressBar; options: ProgressBarOptions };
  }
}
