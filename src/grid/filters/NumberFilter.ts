import { define } from '../../core/class/define';
import type { NumberField } from '../../form/field/NumberField';
import { type ColumnFilterOptions, withLabelIcon } from './ColumnFilter';
import { type Bound, type Bounds, TriFilter } from './TriFilter';

export interface NumberFilterOptions extends ColumnFilterOptions {
  value: Bounds<number>;
  emptyText: string;
  /** More options for each field. */
  fields: { [Key in Bound]?: Record<string, any> };
}

export interface NumberFilter extends Pick<NumberFilterOptions, 'emptyText'> {
  getFields(): NumberFilterOptions['fields'];
  setFields(fields: NumberFilterOptions['fields']): this;
}

/** Finds numbers in a range, or one number. */
export class NumberFilter extends TriFilter {
  static {
    define(this, 'Dova.grid.filters.filter.Number', {
      alias: ['grid.filter.number', 'grid.filter.numeric'],
      type: 'number',
      emptyText: 'Enter Number...',
      config: {
        fields: {
          gt: { iconCls: 'w-grid-filters-gt', ariaLabel: 'Greater than', margin: '0 0 3px 0' },
          lt: { iconCls: 'w-grid-filters-lt', ariaLabel: 'Less than', margin: '0 0 3px 0' },
          eq: { iconCls: 'w-grid-filters-eq', ariaLabel: 'Equal to', margin: 0 },
        },
      },
      itemDefaults: {
        wtype: 'numberfield',
        enableKeyEvents: true,
        hideEmptyLabel: false,
        labelSeparator: '',
        labelWidth: 29,
        selectOnFocus: false,
        // What people look for isn't rounded, but for what sums of decimals leave over.
        fixPrecision: (value: number | null) => value && Number(value.toFixed(10)),
      },
      menuDefaults: { wtype: 'menu', bodyPadding: '4 8', minWidth: 224, showSeparator: false },
    });
  }

  /** The menu's fields; their options before it is there. */
  declare fields: Record<Bound, NumberField>;

  override createMenu(): void {
    super.createMenu();
    const configs = this.getFields();
    const fields = {} as Record<Bound, NumberField>;
    for (const key of this.menuItems) {
      if (key === '-') {
        this.menu?.add({ wtype: 'menuseparator' });
        continue;
      }
      const config = {
        emptyText: this.emptyText,
        ...this.getItemDefaults(),
        ...configs?.[key],
        filter: this.filter[key],
        filterKey: key,
        listeners: { ...this.getFieldListeners(), spin: { fn: this.applyInput, buffer: 200 } },
      };
      fields[key] = this.menu?.add(withLabelIcon(config) as never) as unknown as NumberField;
    }
    this.fields = fields;
  }

  override showValue(key: Bound, value: number | null): void {
    const field = this.fields[key];
    if (field.getValue() !== value) {
      this.showInField(field, value);
    }
  }
}

declare module './ColumnFilter' {
  interface ColumnFilterTypes {
    number: NumberFilterOptions;
    numeric: NumberFilterOptions;
  }
}
