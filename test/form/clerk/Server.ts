import { DataProxy, define, ResultSet } from '../../../src';
import type { Random } from './screen';

export interface Manners {
  /** Milliseconds until an answer, from the shortest time to the longest. */
  delays: [shortest: number, longest: number];
  /** One answer in so many is an error; 0 for none. */
  failing: number;
  /** One request in so many is never answered; 0 for none. */
  silent: number;
}

/** Rows with an id and a name, which can be looked up by either. Answers overtake each other. */
export class Server extends DataProxy {
  static {
    define(this, 'Test.clerk.Server', { isServer: true });
  }

  declare readonly isServer: true;
  declare rows: { id: unknown; name: string; country?: string }[];
  declare manners: Manners;
  declare random: Random;
  declare calls: Map<any, number>;
  /** How many requests have had no proper answer. */
  declare failures: number;

  override construct({ rows, manners, random, ...config }: any = {}): void {
    Object.assign(this, { rows, manners, random, calls: new Map(), failures: 0 });
    super.construct(config);
  }

  override read(operation: any): any {
    const { delays, silent } = this.manners;
    const [shortest, longest] = delays;
    if (silent && !this.random(silent)) {
      this.failures++;
    } else {
      const delay = shortest + this.random(longest - shortest + 1);
      this.calls.set(
        operation,
        window.setTimeout(() => this.answer(operation), delay),
      );
    }
    return operation;
  }

  override abort(operation: any): void {
    clearTimeout(this.calls.get(operation));
    this.calls.delete(operation);
    operation.markAborted();
  }

  isBusy(): boolean {
    return this.calls.size > 0;
  }

  /** Answers one of the requests at once, if there are any. */
  answerEarly(): void {
    const [operation] = this.calls.keys();
    if (operation) {
      this.answer(operation);
    }
  }

  private answer(operation: any): void {
    clearTimeout(this.calls.get(operation));
    this.calls.delete(operation);
    const { failing } = this.manners;
    if (failing && !this.random(failing)) {
      this.failures++;
      this.reportFailure(operation, 'out of order');
      return;
    }
    const { params = {}, start = 0, limit = 100 } = operation;
    const ids = params.id === undefined ? null : String(params.id).split(/, ?/);
    const text = String(params.query ?? '').toLowerCase();
    const [filter] = operation.getFilters() ?? [];
    const country = filter?.getValue() ?? params.country;
    const found = this.rows.filter(
      (row) =>
        (ids ? ids.includes(String(row.id)) : row.name.toLowerCase().startsWith(text)) &&
        (country === undefined || row.country === country),
    );
    const records = this.getReader()
      .readRecords(found.slice(start, start + limit))
      .getRecords();
    operation.finish(new ResultSet({ records, total: found.length }));
  }
}
