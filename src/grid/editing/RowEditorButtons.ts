import { Container, type ContainerOptions } from '../../container/Container';
import { define } from '../../core/class/define';
import type { DovaEvent } from '../../event/DovaEvent';
import { Panel } from '../../panel/Panel';
import type { RowEditor } from './RowEditor';

export type ButtonPosition = 'top' | 'bottom';

export interface RowEditorButtonsOptions extends ContainerOptions {
  /** The editor that the buttons are for. */
  rowEditor: RowEditor;
  /** On which side of the editor the buttons stand. */
  position: ButtonPosition;
}

export interface RowEditorButtons extends Omit<RowEditorButtonsOptions, keyof ContainerOptions> {}

/** The two buttons beside a row that is being edited: one takes the values over, the other drops them. */
export class RowEditorButtons extends Container {
  static {
    define(this, 'Dova.grid.RowEditorButtons', {
      wtype: 'roweditorbuttons',
      baseCls: 'w-grid-row-editor-buttons',
      ariaRole: 'toolbar',
      frame: true,
      shrinkWrap: true,
      layout: 'hbox',
      position: 'bottom',
    });
  }

  constructor(options?: Partial<RowEditorButtonsOptions>) {
    super(options as Partial<ContainerOptions>);
  }

  override construct(config: Partial<RowEditorButtonsOptions> & { rowEditor: RowEditor }): void {
    const {
      editingPlugin,
      buttonUI: ui,
      saveBtnText,
      cancelBtnText,
      updateButtonDisabled,
    } = config.rowEditor;
    const shared = {
      wtype: 'button',
      ui,
      scope: editingPlugin,
      flex: 1,
      minWidth: Panel.prototype.minButtonWidth,
    };
    super.construct({
      items: [
        {
          ...shared,
          itemId: 'update',
          cls: 'w-row-editor-update-button',
          text: saveBtnText,
          disabled: !!updateButtonDisabled,
          handler: 'completeEdit',
          listeners: { keydown: { element: 'el', fn: this.onUpdateKeyDown, scope: this } },
        },
        {
          ...shared,
          itemId: 'cancel',
          cls: 'w-row-editor-cancel-button',
          margin: '0 0 0 8',
          text: cancelBtnText,
          handler: 'cancelEdit',
          listeners: { keydown: { element: 'el', fn: this.onCancelKeyDown, scope: this } },
        },
      ],
      ...config,
    });
    this.addClsWithUI(this.position);
  }

  /** The Tab key goes round between the fields and the buttons. */
  onUpdateKeyDown(event: DovaEvent): void {
    if (event.shiftKey && event.getKey() === event.TAB) {
      event.stopEvent();
      this.focusField(-1);
    }
  }

  onCancelKeyDown(event: DovaEvent): void {
    if (!event.shiftKey && event.getKey() === event.TAB) {
      event.stopEvent();
      this.focusField(0);
    }
  }

  /** Focuses the first field, or the last one. Those of a locked grid stand in containers. */
  private focusField(index: 0 | -1): void {
    this.rowEditor.query(':focusable:not([isButton])').at(index)?.focus(false, true);
  }

  /** Hangs the buttons below the editor, or puts them on top of it. */
  setButtonPosition(position: ButtonPosition): void {
    const { rowEditor, el } = this;
    const distance = rowEditor.getHeight() - rowEditor.body.getBorderWidth(position === 'top' ? 't' : 'b');
    this.removeClsWithUI(this.position);
    this.position = position;
    this.addClsWithUI(position);
    el.setStyle({
      top: position === 'top' ? '' : `${distance}px`,
      bottom: position === 'top' ? `${distance}px` : '',
    });
  }

  override getFramingInfoCls(): string {
    return `${this.baseCls}-${this.ui}-${this.position}`;
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    roweditorbuttons: { type: RowEditorButtons; options: RowEditorButtonsOptions };
  }
}
