import { define } from '../../core/class/define';
import { comparable, type Filter } from '../../core/collection/Filter';
import { raise } from '../../core/lang';
import type { BaseField } from '../../form/field/BaseField';
import { ColumnFilter, hasValue } from './ColumnFilter';

/** Below, above, or exactly. */
export type Bound = 'lt' | 'gt' | 'eq';
export type Bounds<Value = any> = { [Key in Bound]?: Value | null };

const bounds: readonly Bound[] = ['lt', 'gt', 'eq'];

const isSame = (a: unknown, b: unknown) => (hasValue(a) ? comparable(a) === comparable(b) : !hasValue(b));

/** What holds of values typed one after the other: one exact value, or the ends of a range. */
function settle(typed: Bounds): Bounds {
  const last = (Object.keys(typed) as Bound[]).filter((key) => hasValue(typed[key])).at(-1);
  if (last === 'eq') {
    return { eq: typed.eq };
  }
  const { eq, ...range } = typed;
  return last ? range : typed;
}

/** A field of the menu. */
interface BoundField extends BaseField {
  filterKey: Bound;
}

/** Filters a column by an exact value or by a range. */
export class TriFilter extends ColumnFilter {
  static {
    define(this, 'Dova.grid.filters.filter.TriFilter', {
      menuItems: ['lt', 'gt', '-', 'eq'],
      typed: null,
    });
  }

  /** The menu from top to bottom; "-" is a line. */
  declare menuItems: readonly (Bound | '-')[];
  declare filter: Record<Bound, Filter>;
  /** What the menu shows the values in. */
  declare fields: Record<Bound, { getValue(): unknown }>;
  /** What each field holds that isn't applied yet, in the order of typing. */
  declare private typed: Bounds | null;

  override construct(config?: any): void {
    super.construct(config);
    const held = bounds.map((key) => this.getStoreFilter(key));
    const isHeld = held.some(Boolean);
    const value: Bounds = (!isHeld && !this.owner.isRestored && this.value) || {};
    const unknown = Object.keys(value).find((key) => !bounds.includes(key as Bound));
    if (unknown) {
      raise(`A filter of type "${this.type}" has values for lt, gt and eq, not for "${unknown}"`);
    }
    this.value = value;
    this.filter = Object.fromEntries(
      bounds.map((key, index) => {
        const filter = held[index];
        return [
          key,
          filter
            ? this.markFilter(filter)
            : this.createFilter({ operator: key, value: value[key] ?? null }, key),
        ];
      }),
    ) as Record<Bound, Filter>;
    if (isHeld) {
      for (const filter of held) {
        if (filter) {
          this.onStateRestore(filter);
        }
      }
    } else if (config.active ?? this.getOwnFilters().some((filter) => hasValue(filter.value))) {
      this.changeFilters(() => this.addFilters());
    }
    this.active = this.getOwnFilters().some((filter) => this.getStoreFilters().contains(filter));
    if (this.active) {
      this.setColumnActive(true);
    }
  }

  override adopt(filter: Filter): void {
    const key = bounds.find((each) => filter.getId() === this.getFilterId(each));
    if (key) {
      this.filter[key] = this.markFilter(filter);
      this.onStateRestore(filter);
      this.syncActive();
    }
  }

  /** A filter was in the store already. */
  onStateRestore(_filter: Filter): void {}

  /** Shows a filter's value in the menu, which is there. */
  showValue(_key: Bound, _value: any): void {}

  override getOwnFilters(): Filter[] {
    return bounds.map((key) => this.filter[key]);
  }

  private addFilters(): void {
    for (const filter of this.getOwnFilters()) {
      if (hasValue(filter.value)) {
        this.addStoreFilter(filter);
      }
    }
  }

  private showValues(): void {
    if (this.menu) {
      for (const key of bounds) {
        this.showValue(key, this.filter[key].value);
      }
    }
  }

  override activate(menuOnly?: boolean): void {
    this.showValues();
    if (menuOnly) {
      this.typed = null;
    } else {
      this.addFilters();
    }
  }

  override deactivate(): void {
    for (const filter of this.getOwnFilters()) {
      this.removeStoreFilter(filter);
    }
  }

  override onInput(field: BoundField): void {
    if (this.noteInput(field)) {
      this.applyLater(settle(this.typed as Bounds));
    }
  }

  /** Whether there is something to apply, of this field or another one. */
  noteInput(field: BoundField): boolean {
    const key: Bound = field.filterKey;
    const { [key]: _former, ...others } = this.typed ?? {};
    const value = this.getValue(field)[key];
    this.typed = isSame(value, this.filter[key].value) ? others : { ...others, [key]: value };
    const isNew = Object.keys(this.typed).length > 0;
    if (!isNew) {
      this.task.cancel();
    }
    return isNew;
  }

  /** Applies at once what the fields hold. */
  applyInput(field: BoundField): void {
    if (field.isValid() && this.noteInput(field)) {
      this.setValue(settle(this.typed as Bounds), true);
    }
  }

  override getValue(field: BoundField): Bounds {
    return { [field.filterKey]: field.getValue() };
  }

  /** Takes values for some of the filters, null for none. An exact value and a range exclude each other. */
  override setValue(values: Bounds = {}, isEntered?: boolean): void {
    if (this.preventFilterRemoval) {
      return;
    }
    this.task.cancel();
    this.typed = null;
    const filters = this.getStoreFilters();
    const { generation } = filters;
    let isChanged = false;
    this.changeFilters(() => {
      for (const key of bounds) {
        const filter = this.filter[key];
        const isExcluded = 'eq' in values ? key !== 'eq' : key === 'eq';
        const value = isExcluded ? null : key in values ? values[key] : filter.value;
        const isTypedIn = isEntered && !isSame(this.fields[key].getValue(), filter.value);
        isChanged ||= !isSame(value, filter.value);
        filter.setValue(hasValue(value) ? value : null);
        if (this.menu && !isTypedIn) {
          this.showValue(key, filter.value);
        }
        if (!hasValue(value)) {
          this.removeStoreFilter(filter);
        }
      }
      this.addFilters();
      this.value = Object.fromEntries(bounds.map((key) => [key, this.filter[key].value]));
    });
    if (!this.destroyed && isChanged && filters.generation === generation) {
      this.updateStoreFilter();
    }
    if (!this.destroyed) {
      this.syncActive();
    }
  }

  override onFilterRemove(operator?: string | null): void {
    const filter = this.filter[operator as Bound];
    if (filter) {
      filter.setValue(null);
      this.showValues();
    }
    super.onFilterRemove(operator);
  }
}
