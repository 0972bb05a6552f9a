import { Trigger } from '../trigger/Trigger';
import type { TextField } from './TextField';

export type TextTriggers = typeof textTriggers;

type Triggers = Record<string, any>;

/** Triggers of the older kind: `trigger1Cls`, `trigger2Cls` and so on, with their `onTrigger1Click`. */
function numberedTriggers(field: Triggers): Triggers {
  const triggers: Triggers = {};
  if (field.triggerCls && !field.trigger1Cls) {
    field.trigger1Cls = field.triggerCls;
  }
  for (let n = 1; field[`trigger${n}Cls`]; n++) {
    triggers[`trigger${n}`] = {
      cls: field[`trigger${n}Cls`],
      extraCls: `w-trigger-index-${n}`,
      handler: `onTrigger${n}Click`,
      compat4Mode: true,
      scope: field,
    };
  }
  return triggers;
}

/** The small buttons at the end of a text field. */
export const textTriggers = {
  /** Makes the triggers from their configs; without any, those that `triggerCls` and its like ask for. */
  applyTriggers(this: TextField, given: Triggers): Record<string, Trigger> | undefined {
    const { readOnly, hideTrigger, repeatTriggerClick } = this;
    const configs = Object.keys(given).length ? given : numberedTriggers(this);
    const triggers: Record<string, Trigger> = {};
    for (const id of Object.keys(configs)) {
      const config = configs[id];
      const { hideOnReadOnly, hidden, repeatClick } = config;
      const isAway = !hidden && ((readOnly && hideOnReadOnly !== false) || (hideTrigger && hidden !== false));
      triggers[id] = Trigger.create({
        ...config,
        hidden: hidden || isAway || false,
        comesBack: isAway,
        repeatClick: repeatClick || (repeatTriggerClick && repeatClick !== false) || false,
        field: this,
        id,
      });
    }
    this.orderedTriggers = Object.values(triggers).sort(Trigger.weightComparator);
    return triggers;
  },

  /** Others take the place of those that show already. */
  updateTriggers(this: TextField, _triggers: Triggers | null, old?: Triggers | null): void {
    if (!this.rendered) {
      return;
    }
    for (const trigger of Object.values(old ?? {})) {
      trigger.destroy();
    }
    for (const trigger of this.orderedTriggers) {
      this.triggerWrap.dom.insertAdjacentHTML('beforeend', trigger.renderTrigger({ ui: this.ui }));
    }
    this.invokeTriggers('onFieldRender');
    this.invokeTriggers('afterFieldRender');
  },

  /** Calls a method of every trigger. */
  invokeTriggers(this: TextField, method: string, args: readonly any[] = []): void {
    const triggers: Triggers = this.getTriggers() ?? {};
    for (const id of Object.keys(triggers)) {
      triggers[id][method]?.(...args);
    }
  },

  getTrigger(this: TextField, id: string): any {
    return this.getTriggers()?.[id];
  },

  updateHideTrigger(this: TextField, hide: boolean): void {
    if (!this.isConfiguring) {
      this.invokeTriggers(hide ? 'hide' : 'show');
    }
  },

  /** Shows the triggers that can do something, given whether the field can be written to. */
  syncTriggers(this: TextField): void {
    const { readOnly, hideTrigger } = this;
    for (const trigger of this.orderedTriggers) {
      const { hideOnReadOnly } = trigger;
      if (hideOnReadOnly === true || (hideOnReadOnly !== false && !hideTrigger)) {
        if (readOnly) {
          const comesBack = trigger.comesBack || !trigger.hidden;
          trigger.hide();
          trigger.comesBack = comesBack;
        } else if (trigger.comesBack) {
          trigger.show();
          trigger.comesBack = false;
        }
      }
    }
  },

  onTriggerClick(this: TextField, ..._args: any[]): void {},
};
