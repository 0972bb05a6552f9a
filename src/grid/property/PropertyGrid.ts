import type { ConfigOf, Widgets } from '../../component/widgets';
import { define } from '../../core/class/define';
import { destroy, isBoolean, isDate, isEmpty, isNumber } from '../../core/lang';
import type { Listeners } from '../../core/Observable';
import { Model } from '../../data/model/Model';
import { StoreManager } from '../../data/store/StoreManager';
import { CellModel } from '../../selection/CellModel';
import type { CellContext } from '../CellContext';
import type { CellRenderer, Column } from '../column/Column';
import { CellEditing } from '../editing/CellEditing';
import { CellEditor } from '../editing/CellEditor';
import { GridPanel, type GridPanelOptions } from '../panel/GridPanel';
import type { TablePanelEvents } from '../panel/TablePanel';
import { PropertyHeader } from './PropertyHeader';
import { PropertyStore } from './PropertyStore';

type Source = Record<string, any>;
type PropertyType = 'date' | 'number' | 'boolean' | 'string';
type PropertyEditor =
  CellEditor | { readonly isFormField: true } | ConfigOf<keyof Widgets> | { wtype?: undefined };

/** How one property is shown and edited. */
export interface PropertyOptions {
  displayName: string;
  /** Writes the value's markup; by name, a method of the view controller. */
  renderer: CellRenderer | string;
  /** A cell editor, a field, or the config of one, which is a text field unless it says otherwise. */
  editor: PropertyEditor;
  /** "date", "number" or "boolean", anything else being text; by default what the value is. */
  type: string;
}

type Change = [source: Source, name: string, value: any, oldValue: any];

export interface PropertyGridEvents extends TablePanelEvents {
  /** False puts the old value back. */
  beforepropertychange: Change;
  propertychange: Change;
}

export interface PropertyGridOptions extends GridPanelOptions {
  /** The object that is edited, in place. Texts, numbers, dates, booleans and nulls have rows. */
  source: Source;
  sourceConfig: Record<string, Partial<PropertyOptions>> | null;
  /** The same as lists by property of one thing each. */
  customRenderers: Record<string, PropertyOptions['renderer']>;
  customEditors: Record<string, PropertyEditor>;
  propertyNames: Record<string, string>;
  /** Names of the record's fields, for a store of one's own. */
  nameField: string;
  valueField: string;
  nameColumnWidth: number;
  /** Whether a property keeps the editor of its first value while it has none. */
  inferTypes: boolean;
  clicksToEdit: number;
  gridCls: string;
  listeners: Listeners<PropertyGridEvents> | null;
}

type OwnOptions = Omit<PropertyGridOptions, keyof GridPanelOptions | 'sourceConfig'>;

export interface PropertyGrid extends OwnOptions {}

/** What the grid knows of a property. Entries of the application are copied before they are changed. */
interface Entry extends Partial<Record<keyof PropertyOptions, any>> {
  __copied?: true;
  /** Whether the type is just that of the first value. */
  isTypeInferred?: boolean;
}

function typeOf(value: unknown): PropertyType {
  return isDate(value) ? 'date' : isNumber(value) ? 'number' : isBoolean(value) ? 'boolean' : 'string';
}

class PropertyEditing extends CellEditing {
  static {
    define(this, 'Dova.grid.property.Editing');
  }

  declare grid: PropertyGrid;

  /** Whatever cell is asked for, its row's value is edited. */
  override startEdit(record: unknown): unknown {
    return super.startEdit(record, this.grid.valueColumn);
  }
}

/** Edits an object: a row for each property, with its name and its value. */
export class PropertyGrid extends GridPanel {
  static {
    define(this, 'Dova.grid.property.Grid', {
      alternateClassName: 'Dova.grid.PropertyGrid',
      wtype: 'propertygrid',
      nameField: 'name',
      valueField: 'value',
      inferTypes: true,
      enableColumnMove: false,
      columnLines: true,
      trackMouseOver: false,
      clicksToEdit: 1,
      gridCls: 'w-property-grid',
    });
  }

