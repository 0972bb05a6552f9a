import { Base } from './Base';
import { define } from './define';
import type { MixinConfig } from './types';

/** Base of mixins that run methods before or after those of their hosts, as their `mixinConfig` says. */
export class Mixin extends Base {
  static {
    define(this, 'Dova.Mixin', {});
  }

  declare mixinConfig?: MixinConfig;
}
