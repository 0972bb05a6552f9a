import { define, Filter, Model, type Operation, Store } from '../../src';
import * as samples from './samples';
import './server';

export const states = ['New', 'Picking', 'Packed', 'Waiting', 'Sent'];

/** What the desk is about. */
export class Order extends Model {
  static {
    define(this, 'Desk.Order', {
      fields: [
        { name: 'id', type: 'int' },
        'customer',
        'city',
        'email',
        'reference',
        { name: 'state', defaultValue: 'New' },
        { name: 'warehouse', defaultValue: 'Bremen' },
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
      ],
      proxy: { type: 'deskserver', data: samples.orders },
    });
  }

  /** True while the server is at it. Nobody changes the order then. */
  declare isSending?: boolean;
  /** What the server has against the order: messages by field, none if it hasn't answered. */
  declare errors?: Record<string, string> | null;

  getName(): string {
    return this.phantom ? 'New order' : `Order ${this.id}`;
  }

  /** Whether it says who gets it. */
  isComplete(): boolean {
    const { customer, city, email } = this.data;
    return !!customer && !!city && !!email;
  }

  save(): Promise<boolean> {
    return this.send(this.phantom ? 'create' : 'update');
  }

  /** Has the server keep the order or forget it. Answers whether it has. */
  async send(action: 'create' | 'update' | 'destroy'): Promise<boolean> {
    this.isSending = true;
    this.errors = null;
    const operation = await new Promise<Operation>((resolve) => {
      const callback = (_records: unknown, answered: Operation) => resolve(answered);
      this.getProxy()
        ?.createOperation(action, { records: [this], callback })
        .execute();
    });
    this.isSending = false;
    if (operation.wasSuccessful()) {
      this.set(operation.getResultSet()?.records[0] ?? {});
      this.commit();
      return true;
    }
    this.errors = operation.getError() as Record<string, string>;
    return false;
  }
}

/** An article in an order. */
export class Line extends Model {
  static {
    define(this, 'Desk.Line', {
      fields: [
        'id',
        'order',
        'article',
        { name: 'ordered', type: 'int' },
        { name: 'inStock', type: 'int' },
        { name: 'today', type: 'int', allowNull: true },
        'shelf',
        'picker',
      ],
      proxy: { type: 'deskserver', data: samples.lines },
    });
  }
}

/** All orders. Lists, groups and sums are made of them here, so that a change shows everywhere at once. */
export const orders = new Store({
  model: Order,
  pageSize: 0,
  groupField: 'customer',
  sorters: 'due',
  trackRemoved: false,
});

/** Those of the order that is open. */
export const lines = new Store({ model: Line, remoteFilter: true, pageSize: 0 });

export const getAllOrders = () => orders.getAll().getRange() as Order[];
export const getChangedOrders = () => orders.getRejectRecords() as Order[];

/** Tells whether an order meets some filters. */
export function toTest(filters: object[]): (order: Order) => boolean {
  const tests = filters.map((each) => new Filter(each).getTest());
  return ({ data }) => tests.every((test) => test(data));
}