  declare editingPlugin: CellEditing;
  declare sourceConfig: Record<string, Entry>;
  /** The store, unless the application has given one. */
  declare propStore?: PropertyStore;
  declare valueColumn: Column;
  /** For properties without an editor of their own. */
  declare editors: Record<PropertyType, CellEditor>;
  /** The editors made from the configs of fields. */
  declare private madeEditors: CellEditor[];

  constructor(options?: Partial<PropertyGridOptions>) {
    super(options as Partial<GridPanelOptions>);
  }

  override initComponent(): void {
    this.source ??= {};
    this.madeEditors = [];
    this.addCls(this.gridCls);
    this.plugins = [
      ...[this.plugins ?? []].flat(),
      new PropertyEditing({ clicksToEdit: this.clicksToEdit }),
    ] as never;
    this.selModel = { type: 'cellmodel', onCellSelect: this.onValueSelect } as never;
    if (this.store) {
      this.store = StoreManager.lookup(this.store);
    } else {
      this.store = this.propStore = new PropertyStore(this, this.source);
    }
    const { store } = this;
    this.configure(this.sourceConfig);
    const headerCt = new PropertyHeader(this, store);
    const [nameColumn, valueColumn] = headerCt.items.items;
    if (this.sortableColumns) {
      store.sort(nameColumn.getSorter(), 'ASC');
    }
    this.columns = headerCt;
    this.valueColumn = valueColumn;
    super.initComponent();
    this.editors = this.createEditors(headerCt);
    this.mon(store, 'update', this.onRecordUpdate, this);
  }

  private createEditors({ trueText, falseText }: PropertyHeader): Record<PropertyType, CellEditor> {
    const choices = [
      [true, trueText],
      [false, falseText],
    ];
    return {
      date: new CellEditor({ field: { wtype: 'datefield', selectOnFocus: true } }),
      string: new CellEditor({ field: { wtype: 'textfield', selectOnFocus: true } }),
      number: new CellEditor({ field: { wtype: 'numberfield', selectOnFocus: true } }),
      boolean: new CellEditor({ field: { wtype: 'combobox', editable: false, store: choices } }),
    };
  }

  // ---- The object

  getSource(): Source | undefined {
    return this.propStore?.getSource();
  }

  /** Shows another object. What is configured for the properties stays, unless that is given anew as well. */
  setSource(source: Source, sourceConfig?: PropertyGridOptions['sourceConfig']): void {
    const { editingPlugin } = this;
    if (editingPlugin.activeEditor?.editing && (source !== this.source || sourceConfig !== undefined)) {
      // What has been typed is meant for the object that goes.
      this.setActionableMode(false);
      editingPlugin.cancelEdit();
    }
    this.source = source;
    if (sourceConfig !== undefined) {
      this.configure(sourceConfig);
    }
    this.propStore?.setSource(source);
    this.findTypes();
  }

  getProperty(name: string | number): any {
    return this.propStore?.getProperty(name);
  }

  /** Sets a value. A property that isn't there yet is added if `create` is true. */
  setProperty(name: string, value: unknown, create?: boolean): void {
    this.propStore?.setValue(name, value, create);
  }

  removeProperty(name: string): void {
    this.propStore?.remove(name);
  }

  private onRecordUpdate(_store: PropertyStore, record: Model, operation: string): void {
    if (!this.rendered || operation !== Model.EDIT) {
      return;
    }
    const { source, valueField } = this;
    const name = record.getId();
    const change: Change = [source, name, record.get(valueField), record.modified?.[valueField]];
    const isAllowed = this.fireEvent('beforepropertychange', ...change) !== false;
    if (this.destroyed) {
      return;
    }
    if (!isAllowed) {
      record.reject();
      return;
    }
    if (source) {
      // A listener may have set another one.
      source[name] = record.get(valueField);
    }
    record.commit();
    this.fireEvent('propertychange', ...change);
  }

  // ---- What is known of the properties

