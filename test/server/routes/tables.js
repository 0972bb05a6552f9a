/**
 * A table as most servers have them: each row has an address of its own, and comes alone, where a list has something
 * around it.
 */
function makeTable(rows, toList) {
  let lastId = rows.length;
  return ({ method, path, body }) => {
    const values = body ? JSON.parse(body) : {};
    const id = path.split('/')[1] || values.id;
    const row = rows.find((each) => String(each.id) === String(id));
    if (method === 'POST') {
      return { status: 201, body: rows[rows.push({ ...values, id: ++lastId, version: 1 }) - 1] };
    }
    if (id !== undefined && !row) {
      return { status: 404, body: 'No such row' };
    }
    if (method === 'DELETE') {
      rows.splice(rows.indexOf(row), 1);
      return { status: 204, body: '' };
    }
    return method === 'GET' ? toList(rows) : Object.assign(row, values, { version: row.version + 1 });
  };
}

const makeRows = (names, more) =>
  names.map((name, index) => ({ id: index + 1, version: 1, ...more(name, index) }));

export default {
  parcels: makeTable(
    makeRows(['Hotel Adler', 'Weingut Lenz', 'Radhaus Süd'], (customer) => ({ customer, state: 'New' })),
    (rows) => ({ count: rows.length, results: rows }),
  ),
  folders: makeTable(
    makeRows(['2026', 'January', 'Notes'], (text, index) => ({ text, parent_id: index === 1 ? 1 : null })),
    (rows) => rows,
  ),
};
