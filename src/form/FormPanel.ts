import type { Items } from '../component/widgets';
import { define } from '../core/class/define';
import { destroy } from '../core/lang';
import type { Listeners } from '../core/Observable';
import type { Model } from '../data/model/Model';
import { Panel, type PanelEvents, type PanelOptions } from '../panel/Panel';
import { BasicForm, type BasicFormOptions } from './BasicForm';
import { FieldAncestor, type FieldAncestorEvents, type FieldAncestorOptions } from './FieldAncestor';
import type { TextFieldOptions } from './field/TextField';

export interface FormPanelEvents extends PanelEvents, Omit<FieldAncestorEvents, keyof PanelEvents> {}

export interface FormPanelOptions
  extends Omit<PanelOptions, 'items'>,
    BasicFormOptions,
    FieldAncestorOptions {
  /** Without a type key they are panels, or what `defaultType` says. */
  items: Items<PanelOptions | TextFieldOptions>;
  listeners: Listeners<FormPanelEvents> | null;
}

export interface FormPanel extends Omit<FormPanelOptions, keyof PanelOptions>, FieldAncestor {}

/** Options that are the form's. */
const formOptions = [
  'api',
  'baseParams',
  'errorReader',
  'jsonSubmit',
  'metadata',
  'method',
  'paramOrder',
  'paramsAsHash',
  'reader',
  'standardSubmit',
  'timeout',
  'trackResetOnLoad',
  'url',
  'waitTitle',
] as const satisfies (keyof BasicFormOptions)[];

/** A panel whose fields, at any depth, are one form. */
export class FormPanel extends Panel {
  static {
    define(this, 'Dova.form.Panel', {
      wtype: 'form',
      mixins: { fieldAncestor: FieldAncestor },
      layout: 'anchor',
    });
  }

  declare form: BasicForm;

  constructor(options?: Partial<FormPanelOptions>) {
    super(options as Partial<PanelOptions>);
  }

  override initComponent(): void {
    this.initFieldAncestor();
    super.initComponent();
    this.initMonitor();
    this.form = this.createForm();
  }

  createForm(): BasicForm {
    const given = formOptions.map((name) => [name, this[name]] as const);
    return new BasicForm(this, Object.fromEntries(given.filter(([, value]) => value !== undefined)));
  }

  override initInheritedState(state: Record<string, any>, inner?: any): void {
    super.initInheritedState(state, inner);
    // Boxes of one name belong together within a form.
    state['formId'] = this.id;
  }

  getForm(): BasicForm {
    return this.form;
  }

  /** The record that was loaded last. */
  getRecord(): Model | null {
    return this.form.getRecord();
  }

  override doDestroy(): void {
    destroy(this.form);
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    form: { type: FormPanel; options: FormPanelOptions };
  }
}
