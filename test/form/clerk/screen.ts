import german from '../../../locale/de';
import english from '../../../locale/en';
import { applyLocale, Panel, Store } from '../../../src';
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

export const agents = withIds(['Adam', 'Anna', 'Bodo', 'Carla', 'Dora']);
export const services = withIds(['Assembly', 'Insurance', 'Packing', 'Pickup', 'Storage', 'Tracking']);
export const labels = [
  { id: 'c', name: 'cold' },
  { id: 'e', name: 'express' },
  { id: 'f', name: 'fragile' },
  { id: 'h', name: 'heavy' },
  { id: 'x', name: 'extra' },
];
export const days = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri'].map((name) => ({ id: name.toLowerCase(), name }));

/** What there is to choose from. */
export const lists: Record<string, readonly { id: unknown; name: string; country?: string }[]> = {
  carrier: carriers,
  substitute: carriers,
  insurer: insurers,
  agent: agents,
  country: countries,
  city: cities,
  services,
  labels,
  days,
};

/** Fields for several of them. */
export const several = ['services', 'labels', 'days'];

export const kinds = ['offer', 'order', 'return'];
export const extras = ['box', 'card', 'gift'];

/** How people write in a language. */
export const languages = {
  english: { pack: english, date: 'm/d/Y', dates: ['m/d/Y', 'n/j/y', 'Y-m-d'], time: 'g:i A', point: '.' },
  german: { pack: german, date: 'd.m.Y', dates: ['d.m.Y', 'j.n.y', 'Y-m-d'], time: 'H:i', point: ',' },
};

/** A group's value names its boxes; boxes alone have a list. */
export const toExtras = (chosen: string[], isBound: boolean) =>
  isBound ? (chosen.length ? { extras: chosen.length > 1 ? chosen : chosen[0] } : {}) : chosen;

export type Language = (typeof languages)['english' | 'german'];

/** What is checked, in either form. */
export const toChosen = (value: any): string[] =>
  Array.isArray(value) ? value : [value.extras ?? []].flat();

const makeOrders = (isBound: boolean) =>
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
      substitute: 8 - index,
      agent: 1 + (index % agents.length),
      services: index ? [index, 1 + (index % 3)].slice(0, 1 + (index % 2)) : [],
      labels: labels.slice(index % 4, (index % 4) + (index % 3)).map(({ id }) => id),
      days: days.slice(index % 5).map(({ id }) => id),
      discount: 5 * index,
      extras: toExtras(extras.slice(index % extras.length), isBound),
      terms: `<b>term</b> ${index + 1}`,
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
const local = { ...chooser, queryMode: 'local', forceSelection: true };

/** The cities of the chosen country, which the page filters or a server is asked for. */
function makeCities(
  random: Random,
  server: Server,
): { store: any; follow: (_field: any, country: any) => void } {
  const fields = ['id', 'name', 'country'];
  const filter = (value: any) => ({ id: 'country', property: 'country', value }) as any;
  const way = random(3);
  const store: any = new Store(
    way ? ({ fields, proxy: server, remoteFilter: way > 1 } as any) : { fields, data: cities },
  );
  return {
    store,
    follow: (_field, country) =>
      way === 1 ? store.load({ params: { country } }) : store.filter(filter(country)),
  };
}

/** The fields of the form, and whose answers they wait for. */
function makeFields(random: Random, makeServer: (rows: readonly object[]) => Server): Record<string, any> {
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
    extras: {
      wtype: 'checkboxgroup',
      items: extras.map((extra) => ({ boxLabel: extra, inputValue: extra })),
    },
    discount: { wtype: 'sliderfield' },
    terms: { wtype: 'htmleditor', height: 100 },
  };
  const typing = () => ({
    typeAhead: !random(3),
    selectOnFocus: !random(3),
    minChars: pick(random, [undefined, 0, 1, 2]),
  });
  const remote = (rows: readonly object[]) => ({
    ...chooser,
    store: new Store({ fields: ['id', 'name'], proxy: makeServer(rows) } as any),
    autoLoadOnValue: true,
    pageSize: random(3) ? 0 : 3,
    ...typing(),
  });
  const carrier = { ...remote(carriers), forceSelection: !random(3) };
  const { store, follow } = makeCities(random, makeServer(cities));
  const making = () => ({ createNewOnEnter: !random(3), createNewOnBlur: !random(3) });
  const fromData = (data: readonly object[]) => ({
    ...local,
    store: { fields: ['id', 'name'], data },
    ...typing(),
  });
  Object.assign(fields, {
    carrier,
    // Two fields that share their list
    substitute: { ...carrier, forceSelection: true },
    insurer: { ...remote(insurers), forceSelection: true },
    agent: fromData(agents),
    country: { ...fromData(countries), listeners: { change: follow } },
    city: { ...local, store },
    services: { ...remote(services), wtype: 'tagfield', ...making() },
    labels: { ...fromData(labels), wtype: 'tagfield', ...making() },
    days: { ...fromData(days), multiSelect: true },
  });
  const wanted = import.meta.env.VITE_FIELDS?.split(',');
  for (const name of Object.keys(fields)) {
    if (wanted ? !wanted.includes(name) : random(2) && name !== 'city') {
      delete fields[name];
    }
  }
  if (!fields['country']) {
    delete fields['city'];
  }
  return fields;
}

const told = [
  'forceSelection',
  'createNewOnEnter',
  'createNewOnBlur',
  'typeAhead',
  'selectOnFocus',
  'minChars',
  'pageSize',
];

/** Orders in a grid, and a form with some of their fields, bound to the selected one or filled with it. */
export function makeScreen(random: Random) {
  const isBound = random(4) > 0;
  const enterGoesOn = !random(4);
  const manner = pick(random, ['quick', 'late', 'late', 'slow', 'failing', 'silent']);
  const servers: Server[] = [];
  const fields = makeFields(random, (rows) => {
    const server = new Server({ rows, manners: manners[manner], random } as any);
    servers.push(server);
    return server;
  });
  const language = random(4) ? languages.english : languages.german;
  applyLocale(language.pack);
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
      { name: 'substitute', type: 'int', allowNull: true },
      { name: 'agent', type: 'int', allowNull: true },
      { name: 'discount', type: 'int' },
      { name: 'terms', type: 'string' },
      'services',
      'labels',
      'days',
      'extras',
    ],
    data: makeOrders(isBound),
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
  const about = [
    isBound ? 'bound' : 'loaded',
    `${manner} servers`,
    language.pack.name,
    allowNull && 'carrier may be null',
    enterGoesOn && 'Enter goes on',
  ];
  const names = Object.keys(fields);
  // Options that make a difference, to be read by people
  const options = names.map((name) => {
    const on = Object.entries(fields[name]).filter(([key, value]) => value && told.includes(key));
    return `${name}${on.length ? ` (${on.map(([key, value]) => (value === true ? key : `${key} ${value}`)).join(', ')})` : ''}`;
  });
  return {
    panel,
    grid: panel.down('grid'),
    form: panel.down('form'),
    store,
    servers,
    names,
    language,
    isBound,
    enterGoesOn,
    about: [...about, ...options].filter(Boolean).join(', '),
  };
}
