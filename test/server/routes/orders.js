const orders = [
  { id: 1, customer: 'Hotel <Adler>', state: 'New', due: '2026-03-14', pieces: 4, net: 120, carrier: 3 },
  { id: 2, customer: 'Radhaus Süd', state: 'Packed', due: '2026-03-02', pieces: 1, net: 80.5 },
  { id: 3, customer: 'Weingut Lenz', state: 'New', due: '2026-03-09', pieces: 12, net: 64 },
];

const carriers = [
  { id: 3, name: 'Alpenkurier' },
  { id: 4, name: 'Nordfracht' },
];

export default {
  /** Lists carriers, by their ids or by how their names begin. */
  carriers: ({ query: { id, query = '' } }) =>
    carriers.filter((each) => (id ? String(each.id) === id : each.name.startsWith(query))),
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
