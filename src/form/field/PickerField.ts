import type { Component } from '../../component/Component';
import { ComponentManager } from '../../component/ComponentManager';
import { define } from '../../core/class/define';
import { destroy } from '../../core/lang';
import type { ListenerHandle, Listeners } from '../../core/Observable';
import type { DovaElement } from '../../dom/DovaElement';
import type { DovaEvent } from '../../event/DovaEvent';
import { GlobalEvents } from '../../event/GlobalEvents';
import type { Scroller } from '../../scroll/Scroller';
import type { Trigger } from '../trigger/Trigger';
import { keepBrowserListAway } from './browserList';
import type { InputData } from './inputMarkup';
import { TextField, type TextFieldEvents, type TextFieldOptions } from './TextField';

export interface PickerFieldEvents<F = PickerField> extends TextFieldEvents<F> {
  expand: [field: PickerField];
  collapse: [field: PickerField];
}

export interface PickerFieldOptions extends TextFieldOptions {
  listeners: Listeners<PickerFieldEvents> | null;
  /** Whether the picker is as wide as the field. */
  matchFieldWidth: boolean;
  pickerAlign: string;
  pickerOffset: [number, number];
  /** Marks the field's body while the picker is open. */
  openCls: string;
}

/** What such a field opens. */
interface Picker extends Component {
  pickerField?: unknown;
  /** What the field's role refers to, if that isn't the whole. */
  listEl?: DovaElement;
}

export interface PickerField extends Omit<PickerFieldOptions, keyof TextFieldOptions> {}

/** A text field that opens something to choose from. Subclasses say what, in `createPicker`. */
export class PickerField extends TextField {
  static {
    define(this, 'Dova.form.field.Picker', {
      alternateClassName: 'Dova.form.Picker',
      wtype: 'pickerfield',
      triggers: { picker: { handler: 'onTriggerClick', scope: 'this', focusOnMousedown: true } },
      keyMap: { scope: 'this', DOWN: 'onDownArrow', ESC: 'onEsc' },
      keyMapTarget: 'inputEl',
      isPickerField: true,
      matchFieldWidth: true,
      pickerAlign: 'tl-bl?',
      openCls: 'w-pickerfield-open',
      isExpanded: false,
      creatingPicker: false,
    });
  }

  declare readonly isPickerField: true;
  declare isExpanded: boolean;
  /** What the field opens, once that was needed. */
  declare picker: Picker;
  declare creatingPicker: boolean;
  /** Keys that a subclass has set up. */
  declare keyNav?: { destroy(): void } | null;
  /** Where the field was when its picker came. */
  declare private openedAt: [x: number, y: number];
  declare private scrollListeners?: ListenerHandle | null;

  constructor(options?: Partial<PickerFieldOptions>) {
    super(options as Partial<TextFieldOptions>);
  }

  override applyTriggers(triggers: Record<string, any>): Record<string, Trigger> | undefined {
    const { picker } = triggers;
    if (!picker) {
      // The class is meant for the picker's trigger, and stands for none of its own.
      return Object.keys(triggers).length ? super.applyTriggers(triggers) : triggers;
    }
    return super.applyTriggers({ ...triggers, picker: { cls: this.triggerCls, ...picker } });
  }

  override getSubTplData(renderData: Record<string, any>): InputData {
    const data = super.getSubTplData(renderData);
    if (!this.ariaStaticRoles[this.ariaRole]) {
      Object.assign(data.ariaElAttributes ?? {}, { 'aria-haspopup': true, 'aria-expanded': false });
    }
    return data;
  }

  override updateEditable(editable: boolean, old?: boolean): void {
    const { inputEl } = this;
    if (editable) {
      inputEl.un('click', this.onTriggerClick, this);
    } else {
      inputEl.on('click', this.onTriggerClick, this);
    }
    super.updateEditable(editable, old);
  }

  override initEvents(): void {
    super.initEvents();
    keepBrowserListAway(this.inputEl);
  }

  // ---- Keys

  /** While the picker is open, Esc closes it, and means nothing to what lies around the field. */
  override fireKey(event: DovaEvent, target?: any): void {
    if (!this.isExpanded || event.getKey() !== event['ESC']) {
      super.fireKey(event, target);
    }
  }

  onEsc(event: DovaEvent): void {
    if (this.isExpanded) {
      this.collapse();
      event.stopEvent();
    }
  }

  onDownArrow(event: DovaEvent): void {
    if (!this.isExpanded) {
      event.stopEvent();
      this.onTriggerClick(event);
    }
  }

  override onTriggerClick(_event?: DovaEvent): void {
    if (!this.readOnly && !this.disabled) {
      if (this.isExpanded) {
        this.collapse();
      } else {
        this.expand();
      }
    }
  }

  // ---- Open and closed

  expand(): void {
    if (!this.rendered || this.isExpanded || this.destroyed) {
      return;
    }
    const { bodyEl, ariaEl } = this;
    const picker = this.getPicker();
    if (!picker) {
      return;
    }
    picker.setMaxHeight(picker.initialConfig.maxHeight ?? null);
    if (this.matchFieldWidth) {
      picker.setWidth(bodyEl.getWidth());
    }
    picker.show();
    this.isExpanded = true;
    this.alignPicker();
    this.openedAt = bodyEl.getXY();
    bodyEl.addCls(this.openCls);
    if (!this.ariaStaticRoles[this.ariaRole]) {
      if (!ariaEl.dom.hasAttribute('aria-owns')) {
        ariaEl.dom.setAttribute('aria-owns', (picker.listEl ?? picker.el).id);
      }
      ariaEl.dom.setAttribute('aria-expanded', 'true');
    }
    this.scrollListeners = GlobalEvents.on({
      mousedown: this.collapseIf,
      scroll: this.onGlobalScroll,
      resize: { fn: this.alignPicker, buffer: 1 },
      // What floats on the page doesn't go out of sight with the field.
      hide: this.collapseIfHidden,
      collapse: this.collapseIfHidden,
      scope: this,
      destroyable: true,
    }) as ListenerHandle;
    this.fireEvent('expand', this);
    if (!this.destroyed) {
      this.onExpand();
    }
  }

