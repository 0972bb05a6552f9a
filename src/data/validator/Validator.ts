/*
 * Gives validators their base: a configured message, creation through the factory mixin, and a
 * check that passes every value until a subclass or a given function replaces it.
 */
import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import { Factoryable } from '../../core/class/Factoryable';
import { isFunction } from '../../core/lang';

type Validate = (value: unknown, record?: unknown) => unknown;

/** Says whether a value is right, or else what is wrong. */
export class Validator extends Base {
  static {
    define(this, 'Dova.data.validator.Validator', {
      mixins: { factoryable: Factoryable },
      factoryConfig: { type: 'data.validator' },
      isValidator: true,
      type: 'base',
      config: { message: 'Is not valid' },
    });
  }

  declare static create: (config: any) => Validator;

  declare readonly isValidator: true;
  declare type: string;
  declare getMessage: () => string;

  /** From options, or from a function that validates. */
  override construct(config?: object | Validate): void {
    if (isFunction(config)) {
      // The function becomes the object's own method and hides the one of the class. Its result
      // reaches the caller as it is, without getMessage, so it has to return true or the message
      // itself.
      this.validate = config as this['validate'];
      this.initConfig();
    } else {
      const { type: _type, ...options } = (config ?? {}) as any;
      this.initConfig(options);
    }
  }

  validate(_value: unknown, _record?: unknown): true | string {
    return true;
  }
}
