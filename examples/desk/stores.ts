import { define, Filter, Model, type Operation, Store } from '../../src';
import * as samples from './samples';
import './server';

/** What the desk is about. */
export class Order extends Model {
  static {
    define(this, 'Desk.Order', {
      fields: [
        { name: 'id', type: 'int' },
        'customer',
        'city',
        'email',
        { name: 'state', defaultValue: 'New' },
        { name: 'warehouse', defaultValue: 'Bremen' },
        { name: 'pieces', type: 'int' },
        { name: 'net', type: 'float' },
        { name: 'open', type: 'float' },
        { name: 'due', type: 'date' },
        { name: 'sent', type: 'date' },
        { name: 'parcels', type: 'int', defaultValue: 1 },
        { name: 'kind', defaultValue: 'parcel' },
        { name: 'several', type: 'bool' },
        { name: 'call', type: 'bool' },
        { name: 'carrier', defaultValue: 'Nordfracht' },
        'note',
        {
          name: 'search',
          persist: false,
          convert: (_given: unknown, { data }: Order) => `${data.customer} ${data.city}`,
        },
      ],
      proxy: { type: 'deskserver', data: samples.orders },
    });
  }

  /** True while the server is at it. */
  declare isSending?: boolean;
  /** What the server has against the order: messages by field, none if it hasn't answered. */
  declare errors?: Record<string, string> | null;

  getName(): string {
    return this.phantom ? 'New order' : `Order ${this.id}`;
  }

  /** Has the server keep the order or forget it, whether a list shows it or not. Answers whether it has. */
  async send(action: 'create' | 'update' | 'destroy'): Promise<boolean> {
    this.isSending = true;
    this.errors = null;
    const operation = await new Promise<Operation>((resolve) => {
      const callback = (_records: unknown, answered: Operation) => resolve(answered);
      this.getProxy()
        ?.createOperation(action, { records: [this], callback })
        .execute();
    });
    const isDone = operation.wasSuccessful();
    this.isSending = false;
    if (isDone) {
      this.set(operation.getResultSet()?.records[0] ?? {});
      this.commit();
    } else {
      this.errors = operation.getError() as Record<string, string>;
    }
    return isDone;
  }
}

/** An article in an order. */
export class Line extends Model {
  static {
    define(this, 'Desk.Line', {
      fields: ['id', 'order', 'article', 'ordered', 'inStock', 'today', 'shelf', 'picker'],
      proxy: { type: 'deskserver', data: samples.lines },
    });
  }
}

/** A page of the chosen list. */
export const orders = new Store({
  model: Order,
  pageSize: 50,
  remoteSort: true,
  remoteFilter: true,
  sorters: 'due',
});

/** Those of the order that is open. */
export const lines = new Store({ model: Line, remoteFilter: true, pageSize: 0 });

/** How many orders meet the filters. A real server would send the lists with their numbers. */
export function countOrders(filters: object[]): number {
  const tests = filters.map((each) => new Filter(each).getTest());
  const rows: object[] = Order.getProxy()?.getData();
  return rows.filter((row) => tests.every((test) => test(row))).length;
}
