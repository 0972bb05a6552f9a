import { DataProxy, define, ResultSet, Store } from '../../src';

/** A server that answers when the test says so, in whatever order. */
export class LateServer extends DataProxy {
  static {
    define(this, 'Dova.test.LateServer', {});
  }

  declare asked: any[];
  declare rows: any[];

  override read(operation: any): any {
    this.asked ??= [];
    this.asked.push(operation);
    return operation;
  }

  /** The texts that were looked for and have no answer yet. */
  get open(): string[] {
    return (this.asked ?? []).map(({ params }) => params?.query);
  }

  private take(query?: string): any {
    const index = this.asked.findIndex(({ params }) => params?.query === query);
    return this.asked.splice(index, 1)[0];
  }

  /** Answers with the rows that begin with the text, or all of them, page by page. */
  answer(query?: string): void {
    const operation = this.take(query);
    const { start = 0, limit = 100 } = operation;
    const found = this.rows.filter(({ text }) => text.toLowerCase().startsWith((query ?? '').toLowerCase()));
    const records = this.getReader()
      .readRecords(found.slice(start, start + limit))
      .getRecords();
    operation.finish(new ResultSet({ records, total: found.length }));
  }

  fail(query?: string): void {
    this.reportFailure(this.take(query), 'no answer');
  }
}

export const towns = ['Kassandra', 'Kassel', 'Kiel', 'Köln', 'Ulm'].map((text, index) => ({
  id: index + 1,
  text,
}));

export function makeLateStore(rows: any[] = towns): { store: any; server: LateServer } {
  const server = new LateServer({ rows });
  return { store: new Store({ fields: ['id', 'text'], proxy: server as any }), server };
}
