import type { Button, ButtonOptions } from '../button/Button';
import { FocusableContainer } from '../component/FocusableContainer';
import type { Items } from '../component/widgets';
import { define } from '../core/class/define';
import { isString } from '../core/lang';
import { Format } from '../core/text/Format';
import { Panel, type PanelOptions } from './Panel';

export interface ButtonGroupOptions extends Omit<PanelOptions, 'items'> {
  items: Items<ButtonOptions>;
  columns: number;
  /** Look of the buttons that have none of their own; all others get the one for tool bars. */
  defaultButtonUI: string;
}

export interface ButtonGroup
  extends Pick<ButtonGroupOptions, 'columns' | 'defaultButtonUI'>,
    FocusableContainer {
  /** Read by themes. */
  usePlainButtons?: boolean;
}

/** Buttons in rows below a title, as parts of a tool bar. */
export class ButtonGroup extends Panel {
  static {
    define(this, 'Dova.container.ButtonGroup', {
      alternateClassName: 'Dova.ButtonGroup',
      wtype: 'buttongroup',
      mixins: { focusablecontainer: FocusableContainer },
      baseCls: 'w-btn-group',
      layout: { type: 'table' },
      defaultType: 'button',
      frame: true,
      frameHeader: false,
      titleAlign: 'center',
      noTitleCls: 'notitle',
      bodyAriaRole: 'toolbar',
      focusableContainerEl: 'body',
    });
  }

  declare noTitleCls: string;

  constructor(options?: Partial<ButtonGroupOptions>) {
    super(options as Partial<PanelOptions>);
  }

  override initComponent(): void {
    const { columns, layout } = this;
    if (columns) {
      this.layout = { ...(isString(layout) ? { type: layout } : layout), columns };
    }
    super.initComponent();
  }

  override applyDefaults(item: any): any {
    return isString(item) ? item : super.applyDefaults(item);
  }

  override onBeforeAdd(item: any): unknown {
    if (item.isButton) {
      const ui = this.getButtonUI(item);
      if (item.rendered) {
        item.setUI(ui);
      } else {
        item.ui = ui;
      }
    }
    return super.onBeforeAdd(item);
  }

  private getButtonUI(button: Button): string {
    const { defaultButtonUI } = this;
    if (defaultButtonUI && button.ui === 'default' && !Object.hasOwn(button, 'ui')) {
      return defaultButtonUI;
    }
    // Rendered ones have their scale in the name, and those of another group its end.
    const ui = button.ui.replace(`-${button.scale}`, '');
    return ui.endsWith('-toolbar') ? ui : `${ui}-toolbar`;
  }

  override updateHeader(force?: boolean): void {
    super.updateHeader(force);
    const { header, title, noTitleCls } = this;
    this.labelBody({
      'aria-labelledby': header?.isHeader ? `${header.id}-title-textEl` : undefined,
      'aria-label': title && !header?.isHeader ? Format.htmlDecode(Format.stripTags(title)) : undefined,
    });
    if (title) {
      this.removeClsWithUI(noTitleCls);
    } else {
      this.addClsWithUI(noTitleCls);
    }
  }

  /** Tells assistive technology what the tool bar in the body is called. */
  private labelBody(attributes: Record<string, string | undefined>): void {
    if (this.body) {
      this.body.set(attributes);
    } else {
      this.bodyAriaRenderAttributes = { ...this.bodyAriaRenderAttributes, ...attributes };
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    buttongroup: { type: ButtonGroup; options: ButtonGroupOptions };
  }
}
