import type { ButtonOptions } from '../../../button/Button';
import type { Tip } from '../../../component/tip';
import { type Item, widget } from '../../../component/widgets';
import { merge } from '../../../core/lang';
import { Dova } from '../../../core/namespace';
import type { DovaElement } from '../../../dom/DovaElement';
import type { DovaEvent } from '../../../event/DovaEvent';
import type { Menu } from '../../../menu/Menu';
import type { ColorPicker } from '../../../picker/ColorPicker';
import type { Toolbar as Bar, ToolbarOptions } from '../../../toolbar/Toolbar';
import { toPlainText } from '../../errorTip';
import type { HtmlEditor } from '../HtmlEditor';
import type { FontList } from './FontList';
import './FontList';

interface State {
  toolbar: Bar;
  /** The element of the font list. */
  fontSelect: DovaElement;
}

export type Toolbar = typeof toolbar & State;

export type ButtonTip = { title: string; text: string; cls: string };

const tip = (title: string, text: string): ButtonTip => ({ title, text, cls: 'w-html-editor-tip' });

export const buttonTips: Record<string, ButtonTip> = {
  bold: tip('Bold (Ctrl+B)', 'Make the selected text bold.'),
  italic: tip('Italic (Ctrl+I)', 'Make the selected text italic.'),
  underline: tip('Underline (Ctrl+U)', 'Underline the selected text.'),
  increasefontsize: tip('Grow Text', 'Increase the font size.'),
  decreasefontsize: tip('Shrink Text', 'Decrease the font size.'),
  backcolor: tip('Text Highlight Color', 'Change the background color of the selected text.'),
  forecolor: tip('Font Color', 'Change the color of the selected text.'),
  justifyleft: tip('Align Text Left', 'Align text to the left.'),
  justifycenter: tip('Center Text', 'Center text in the editor.'),
  justifyright: tip('Align Text Right', 'Align text to the right.'),
  insertunorderedlist: tip('Bullet List', 'Start a bulleted list.'),
  insertorderedlist: tip('Numbered List', 'Start a numbered list.'),
  createlink: tip('Hyperlink', 'Make the selected text a hyperlink.'),
  sourceedit: tip('Source Edit', 'Switch to source editing mode.'),
};

/** Commands whose buttons are pressed while they hold for the text at the caret. */
const stateCommands = [
  'bold',
  'italic',
  'underline',
  'justifyleft',
  'justifycenter',
  'justifyright',
  'insertorderedlist',
  'insertunorderedlist',
];

