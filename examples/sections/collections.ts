import { Collection, Format, XTemplate } from '../../src';
import { fill, type Section } from '../section';

export const group: Section['group'] = 'Data';
export const order = 1;
export const title = 'Collections';
export const summary = 'Two thousand orders that stay filtered, sorted and grouped whatever changes.';

interface Order {
  id: number;
  customer: string;
  city: string;
  state: string;
  amount: number;
}

const pick = (list: string[], number: number) => list[number % list.length] as string;
const customers = [
  'Alder & Sons',
  'Birch Trading',
  'Cedar Works',
  'Elm Street Foods',
  'Hazel Optics',
  'Juniper',
];
const cities = ['Antwerp', 'Bergen', 'Lyon', 'Porto', 'Turin'];
const states = ['open', 'packed', 'sent', 'paid'];

const orders: Order[] = Array.from({ length: 2000 }, (_, index) => ({
  id: 10_000 + index,
  customer: pick(customers, index * 7 + (index >> 3)),
  city: pick(cities, index * 3 + (index >> 2)),
  state: pick(states, index + (index >> 4)),
  amount: ((index * 7919) % 90_000) / 10 + 20,
}));

const rows = new XTemplate(
  `<tpl for=".">
    <tpl if="heading">
      <tr class="group">
        <td colspan="4">{heading:htmlEncode} ({count})</td><td class="number">{sum:currency}</td>
      </tr>
    </tpl>
    <tpl for="items">
      <tr>
        <td>{id}</td><td>{customer:htmlEncode}</td><td>{city:htmlEncode}</td><td>{state:htmlEncode}</td>
        <td class="number">{amount:currency}</td>
      </tr>
    </tpl>
  </tpl>`,
);

export function render(host: HTMLElement) {
  const { search, sort, groupBy, body, count } = fill(
    host,
    `<div class="plain">
      <div class="plain-fields">
        <label>Customer <input name="search" type="search" placeholder="Part of the name"></label>
        <label>Sort by
          <select name="sort"><option>id<option>customer<option>city<option>amount</select>
        </label>
        <label>Group by
          <select name="groupBy"><option value="">nothing<option selected>city<option>state<option>customer</select>
        </label>
      </div>
      <div class="plain-scroll" tabindex="0">
        <table>
          <thead><tr><th>Order<th>Customer<th>City<th>State<th class="number">Amount</tr></thead>
          <tbody name="body"></tbody>
        </table>
      </div>
      <p class="plain-note" name="count" role="status"></p>
    </div>`,
  );
  const list = new Collection<Order>();
  list.add(orders);

  const show = () => {
    const groups = list.getGroups()?.items.map((each) => ({
      heading: each.getGroupKey(),
      count: each.length,
      sum: each.sum('amount'),
      items: each.items,
    }));
    body.innerHTML = rows.apply(groups ?? [{ items: list.items }]);
    count.textContent = `${Format.number(list.length, '0,000')} of ${Format.number(orders.length, '0,000')} orders`;
  };
  search.oninput = () => {
    list.setFilters({ property: 'customer', value: search.value, anyMatch: true });
    show();
  };
  sort.onchange = () => {
    list.sort(sort.value);
    show();
  };
  groupBy.onchange = () => {
    list.setGrouper(groupBy.value || null);
    show();
  };
  list.setGrouper('city');
  show();
  return () => list.destroy();
}
