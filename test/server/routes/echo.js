/** Answers what was sent, with the status asked for. */
export default {
  echo: ({ method, path, query, headers, body }) => ({
    status: Number(query.status ?? 200),
    headers: { 'Content-Type': 'application/json' },
    body: { method, path, query, headers, body },
  }),
};
