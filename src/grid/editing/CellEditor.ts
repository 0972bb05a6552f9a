import { findModalAbove } from '../../component/ZIndexManager';
import { Container } from '../../container/Container';
import { Editor, type EditorOptions, isEditKey } from '../../container/Editor';
import { getTeller } from '../../core/app/entry';
import { define } from '../../core/class/define';
import { defer } from '../../core/timers';
import type { DovaElement } from '../../dom/DovaElement';
import { moveWithFocus } from '../../dom/elementStructure';
import { getActiveElement } from '../../dom/elementTabOrder';
import { get, getDetachedBody } from '../../dom/lookups';
import { Positionable } from '../../dom/Positionable';
import type { Region } from '../../dom/Region';
import type { DovaEvent } from '../../event/DovaEvent';
import { GlobalEvents } from '../../event/GlobalEvents';
import { isCommandKey } from '../../event/textKeys';
import { awaitAnswer, type LateEntry } from '../../form/field/LateEntry';
import { answerOf, MessageBox } from '../../window/MessageBox';
import type { Column } from '../column/Column';
import type { TablePanel } from '../panel/TablePanel';
import type { CellEditing } from './CellEditing';
import { settleForShortcut, writeDraft } from './drafts';
import type { EditingContext } from './Editing';
import { isNewest, noteEntry } from './newestEntries';

export interface CellEditorOptions extends EditorOptions {
  /** What the plug-in keeps the editor by. */
  editorId: string;
}

export interface CellEditor extends Omit<CellEditorOptions, keyof EditorOptions> {}

const modifiers = /^(Shift|Control|Alt|AltGraph|Meta|CapsLock)$/;

/** Whether a message only tells people something, and nothing follows on their answer. */
const isNews = (modal: unknown): boolean => modal instanceof MessageBox && !answerOf(modal.cfg);

/** Edits the cells of one column, one after the other. It stands in the cell, over its content. */
export class CellEditor extends Editor {
  static {
    define(this, 'Dova.grid.CellEditor', {
      isCellEditor: true,
      alignment: 'l-l!',
      hideEl: false,
      cls: 'w-small-editor w-grid-editor w-grid-cell-editor',
      treeNodeSelector: '.w-tree-node-text',
      shim: false,
      shadow: false,
      floating: true,
      alignOnScroll: false,
      useBoundValue: false,
      focusLeaveAction: 'completeEdit',
    });
  }

  declare readonly isCellEditor: true;
  declare treeNodeSelector: string;
  /** What happens when the focus goes. */
  declare focusLeaveAction: 'completeEdit' | 'cancelEdit';
  declare context: EditingContext;
  declare column: Column;
  declare grid: TablePanel;
  declare editingPlugin: CellEditing;
  declare isForTree?: boolean;
  /** Whether it waits beside the rows, as its own isn't drawn. */
  declare isAway?: boolean;
  declare private hasTyped?: boolean;
  /** A value that a listener has just been against: the Tab key asks for each cell that it passes. */
  declare private refusal?: { value: unknown } | null;
  /** Whether a button is down on a check box. */
  declare private isPressed?: boolean;

  setGrid(grid: TablePanel): void {
    this.grid = grid;
  }

  override getRefOwner(): any {
    return this.column?.getView() ?? super.getRefOwner();
  }

  override afterRender(): void {
    super.afterRender();
    const { inputEl, isCheckbox } = this.field;
    if (inputEl) {
      this.mon(inputEl, { keydown: this.onKey, input: this.onInput, scope: this });
    }
    if (inputEl && isCheckbox) {
      this.mon(inputEl, 'mousedown', this.onPress, this);
    }
  }

  /** The focus may go elsewhere and come back until the button is up again, wherever that is. */
  private onPress(): void {
    this.isPressed = true;
    const release = () => {
      this.isPressed = false;
      if (this.editing && !this.destroyed) {
        this.field.focus(false, 10);
      }
    };
    document.addEventListener('mouseup', release, { capture: true, once: true });
  }

  /** While people type, the row is brought into view. */
  private onKey(event: DovaEvent): void {
    if (isCommandKey(event) && !isEditKey(event)) {
      settleForShortcut(event, () => this.writeDraft());
    } else if (this.isAway && !modifiers.test(event.browserEvent.key)) {
      this.grid.ensureVisible(this.context.record, { column: this.column });
      if (this.isAway && event.getKey() === event.TAB) {
        // The list doesn't have the row any more, so there is no next cell either.
        this.leave(event);
      }
    }
  }

  /** Gives the record what is typed so far, and goes on. */
  writeDraft(): void {
    const { context, editingPlugin, field } = this;
    const isOpen = this.editing && !awaitAnswer([field], () => this.writeDraft(), context.record);
    if (isOpen && field.isValid() && !field.isUnread()) {
      context.value = this.getValue();
      if (editingPlugin.validateEdit(context)) {
        writeDraft(context, () => context.record.set(context.field, context.value));
      }
    }
  }

  private onInput(): void {
    this.hasTyped = true;
  }

