/*
 * Turns a grid's settings into the configuration of a name column and a value column, and later
 * renders their cells. The grid has to come first: field names, column flags, editors and settings
 * of single properties are all read from it. The display name is looked up in one place, for
 * sorting, for the name cells and for the description of the value cells. A value goes to the
 * property's own renderer if it has one, otherwise it becomes text according to its type and is
 * encoded.
 */
import { define } from '../../core/class/define';
import { callback, isBoolean, isDate } from '../../core/lang';
import { htmlEncode } from '../../core/StringUtil';
import { Format } from '../../core/text/Format';
import { writeNumber } from '../../core/text/readNumber';
import { HeaderContainer } from '../header/HeaderContainer';
import type { CellValues } from '../view/cellValues';
import type { PropertyGrid } from './PropertyGrid';
import type { PropertyRecord } from './PropertyStore';

/**
 * Merges with the class below and only gives `renderDate` a type: its body comes from `define`,
 * which is handed `Format.date`.
 */
export interface PropertyHeader {
  /** The date in the `dateFormat` of what this is called on. */
  renderDate(value: unknown): string;
}

/** The two columns of a property grid, and how they show names and values. */
export class PropertyHeader extends HeaderContainer {
  static {
    define(this, 'Dova.grid.property.HeaderContainer', {
      alternateClassName: 'Dova.grid.PropertyColumnModel',
      nameWidth: 115,
      nameText: 'Name',
      valueText: 'Value',
      dateFormat: 'm/j/Y',
      trueText: 'true',
      falseText: 'false',
      nameColumnCls: 'w-grid-property-name',
      nameColumnInnerCls: 'w-grid-cell-inner-property-name',
      renderDate: Format.date,
    });
  }

  /**
   * `declare` emits no field. A real one could be set to undefined once `super()` returns, hiding
   * what `define` and `construct` have put there.
   */
  declare grid: PropertyGrid;
  /** Width of the names, unless the grid has its own. */
  declare nameWidth: number;
  declare nameText: string;
  declare valueText: string;
  declare dateFormat: string;
  declare trueText: string;
  declare falseText: string;
  declare nameColumnCls: string;
  declare nameColumnInnerCls: string;

  constructor(grid: PropertyGrid, _store?: any) {
    super(grid as never);
  }

  override construct(grid: PropertyGrid): void {
    // A `nameColumnWidth` of 0 counts as not set: the names then get `nameWidth`, 115 by default.
    const { columnLines, enableColumnMove, enableColumnResize, nameColumnWidth, nameField, valueField } =
      grid;
    const { sortableColumns: sortable } = grid;
    super.construct({
      grid,
      columnLines,
      enableColumnMove,
      enableColumnResize,
      items: [
        {
          text: this.nameText,
          width: nameColumnWidth || this.nameWidth,
          sortable,
          dataIndex: nameField,
          itemId: nameField,
          // By the names that people see.
          sorter: {
            id: nameField,
            property: nameField,
            // Changes just the key that is compared, not the record: a property `a` shown as
            // `Zoom` is sorted under `Zoom`.
            transform: (name: string) => this.getPropertyName(name),
          },
          renderer: this.renderProp,
          scope: this,
          menuDisabled: true,
          // The focus passes names over, for the values beside them.
          cellFocusable: false,
          processEvent: (type: string, view: any, ...args: any[]) => {
            if (type === 'mousedown') {
              view.getNavigationModel().pressRow(args[3]);
            }
          },
          tdCls: this.nameColumnCls,
          innerCls: this.nameColumnInnerCls,
        },
        {
          text: this.valueText,
          flex: 1,
          fixed: true,
          sortable,
          dataIndex: valueField,
          itemId: valueField,
          renderer: this.renderCell,
          scope: this,
          menuDisabled: true,
          getEditor: (record: PropertyRecord) => this.getCellEditor(record),
        },
      ],
    });
  }

  /**
   * Editors depend on the property, not on the column, so the record is passed on.
   * `grid.valueColumn` is read at each call.
   */
  getCellEditor(record: PropertyRecord): any {
    return this.grid.getCellEditor(record, this.grid.valueColumn);
  }

  getPropertyName(name: string): string {
    return this.grid.getConfigProp(name, 'displayName', name);
  }

  renderProp(name: string): string {
    return htmlEncode(this.getPropertyName(name));
  }

  renderCell(value: unknown, cell: CellValues, record: PropertyRecord, ...more: unknown[]): unknown {
    const { grid } = this;
    const name = record.get(grid.nameField);
    // Set before a custom renderer runs, so that the renderer can still replace it.
    cell.cellAttr['aria-description'] = this.getPropertyName(name);
    const renderer = grid.getConfigProp(name, 'renderer');
    if (renderer) {
      // The result is passed on without encoding, so a renderer may answer markup and has to
      // encode plain text itself.
      return callback(renderer, null, [value, cell, record, ...more], 0, this);
    }
    return htmlEncode(this.toText(value));
  }

  /** The value as fields show it, too. */
  private toText(value: unknown): unknown {
    if (isDate(value)) {
      return this.renderDate(value);
    }
    if (isBoolean(value)) {
      return this.renderBool(value);
    }
    // Strings and null get here as well as numbers, since the store takes in null and all
    // primitives.
    return writeNumber(value);
  }

  renderBool(value: boolean): string {
    return value ? this.trueText : this.falseText;
  }
}
