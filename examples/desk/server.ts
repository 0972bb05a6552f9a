import { define, Memory, type Operation, ResultSet } from '../../src';

/** How the server is today. People choose it in the menu "Server". */
export const server = { mood: 'well' as keyof typeof moods };

export const moods = {
  well: 'Answers',
  slow: 'Is slow',
  strict: 'Refuses changes',
  away: 'Is away',
};

type Row = Record<string, any>;

/** Plays the server in this page. A real one takes its place by `{ type: 'ajax', url: '/orders' }`. */
export class DeskServer extends Memory {
  static {
    define(this, 'Desk.Server', {
      alias: 'proxy.deskserver',
      isSynchronous: false,
      config: { enablePaging: true },
    });
  }

  override read(operation: Operation) {
    return this.answer(operation, () => super.read(operation));
  }

  override create(operation: Operation) {
    return this.write(operation, (rows, sent) => {
      const id = Math.max(...rows.map((row) => row['id'])) + 1;
      return [...rows, ...sent.map((row, index) => ({ ...row, id: row['id'] > 0 ? row['id'] : id + index }))];
    });
  }

  override update(operation: Operation) {
    return this.write(operation, (rows, sent) => {
      const byId = new Map(sent.map((row) => [row['id'], row]));
      return rows.map((row) => byId.get(row['id']) ?? row);
    });
  }

  override erase(operation: Operation) {
    return this.write(operation, (rows, sent) => {
      const ids = new Set(sent.map(({ id }) => id));
      return rows.filter(({ id }) => !ids.has(id));
    });
  }

  private write(operation: Operation, change: (rows: Row[], sent: Row[]) => Row[]) {
    const sent: Row[] = operation.getRecords().map(({ data }: { data: Row }) => ({ ...data }));
    return this.answer(operation, () => {
      if (server.mood === 'strict') {
        this.reportFailure(operation, {
          email: 'Mail to this address comes back.',
          parcels: 'The van has room for one more.',
        });
        return;
      }
      const rows = change(this.getData(), sent);
      this.setData(rows);
      operation.finish(
        new ResultSet({ records: operation.action === 'create' ? rows.slice(-sent.length) : [] }),
      );
    });
  }

  /** Answers after a while, if at all. */
  private answer(operation: Operation, respond: () => void): Operation {
    setTimeout(
      () => {
        if (server.mood === 'away') {
          this.reportFailure(operation, {});
        } else if (!operation.aborted) {
          respond();
        }
      },
      server.mood === 'slow' ? 2500 : 150,
    );
    return operation;
  }
}

declare module '../../src/data/types' {
  interface Proxies {
    deskserver: Proxies['memory'];
  }
}
