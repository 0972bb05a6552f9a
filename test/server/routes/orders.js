const orders = [
  { id: 1, customer: 'Hotel <Adler>', state: 'New', due: '2026-03-14', pieces: 4, net: 120, carrier: 3 },
  { id: 2, customer: 'Radhaus Süd', state: 'Packed', due: '2026-03-02', pieces: 1, net: 80.5 },
  { id: 3, customer: 'Weingut Lenz', state: 'New', due: '2026-03-09', pieces: 12, net: 64 },
];

const carriers = [
  { id: 3, name: 'Alpenkurier' },
  { id: 4, name: 'Nordfracht' },
];

const articles = [
  { id: 7, name: 'Lamp', price: 12.5 },
  { id: 8, name: 'Bulb', price: 2 },
];

/** Lists rows by their ids or by how their names begin. */
const list =
  (rows) =>
  ({ query: { id, query = '' } }) =>
    rows.filter((each) => (id ? String(each.id) === id : each.name.startsWith(query)));

export default {
  articles: list(articles),
  carriers: list(carriers),
  /** Lists orders, and takes changes of all but those without a customer. */
  orders: ({ method, body }) => {
    if (method === 'GET') {
      return { orders };
    }
    const sent = [JSON.parse(body)].flat();
    return sent.some(({ customer }) => customer === '')
      ? { success: false, message: 'Who gets it?' }
      : { success: true, orders: sent };
  },
};
