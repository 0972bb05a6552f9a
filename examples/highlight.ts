const words =
  'as async await class const declare default export extends for from function if import let new null of override private return static super this true false type';

const tokens = new RegExp(
  [
    String.raw`(?<comment>\/\/.*|\/\*[^]*?\*\/)`,
    String.raw`(?<text>'(?:\\.|[^'\\\n])*'|"(?:\\.|[^"\\\n])*"|\`(?:\\.|[^\`\\])*\`)`,
    String.raw`(?<word>\b(?:${words.replaceAll(' ', '|')})\b)`,
    String.raw`(?<number>\b\d[\w.]*)`,
  ].join('|'),
  'g',
);

const encode = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');

/** Source code as markup, its comments, texts, keywords and numbers marked. */
export function highlight(code: string): string {
  let markup = '';
  let end = 0;
  for (const match of code.matchAll(tokens)) {
    const [kind] = Object.entries(match.groups ?? {}).find(([, text]) => text !== undefined) ?? [''];
    markup += `${encode(code.slice(end, match.index))}<span class="code-${kind}">${encode(match[0])}</span>`;
    end = match.index + match[0].length;
  }
  return markup + encode(code.slice(end));
}
