import { Panel, Store } from '../../../src';
import { type Manners, Server } from './Server';

/** Answers a number from 0 up to one below the argument. */
export type Random = (below: number) => number;

/** One of the values; nothing if there are none. */
export const pick = <T>(random: Random, values: readonly T[]): T => values[random(values.length || 1)] as T;

const withIds = (names: string[]) => names.map((name, index) => ({ id: index + 1, name }));

export const carriers = withIds(['Arndt', 'Arnold', 'Brandt', 'Brauer', 'Conrad', 'Dorn', 'Eberle', 'Falke']);
export const insurers = withIds(['Allianz', 'Alte Post', 'Barmer', 'Concordia', 'Debeka', 'Ergo']);
export const countries = [
  { id: 'at', name: 'Austria' },
  { id: 'de', name: 'Germany' },
  { id: 'it', name: 'Italy' },
];
export const cities = [
  { id: 'w', name: 'Wien', country: 'at' },
  { id: 'g', name: 'Graz', country: 'at' },
  { id: 'b', name: 'Berlin', country: 'de' },
  { id: 'u', name: 'Ulm', country: 'de' },
  { id: 'k', name: 'Kiel', country: 'de' },
  { id: 'r', name: 'Roma', country: 'it' },
  { id: 'm', name: 'Milano', country: 'it' },
];

export const kinds = ['offer', 'order', 'return'];

const makeOrders = () =>
  Array.from({ length: 6 }, (_, index) => {
    const city = cities[(index * 3) % cities.length];
    return {
      id: index + 1,
      customer: `Customer ${index + 1}`,
      note: `note ${index + 1}`,
      pieces: 10 + index,
      net: index + 0.5,
      due: new Date(2026, 2, 10 + index),
      // The day of all times.
      at: new Date(2008, 0, 1, 8 + index, 30),
      paid: index % 2 === 0,
      kind: kinds[index % kinds.length],
      carrier: 1 + index,
      insurer: 6 - index,
      country: city?.country,
      city: city?.id,
    };
  });

const manners: Record<string, Manners> = {
  quick: { delays: [0, 3], failing: 0, silent: 0 },
  late: { delays: [20, 400], failing: 0, silent: 0 },
  slow: { delays: [300, 1500], failing: 0, silent: 0 },
  failing: { delays: [20, 400], failing: 6, silent: 0 },
  silent: { delays: [20, 400], failing: 0, silent: 8 },
};

const chooser = { wtype: 'combobox', valueField: 'id', displayField: 'name' };

/** The fields of the form, and whose answers they wait for. */
function makeFields(random: Random, servers: Server[]): Record<string, any> {
  const remote = (proxy: any) => ({
    ...chooser,
    store: { fields: ['id', 'name'], proxy },
    autoLoadOnValue: true,
  });
  const [carrierServer, insurerServer] = servers;
  const cityStore = new Store({ fields: ['id', 'name', 'country'], data: cities });
  const local = { ...chooser, queryMode: 'local', forceSelection: true };
  const filterCities = (_field: any, value: any) =>
    cityStore.filter({ id: 'country', property: 'country', value } as any);
  const fields: Record<string, any> = {
    customer: { wtype: 'textfield' },
    note: { wtype: 'textarea', height: 50 },
    pieces: { wtype: 'numberfield', allowDecimals: false },
    net: { wtype: 'numberfield' },
    due: { wtype: 'datefield' },
    at: { wtype: 'timefield' },
    paid: { wtype: 'checkbox', inputValue: true, uncheckedValue: false },
    kind: {
      wtype: 'radiogroup',
      simpleValue: true,
      items: kinds.map((kind) => ({ boxLabel: kind, inputValue: kind })),
    },
    carrier: { ...remote(carrierServer), forceSelection: !random(3) },
    insurer: { ...remote(insurerServer), forceSelection: true },
    country: {
      ...local,
      store: { fields: ['id', 'name'], data: countries },
      listeners: { change: filterCities },
    },
    city: { ...local, store: cityStore },
  };
  const wanted = import.meta.env.VITE_FIELDS?.split(',');
  for (const name of Object.keys(fields)) {
    if (wanted ? !wanted.includes(name) : !random(3) && name !== 'city') {
      delete fields[name];
    }
  }
  if (!fields['country']) {
    delete fields['city'];
  }
  return fields;
}

/** Orders in a grid, and a form with some of their fields, bound to the selected one or filled with it. */
export function makeScreen(random: Random) {
  const isBound = random(4) > 0;
  const enterGoesOn = !random(4);
  const manner = pick(random, ['quick', 'late', 'late', 'slow', 'failing', 'silent']);
  const servers: any[] = [carriers, insurers].map(
    (rows) => new Server({ rows, manners: manners[manner], random } as any),
  );
  const fields = makeFields(random, servers);
  const allowNull = !random(3);
  const store: any = new Store({
    fields: [
      { name: 'id', type: 'int' },
      { name: 'customer', type: 'string' },
      { name: 'note', type: 'string' },
      { name: 'pieces', type: 'int' },
      { name: 'net', type: 'float' },
      { name: 'due', type: 'date' },
      { name: 'at', type: 'date' },
      { name: 'paid', type: 'bool' },
      { name: 'kind', type: 'string' },
      { name: 'carrier', type: 'int', allowNull },
      { name: 'insurer', type: 'int', allowNull: true },
      { name: 'country', type: 'string' },
      { name: 'city', type: 'string', allowNull: true },
    ],
    data: makeOrders(),
  });
  const panel: any = new Panel({
    renderTo: document.body,
    width: 900,
    height: 600,
    layout: 'border',
    viewModel: true,
    items: [
      {
        region: 'center',
        wtype: 'grid',
        reference: 'orders',
        store,
        columns: [
          { text: 'No.', dataIndex: 'id', width: 60 },
          { text: 'Customer', dataIndex: 'customer', flex: 1 },
        ],
      },
      {
        region: 'east',
        wtype: 'form',
        width: 400,
        bodyPadding: 8,
        defaults: { anchor: '100%' },
        items: Object.entries(fields).map(([name, field]) => ({
          name,
          fieldLabel: name,
          ...(isBound ? { bind: `{orders.selection.${name}}` } : {}),
          ...field,
        })),
        tbar: [{ text: 'Save', itemId: 'save' }],
      },
    ],
  } as any);
  const about = [isBound ? 'bound' : 'loaded', `${manner} servers`, allowNull ? 'carrier may be null' : ''];
  const names = Object.keys(fields);
  if (enterGoesOn) {
    about.push('Enter goes on');
  }
  if (fields['carrier']?.forceSelection) {
    about.push('carrier with forceSelection');
  }
  return {
    panel,
    grid: panel.down('grid'),
    form: panel.down('form'),
    store,
    servers: servers as Server[],
    names,
    isBound,
    enterGoesOn,
    about: [...about, names.join(' ')].filter(Boolean).join(', '),
  };
}
