/** Takes a form and answers what came, or what the query says. */
export default {
  form: async ({ method, query, headers, body }) => {
    const type = headers['content-type'] ?? '';
    const { status, answer } = query;
    // What the query asks for goes back without a look at the form, with status 200 if only an
    // answer is given.
    if (status || answer) {
      return { status: Number(status ?? 200), body: answer ? JSON.parse(answer) : '' };
    }
    const form = type.includes('form')
      ? await new Response(body, { headers: { 'Content-Type': type } }).formData()
      : [];
    // A file is told by its name alone; a text has no such property and stands for itself.
    const pairs = [...form].map(([name, value]) => [name, value.name ?? value]);
    return {
      success: true,
      data: query,
      method,
      type: type.split(';')[0],
      sent: type.includes('json') ? JSON.parse(body) : pairs,
    };
  },
};
