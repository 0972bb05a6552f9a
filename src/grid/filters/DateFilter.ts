import { define } from '../../core/class/define';
import type { Filter, FilterOptions } from '../../core/collection/Filter';
import { isDate, isString, merge } from '../../core/lang';
import { DateUtil } from '../../core/text/DateUtil';
import type { MenuCheckItem } from '../../menu/MenuCheckItem';
import type { DatePicker, DatePickerOptions } from '../../picker/DatePicker';
import { type ColumnFilterOptions, hasValue } from './ColumnFilter';
import { type Bound, type Bounds, TriFilter } from './TriFilter';

export interface DateFilterOptions extends ColumnFilterOptions {
  value: Bounds<Date>;
  /** The format in which dates are sent and saved, if it isn't that of the field. */
  dateFormat: string | null;
  /** More options for each item. */
  fields: { [Key in Bound]?: Record<string, any> };
  pickerDefaults: Partial<DatePickerOptions>;
  minDate: Date;
  maxDate: Date;
}

export interface DateFilter extends Pick<DateFilterOptions, 'minDate' | 'maxDate'> {
  getFields(): DateFilterOptions['fields'];
  setFields(fields: DateFilterOptions['fields']): this;
  getPickerDefaults(): DateFilterOptions['pickerDefaults'];
  setPickerDefaults(defaults: DateFilterOptions['pickerDefaults']): this;
  getDateFormat(): string | null;
  setDateFormat(format: string | null): this;
}

/** Days are compared, whatever the time. Fields without a type have them as texts, as columns of dates read them, too. */
export function toDay(value: unknown): unknown {
  const date = isString(value) ? DateUtil.parse(value, 'C', true) : value;
  return isDate(date) ? DateUtil.clearTime(date, true).getTime() : value;
}

/** Finds the dates before, after or on a day. */
export class DateFilter extends TriFilter {
  static {
    define(this, 'Dova.grid.filters.filter.Date', {
      alias: 'grid.filter.date',
      type: 'date',
      config: {
        fields: { lt: { text: 'Before' }, gt: { text: 'After' }, eq: { text: 'On' } },
        pickerDefaults: { wtype: 'datepicker', border: 0 },
        updateBuffer: 0,
        dateFormat: null,
      },
      itemDefaults: {
        wtype: 'menucheckitem',
        selectOnFocus: true,
        minWidth: 125,
        menu: { layout: 'auto', plain: true },
      },
    });
  }

  /** The menu's pickers; options of their items before it is there. */
  declare fields: Record<Bound, DatePicker>;

  // ---- Filters

  override getFilterConfig(config: Partial<FilterOptions>, key?: string): Partial<FilterOptions> {
    return { ...super.getFilterConfig(config, key), convert: toDay, serializer: this.getDateSerializer() };
  }

  override getServerFormat(): string {
    return this.getDateFormat() || super.getServerFormat();
  }

  private getDateSerializer(): FilterOptions['serializer'] {
    const own = this.getSerializer();
    return (serialized) => {
      const { value } = serialized;
      if (isDate(value)) {
        serialized.value = DateUtil.format(value, this.getServerFormat());
      }
      return own?.(serialized) ?? serialized;
    };
  }

  /** Saved dates are texts. */
  override onStateRestore(filter: Filter): void {
    const { value } = filter;
    filter.setConvert(toDay).setSerializer(this.getDateSerializer());
    if (isString(value)) {
      filter.setValue(DateUtil.parse(value, this.getServerFormat()));
      if (!hasValue(filter.value)) {
        this.removeStoreFilter(filter);
      } else if (!this.getGridStore().remoteFilter) {
        this.updateStoreFilter();
      }
    }
  }

  // ---- The menu

  override createMenu(): void {
    super.createMenu();
    const configs = this.getFields();
    const fields = {} as Record<Bound, DatePicker>;
    for (const key of this.menuItems) {
      if (key === '-') {
        this.menu?.add({ wtype: 'menuseparator' });
        continue;
      }
      const item: any = this.menu?.add(
        merge({ menu: this.getPickerMenu(key) }, this.getItemDefaults(), configs?.[key], {
          listeners: {
            checkchange: (_item: MenuCheckItem, checked: boolean) => this.onCheckChange(key, checked),
          },
        }) as never,
      );
      fields[key] = Object.assign(item.menu.picker, {
        filter: this.filter[key],
        filterKey: key,
        menuItem: item,
      });
    }
    this.fields = fields;
  }

  private getPickerMenu(key: Bound): Record<string, any> {
    const format = this.getDateFormat();
    return {
      wtype: 'datemenu',
      hideOnClick: false,
      pickerCfg: {
        itemId: key,
        minDate: this.minDate,
        maxDate: this.maxDate,
        ...(format && { format }),
        listeners: { select: this.onMenuSelect, scope: this },
        ...this.getPickerDefaults(),
      },
    };
  }

  getPicker(key: Bound): DatePicker {
    return this.fields[key];
  }

  override showValue(key: Bound, value: Date | null): void {
    const picker: any = this.fields[key];
    if (value) {
      picker.setValue(value);
    }
    picker.menuItem.setChecked(!!value, true);
  }

  onMenuSelect(picker: any, date: Date): void {
    this.setBound(picker.filterKey, date);
    if (!picker.destroyed) {
      picker.up('menu').hide();
    }
  }

  /** Takes a day. An end of the range that doesn't go with it is given up. */
  private setBound(key: Bound, date: Date): void {
    const values: Bounds<Date> = { [key]: date };
    const { lt, gt } = this.filter;
    if (key === 'gt' && lt.value && lt.value < date) {
      values.lt = null;
    } else if (key === 'lt' && gt.value && gt.value > date) {
      values.gt = null;
    }
    this.setValue(values);
  }

  /** Checked without a day having been picked, an item stands for the one that its picker shows. */
  onCheckChange(key: Bound, checked: boolean): void {
    if (checked) {
      this.setBound(key, this.getPicker(key).getValue());
    } else if (hasValue(this.filter[key].value)) {
      this.setValue({ [key]: null });
    }
  }
}

declare module './ColumnFilter' {
  interface ColumnFilterTypes {
    date: DateFilterOptions;
  }
}
