import { readFileSync } from 'node:fs';

/** Requests and answers of the guide: an `http` block, and the `json` block behind it. */
function readExchanges() {
  const guide = readFileSync(new URL('../../../docs/servers.md', import.meta.url), 'utf8');
  return [...guide.matchAll(/```http\n(\w+) (\S.*)\n(?:(.*)\n)?```\n\n```json\n(.*)\n```/g)].map(
    ([, method, address, body = '', answer]) => ({ method, address, body, answer: JSON.parse(answer) }),
  );
}

const asked = new Set();

/** A body as it is compared: the objects in JSON, else the text with its signs. */
function normalise(text) {
  try {
    return JSON.stringify(JSON.parse(text));
  } catch {
    return decodeURIComponent(text.replaceAll('+', ' '));
  }
}

/** Answers what the guide to servers says, to nothing but the requests that it shows. */
export default {
  servers: ({ method, path, url, body }) => {
    const exchanges = readExchanges();
    if (path === 'servers/never-asked') {
      return exchanges.map((each) => `${each.method} ${each.address}`).filter((each) => !asked.has(each));
    }
    url.searchParams.delete('_dc');
    const address = normalise(`${path.replace('servers', '')}${url.search}`);
    const found = exchanges.find(
      (each) =>
        each.method === method && each.address === address && normalise(each.body) === normalise(body),
    );
    if (!found) {
      return { status: 404, body: `The guide doesn't know ${method} ${address} ${body}` };
    }
    asked.add(`${found.method} ${found.address}`);
    return found.answer;
  },
};
