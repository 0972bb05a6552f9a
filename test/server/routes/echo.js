/** Answers what was sent, with the status asked for. */
export default {
  echo: async ({ method, path, query, headers, body, form }) => ({
    status: Number(query.status ?? 200),
    headers: { 'Content-Type': 'application/json' },
    body: {
      method,
      path,
      query,
      headers,
      body,
      form: headers['content-type']?.includes('form') ? await form() : undefined,
    },
  }),
};
