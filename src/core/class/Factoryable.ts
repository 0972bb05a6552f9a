import { extendRoot } from '../namespace';
import { Base } from './Base';
import { define } from './define';
import { declareFactory, factory } from './Factory';
import type { AnyClass } from './types';

/** Mixed into the root of a class family, gives it a factory named after the root's alias. */
export class Factoryable extends Base {
  static {
    define(this, 'Dova.mixin.Factoryable', {
      mixinId: 'factoryable',
      onClassMixedIn(host: AnyClass) {
        declareFactory(host, host.prototype.factoryConfig ?? {});
      },
    });
  }
}

extendRoot({ factory });
