import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { id as makeId } from '../core/lang';

/** Gives objects an id: their own, or one made on first use. */
export class Identifiable extends Base {
  static {
    define(this, 'Dova.mixin.Identifiable', { mixinId: 'identifiable' });
  }

  getId(this: { id?: string; type?: string; ptype?: string }): string {
    this.id ??= makeId(null, `${(this.type ?? this.ptype ?? 'dova').replace(/[.\s]/g, '-')}-`);
    return this.id;
  }
}
