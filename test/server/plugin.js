import { readdirSync } from 'node:fs';

const folder = new URL('./routes/', import.meta.url);
const base = '/test-server/';

/**
 * A real HTTP server for tests, on the address of the test page. Each file of `routes/` exports functions by path,
 * (request) => answer, where an answer is a text, an object sent as JSON, or `{status, headers, body}`. A path also
 * takes what lies below its first part. The request has `method`, `url`, `path`, `query`, `headers`, the text `body`,
 * and for forms, with files or without, `form()`.
 *
 * Every route understands two entries of the query: `delay` puts the answer off by so many milliseconds, so that
 * answers can overtake each other, and `drop` cuts the connection in place of an answer.
 */
export function testServer() {
  return {
    name: 'dova-test-server',
    async configureServer(server) {
      const routes = new Map();
      for (const file of readdirSync(folder).filter((name) => name.endsWith('.js'))) {
        const { default: handlers } = await import(new URL(file, folder).href);
        for (const [path, handler] of Object.entries(handlers)) {
          routes.set(path, handler);
        }
      }
      server.middlewares.use((request, response, next) => {
        if (request.url?.startsWith(base)) {
          answer(routes, request, response).catch((error) => {
            response.statusCode = 500;
            response.end(String(error?.stack ?? error));
          });
        } else {
          next();
        }
      });
    },
  };
}

async function answer(routes, message, response) {
  const request = await read(message);
  const { path, query } = request;
  if (query.delay) {
    await new Promise((resolve) => setTimeout(resolve, Number(query.delay)));
  }
  if ('drop' in query) {
    message.socket.destroy();
    return;
  }
  const handler = routes.get(path) ?? routes.get(path.split('/')[0]);
  const result = handler ? await handler(request) : { status: 404, body: `No route ${path}` };
  const { status = 200, headers = {}, body } = result?.status || result?.headers ? result : { body: result };
  const isText = typeof body === 'string';
  response.statusCode = status;
  response.setHeader('Content-Type', isText ? 'text/plain; charset=utf-8' : 'application/json');
  for (const [name, value] of Object.entries(headers)) {
    response.setHeader(name, value);
  }
  response.end(isText ? body : JSON.stringify(body ?? null));
}

async function read(message) {
  const url = new URL(message.url, 'http://localhost');
  const chunks = [];
  for await (const chunk of message) {
    chunks.push(chunk);
  }
  const bytes = Buffer.concat(chunks);
  const { method, headers } = message;
  return {
    method,
    url,
    path: url.pathname.slice(base.length),
    query: Object.fromEntries(url.searchParams),
    headers,
    body: bytes.toString('utf8'),
    form: () => readForm(bytes, headers['content-type']),
  };
}

/** A form's entries by name; a file is told by its name, type and text. */
async function readForm(bytes, type = '') {
  const form = await new Response(bytes, { headers: { 'Content-Type': type } }).formData();
  const entries = {};
  for (const [name, value] of form) {
    entries[name] =
      typeof value === 'string' ? value : { name: value.name, type: value.type, text: await value.text() };
  }
  return entries;
}