  /** The view leads from cell to cell with the Tab key. */
  override swallowsKey(event: DovaEvent): boolean {
    return event.getKey() !== event.TAB && super.swallowsKey(event);
  }

  // ---- An edit

  override startEdit(cell: any, value?: unknown, doFocus?: boolean): void {
    const context = this.editingPlugin.context as EditingContext;
    this.context = context;
    this.valueType = context.record.getField(context.field)?.type;
    this.hasTyped = false;
    super.startEdit(cell, value, doFocus);
  }

  /** The record has another value now, which counts unless somebody has typed something. */
  takeValue(value: unknown): void {
    const { context, field } = this;
    if (context.record.isEqual(value, this.startValue)) {
      return;
    }
    this.startValue = context.originalValue = value;
    if (this.hasTyped || field.isDirty()) {
      field.originalValue = value;
      field.takeNews?.(value);
    } else {
      field.setValue(value);
      field.resetOriginalValue();
    }
  }

  /** Answers false when a listener keeps the edit open. */
  override completeEdit(remainVisible?: boolean): any {
    const { context, editingPlugin } = this;
    if (this.isPressed) {
      return undefined;
    }
    const isGone = this.editing && !context.record.isJoined();
    if (isGone && !(context.store.isFormer(context.record) && (this.hasTyped || this.field.isDirty()))) {
      // The record has been removed meanwhile, not only left out by a load.
      this.cancelEdit(remainVisible);
    }
    if (this.editing) {
      if (this.settleField()) {
        noteEntry(context);
      }
      context.value = this.getValue();
      if (this.refusal && this.refusal.value === context.value) {
        return false;
      }
      // Also while the listeners think: a message that they show takes the focus away.
      this.refusal = { value: context.value };
      if (editingPlugin.validateEdit(context) && (!isGone || this.field.isValid())) {
        this.refusal = null;
      } else if (context.cancel || isGone) {
        this.refusal = null;
        this.cancelEdit(remainVisible);
        return true;
      } else {
        defer(() => {
          this.refusal = null;
          this.takeFocusBack();
        }, 10);
        return false;
      }
    }
    return this.destroyed ? undefined : super.completeEdit(remainVisible);
  }

  override takeAnswer(entry: LateEntry, value: unknown, _startValue: unknown, context: EditingContext): void {
    if (!isNewest(context)) {
      return;
    }
    if (!this.destroyed) {
      this.editingPlugin.takeAnswer(context, entry, value);
    } else if (entry.record) {
      context.record.set(context.field, value);
    }
  }

  override onEditComplete(remainVisible?: boolean, canceling?: boolean): void {
    const { context, editingPlugin, startValue } = this;
    const value = this.getValue();
    this.editing = false;
    const cell: HTMLElement | null = context.getCell(true) || null;
    this.restoreCell();
    this.setAway(false);
    this.boundEl = cell && get(cell);
    if (this.el.contains(getActiveElement())) {
      context.view.focusFor(context);
    }
    if (remainVisible !== true) {
      this.hide();
    }
    if (canceling) {
      editingPlugin.cancelEdit(this);
    } else {
      if (this.hasTyped) {
        // The same value as before may be meant, too.
        noteEntry(context);
      }
      editingPlugin.onEditComplete(this, value, startValue);
    }
  }

  override onSpecialKey(_field: any, event: any, options?: { fromBoundList?: boolean }): void {
    const key = event.getKey();
    const completes = this.completeOnEnter && key === event.ENTER && !options?.fromBoundList;
    const cancels = this.cancelOnEsc && key === event.ESC;
    if (!this.editing || !(completes || cancels)) {
      return;
    }
    if (cancels) {
      this.focusLeaveAction = 'cancelEdit';
    }
    this.leave(event);
  }

  /** Ends the edit by a key, which leaves the focus on a cell. */
  private leave(event: DovaEvent): void {
    const { context, editingPlugin } = this;
    event.stopEvent();
    editingPlugin.leave(() => context.view.ownerGrid.setActionableMode(false));
    if (editingPlugin.context === context) {
      // Below a message the grid may have left that mode already.
      editingPlugin.deactivate();
    }
    this.takeFocusBack();
  }

  /** Ends the edit as its last key has meant it. */
  endEdit(): void {
    const action = this.focusLeaveAction;
    // Before a listener starts the next edit.
    this.focusLeaveAction = 'completeEdit';
    this[action]();
  }

  // ---- The focus

  override onFocusLeave(event: any): void {
    if (this.editing && !getTeller() && isNews(findModalAbove(this.el.dom))) {
      // It has come by itself. People go on here when they have read it, or are led elsewhere.
      this.mon(GlobalEvents, 'focus', this.onNextFocus, this, { single: true });
      return;
    }
    this.endEdit();
    if (this.destroyed) {
      return;
    }
    if (this.editing && !this.isPressed) {
      event.event?.stopEvent?.();
      if (!this.refusal) {
        defer(this.takeFocusBack, 10, this);
      }
      return;
    }
    this.leaveView(event);
    this.cacheElement();
    Container.prototype.onFocusLeave.call(this, event);
  }

