import { define } from '../../../src/core';
import { Memory, ResultSet } from '../../../src/data';

/** Keeps what is written until the test answers. */
export class Journal extends Memory {
  static {
    define(this, 'Test.Journal', { alias: 'proxy.journal' });
  }

  declare writes: any[];
  declare answers: any[];

  override construct(config?: any): void {
    this.writes = [];
    super.construct(config);
  }

  override create(operation: any): any {
    return this.hold(operation);
  }

  override update(operation: any): any {
    return this.hold(operation);
  }

  override erase(operation: any): any {
    return this.hold(operation);
  }

  private hold(operation: any): any {
    this.writes.push(operation);
    return operation;
  }

  answer(records: object[] | null = []): void {
    this.writes.shift().finish(records && new ResultSet({ records }));
  }
}
