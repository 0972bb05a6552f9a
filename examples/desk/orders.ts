export interface Order {
  number: number;
  customer: string;
  city: string;
  article: string;
  quantity: number;
  price: number;
  due: string;
  state: 'new' | 'picking' | 'packed' | 'sent';
}

const customers = [
  ['Brinkmann Elektro', 'Münster'],
  ['Hotel Adler', 'Konstanz'],
  ['Kita Sonnenhof', 'Bremen'],
  ['Praxis Dr. Yilmaz', 'Kassel'],
  ['Tischlerei Voss', 'Husum'],
  ['Weingut Lenz', 'Trier'],
  ['Radhaus Süd', 'Freiburg'],
] as const;
const articles = [
  ['Desk lamp, brass', 48.9],
  ['Shelf board 80 cm', 12.4],
  ['Coat rack, oak', 89],
  ['Door stop, felt', 4.2],
  ['Floor lamp, black', 129],
] as const;
const states = ['new', 'picking', 'packed', 'sent'] as const;

/** Forty orders that look random and are always the same. */
export const orders: Order[] = Array.from({ length: 40 }, (_, index) => {
  const [customer, city] = customers[(index * 5) % customers.length] as (typeof customers)[number];
  const [article, price] = articles[(index * 3) % articles.length] as (typeof articles)[number];
  return {
    number: 20417 + index,
    customer,
    city,
    article,
    quantity: ((index * 7) % 24) + 1,
    price,
    due: `2026-0${(index % 9) + 1}-${String(((index * 11) % 27) + 1).padStart(2, '0')}`,
    state: states[(index * 3) % states.length] as Order['state'],
  };
});
