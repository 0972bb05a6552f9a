import { define } from '../../src/core';
import { Reader } from '../../src/data';
import { compare, retained } from '../compare';

const count = 100_000;
const Order: any = define(null, {
  extend: 'Dova.data.Model',
  fields: [
    { name: 'id', type: 'int' },
    { name: 'customer', type: 'string' },
    { name: 'amount', type: 'float' },
    { name: 'paid', type: 'bool' },
    { name: 'due', type: 'date', dateFormat: 'Y-m-d' },
    'note',
  ],
});
const text = JSON.stringify(
  Array.from({ length: count }, (_, id) => ({
    id,
    customer: `customer ${id % 500}`,
    amount: id / 4,
    paid: id % 2 === 0,
    due: `2026-02-${String((id % 28) + 1).padStart(2, '0')}`,
    note: null,
  })),
);
const reader = Reader.create({ type: 'json', model: Order });
const read = () => reader.read({ responseText: text }).records;
const readByHand = () => {
  const rows = JSON.parse(text);
  for (const row of rows) {
    const [year, month, day] = row.due.split('-');
    row.due = new Date(Number(year), Number(month) - 1, Number(day));
  }
  return rows;
};

compare('read 100,000 records with dates from an answer', {
  ours: read,
  reference: readByHand,
  rounds: 7,
  aim: 3,
});
// From here on all of them are there, as after a look at each.
const readAll = () => [...read()];
const records = readAll();
const rows = readByHand();
compare('add up a field of them', {
  ours: () => records.reduce((sum, record) => sum + record.get('amount'), 0),
  reference: () => rows.reduce((sum: number, row: any) => sum + row.amount, 0),
});
let round = 0;
compare('change a field of each', {
  ours() {
    round++;
    for (const record of records) {
      record.set('note', round);
    }
  },
  reference() {
    round++;
    for (const row of rows) {
      row.before ??= { note: row.note };
      row.note = round;
    }
  },
  rounds: 7,
});
const held = [retained(readAll), retained(readByHand)].map((size) => size / 1024);
console.log(`  held by the records: ${held[0]?.toFixed(1)} MB, by plain rows ${held[1]?.toFixed(1)} MB`);
