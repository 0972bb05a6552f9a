import { define } from '../core/class/define';
import { DelayedTask } from '../core/DelayedTask';
import { isArray } from '../core/lang';
import { htmlEncode } from '../core/StringUtil';
import type { DovaElement } from '../dom/DovaElement';
import { get, getBody } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { isTextKey } from '../event/textKeys';
import type { LateEntry } from '../form/field/LateEntry';
import { Container, type ContainerOptions } from './Container';

export interface EditorOptions extends ContainerOptions {
  /** The field that edits, or its config. */
  field: any;
  allowBlur: boolean;
  revertInvalid: boolean;
  ignoreNoChange: boolean;
  updateEl: boolean;
  hideEl: boolean;
  alignment: string;
  offsets: [number, number];
  completeOnEnter: boolean;
  cancelOnEsc: boolean;
  /** Where sizes come from: the element edited, or the field. */
  autoSize: boolean | { width?: 'boundEl' | 'field'; height?: 'boundEl' | 'field' };
}

export interface Editor extends Omit<EditorOptions, keyof ContainerOptions> {}

const editKeys = /^(Enter|Escape|Tab|F2)$/;
const listKeys = /^(ArrowUp|ArrowDown|PageUp|PageDown|Insert)$/;

/**
 * Whether a key means something to a text that is being edited, to its list, or to the edit. All others are for the
 * application.
 */
export function isEditKey(event: DovaEvent): boolean {
  const { altKey, ctrlKey, metaKey } = event;
  const { key } = event.browserEvent;
  const isPlain = !altKey && !ctrlKey && !metaKey;
  return isTextKey(event) || editKeys.test(key) || (isPlain && listKeys.test(key));
}

/** Edits a text of the page in its place, with a field laid over it. */
export class Editor extends Container {
  static {
    define(this, 'Dova.Editor', {
      wtype: 'editor',
      layout: 'editor',
      field: null,
      allowBlur: true,
      revertInvalid: true,
      value: '',
      alignment: 'c-c?',
      offsets: [0, 0],
      shadow: 'frame',
      constrain: false,
      swallowKeys: true,
      completeOnEnter: true,
      cancelOnEsc: true,
      updateEl: false,
      focusOnToFront: false,
      baseCls: 'w-editor',
      editing: false,
      preventDefaultAlign: true,
      useBoundValue: true,
      specialKeyDelay: 1,
      hidden: true,
    });
  }

  // biome-ignore lint/plugin/declared-any: fields of any class
  declare field: any;
  /** What is edited. */
  declare boundEl: DovaElement | null;
  declare startValue: unknown;
  /** The type of the record's field that the value comes from, if it comes from one. */
  declare valueType?: string;
  /** The value given up, while "canceledit" fires. */
  declare editedValue?: unknown;
  declare editing: boolean;
  /** What the application says of the edit, such as the cell. */
  // biome-ignore lint/plugin/declared-any: the application's
  declare context: any;
  declare value: unknown;
  /** Whether the value comes from the element or component that is edited. */
  declare useBoundValue: boolean;
  /** Keeps keys from reaching what lies around the field. */
  declare swallowKeys: boolean;
  declare specialKeyDelay: number;
  declare private specialKeyTask: DelayedTask;

  constructor(options?: Partial<EditorOptions>) {
    super(options);
  }

  override initComponent(): void {
    const field = this.lookupComponent(
      this.field?.isComponent ? this.field : { wtype: 'textfield', ...this.field },
    );
    this.field = field;
    field.msgTarget ??= 'qtip';
    this.specialKeyTask = new DelayedTask();
    this.mon(field, 'specialkey', this.onSpecialKey, this);
    if (field.grow) {
      this.mon(field, 'autosize', this.onFieldAutosize, this, { delay: 1 });
    }
    this.floating = { constrain: this.constrain };
    this.items = field;
    super.initComponent();
  }

  override onAdded(container: any): void {
    this.ownerCmp = container;
  }

  onFieldAutosize(): void {
    this.updateLayout();
  }

  override afterRender(): void {
    super.afterRender();
    const { inputEl } = this.field;
    if (inputEl) {
      // Never sent along with a form around it.
      inputEl.dom.name = '';
      if (this.swallowKeys) {
        this.mon(inputEl, { keypress: this.onFieldKey, keydown: this.onFieldKey, scope: this });
      }
    }
  }

  private onFieldKey(event: DovaEvent): void {
    if (this.swallowsKey(event)) {
      event.stopPropagation();
    }
  }

  /** Whether a key stays with the field. Editors inside views let those pass that the view acts on, such as Tab. */
  swallowsKey(event: DovaEvent): boolean {
    return isEditKey(event);
  }

  onSpecialKey(field: any, event: DovaEvent): void {
    const key = event.getKey();
    const completes = this.completeOnEnter && key === event.ENTER;
    if (completes || (this.cancelOnEsc && key === event.ESC)) {
      event.stopEvent();
      this.specialKeyTask.delay(this.specialKeyDelay, completes ? this.completeEdit : this.cancelEdit, this);
    }
    this.fireEvent('specialkey', this, field, event);
  }

  // ---- Editing