  private onNextFocus(move: { toElement: HTMLElement }): void {
    if (!this.owns(move.toElement)) {
      this.onFocusLeave(move);
    }
  }

  /** A listener is against the value, so its field can't be left. */
  private takeFocusBack(): void {
    if (this.destroyed || !this.editing || !this.isVisible(true)) {
      return;
    }
    if (!this.el.contains(getActiveElement())) {
      this.context.view.ownerGrid.setActionableMode(true, this.context);
      this.field.focus();
    }
  }

  /** The view's own controls, beside its cells, end the mode in which the focus is inside them. */
  private leaveView({ fromElement, toElement }: any): void {
    const view = this.context?.view;
    const root = view && !view.destroyed ? view.el.dom : null;
    if (root?.contains(toElement) && !view.getCellAround(toElement)) {
      if (toElement === root || !toElement.contains(fromElement)) {
        this.context.grid.setActionableMode(false, view.actionPosition);
      }
    }
  }

  // ---- The cell

  /** Stands over its cell, wherever that is now, or waits as long as it isn't drawn. */
  followCell(): void {
    const cell: HTMLElement | null = this.context.getCell(true) || null;
    if (!cell) {
      this.leaveCell();
      this.field.collapse?.();
      return;
    }
    this.boundEl = get(cell);
    this.setAway(false);
    this.moveTo(cell);
    this.hideContent();
    this.realign(true);
    if (this.field.isExpanded) {
      this.field.alignPicker();
    }
  }

  /** Waits beside the rows, which are about to go. The field keeps the focus and what was typed. */
  leaveCell(): void {
    this.restoreCell();
    this.boundEl = null;
    this.setAway(true);
    this.moveTo(this.context.view.el.dom);
  }

  private setAway(isAway: boolean): void {
    this.isAway = isAway;
    this.el.toggleCls('w-grid-cell-editor-away', isAway);
  }

  /** Puts the element into another one. What has the focus in it keeps that. */
  moveTo(parent: HTMLElement): void {
    const { dom } = this.el;
    if (dom.parentNode !== parent) {
      moveWithFocus(dom, this.context.view.el.dom, () => parent.append(dom));
      this.container = get(parent);
    }
  }

  /** Keeps the element where rows that are drawn anew can't take it along. */
  cacheElement(): void {
    if (!this.editing && !this.destroyed && this.el) {
      this.moveTo(getDetachedBody().dom);
    }
  }

  // ---- Looks

  private getContent(): HTMLElement | null {
    const cell: HTMLElement | undefined = this.boundEl?.dom;
    const inner: HTMLElement | null = cell?.querySelector('.w-grid-cell-inner') ?? null;
    return (this.isForTree && inner?.querySelector<HTMLElement>(this.treeNodeSelector)) || inner;
  }

  hideContent(): void {
    const content = this.getContent();
    if (content) {
      content.style.visibility = 'hidden';
    }
  }

  restoreCell(): void {
    const content = this.getContent();
    if (content) {
      content.style.visibility = '';
    }
  }

  override onShow(animateTarget?: any, callback?: any, scope?: any): void {
    this.hideContent();
    super.onShow(animateTarget, callback, scope);
  }

  override onHide(animateTarget?: any, callback?: any, scope?: any): void {
    Container.prototype.onHide.call(this, animateTarget, callback, scope);
  }

  getTreeNodeOffset(inner: HTMLElement): number {
    const text = inner.querySelector(this.treeNodeSelector);
    return text ? text.getBoundingClientRect().left - inner.getBoundingClientRect().left : 0;
  }

  override onFieldAutosize(): void {
    super.onFieldAutosize();
    if (this.editing) {
      this.realign();
    }
  }

  override realign(resizeField?: boolean): void {
    const cell: HTMLElement | undefined = this.boundEl?.dom;
    if (!cell) {
      return;
    }
    const inner = cell.querySelector<HTMLElement>('.w-grid-cell-inner');
    const indent = this.isForTree && inner ? Math.abs(this.getTreeNodeOffset(inner)) : 0;
    const [x, y] = this.offsets;
    if (resizeField === true) {
      this.field.setWidth((this.grid.columnLines ? cell.clientWidth : cell.offsetWidth) - indent);
    }
    this.alignTo(this.boundEl, this.getAlignment(cell), [x + indent, y]);
  }

  /** Lets the editor stay over its cell also where people can't see that. */
  override getAlignConstraint(): Region {
    return Positionable.prototype.getAlignConstraint
      .call(this as never)
      .union((this.boundEl as DovaElement).getRegion());
  }

  /** Fields of several lines hang down from their cell, or where the rows end stand up from it. */
  private getAlignment(cell: HTMLElement): string {
    const height = this.getHeight();
    if (this.alignment !== CellEditor.prototype.alignment || height < 2 * cell.offsetHeight) {
      return this.alignment;
    }
    const { bottom } = (this.grid.getScrollable().getElement() as DovaElement).getConstrainRegion();
    return (this.boundEl as DovaElement).getY() + height > bottom ? 'bl-bl' : 'tl-tl';
  }
}
