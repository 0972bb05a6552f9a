/** Class files for tests of the loader. */
export default {
  'script/Parent.js': () => ({
    headers: { 'Content-Type': 'text/javascript' },
    body: "Dova.define('Far.Parent', { greet: function () { return 'hello'; } });",
  }),
  script: () => ({ headers: { 'Content-Type': 'text/javascript' }, body: '' }),
};
