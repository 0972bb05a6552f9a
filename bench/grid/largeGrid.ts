/*
 * Supplies the large data set, the grid that shows it and a text comparison, so that several
 * benchmarks measure the same thing.
 */
import { GridPanel } from '../../src';
import type { Row } from './handMade';

export const count = 100_000;
export const fields = [
  'id',
  'name',
  'city',
  'street',
  'mail',
  'state',
  'due',
  'amount',
  'net',
  'tax',
] as const;
export const columnWidth = 90;

/**
 * Each call makes new objects, so a caller can change its rows without touching another's. The id
 * equals the index, which the hand-made table needs to find a row by id. As 7,919 shares no factor
 * with count, the names are all different but out of order: id 1 gets 7919 and id 13 gets 2947.
 * Amounts run from 0 to 96 and repeat.
 */
export const makeRows = (): Row[] =>
  Array.from({ length: count }, (_, id) => ({
    id,
    name: `name ${(id * 7919) % count}`,
    city: `city ${id % 50}`,
    street: `street ${id}`,
    mail: `mail${id}@example.org`,
    state: id % 7,
    due: `2030-0${1 + (id % 9)}-1${id % 9}`,
    amount: (id * 31) % 97,
    net: id * 3,
    tax: id % 19,
  }));

export const makeGrid = (store: any, names: readonly string[] = fields): any =>
  new GridPanel({
    renderTo: document.body,
    store,
    width: 920,
    height: 600,
    columns: names.map((dataIndex) => ({ text: dataIndex, dataIndex, width: columnWidth })),
  });

export const textOrder = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);
