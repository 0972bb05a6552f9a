import { GridPanel, Store, StringUtil } from '../src';
import { compare } from './compare';

const texts = ['name', 'city', 'street', 'mail', 'state', 'country'];
const numbers = ['count', 'net', 'tax', 'open'];
const fields = [...texts, ...numbers];
const rows = Array.from(
  { length: 10_000 },
  (_, id): Record<string, any> => ({
    id,
    ...Object.fromEntries(fields.map((name, index) => [name, index < 6 ? `${name} ${id}` : id * index])),
  }),
);
const store: any = new Store({ fields: ['id', ...fields], data: rows });

/** Markup around a text, as renderers write it. */
const mark = (value: string) => `<b class="mark">${StringUtil.htmlEncode(value)}</b>`;
const quote = (text: string) => (/["\t\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);

for (const [name, renderer] of [
  ['texts', null],
  ['markup', mark],
] as const) {
  const grid: any = new GridPanel({
    renderTo: document.body,
    store,
    width: 900,
    height: 600,
    columns: [
      ...texts.map((dataIndex) => ({ text: dataIndex, dataIndex, width: 90, ...(renderer && { renderer }) })),
      ...numbers.map((dataIndex) => ({
        ...{ wtype: 'numbercolumn' as const, text: dataIndex, dataIndex, width: 90 },
      })),
    ],
    selModel: { type: 'spreadsheet' },
    plugins: [{ ptype: 'clipboard' }],
  });
  grid.getSelectionModel().selectAll();
  const [clipboard] = grid.plugins;
  compare(`10,000 x 10 cells copied, ${name} and numbers`, {
    ours: () => clipboard.getData(false, 'text'),
    reference: () =>
      rows
        .map((row) =>
          fields
            .map((field, index) => quote(index < 6 ? String(row[field]) : row[field].toFixed(2)))
            .join('\t'),
        )
        .join('\n'),
    rounds: 9,
  });
  grid.destroy();
}
store.destroy();
