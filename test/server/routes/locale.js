import { filesOfPack } from '../../../tools/packs.js';

export default {
  /** A page in a character set of old, with the framework and the script that `file` names of the pack `code`. */
  'locale-page': ({ query: { code, file } }) => ({
    headers: { 'Content-Type': 'text/html; charset=windows-1252' },
    body: `<!doctype html>
      <script type="module" src="/src/global.ts"></script>
      <script defer src="/test-server/locale-script?code=${code}&file=${file}"></script>
      <body></body>`,
  }),
  'locale-script': async ({ query: { code, file } }) => ({
    headers: { 'Content-Type': 'text/javascript' },
    body: (await filesOfPack(code))[file],
  }),
};
