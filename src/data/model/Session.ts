import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';

/** Marks records that are worked on together. */
export class Session extends Base {
  static {
    define(this, 'Dova.data.Session', { alias: 'session.default', isSession: true });
  }

  declare readonly isSession: true;
}
