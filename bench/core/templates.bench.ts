import { XTemplate } from '../../src/core';
import { compare } from '../compare';

const columns = Array.from({ length: 20 }, (_, i) => `c${i}`);
const rows = Array.from({ length: 1000 }, (_, r) =>
  Object.fromEntries(columns.map((name, c) => [name, r * c])),
);
const template = new XTemplate(
  '<tpl for=".">',
  '<tr class="row">',
  columns.map((name) => `<td class="cell">{${name}}</td>`).join(''),
  '</tr></tpl>',
);

compare('1,000 rows of 20 cells through a template', {
  ours: () => template.applyOut(rows, []).join(''),
  reference() {
    const out: unknown[] = [];
    for (const row of rows) {
      out.push('<tr class="row">');
      for (const name of columns) {
        out.push('<td class="cell">', row[name], '</td>');
      }
      out.push('</tr>');
    }
    return out.join('');
  },
  aim: 2,
});