  configure(sourceConfig?: PropertyGridOptions['sourceConfig']): void {
    this.sourceConfig = Object.assign(Object.create(null), sourceConfig);
    const lists = {
      renderer: this.customRenderers,
      editor: this.customEditors,
      displayName: this.propertyNames,
    };
    for (const [member, list] of Object.entries(lists)) {
      for (const [name, value] of Object.entries(list ?? {})) {
        this.setConfigProp(name, member as keyof Entry, value);
      }
    }
    const used = new Set(Object.values(this.sourceConfig).map(({ editor }) => editor));
    destroy(this.madeEditors.filter((editor) => !used.has(editor)));
    this.madeEditors = this.madeEditors.filter((editor) => used.has(editor));
    this.findTypes();
  }

  private findTypes(): void {
    const { inferTypes, nameField, store, valueField } = this;
    for (const record of inferTypes ? store.getRange() : []) {
      const name = record.get(nameField);
      if (!this.getConfigProp(name, 'type') || this.getConfigProp(name, 'isTypeInferred')) {
        this.setConfigProp(name, 'type', typeOf(record.get(valueField)));
        this.setConfigProp(name, 'isTypeInferred', true);
      }
    }
  }

  getConfigProp(name: string, member: keyof Entry, defaultValue?: unknown): any {
    const value = this.sourceConfig[name]?.[member];
    return isEmpty(value) ? defaultValue : value;
  }

  setConfigProp<T>(name: string, member: keyof Entry, value: T): T {
    const { sourceConfig } = this;
    let entry = sourceConfig[name];
    if (!entry?.__copied) {
      entry = { ...entry, __copied: true };
      sourceConfig[name] = entry;
    }
    entry[member] = value as never;
    if (member === 'type') {
      entry.isTypeInferred = false;
    }
    return value;
  }

  // ---- Editing

  getCellEditor(record: Model, column: Column): CellEditor {
    const name: string = record.get(this.nameField);
    const editor = this.getOwnEditor(name) ?? this.getEditorFor(name, record.get(this.valueField));
    const { field } = editor;
    if (field.ui === 'default' && !Object.hasOwn(field, 'ui')) {
      field.ui = this.editingPlugin.defaultFieldUI;
    }
    editor.editorId = name;
    field.column = column;
    if (name) {
      field.ariaLabel = this.getConfigProp(name, 'displayName', name);
      field.inputEl?.dom.setAttribute('aria-label', field.ariaLabel);
    }
    return editor;
  }

  /** The configured editor, which is made of what was given when it is needed first. */
  private getOwnEditor(name: string): CellEditor | undefined {
    const given = this.getConfigProp(name, 'editor');
    if (!given || given.isCellEditor) {
      return given;
    }
    // The same field may have been here before.
    const editor = given.ownerCt?.isCellEditor ? given.ownerCt : new CellEditor({ field: given });
    if (!given.isFormField) {
      this.madeEditors.push(editor);
    }
    return this.setConfigProp(name, 'editor', editor);
  }

  private getEditorFor(name: string, value: unknown): CellEditor {
    const type = this.getConfigProp(name, 'type');
    const isDecisive = type && (value === null || !this.getConfigProp(name, 'isTypeInferred'));
    return this.editors[(isDecisive ? type : typeOf(value)) as PropertyType] ?? this.editors.string;
  }

  // ---- Names stand for values

  /** Stands in for the method of the selection model. */
  private onValueSelect(this: CellModel, position: CellContext | null, suppressEvent?: boolean): void {
    position?.setColumn((position.view.grid as PropertyGrid).valueColumn);
    CellModel.prototype.onCellSelect.call(this, position, suppressEvent);
  }

  override processEvent(...args: Parameters<GridPanel['processEvent']>): unknown {
    const result = super.processEvent(...args);
    const { position } = args[5];
    if (position?.column) {
      position.setColumn(this.valueColumn);
    }
    return result;
  }

  override doDestroy(): void {
    const editors = Object.values(this.sourceConfig).map(({ editor }) => editor);
    super.doDestroy();
    destroy(
      Object.values(this.editors),
      editors.filter((editor) => editor?.isComponent),
    );
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    propertygrid: { type: PropertyGrid; options: PropertyGridOptions };
  }
}
