/*
 * Filters a column by true or false through two check items, with the keys 1 and 0. `getChoice`
 * links menu and filter: creating the menu, switching the filter on and marking an item all ask
 * it. A click goes to `setValue`, which applies the value first and then marks the matching item.
 */
import { define } from '../../core/class/define';
import { id } from '../../core/lang';
import type { MenuCheckItem } from '../../menu/MenuCheckItem';
import type { ColumnFilterOptions } from './ColumnFilter';
import { SingleFilter } from './SingleFilter';

export interface BooleanFilterOptions extends ColumnFilterOptions {
  yesText: string;
  noText: string;
  /** What is chosen in the menu at first. */
  defaultValue: boolean;
}

export interface BooleanFilter extends Omit<BooleanFilterOptions, keyof ColumnFilterOptions> {}

/** Finds what is true, or what is false. */
export class BooleanFilter extends SingleFilter {
  static {
    define(this, 'Dova.grid.filters.filter.Boolean', {
      alias: 'grid.filter.boolean',
      type: 'boolean',
      operator: '==',
      yesText: 'Yes',
      noText: 'No',
      defaultValue: false,
      updateBuffer: 0,
    });
  }

  override createMenu(): void {
    super.createMenu();
    // A new group id for each menu keeps the items of different columns' filters apart.
    const group = id(null, 'dova-boolean-filter-');
    const chosen = this.getChoice();
    const makeItem = (text: string, value: boolean) => ({
      wtype: 'menucheckitem',
      text,
      group,
      filterKey: value ? 1 : 0,
      checked: value === chosen,
      hideOnClick: false,
      listeners: { click: this.onClick, scope: this },
      ...this.getItemDefaults(),
    });
    this.menu?.add([makeItem(this.yesText, true), makeItem(this.noText, false)] as never);
  }

  /**
   * A chosen false is kept: with a default of true, the value false gives false, while null or
   * undefined gives true.
   */
  private getChoice(): boolean {
    return this.filter.value ?? !!this.defaultValue;
  }

  /** Switched on without a value, it filters for what the menu shows. */
  override activate(menuOnly?: boolean): void {
    // The value is put into the filter before the base class activates it. For the menu alone, the
    // filter stays as it is.
    if (!menuOnly) {
      this.value = this.getChoice();
      this.filter.setValue(this.value);
    }
    super.activate(menuOnly);
  }

  override activateMenu(): void {
    const chosen = this.getChoice();
    // Without a menu there is nothing to mark. Only the chosen item is touched, as both share one
    // check group.
    for (const item of (this.menu?.items.items ?? []) as any[]) {
      if (item.filterKey === (chosen ? 1 : 0)) {
        item.setChecked(true, true);
      }
    }
  }

  onClick(item: MenuCheckItem & { filterKey: number }): void {
    this.setValue(!!item.filterKey);
  }

  override setValue(value?: boolean): void {
    this.applyValue(value);
    // Applying the value can lead to this filter being destroyed, and then its menu must not be
    // touched.
    if (!this.destroyed) {
      this.activateMenu();
    }
  }
}

declare module './ColumnFilter' {
  interface ColumnFilterTypes {
    boolean: BooleanFilterOptions;
  }
}