/** The tool bar above the text. */
export const toolbar = {
  getToolbar(this: HtmlEditor): Bar {
    return this.toolbar;
  },

  createToolbar(this: HtmlEditor): Bar {
    this.toolbar = widget(this.getToolbarCfg());
    return this.toolbar;
  },

  getToolbarCfg(this: HtmlEditor): { wtype: 'toolbar' } & Partial<ToolbarOptions> {
    const push = { enableToggle: false };
    const sizes = { ...push, handler: this.adjustFont };
    const groups: (false | Item<ButtonOptions>[])[] = [
      this.enableFont && [{ wtype: 'htmleditorfonts', itemId: 'fontSelect', editor: this, disabled: true }],
      this.enableFormat && ['bold', 'italic', 'underline'].map((command) => this.describeButton(command)),
      this.enableFontSize && [
        this.describeButton('increasefontsize', sizes),
        this.describeButton('decreasefontsize', sizes),
      ],
      this.enableColors && [
        this.describeColors('forecolor', '000000'),
        this.describeColors('backcolor', 'FFFFFF'),
      ],
      this.enableAlignments &&
        ['justifyleft', 'justifycenter', 'justifyright'].map((command) => this.describeButton(command)),
      this.enableLinks && [
        // Its prompt would keep the end of the press to itself.
        this.describeButton('createlink', { ...push, clickEvent: 'click', handler: this.createLink }),
      ],
      this.enableLists &&
        ['insertorderedlist', 'insertunorderedlist'].map((command) => this.describeButton(command)),
      this.enableSourceEdit && [
        this.describeButton('sourceedit', {
          disabled: false,
          handler: () => this.toggleSourceEdit(!this.sourceEditMode),
        }),
      ],
    ];
    return {
      wtype: 'toolbar',
      cls: 'w-html-editor-tb',
      enableOverflow: true,
      defaultButtonUI: this.defaultButtonUI,
      items: groups
        .filter((group) => group !== false)
        .flatMap((group, index) => (index ? ['-', ...group] : group)),
      listeners: { mousedown: { element: 'el', fn: keepFocus } },
    };
  },

  describeButton(
    this: HtmlEditor,
    command: string,
    options?: Partial<ButtonOptions>,
  ): Partial<ButtonOptions> {
    const config = {
      ...this.describeCommand(command),
      enableToggle: true,
      handler: this.relayBtnCmd,
      scope: this,
      clickEvent: 'mousedown',
      ...options,
    };
    return merge(config, this.buttonDefaults);
  },

  /** What all buttons have alike. */
  describeCommand(this: HtmlEditor, command: string): Partial<ButtonOptions> {
    const record = this.buttonTips[command] as ButtonTip;
    const tips = Dova.quickTipsActive ? Dova.tip.QuickTipManager : null;
    return {
      itemId: command,
      cls: 'w-btn-icon',
      iconCls: `w-edit-${command}`,
      disabled: true,
      tabIndex: -1,
      tooltip: tips?.isEnabled() ? (record as Tip) : null,
      overflowText: record.title,
      ariaLabel: toPlainText(record.title),
    };
  },

  describeColors(
    this: HtmlEditor,
    command: 'forecolor' | 'backcolor',
    value: string,
  ): Partial<ButtonOptions> {
    const editor = this;
    const config: Partial<ButtonOptions> = {
      ...this.describeCommand(command),
      menu: {
        plain: true,
        showSeparator: false,
        items: [
          {
            wtype: 'colorpicker',
            cls: 'w-menu-color-item',
            allowReselect: true,
            clickEvent: 'mousedown',
            value,
            whooks: {
              /** Keys can get into it; the pointer leaves the focus in the text. */
              focus(this: ColorPicker, ...args: unknown[]) {
                return editor.hasFocus ? this : this.callParent(args);
              },
            },
            listeners: {
              select: (picker, color) => {
                editor.relayCmd(command === 'backcolor' ? 'hilitecolor' : command, `#${color}`);
                (picker.up('menu') as Menu).hide();
              },
            },
          },
        ],
      },
    };
    return merge(config, this.buttonDefaults);
  },

  // ---- What it shows

  /** The fonts to choose from, in their order. The editor's own is among them. */
  getFonts(this: HtmlEditor): string[] {
    const { fontFamilies, defaultFont } = this;
    const fonts = new Set(defaultFont ? [...fontFamilies, defaultFont] : fontFamilies);
    return [...fonts].sort();
  },

  /** Brings the tool bar in line with the text at the caret. The first time, people have only just got there. */
  updateToolbar(this: HtmlEditor): void {
    const doc = this.getDoc();
    if (this.readOnly || this.disabled || !this.initialized || !doc) {
      return;
    }
    if (!this.activated) {
      this.onFirstFocus();
      return;
    }
    const [family = ''] = doc.queryCommandValue('fontName').split(',');
    const list: (FontList & { overflowClone?: FontList }) | undefined =
      this.toolbar.getComponent('fontSelect');
    for (const each of [list, list?.overflowClone]) {
      each?.showFont(family.replace(this.reStripQuotes, '') || this.defaultFont);
    }
    for (const command of stateCommands) {
      this.toolbar.getComponent(command)?.toggle(doc.queryCommandState(command));
    }
    for (const menu of [...this.toolbar.query('menu'), this.toolbar.layout.overflowHandler?.menu]) {
      menu?.hide();
    }
    this.syncValue();
  },

  onFirstFocus(this: HtmlEditor): void {
    this.activated = true;
    this.disableItems(!!this.readOnly);
    this.fireEvent('activate', this);
  },

  /** Disables or enables all but the switch to the source. */
  disableItems(this: HtmlEditor, disabled: boolean): void {
    for (const item of this.toolbar.items.items) {
      if (item.getItemId() !== 'sourceedit') {
        item.setDisabled(disabled);
      }
    }
  },
};

/** A press on the tool bar leaves the focus in the text. The font list needs it to open. */
function keepFocus(event: DovaEvent): void {
  if (!event.getTarget('select')) {
    event.preventDefault();
  }
}
