import { Widget, type WidgetOptions } from '../component/Widget';
import { define } from '../core/class/define';
import type { TemplateSource, XTemplate } from '../core/text/XTemplate';
import type { DovaElement } from '../dom/DovaElement';
import { ProgressBase } from './ProgressBase';

export interface ProgressOptions extends WidgetOptions {
  /** From 0 to 1. */
  value: number;
  text: string | null;
  textTpl: TemplateSource | null;
  textCls: string;
  animate: boolean | object;
}

export interface Progress extends ProgressBase {
  getValue(): number;
  setValue(value: number): this;
  getText(): string | null;
  setText(text: string | null): this;
  getTextTpl(): XTemplate | null;
  setTextTpl(tpl: TemplateSource | null): this;
  getAnimate(): boolean | object;
  setAnimate(animate: boolean | object): this;
}

/** A light progress bar, for cells of grids. */
export class Progress extends Widget {
  static {
    define(this, 'Dova.Progress', {
      alternateClassName: 'Dova.ProgressBarWidget',
      wtype: ['progress', 'progressbarwidget'],
      mixins: { progressbase: ProgressBase },
      config: { text: null, animate: false, ui: 'default' },
      cachedConfig: { baseCls: 'w-progress', textCls: 'w-progress-text', cls: null },
      template: [{ reference: 'backgroundEl' }, { reference: 'barEl', children: [{ reference: 'textEl' }] }],
      defaultBindProperty: 'value',
    });
  }

  declare backgroundEl: DovaElement;
  declare barEl: DovaElement;
  declare textEl: DovaElement;
  /** Reads styles once for many bars. */
  declare measurer?: { getCachedStyle(element: DovaElement, name: string): string };

  constructor(options?: Partial<ProgressOptions>) {
    super(options);
  }

  override updateBaseCls(cls: string | null, old?: string | null): void {
    super.updateBaseCls(cls, old);
    this.barEl.replaceCls(old && `${old}-bar`, cls && `${cls}-bar`);
  }

  override updateUi(ui: string | null, old?: string | null): void {
    const baseCls = this.getBaseCls();
    this.element.replaceCls(old && `${baseCls}-${old}`, ui && `${baseCls}-${ui}`);
    this.barEl.replaceCls(old && `${baseCls}-bar-${old}`, ui && `${baseCls}-bar-${ui}`);
  }

  updateTextCls(cls: string): void {
    this.backgroundEl.addCls([cls, `${cls}-back`]);
    this.textEl.addCls(cls);
  }

  updateValue(value: number, old?: number): void {
    const textTpl = this.getTextTpl();
    const animate = this.getAnimate();
    if (textTpl) {
      this.setText(textTpl.apply({ value, percent: Math.round(value * 100) }));
    }
    if (animate && !this.isConfiguring) {
      this.barEl.stopAnimation();
      this.barEl.animate({
        from: { width: `${(old ?? 0) * 100}%` },
        to: { width: `${value * 100}%` },
        ...(typeof animate === 'object' ? animate : {}),
      });
    } else {
      this.barEl.setStyle('width', `${value * 100}%`);
    }
  }

  updateText(text: string | null): void {
    this.backgroundEl.setHtml(text ?? '');
    this.textEl.setHtml(text ?? '');
  }

  override updateWidth(width: any): void {
    super.updateWidth(width);
    const inner = typeof width === 'number' ? width - this.getBorderWidth() : width;
    this.backgroundEl.setWidth(inner);
    this.textEl.setWidth(inner);
  }

  private getBorderWidth(): number {
    const { element, measurer } = this;
    const read = (side: string) =>
      Number.parseFloat(measurer?.getCachedStyle(element, `border-${side}-width`) ?? '') || 0;
    return measurer ? read('left') + read('right') : element.getBorderWidth('lr');
  }
}

declare module '../component/widgets' {
  interface Widgets {
    progress: { type: Progress; options: ProgressOptions };
    progressbarwidget: Widgets['progress'];
  }
}
