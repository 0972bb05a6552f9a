import { Component, type ComponentEvents, type ComponentOptions } from '../component/Component';
import { ComponentManager } from '../component/ComponentManager';
import { drawIcon, toGlyph } from '../component/icon';
import { setTip, type Tip } from '../component/tip';
import type { ItemHandler } from '../component/widgets';
import { define } from '../core/class/define';
import { isObject, tell } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { Format } from '../core/text/Format';
import { markup } from '../core/text/markup';
import { XTemplate } from '../core/text/XTemplate';
import type { DovaElement } from '../dom/DovaElement';
import { getActiveElement } from '../dom/elementTabOrder';
import type { Glyph } from '../dom/Glyph';
import type { DovaEvent } from '../event/DovaEvent';

export interface ToolEvents extends Omit<ComponentEvents, 'click'> {
  /** Comes after the handler. */
  click: [tool: Tool, event: DovaEvent, owner: any];
}

export interface ToolOptions extends ComponentOptions {
  listeners: Listeners<ToolEvents> | null;
  /** Name of one of the theme's pictures, such as "close", "pin" or "refresh". */
  type: string | null;
  iconCls: string | null;
  glyph: Glyph | string | number | null;
  /** Called with (event, clicked element, owning container, tool). */
  handler: ItemHandler;
  /** Called with (tool owner, tool, event) when there is no handler. */
  callback: string | ((owner: any, tool: Tool, event: DovaEvent) => unknown);
  scope: any;
  /** Markup, or a config for the quick tips. */
  tooltip: Tip;
  qtip: Tip;
  tooltipType: string;
  /** The component that the tool acts for. */
  toolOwner: any;
  stopEvent: boolean;
  disabledCls: string;
  toolPressedCls: string;
  toolOverCls: string;
}

export interface Tool extends Omit<ToolOptions, keyof ComponentOptions> {
  /** Whether the tool is the one that panels make to expand. */
  isDefaultExpandTool?: boolean;
  toolEl: DovaElement;
  getType(): string | null;
  setType(type: string | null): this;
  getIconCls(): string | null;
  setIconCls(iconCls: string | null): this;
  getGlyph(): Glyph | null;
  setGlyph(glyph: Glyph | string | number | null): this;
}

/** A small button with a picture, such as those at the end of a panel's header. */
export class Tool extends Component {
  static {
    define(this, 'Dova.panel.Tool', {
      wtype: 'tool',
      isTool: true,
      config: { type: null, iconCls: null, glyph: null },
      baseCls: 'w-tool',
      disabledCls: 'w-tool-disabled',
      toolPressedCls: 'w-tool-pressed',
      toolOverCls: 'w-tool-over',
      ariaRole: 'button',
      focusable: true,
      tabIndex: 0,
      keyMap: { SPACE: 'onClick', ENTER: 'onClick', scope: 'this' },
      toolOwner: null,
      tooltipType: 'qtip',
      stopEvent: true,
      cacheWidth: true,
      cacheHeight: true,
      maskOnDisable: false,
      childEls: ['toolEl'],
      renderTpl: new XTemplate({
        fn(out: string[], { $comp, id }: any) {
          out.push(
            markup`<div id="${id}-toolEl" data-ref="toolEl" role="presentation" class="${$comp.getToolCls().join(' ')}"></div>`,
          );
        },
      }),
    });
  }

  declare readonly isTool: true;
  /** @internal The tool that expands a collapsed panel. */
  declare isDefaultExpandTool?: boolean;

  constructor(options?: Partial<ToolOptions>) {
    super(options);
  }

  override initComponent(): void {
    this.tooltip ??= this.qtip;
    this.labelByTip();
    super.initComponent();
  }

  /** @internal The classes of the inner element. */
  getToolCls(): string[] {
    const { baseCls, type, iconCls } = this;
    const own = type ? [`${baseCls}-img`, `${baseCls}-${type}`] : iconCls ? [iconCls] : [];
    return [`${baseCls}-tool-el`, ...own];
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    if (this.glyph) {
      drawIcon(this.toolEl, { glyph: this.glyph as Glyph });
    }
    if (this.tooltip) {
      setTip(this.el, this.tooltip, this.tooltipType);
    }
  }

  override afterRender(): void {
    super.afterRender();
    // A header listens for all its tools.
    if (!this.ownerCt?.isHeader) {
      this.el.on({
        click: this.onClick,
        mousedown: this.onMouseDown,
        mouseover: this.onMouseOver,
        mouseout: this.onMouseOut,
        scope: this,
      });
    }
  }

