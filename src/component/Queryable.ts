import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { ComponentQuery } from './ComponentQuery';

/** Finding components below one. */
export class Queryable extends Base {
  static {
    define(this, 'Dova.mixin.Queryable', { mixinId: 'queryable', isQueryable: true });
  }

  query(selector = '*'): any[] {
    return ComponentQuery.query(selector, this);
  }

  down(selector = '*'): any {
    return ComponentQuery.query(selector, this)[0] ?? null;
  }

  child(selector = '*'): any {
    return this.getRefItems(false).find((each: any) => ComponentQuery.is(each, selector)) ?? null;
  }

  queryById(id: string): any {
    return this.getRefItems(true).find((each: any) => each.id === id || each.getItemId?.() === id) ?? null;
  }

  getRefItems(_deep?: boolean): any[] {
    return [];
  }
}
