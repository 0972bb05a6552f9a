/** Thirty rows that can be paged, sorted, filtered and written. */
const rows = Array.from({ length: 30 }, (_, index) => ({
  id: index + 1,
  name: `name ${(index * 7) % 30}`,
  due: `2026-02-${String((index % 28) + 1).padStart(2, '0')}`,
}));
/**
 * Ids for new rows count up from 101, clear of the thirty that exist. Written rows are only
 * answered, not stored.
 */
let lastId = 100;

function select({ start = 0, limit = rows.length, sort, filter }) {
  const filters = filter ? JSON.parse(filter) : [];
  // The query may bring a list of sorters, but only the first one counts.
  const [sorter] = sort ? JSON.parse(sort) : [];
  const found = rows.filter((row) =>
    filters.every(({ property, value }) => String(row[property]).includes(value)),
  );
  if (sorter) {
    const { property, direction } = sorter;
    found.sort((a, b) => (a[property] > b[property] ? 1 : -1) * (direction === 'DESC' ? -1 : 1));
  }
  // The total counts what the filters let through, before paging. Start and limit arrive as texts,
  // hence the numbers: 10 and 5 give the ids 11 to 15 of a total of 30, where joined texts would
  // end the page at 105.
  return { total: found.length, rows: found.slice(Number(start), Number(start) + Number(limit)) };
}

const toXml = ({ total, rows: list }) =>
  `<answer total="${total}">${list.map(({ id, name }) => `<row id="${id}"><who><name>${name}</name></who></row>`).join('')}</answer>`;

export default {
  'data/rows': ({ method, query, body }) => {
    if (query.refuse) {
      return { success: false, message: 'closed today', rows: [{ id: 1 }] };
    }
    if (query.status) {
      return { status: Number(query.status), body: 'no' };
    }
    if (query.garbled) {
      return 'not json {';
    }
    if (method === 'GET') {
      return { success: true, ...select(query) };
    }
    // The body holds one record or a list of them, and flat() makes a list of either.
    const written = [JSON.parse(body)].flat();
    return {
      success: true,
      written,
      rows: written.map((row) => ({ id: row.id ?? ++lastId, name: `${row.name}!` })),
    };
  },
  'data/xml': ({ method, query, body }) => ({
    headers: { 'Content-Type': 'text/xml' },
    body: method === 'GET' ? toXml(select(query)) : `<answer>${body}</answer>`,
  }),
  'data/script': ({ query }) => {
    // The script calls the function that the query names and hands it the other parameters, so
    // that a test sees what was sent.
    const { callback, ...params } = query;
    return {
      headers: { 'Content-Type': 'text/javascript' },
      body: `${callback}(${JSON.stringify({ rows: [{ id: 1, params }] })});`,
    };
  },
};