  // ---- Its picture

  updateType(type: string | null): void {
    this.changePicture('type', type);
  }

  updateIconCls(iconCls: string | null): void {
    this.changePicture('iconCls', iconCls);
  }

  applyGlyph(glyph: Glyph | string | number | null, old: Glyph | null): Glyph | null {
    return toGlyph(glyph, old);
  }

  updateGlyph(glyph: Glyph | null): void {
    this.changePicture('glyph', glyph);
  }

  /** Shows one kind of picture in place of the others. */
  private changePicture(kind: 'type' | 'iconCls' | 'glyph', value: unknown): void {
    if (value) {
      for (const other of ['type', 'iconCls', 'glyph'] as const) {
        if (other !== kind) {
          (this as Record<string, unknown>)[other] = null;
        }
      }
    }
    if (this.rendered) {
      this.toolEl.dom.className = this.getToolCls().join(' ');
      this.toolEl.synchronize();
      drawIcon(this.toolEl, { glyph: this.glyph as Glyph | null });
    }
  }

  // ---- Its tip

  setTooltip(tip: Tip, type: string = this.tooltipType): this {
    if (this.rendered && type !== this.tooltipType) {
      setTip(this.el, null, this.tooltipType);
    }
    this.tooltip = tip;
    this.tooltipType = type;
    this.labelByTip();
    if (this.rendered) {
      setTip(this.el, tip, type);
    }
    return this;
  }

  /** Tells assistive technology what the tip says. */
  private labelByTip(): void {
    const { tooltip, rendered } = this;
    const text = isObject(tooltip) ? (tooltip as { text?: string }).text : tooltip;
    if (this.ariaRole === 'presentation') {
      return;
    }
    const label = text ? Format.stripTags(text) : this.ariaLabel;
    if (rendered) {
      this.ariaEl.set({ 'aria-label': label ? Format.htmlDecode(label) : undefined });
    } else if (label) {
      this.ariaRenderAttributes = { ...this.ariaRenderAttributes, 'aria-label': label };
    }
  }

  // ---- The mouse and the keyboard

  /** Most tools never see a key: theirs wait until they get the focus. */
  override initKeyMap(): void {}

  override beforeFocus(event: DovaEvent): void {
    if (!this._keyMapReady) {
      super.initKeyMap();
    }
    super.beforeFocus(event);
  }

  /** A click on the tool's element, or a key that stands for one. */
  onClick(event: DovaEvent, given?: any): void {
    if (this.disabled) {
      return;
    }
    const { handler, toolOwner, ownerCt } = this;
    const owner = toolOwner ?? ownerCt;
    if (event.type !== 'keydown') {
      this.el.removeCls([this.toolPressedCls, this.toolOverCls]);
    }
    if (this.stopEvent !== false) {
      event.stopEvent();
    }
    settleEdit();
    if (handler) {
      // Keys come with the tool itself.
      const element = given?.isComponent || !given ? this.toolEl.dom : given;
      tell(handler, this.scope, [event, element, ownerCt, this], this, this);
    } else if (this.callback) {
      tell(this.callback, this.scope, [owner, this, event], this, this);
    }
    if (!this.destroyed) {
      this.fireEvent('click', this, event, owner);
    }
  }

  override onMouseDown(event: DovaEvent): void {
    event.preventDefault();
    if (!this.disabled) {
      this.el.addCls(this.toolPressedCls);
    }
  }

  onMouseOver(): void {
    if (!this.disabled) {
      this.el.addCls(this.toolOverCls);
    }
  }

  onMouseOut(): void {
    this.el.removeCls([this.toolOverCls, this.toolPressedCls]);
  }

  override doDestroy(): void {
    if (this.rendered && isObject(this.tooltip)) {
      setTip(this.el, null, this.tooltipType);
    }
    this.toolOwner = null;
    super.doDestroy();
  }
}

/** A click leaves the focus where people type. What they are entering into a cell counts for it all the same. */
export function settleEdit(): void {
  let owner: any = ComponentManager.fromElement(getActiveElement());
  while (owner && !owner.writeDraft) {
    owner = owner.ownerCt;
  }
  owner?.writeDraft();
}

declare module '../component/widgets' {
  interface Widgets {
    tool: { type: Tool; options: ToolOptions };
  }
}
