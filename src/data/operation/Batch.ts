import { define } from '../../core/class/define';
import { Evented } from '../../core/Evented';
import type { Operation } from './Operation';

/** Operations that run one after another, in their order. */
export class Batch extends Evented {
  static {
    define(this, 'Dova.data.Batch', { isBatch: true, config: { pauseOnException: false } });
  }

  declare readonly isBatch: true;
  declare getPauseOnException: () => boolean;
  declare operations: Operation[];
  declare exceptions: Operation[];
  declare private current: number;

  override construct(config?: object): void {
    this.operations = [];
    this.exceptions = [];
    this.current = -1;
    super.construct(config);
  }

  add(operations: Operation | readonly Operation[]): this {
    this.operations.push(...[operations].flat());
    this.operations.sort((a, b) => a.order - b.order);
    return this;
  }

  start(): this {
    this.runNext();
    return this;
  }

  private runNext(): void {
    const operation = this.operations[++this.current];
    if (!operation) {
      this.fireEvent('complete', this, this.operations.at(-1));
      return;
    }
    const { internalCallback, internalScope } = operation;
    operation.internalCallback = (ended: Operation) => {
      internalCallback?.call(internalScope ?? ended, ended);
      if (ended.wasSuccessful()) {
        this.fireEvent('operationcomplete', this, ended);
      } else {
        this.exceptions.push(ended);
        this.fireEvent('exception', this, ended);
      }
      if (ended.wasSuccessful() || !this.getPauseOnException()) {
        this.runNext();
      }
    };
    operation.execute();
  }
}
