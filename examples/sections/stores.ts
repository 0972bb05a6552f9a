import './demo.scss';
import { define, Format, Store, StringUtil } from '../../src';
import { fill, type Section } from '../section';

export const group: Section['group'] = 'Data';
export const order = 0;
export const title = 'Stores and records';
export const summary =
  'Change quantities: the store knows what has changed, keeps its order and totals, and sends only that.';

define('Shop.Item', {
  extend: 'Dova.data.Model',
  fields: [
    'id',
    { name: 'article', type: 'string' },
    { name: 'quantity', type: 'int', validators: { type: 'range', min: 1, max: 99 } },
    { name: 'price', type: 'float' },
    { name: 'shelf', type: 'string' },
  ],
});

const articles = [
  'Desk lamp',
  'Shelf board',
  'Coat rack',
  'Door stop',
  'Floor lamp',
  'Hook',
  'Drawer',
  'Mirror',
];
const data = articles.map((article, index) => ({
  id: index + 1,
  article,
  quantity: ((index * 7) % 12) + 1,
  price: 4.5 + index * 11.25,
  shelf: 'ABC'[index % 3],
}));

export function render(host: HTMLElement) {
  const { sort, shelf, body, note, revert, save, sent } = fill(
    host,
    `<div class="plain plain-stack">
      <div class="plain-fields">
        <label>Sort by <select name="sort"><option>article<option>quantity<option>price</select></label>
        <label>Shelf <select name="shelf"><option value="">all<option>A<option>B<option>C</select></label>
      </div>
      <table>
        <thead><tr><th>Article<th>Shelf<th class="number">Quantity<th class="number">Price<th class="number">Sum</tr></thead>
        <tbody name="body"></tbody>
      </table>
      <p class="plain-note" name="note" role="status"></p>
      <div class="demo-row"><button class="demo-button" name="save">Save</button><button class="demo-button" name="revert">Revert</button></div>
      <pre class="plain-output" name="sent" hidden></pre>
    </div>`,
  );
  const store = new Store({ model: 'Shop.Item', data, sorters: 'article', proxy: { type: 'memory' } });

  const show = () => {
    const rows = store.getRange().map((item: any) => {
      const { id, article, quantity, price, shelf: place } = item.data;
      const isChanged = item.isModified('quantity');
      return `<tr>
        <td>${StringUtil.htmlEncode(article)}</td><td>${StringUtil.htmlEncode(place)}</td>
        <td class="number"><input data-id="${id}" type="number" value="${quantity}" aria-label="Quantity"
          style="width: 84px${isChanged ? '; border-color: currentColor' : ''}"></td>
        <td class="number">${Format.currency(price)}</td><td class="number">${Format.currency(quantity * price)}</td>
      </tr>`;
    });
    body.innerHTML = rows.join('');
    const changes = store.getUpdatedRecords().length;
    note.textContent = `${store.sum('quantity')} pieces of ${store.getCount()} articles, ${changes} changed`;
    save.disabled = revert.disabled = !changes;
  };
  store.on({ update: show, refresh: show, filterchange: show });

  body.onchange = ({ target }: Event) => {
    const input = target as HTMLInputElement;
    const item = store.getById(Number(input.dataset.id));
    const valid = item.getField('quantity').validate(Number(input.value));
    input.setCustomValidity(valid === true ? '' : valid);
    if (input.reportValidity()) {
      item.set('quantity', input.value);
    }
  };
  sort.onchange = () => store.sort(sort.value, 'ASC');
  shelf.onchange = () =>
    store.setFilters(shelf.value ? [{ property: 'shelf', operator: '=', value: shelf.value }] : []);
  revert.onclick = () => {
    for (const item of store.getUpdatedRecords()) {
      item.reject();
    }
  };
  save.onclick = () => {
    const writer = store.getProxy().getWriter();
    const changes = store.getUpdatedRecords().map((item: any) => writer.getRecordData(item));
    sent.hidden = false;
    sent.textContent = JSON.stringify(changes, null, 2);
    store.sync();
  };
  show();
  return () => store.destroy();
}
