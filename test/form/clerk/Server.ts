import { DataProxy, define, ResultSet } from '../../../src';
import type { Choice, Random } from './choices';

export interface Manners {
  /** Milliseconds until an answer, from the shortest time to the longest. */
  delays: [shortest: number, longest: number];
  /** One answer in so many is an error; 0 for none. */
  failing: number;
  /** One request in so many is never answered; 0 for none. */
  silent: number;
}

/** Its answers take their time, and overtake each other. */
export class Server extends DataProxy {
  static {
    define(this, 'Test.clerk.Server', { isServer: true });
  }

  declare readonly isServer: true;
  declare manners: Manners;
  declare random: Random;
  declare calls: Map<any, number>;
  /** How many requests have had no proper answer. */
  declare failures: number;

  override construct({ manners, random, ...config }: any = {}): void {
    Object.assign(this, { manners, random, calls: new Map(), failures: 0 });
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
    } else {
      operation.finish(this.getAnswer(operation));
    }
  }

  getAnswer(_operation: any): ResultSet {
    return new ResultSet({ records: [] });
  }
}

/** Rows with an id and a name, which can be looked up by either. */
export class ListServer extends Server {
  static {
    define(this, 'Test.clerk.ListServer', {});
  }

  declare rows: readonly Choice[];
  /** Whether texts are also looked for among the ids. */
  declare findsNumbers: boolean;

  override construct({ rows, findsNumbers, ...config }: any = {}): void {
    Object.assign(this, { rows, findsNumbers });
    super.construct(config);
  }

  override getAnswer(operation: any): ResultSet {
    const { params = {}, start = 0, limit = 100 } = operation;
    const ids = params.id === undefined ? null : String(params.id).split(/, ?/);
    const text = String(params.query ?? '').toLowerCase();
    const [filter] = operation.getFilters() ?? [];
    const country = filter?.getValue() ?? params.country;
    const isFound = ({ id, name }: Choice) =>
      name.toLowerCase().startsWith(text) || (this.findsNumbers && String(id).startsWith(text));
    const found = this.rows.filter(
      (row) =>
        (ids ? ids.includes(String(row.id)) : isFound(row)) &&
        (country === undefined || row.country === country),
    );
    const records = this.getReader()
      .readRecords(found.slice(start, start + limit))
      .getRecords();
    return new ResultSet({ records, total: found.length });
  }
}

/** Keeps what is saved, and what others have changed since. */
export class OrderServer extends Server {
  static {
    define(this, 'Test.clerk.OrderServer', {});
  }

  declare rows: Record<string, any>[];

  override construct({ rows, ...config }: any = {}): void {
    this.rows = rows.map((row: object) => ({ ...row }));
    super.construct(config);
  }

  override update(operation: any): any {
    for (const record of operation.getRecords()) {
      const row = this.rows.find(({ id }) => id === record.id) ?? {};
      for (const name of Object.keys(record.modified ?? {})) {
        row[name] = record.get(name);
      }
    }
    this.fireEvent('save');
    return this.read(operation);
  }

  override getAnswer(operation: any): ResultSet {
    if (operation.allowWrite()) {
      return super.getAnswer(operation);
    }
    this.fireEvent('reload', this.rows, !operation.givenUp);
    return this.getReader().readRecords(this.rows.map((row) => ({ ...row })));
  }
}
