import { ComponentManager } from '../../component/ComponentManager';
import { isNumber } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import { getActiveElement } from '../../dom/elementTabOrder';
import type { DovaEvent } from '../../event/DovaEvent';
import type { Column } from '../column/Column';
import type { ColumnField } from './columnFields';
import type { EditingContext } from './Editing';
import type { RowEditor } from './RowEditor';

interface State {
  /** The field that had the focus last. */
  activeField: ColumnField | null;
}

export type RowEditorFocus = typeof rowEditorFocus & State;

/** Selects a text of one line, as browsers do it for the Tab key. */
function focusStop(element: HTMLElement): void {
  ComponentManager.fromElement(element)?.focus(element.matches('input'));
}

/** The focus in a row editor, and the ways of the Tab key. */
export const rowEditorFocus = {
  /** Focuses the field of a column, or of the next one that takes the focus. */
  focusColumnField(this: RowEditor, column?: Column): void {
    const fields = this.getFields();
    const index = fields.findIndex((field) => field.column === column);
    const takesFocus = (field: ColumnField) => !field.hidden && this.getStops(field).length > 0;
    const target =
      fields.slice(Math.max(index, 0)).find(takesFocus) ?? fields.slice(0, index).findLast(takesFocus);
    target?.focus(!!target.selectOnFocus);
  },

  onFieldFocus(this: RowEditor, field: ColumnField): void {
    const { context } = this;
    const { column } = field;
    this.activeField = field;
    if (context) {
      context.column = column;
      const view = column.getView();
      const cell = view?.getCell(context.record, column);
      if (cell) {
        view?.getScrollable().scrollIntoView(cell);
      }
    }
  },

  /** What the Tab key reaches in a field, by default in all of them. Cells that are only shown have dead controls. */
  getStops(this: RowEditor, within: any = this): HTMLElement[] {
    const found: HTMLElement[] = within.el?.findTabbableElements({ skipSelf: true }) ?? [];
    return found.filter((each) => !each.closest('.w-form-display-field'));
  },

  /** Goes from field to field, from there to the button if there is something to be kept, or else to the next row. */
  onFieldTab(this: RowEditor, event: DovaEvent): void {
    const step = event.shiftKey ? -1 : 1;
    const stops = this.getStops();
    const next = stops[stops.indexOf(event.target) + step];
    event.stopEvent();
    if (next) {
      focusStop(next);
    } else if (this.isDirty() && !this.autoUpdate) {
      this.floatingButtons?.query('button:not([disabled])')[0]?.focus();
    } else {
      this.editNextRow(step);
      if (this.context) {
        focusStop(getActiveElement());
      }
    }
  },

  /** Edits the row below or above, from the ends of the data that at the other end, past those that nobody may edit. */
  editNextRow(this: RowEditor, step: 1 | -1): void {
    const { context, editingPlugin } = this;
    const { record, view } = context as EditingContext;
    const { dataSource } = view;
    const stop = this.getStops().at(step > 0 ? 0 : -1);
    const column = this.getFields().find((field) => field.el.contains(stop))?.column;
    const count: number = dataSource.getCount();
    const after = (from: Model | number) => {
      let index = isNumber(from) ? from : dataSource.indexOf(from);
      let found: any;
      let left = count;
      do {
        index = (index + step + count) % count;
        found = dataSource.getAt(index);
      } while (found?.isNonData && --left);
      return found ?? index;
    };
    if (step > 0) {
      this.activeField?.column.getView()?.getScrollable().scrollTo(0, null);
    }
    // Before the edit ends, which can sort the rows.
    let next = after(record);
    if (this.beforeEdit() === false) {
      return;
    }
    for (let left = count; left > 0 && !editingPlugin.startEdit(next, column) && !isNumber(next); left--) {
      next = after(next);
    }
  },
};
