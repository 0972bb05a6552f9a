import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import { Factoryable } from '../../core/class/Factoryable';

/** Makes ids for records that the client creates. */
export class Generator extends Base {
  static {
    define(this, 'Dova.data.identifier.Generator', {
      mixins: { factoryable: Factoryable },
      factoryConfig: { type: 'data.identifier' },
      isGenerator: true,
      isUnique: false,
      config: { id: null },
    });
  }

  declare static create: (config: any) => Generator;

  declare readonly isGenerator: true;
  /** Whether no two ids are alike, whatever they are for, so that one generator serves all. */
  declare isUnique: boolean;

  override construct(config: any = {}): void {
    const { type: _type, ...options } = config;
    this.initConfig(options);
  }

  generate(): any {
    return undefined;
  }

  /** A generator for somebody else. Classes that can't be copied have null here. */
  clone(config?: object): Generator | null {
    return new this.self({ ...this.initialConfig, ...config });
  }
}
