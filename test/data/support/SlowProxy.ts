import { define } from '../../../src/core';
import { Memory } from '../../../src/data';

/** A memory proxy whose `data` may be a function that answers each read anew. */
export class LiveProxy extends Memory {
  static {
    define(this, 'Test.LiveProxy', { alias: 'proxy.live' });
  }

  declare rows?: (operation: any) => any;

  override read(operation: any): any {
    if (this.rows) {
      this.setData(this.rows(operation));
    }
    return super.read(operation);
  }
}

/** Answers when the test says so. It pages, unless told not to. */
export class SlowProxy extends LiveProxy {
  static {
    define(this, 'Test.SlowProxy', { alias: 'proxy.slow', isSynchronous: false });
  }

  declare waiting: any[];

  declare private rowsFor: ((operation: any) => any[]) | null;

  /** The data may also be a function that gives the rows for an operation. */
  override construct({ data, ...config }: any = {}): void {
    const isFunction = typeof data === 'function';
    this.waiting = [];
    this.rowsFor = isFunction ? data : null;
    super.construct({ enablePaging: true, data: isFunction ? null : data, ...config });
  }

  override read(operation: any): any {
    this.waiting.push(operation);
    return operation;
  }

  /** Answers a read, by default the first that waits. */
  answer(index = 0): void {
    const [operation] = this.waiting.splice(index, 1);
    if (this.rowsFor) {
      this.setData(this.rowsFor(operation));
    }
    super.read(operation);
  }

  answerAll(): void {
    while (this.waiting.length) {
      this.answer();
    }
  }

  fail(index = 0): void {
    this.reportFailure(this.waiting.splice(index, 1)[0]);
  }

  override abort(operation: any): void {
    this.waiting = this.waiting.filter((each) => each !== operation);
  }
}
