import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import type { ActionColumn, ActionItem } from './ActionColumn';

/** Stands for an item of an action column among the components of a shared action. */
export class ActionProxy extends Base {
  static {
    define(this, 'Dova.grid.column.ActionProxy', {});
  }

  declare column: ActionColumn;
  declare item: ActionItem;
  declare itemIndex: number;

  override construct(column: ActionColumn, item: ActionItem, itemIndex: number): void {
    Object.assign(this, { column, item, itemIndex });
  }

  setHandler(handler: ActionItem['handler'], scope?: any): void {
    this.item.handler = handler;
    if (scope) {
      this.item.scope = scope;
    }
  }

  setDisabled(disabled: boolean): void {
    this.column[disabled ? 'disableAction' : 'enableAction'](this.itemIndex);
  }

  setIconCls(cls: string): void {
    this.change({ iconCls: cls });
  }

  setIconGlyph(glyph: ActionItem['glyph']): void {
    this.change({ glyph });
  }

  setHidden(hidden: boolean): void {
    this.change({ hidden });
  }

  setVisible(visible: boolean): void {
    this.setHidden(!visible);
  }

  private change(options: Partial<ActionItem>): void {
    Object.assign(this.item, options);
    this.column.getView()?.refreshView();
  }

  on(...args: any[]): any {
    return (this.column.on as any)(...args);
  }
}
