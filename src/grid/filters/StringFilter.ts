import { define } from '../../core/class/define';
import { Filter, type FilterOptions } from '../../core/collection/Filter';
import type { Model } from '../../data/model/Model';
import type { TextField } from '../../form/field/TextField';
import { type ColumnFilterOptions, withLabelIcon } from './ColumnFilter';
import { SingleFilter } from './SingleFilter';

export interface StringFilterOptions extends ColumnFilterOptions {
  emptyText: string;
  /** Says itself which records stay, from each record and the text that was typed. */
  filterFn: ((record: any, text: string | undefined) => unknown) | null;
  scope: object;
}

export interface StringFilter extends Omit<StringFilterOptions, keyof ColumnFilterOptions> {}

/** Finds the texts that contain what is typed. */
export class StringFilter extends SingleFilter {
  static {
    define(this, 'Dova.grid.filters.filter.String', {
      alias: 'grid.filter.string',
      type: 'string',
      operator: 'like',
      emptyText: 'Enter Filter Text...',
      filterFn: null,
      inputItem: null,
      itemDefaults: {
        wtype: 'textfield',
        enableKeyEvents: true,
        hideEmptyLabel: false,
        iconCls: 'w-grid-filters-find',
        labelSeparator: '',
        labelWidth: 29,
        margin: 0,
        selectOnFocus: true,
      },
      menuDefaults: { wtype: 'menu', bodyPadding: '4 8', minWidth: 224, showSeparator: false },
    });
  }

  declare inputItem: TextField | null;

  override createFilter(config: Partial<FilterOptions>, key?: string): Filter {
    const { filterFn } = this;
    if (!filterFn) {
      return super.createFilter(config, key);
    }
    return new Filter({
      filterFn: (record: Model) =>
        filterFn.call(this.scope ?? this, record, this.inputItem?.getValue() as string),
    });
  }

  override isApplicable(): boolean {
    return !!this.filterFn || super.isApplicable();
  }

  override createMenu(): void {
    super.createMenu();
    const listeners = this.getFieldListeners();
    const { emptyText } = this;
    const config = { emptyText, ariaLabel: emptyText, ...this.getItemDefaults(), listeners };
    this.inputItem = this.menu?.add(withLabelIcon(config) as never) as unknown as TextField;
  }

  override activateMenu(): void {
    this.showValue(this.filter.value);
  }

  private showValue(value: string | null): void {
    const { inputItem } = this;
    if (inputItem && inputItem.getValue() !== (value ?? '')) {
      this.showInField(inputItem, value);
    }
  }

  override onInput(field: TextField): void {
    const value = this.getValue(field);
    // What was filtered by before it was switched off may be typed again.
    if ((value ?? '') === (this.value ?? '') && (this.active || !value)) {
      this.task.cancel();
    } else {
      this.applyLater(value);
    }
  }

  override setValue(value?: string | null, isEntered?: boolean): void {
    if (!isEntered) {
      this.task.cancel();
      this.showValue(value ?? null);
    }
    this.applyValue(value);
  }
}