  onExpand(): void {}

  alignPicker(): void {
    if (this.rendered && !this.destroyed) {
      const picker = this.getPicker();
      if (picker.isVisible() && picker.isFloating()) {
        this.doAlign();
      }
    }
  }

  doAlign(): void {
    const { picker, openCls, inputEl } = this;
    const aboveSfx = '-above';
    picker.el.alignTo(this.triggerWrap, this.pickerAlign, this.pickerOffset);
    const { floatParent } = picker;
    const [x, y] = floatParent ? picker.getOffsetsTo(floatParent.getTargetEl()) : picker.getXY();
    picker.x = x;
    picker.y = y;
    const isAbove = picker.el.getY() < inputEl.getY();
    this.bodyEl.toggleCls(openCls + aboveSfx, isAbove);
    picker.toggleCls(picker.baseCls + aboveSfx, isAbove);
  }

  collapse(): void {
    if (!this.isExpanded || this.destroyed || this.destroying) {
      return;
    }
    const { picker, openCls, ariaEl } = this;
    this.regainFocus();
    picker.hide();
    this.isExpanded = false;
    this.bodyEl.removeCls([openCls, `${openCls}-above`]);
    picker.el?.removeCls(`${picker.baseCls}-above`);
    if (!this.ariaStaticRoles[this.ariaRole]) {
      ariaEl.dom.setAttribute('aria-expanded', 'false');
    }
    this.stopWatching();
    this.fireEvent('collapse', this);
    if (!this.destroyed) {
      this.onCollapse();
    }
  }

  onCollapse(): void {}

  /** Takes the focus back from the picker, which is about to go. Tab goes on from the text. */
  private regainFocus(): void {
    if (this.picker?.containsFocus) {
      this.inputEl.dom.focus({ preventScroll: true });
    }
  }

  private stopWatching(): void {
    this.scrollListeners = destroy(this.scrollListeners);
  }

  /** A press elsewhere closes the picker, whether it moves the focus or not. */
  collapseIf(event: DovaEvent): void {
    if (!event.within(this.bodyEl, false, true) && !this.owns(event.target)) {
      this.collapse();
    }
  }

  onGlobalScroll(scroller: Scroller): void {
    const element = scroller.getElement();
    // The press that has opened the picker may have brought the field into sight.
    const isOver = element?.contains(this.el) && String(this.bodyEl.getXY()) === String(this.openedAt);
    if (!isOver && !this.picker.owns(element)) {
      this.collapse();
    }
  }

  private collapseIfHidden(): void {
    if (!this.isVisible(true)) {
      this.collapse();
    }
  }

  /** Who goes into the picker is about to choose something, so nothing is wrong yet. */
  override beforeBlur(event: DovaEvent): void {
    if (!this.picker?.owns(event.relatedTarget)) {
      super.beforeBlur(event);
    }
  }

  override onFocusLeave(event: DovaEvent): void {
    const isFromPicker = this.picker?.owns(event.fromElement);
    this.collapse();
    if (!this.destroyed) {
      super.onFocusLeave(event);
    }
    if (isFromPicker && !this.destroyed) {
      super.beforeBlur(event);
    }
  }

  override setReadOnly(readOnly?: boolean): void {
    super.setReadOnly(readOnly);
    if (this.readOnly) {
      this.collapse();
    }
  }

  override onDisable(): void {
    super.onDisable();
    this.collapse();
  }

  override onHide(...args: any[]): void {
    this.collapse();
    super.onHide(...args);
  }

  override onRemoved(destroying?: boolean): void {
    this.regainFocus();
    if (!destroying) {
      this.collapse();
    }
    super.onRemoved(destroying);
  }

  // ---- The picker

  getPicker(): this['picker'] {
    if (!this.picker) {
      this.creatingPicker = true;
      try {
        this.picker = this.createPicker() as Picker;
      } finally {
        this.creatingPicker = false;
      }
      if (this.picker) {
        this.picker.ownerCmp = this;
      }
    }
    return this.picker;
  }

  override isForText(target: Element): boolean {
    const opener = this.getTriggers()?.['picker']?.el;
    return super.isForText(target) || !!opener?.contains(target) || !!this.picker?.owns(target);
  }

  /** Answers a floating component, still hidden. */
  createPicker(): Component | undefined {
    return undefined;
  }

  override getRefItems(): any[] {
    return this.picker ? [this.picker] : [];
  }

  override doDestroy(): void {
    const { picker } = this;
    this.stopWatching();
    this.keyNav = destroy(this.keyNav);
    if (picker) {
      this.regainFocus();
      picker.pickerField = null;
      this.picker = destroy(picker) as never;
    }
    super.doDestroy();
  }
}

// The keyboard on the screen comes after the focus, and may cover what is open by then.
window.visualViewport?.addEventListener('resize', () => {
  const field = ComponentManager.getActiveComponent();
  if (field?.isExpanded) {
    field.alignPicker?.();
  }
});

declare module '../../component/widgets' {
  interface Widgets {
    pickerfield: { type: PickerField; options: PickerFieldOptions };
  }
}
