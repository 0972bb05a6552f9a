import { Component, type ComponentEvents, type ComponentOptions } from '../component/Component';
import type { ItemHandler } from '../component/widgets';
import { define } from '../core/class/define';
import { callback, destroy } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { markup } from '../core/text/markup';
import { XTemplate } from '../core/text/XTemplate';
import type { DovaElement } from '../dom/DovaElement';
import { get } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { KeyNav } from '../event/KeyNav';

export interface ColorPickerEvents extends ComponentEvents {
  /** The colour has six hexadecimal digits. */
  select: [picker: ColorPicker, color: string];
}

export interface ColorPickerOptions extends ComponentOptions {
  listeners: Listeners<ColorPickerEvents> | null;
  /** Six hexadecimal digits, as `colors` has them. */
  value: string | null;
  /** Eight in a row. */
  colors: readonly string[];
  /** Selects a colour anew that is selected already. */
  allowReselect: boolean;
  /** The event that selects a colour. */
  clickEvent: string;
  selectedCls: string;
  itemCls: string;
  /** Finds the colour among a swatch's classes. */
  colorRe: RegExp;
  /** Called with the picker and the colour that is selected. */
  handler: ItemHandler;
  scope: any;
}

export interface ColorPicker extends Omit<ColorPickerOptions, keyof ComponentOptions> {}

const palette = `
  000000 993300 333300 003300 003366 000080 333399 333333
  800000 FF6600 808000 008000 008080 0000FF 666699 808080
  FF0000 FF9900 99CC00 339966 33CCCC 3366FF 800080 969696
  FF00FF FFCC00 FFFF00 00FF00 00FFFF 00CCFF 993366 C0C0C0
  FF99CC FFCC99 FFFF99 CCFFCC CCFFFF 99CCFF CC99FF FFFFFF
`;

/** Colours to choose one from. */
export class ColorPicker extends Component {
  static {
    define(this, 'Dova.picker.Color', {
      alternateClassName: 'Dova.ColorPalette',
      wtype: 'colorpicker',
      focusable: true,
      componentCls: 'w-color-picker',
      value: null,
      colors: palette.trim().split(/\s+/),
      allowReselect: false,
      clickEvent: 'click',
      selectedCls: 'w-color-picker-selected',
      itemCls: 'w-color-picker-item',
      colorRe: /(?:^|\s)color-(.{6})(?:\s|$)/,
      renderTpl: new XTemplate({
        fn(out: string[], { itemCls, colors }: any) {
          for (const color of colors) {
            out.push(
              markup`<a href="#" role="button" hidefocus="on" class="color-${color} ${itemCls}" aria-label="#${color}">`,
              markup`<span class="${itemCls}-inner">&#160;</span></a>`,
            );
          }
        },
      }),
    });
  }

  declare private keyNav?: KeyNav | null;

  constructor(options?: Partial<ColorPickerOptions>) {
    super(options);
  }

  override initComponent(): void {
    const { handler, scope } = this;
    super.initComponent();
    if (handler) {
      // A name may be that of a method of the view controller.
      this.on('select', (...args) => callback(handler, scope, args, 0, this, this));
    }
  }

  override initRenderData(): Record<string, any> {
    const { itemCls, colors } = this;
    return { ...super.initRenderData(), itemCls, colors };
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    const { el, itemCls, clickEvent, colors } = this;
    const options = { delegate: `.${itemCls}` };
    el.query(`.${itemCls}-inner`).forEach((swatch: HTMLElement, index: number) => {
      swatch.style.background = `#${colors[index]}`;
    });
    el.on(clickEvent, this.onSwatchEvent, this, options);
    if (clickEvent !== 'click') {
      // Swatches are links, which nobody follows. A click without a pointer is Enter, which Firefox counts as a press.
      const onClick = (event: DovaEvent, swatch: HTMLElement) => {
        const { detail, pointerType } = event.browserEvent;
        return detail && pointerType !== '' ? event.stopEvent() : this.onSwatchEvent(event, swatch);
      };
      el.on('click', onClick, null, options);
    }
  }

  override initEvents(): void {
    super.initEvents();
    const step = (swatches: number) => (event: DovaEvent) => this.onArrowKey(event, swatches);
    this.keyNav = new KeyNav(this.el, { left: step(-1), right: step(1), up: step(-8), down: step(8) });
  }

  override afterRender(): void {
    const { value } = this;
    super.afterRender();
    if (value) {
      this.value = null;
      this.select(value, true);
    }
  }

  /** Swatches are links; the selected one, or the first, takes the focus for all. */
  override getFocusEl(): DovaElement {
    return get(this.findSwatch(this.value) ?? this.getSwatches()[0]) ?? this.el;
  }

  /** Eight swatches stand in a row. */
  private onArrowKey(event: DovaEvent, step: number): void {
    const swatches = this.getSwatches();
    const next = swatches[swatches.indexOf(event.getTarget(`.${this.itemCls}`)) + step];
    event.stopEvent();
    next?.focus();
  }

  private getSwatches(): HTMLElement[] {
    return this.el.query(`.${this.itemCls}`);
  }

  private findSwatch(color: string | null): HTMLElement | undefined {
    return color ? this.getSwatches()[this.colors.indexOf(color)] : undefined;
  }

  private onSwatchEvent(event: DovaEvent, swatch: HTMLElement): void {
    event.stopEvent();
    const color = this.colorRe.exec(swatch.className)?.[1];
    if (color && !this.disabled) {
      this.select(color.toUpperCase());
    }
  }

  /** Selects a colour, also one that isn't among `colors`. With `suppressEvent` nobody hears of it. */
  select(given: string, suppressEvent?: boolean): void {
    const color = given.replace('#', '');
    if (!this.rendered) {
      this.value = color;
    } else if (color !== this.value || this.allowReselect) {
      this.findSwatch(this.value)?.classList.remove(this.selectedCls);
      this.value = color;
      this.findSwatch(color)?.classList.add(this.selectedCls);
      if (!suppressEvent) {
        this.fireEvent('select', this, color);
      }
    }
  }

  clear(): void {
    if (this.rendered) {
      this.findSwatch(this.value)?.classList.remove(this.selectedCls);
    }
    this.value = null;
  }

  getValue(): string | null {
    return this.value || null;
  }

  override doDestroy(): void {
    this.keyNav = destroy(this.keyNav);
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    colorpicker: { type: ColorPicker; options: ColorPickerOptions };
  }
}
