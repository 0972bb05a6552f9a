/*
 * Stands in for a server that a test answers by hand. Creates, updates and erases share one queue,
 * so `answer` finishes the oldest write whatever its kind, while reads go straight to the memory
 * data unless `isSlow` is set.
 */
import { define } from '../../../src/core';
import { Memory, ResultSet } from '../../../src/data';

/** Keeps what is written until the test answers; with `isSlow` reads, too. */
export class Journal extends Memory {
  static {
    define(this, 'Test.Journal', { alias: 'proxy.journal' });
  }

  declare writes: any[];
  declare reads: any[];
  declare isSlow?: boolean;

  override construct(config?: any): void {
    // Both queues exist before the base constructor runs, so a read or write during it would find
    // them.
    this.writes = [];
    this.reads = [];
    super.construct(config);
  }

  override read(operation: any): any {
    if (this.isSlow) {
      this.reads.push(operation);
      return operation;
    }
    return super.read(operation);
  }

  override abort(operation: any): void {
    this.reads = this.reads.filter((each) => each !== operation);
  }

  /** Answers the oldest read with the data that there is now. */
  answerRead(data = this.getData()): void {
    this.setData(data);
    super.read(this.reads.shift());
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
    // `null` finishes the write with no result set at all, unlike the default, which is a result
    // set without records.
    this.writes.shift().finish(records && new ResultSet({ records }));
  }
}