  /** Edits an element's text, or the value given. */
  startEdit(given: any, givenValue?: unknown, doFocus?: boolean): void {
    this.completeEdit(true);
    if (this.editing) {
      // What is being edited can't be left as it is.
      return;
    }
    const boundEl = get(given);
    // The one edited before, if the editor has stayed.
    this.toggleBoundEl(true);
    this.boundEl = boundEl;
    let value = givenValue;
    if (value === undefined && this.useBoundValue) {
      const text = boundEl.dom.textContent.trim();
      // The element shows what its field would show.
      const record = this.field.findRecordByDisplay?.(text);
      value = record ? record.get(this.field.valueField) : text;
    }
    if (this.fireEvent('beforestartedit', this, boundEl, value) === false) {
      this.hide();
      return;
    }
    value = this.context ? this.context.value : value;
    const { field } = this;
    this.startValue = value;
    this.suspendPageLayouts(() => {
      if (!this.rendered) {
        const target = get(this.renderTo ?? this.ownerCmp?.getEl() ?? getBody()) as any;
        this.renderTo = target;
        target.position();
      }
      this.show();
      this.fireEvent('startedit', this, boundEl, value);
      this.realign(true);
      field.suspendEvents();
      try {
        field.setValue(value);
        field.resetOriginalValue();
      } finally {
        field.resumeEvents();
      }
      if (doFocus !== false) {
        field.focus(field.selectOnFocus ? true : [Number.MAX_VALUE]);
      }
      field.autoSize?.();
    });
    // Only now it has its size.
    this.realign();
    this.toggleBoundEl(false);
    this.editing = true;
  }

  private suspendPageLayouts(work: () => void): void {
    this.self.suspendLayouts();
    try {
      work();
    } finally {
      this.self.resumeLayouts(true);
    }
  }

  realign(autoSize?: boolean): void {
    if (autoSize === true) {
      this.updateLayout();
    }
    this.alignTo(this.boundEl, this.alignment, this.offsets);
  }

  completeEdit(remainVisible?: boolean): void {
    const { field, startValue } = this;
    if (!this.editing) {
      return;
    }
    this.settleField();
    const value = this.getValue();
    if (!field.isValid()) {
      if (this.revertInvalid !== false) {
        this.cancelEdit(remainVisible);
      }
      return;
    }
    if (this.ignoreNoChange && !field.didValueChange(value, startValue)) {
      this.onEditComplete(remainVisible);
      return;
    }
    if (this.fireEvent('beforecomplete', this, value, startValue) !== false) {
      const final = this.getValue();
      if (this.updateEl && this.boundEl) {
        // The next edit begins with what the field has shown. Lists are only known by their values.
        const shown = isArray(field.getValue()) ? final : (field.getRawValue?.() ?? final ?? '');
        // Only a field that edits markup has any in its value.
        this.boundEl.setHtml(field.isWType('htmleditor') ? (final as string) : htmlEncode(String(shown)));
      }
      this.onEditComplete(remainVisible, this.context?.cancel);
      this.fireEvent('complete', this, final, startValue);
    }
  }

  /**
   * Has the field's text become a value. Where a server still has to say what it stands for, nobody has to wait for that:
   * the edit ends with the old value, or with those of several that are known, and the new one comes with the answer.
   * True if that is so.
   */
  settleField(): boolean {
    const { field, startValue, context } = this;
    field.assertValue?.();
    const entries: LateEntry[] = field.handOver?.() ?? [];
    let value = this.getValue();
    for (const entry of entries) {
      entry.hold(context?.record);
      entry.onceAnswered(() => {
        value = entry.mergeInto(value);
        this.takeAnswer(entry, value, startValue, context);
      });
    }
    if (entries.length && !field.multiSelect) {
      field.setValue(startValue);
    }
    return entries.length > 0;
  }

  /** A text without a record changes nothing. */
  takeAnswer({ record }: LateEntry, value: unknown, startValue: unknown, _context: any): void {
    if (record && !this.destroyed) {
      this.fireEvent('complete', this, value, startValue);
    }
  }

  cancelEdit(remainVisible?: boolean): void {
    const { startValue, field } = this;
    if (this.editing) {
      this.editedValue = this.getValue();
      field.suspendEvents();
      try {
        this.setValue(startValue);
      } finally {
        field.resumeEvents();
      }
      this.onEditComplete(remainVisible, true);
      this.fireEvent('canceledit', this, this.editedValue, startValue);
      delete this.editedValue;
    }
  }

  onEditComplete(remainVisible?: boolean, _canceling?: boolean): void {
    this.editing = false;
    if (remainVisible !== true) {
      this.hide();
      this.toggleBoundEl(true);
    }
  }

  override onFocusLeave(event: any): void {
    if (this.allowBlur === true && this.editing) {
      this.completeEdit();
    }
    super.onFocusLeave(event);
  }

  override onHide(animateTarget?: any, callback?: any, scope?: any): void {
    if (this.editing) {
      this.completeEdit(true);
      // A listener has kept the edit from completing, but nobody can go on in a field that is hidden.
      this.cancelEdit(true);
      this.toggleBoundEl(true);
    } else {
      this.field.collapse?.();
    }
    super.onHide(animateTarget, callback, scope);
  }

  /** What the edit has begun with, as long as nobody has changed it: the field may show a part of it only. */
  getValue(): unknown {
    const { field, startValue } = this;
    const value = field.getValue();
    return field.isEqual(value, field.originalValue)
      ? startValue
      : field.mergeValue(value, startValue, this.valueType);
  }

  setValue(value: unknown): void {
    this.field.setValue(value);
  }

  toggleBoundEl(visible: boolean): void {
    if (this.hideEl !== false) {
      this.boundEl?.setVisible(visible);
    }
  }

  override doDestroy(): void {
    this.specialKeyTask.cancel();
    this.field.destroy();
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    editor: { type: Editor; options: EditorOptions };
  }
}
