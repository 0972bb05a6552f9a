import { readdirSync } from 'node:fs';

const folder = new URL('./routes/', import.meta.url);
const base = '/test-server/';

/**
 * A real HTTP server for tests, on the address of the test page. Each file of `routes/` exports, by path, functions
 * (request) => answer, where the request has `method`, `url`, `headers`, `query` and `body`, and the answer is a text,
 * an object sent as JSON, or `{status, headers, body}`. A number in the query's `delay` puts the answer off.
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
  const url = new URL(message.url, 'http://localhost');
  const chunks = [];
  for await (const chunk of message) {
    chunks.push(chunk);
  }
  const request = {
    method: message.method,
    url,
    path: url.pathname.slice(base.length),
    query: Object.fromEntries(url.searchParams),
    headers: message.headers,
    body: Buffer.concat(chunks).toString('utf8'),
  };
  const handler = routes.get(request.path) ?? routes.get(request.path.split('/')[0]);
  const delay = Number(request.query.delay ?? 0);
  if (delay) {
    await new Promise((resolve) => setTimeout(resolve, delay));
  }
  const result = handler ? await handler(request) : { status: 404, body: `No route ${request.path}` };
  const { status = 200, headers = {}, body } = result?.status || result?.headers ? result : { body: result };
  response.statusCode = status;
  const isText = typeof body === 'string';
  response.setHeader('Content-Type', isText ? 'text/plain; charset=utf-8' : 'application/json');
  for (const [name, value] of Object.entries(headers)) {
    response.setHeader(name, value);
  }
  response.end(isText ? body : JSON.stringify(body ?? null));
}
