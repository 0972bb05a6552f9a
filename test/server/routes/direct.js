/** A small server of remote methods: it answers calls by name, one or several in a request. */
let attempts = 0;

const methods = {
  add: ([a, b]) => ({ result: a + b }),
  who: (data) => ({ result: data }),
  fails: () => ({ type: 'exception', message: 'no' }),
  none: () => null,
};

/**
 * The event is spread last, so that the type of an exception replaces rpc. A method that gives
 * null has no event, and the caller filters it out.
 */
const answer = ({ tid, action, method, data }) => {
  const event = methods[method](data);
  return event && { type: 'rpc', tid, action, method, ...event };
};

export default {
  direct({ body, query, headers }) {
    // Counts flaky requests alone, and on through all tests: the first and third fail, the second
    // and fourth succeed.
    if (query.flaky && attempts++ % 2 === 0) {
      return { status: 500, body: '' };
    }
    if (query.garbled) {
      return 'not json {';
    }
    if (headers['content-type']?.startsWith('application/x-www')) {
      const fields = Object.fromEntries(new URLSearchParams(body));
      return { type: 'rpc', tid: fields.dovaTID, result: fields };
    }
    const calls = JSON.parse(body);
    const events = [calls].flat().map(answer).filter(Boolean);
    // The size of the batch includes calls that have no event.
    return events.map((event) => ({ ...event, batch: [calls].flat().length }));
  },
  poll: ({ query }) => (query.quiet ? [] : { type: 'event', name: 'news', data: 5 }),
};
