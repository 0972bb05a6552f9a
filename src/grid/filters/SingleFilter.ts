import { define } from '../../core/class/define';
import type { Filter } from '../../core/collection/Filter';
import { ColumnFilter, hasValue } from './ColumnFilter';

/** Filters a column by one value. */
export class SingleFilter extends ColumnFilter {
  static {
    define(this, 'Dova.grid.filters.filter.SingleFilter', { operator: null });
  }

  declare operator: string;
  /** In the store while the filter is on. */
  declare filter: Filter;

  override construct(config?: any): void {
    super.construct(config);
    const held = this.getStoreFilter();
    if (held) {
      this.filter = this.markFilter(held);
      this.value = held.value;
    } else {
      // Functions can't be saved, so theirs begin anew each time.
      const isRestored = this.owner.isRestored && !config.filterFn;
      if (isRestored) {
        this.value = null;
      }
      this.filter = this.createFilter({ operator: this.operator, value: this.value });
      if (!isRestored && (config.active ?? hasValue(this.value))) {
        this.activate();
      }
    }
    this.active = this.getStoreFilters().contains(this.filter);
    if (this.active) {
      this.setColumnActive(true);
    }
  }

  override adopt(filter: Filter): void {
    if (filter.getId() === this.getFilterId()) {
      this.filter = this.markFilter(filter);
      this.value = filter.value;
      this.syncActive();
    }
  }

  override getOwnFilters(): Filter[] {
    return [this.filter];
  }

  /** Whether there is something to filter for. */
  isApplicable(): boolean {
    return hasValue(this.filter.value);
  }

  override activate(menuOnly?: boolean): void {
    if (menuOnly) {
      this.activateMenu();
    } else if (this.isApplicable()) {
      this.addStoreFilter(this.filter);
    }
  }

  override deactivate(): void {
    this.removeStoreFilter(this.filter);
  }

  /** Shows the filter's value in the menu. */
  activateMenu(): void {}

  /** Filters for a value, or no more without one. */
  applyValue(value: any): void {
    this.value = value;
    this.filter.setValue(value);
    if (this.active && hasValue(value)) {
      this.updateStoreFilter();
    } else {
      this.setActive(hasValue(value));
    }
  }
}
