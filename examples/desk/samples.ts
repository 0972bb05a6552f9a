import { DateUtil } from '../../src';

/** What the server keeps. The orders look random and are always the same, but for their dates. */

export const carriers = ['Alpenkurier', 'Nordfracht', 'Stadtbote', 'Own van'];
export const warehouses = ['Bremen', 'Kassel', 'Trier'];

export const customers = [
  { customer: 'Brinkmann Elektro', city: 'Münster', email: 'einkauf@brinkmann-elektro.de' },
  { customer: 'Hotel Adler', city: 'Konstanz', email: 'kueche@hotel-adler.de' },
  { customer: 'Kita Sonnenhof', city: 'Bremen', email: 'leitung@kita-sonnenhof.de' },
  { customer: 'Praxis Dr. Yilmaz', city: 'Kassel', email: 'empfang@praxis-yilmaz.de' },
  { customer: 'Radhaus Süd', city: 'Freiburg', email: 'laden@radhaus-sued.de' },
  { customer: 'Tischlerei Voss', city: 'Husum', email: 'post@tischlerei-voss.de' },
  { customer: 'Weingut Lenz', city: 'Trier', email: 'hof@weingut-lenz.de' },
];

const articles = [
  { article: 'Floor lamp, black', price: 129, inStock: 4, shelf: 'C 14' },
  { article: 'Desk lamp, brass', price: 48.9, inStock: 48, shelf: 'C 11' },
  { article: 'Coat rack, oak', price: 89, inStock: 9, shelf: 'A 02' },
  { article: 'Door stop, felt', price: 4.2, inStock: 310, shelf: 'D 07' },
  { article: 'Shelf board 80 cm', price: 12.4, inStock: 22, shelf: 'B 19' },
];
const pickers = ['Jonas Petersen', 'Aylin Demir', null];
const references = ['Spring fair', 'Reception', 'Second floor', 'Workshop', 'Showroom'];
const notes = ['Gate 4, before 10:00.', 'Ring twice, the bell is faint.', '', ''];

const at = <T>(list: readonly T[], index: number) => list[index % list.length] as T;

export const daysFromToday = (days: number) => DateUtil.add(DateUtil.clearTime(new Date()), 'd', days);

const first = 18_619;
const count = 1874;

export const lines = Array.from({ length: count }, (_, index) =>
  Array.from({ length: 1 + ((index * 3) % 5) }, (_line, place) => ({
    id: (first + index) * 10 + place,
    order: first + index,
    ...at(articles, index * 2 + place),
    ordered: 1 + ((index * 7 + place * 5) % 12),
    today: null,
    picker: at(pickers, index + place),
  })),
).flat();

const linesByOrder = Map.groupBy(lines, ({ order }) => order);

/** The newest ones are new, those before them are in the warehouse, and all others have been sent. */
export const orders = Array.from({ length: count }, (_, index) => {
  const age = count - index;
  const own = linesByOrder.get(first + index) ?? [];
  const net = own.reduce((sum, { ordered, price }) => sum + ordered * price, 0);
  const isSent = age > 76;
  // They send 61 a day.
  const day = Math.floor((76 - age) / 61) + 1;
  return {
    id: first + index,
    ...at(customers, index * 5),
    state: isSent ? 'Sent' : age <= 32 ? 'New' : at(['Picking', 'Packed', 'Waiting'], index * 7),
    warehouse: at(warehouses, index * 5),
    reference: at(references, index * 3),
    net,
    open: at([net, 0, net / 2], index),
    due: daysFromToday(isSent ? day : (index * 11) % 8),
    sent: isSent ? daysFromToday(day) : null,
    parcels: 1 + (index % 4),
    kind: at(['parcel', 'parcel', 'freight'], index),
    several: index % 3 === 0,
    call: index % 5 === 0,
    carrier: at(carriers, index * 3),
    note: at(notes, index),
  };
});
