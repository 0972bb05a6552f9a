/*
 * Builds the screen that a series is played on: a grid of six orders, a random choice of fields to
 * edit them with, and servers that answer late, wrongly or not at all. One source of random
 * numbers decides everything, and the order of the draws counts: a draw added, left out or moved
 * changes all later choices for the same seed. Field configs come first, and the servers behind
 * their lists are collected through a callback while these are made. Orders, store and panel
 * follow, and the result hands them over together with a text that tells what was chosen.
 */
import { applyLocale, Panel, Store } from '../../../src';
import {
  type Choice,
  extras,
  kinds,
  languages,
  listOf,
  lists,
  pick,
  type Random,
  several,
  toExtras,
} from './choices';
import { ListServer, type Manners, OrderServer, type Server } from './Server';

/**
 * Draws no random numbers: each value follows from the index, so the orders differ between series
 * only in the form of extras and due.
 */
const makeOrders = (isBound: boolean, hasTexts: boolean) =>
  Array.from({ length: 6 }, (_, index) => {
    // Wraps around at the end of a list: there are three states, so the fourth order gets the
    // first one again. An unknown name gives undefined.
    const choose = (name: string, place = index) => listOf(name)?.at(place % (listOf(name)?.length ?? 1))?.id;
    // Steps of 3 through 7 cities give six different ones: Wien, Ulm, Milano, Berlin, Roma, Graz.
    // The country is taken from the same entry, so the two always match.
    const city = lists.city[(index * 3) % lists.city.length];
    // Lists of several values vary in length, and some are empty: services are [], [1, 2], [2],
    // [3, 1], [4] and [5, 3]. Extras of the third order are { extras: 'gift' } if bound, else
    // ['gift'].
    return {
      id: index + 1,
      customer: `Customer ${index + 1}`,
      note: `note ${index + 1}`,
      pieces: 10 + index,
      net: index + 0.5,
      due: hasTexts ? `2026-03-${10 + index}T00:00:00` : new Date(2026, 2, 10 + index),
      // The day of all times.
      at: new Date(2008, 0, 1, 8 + index, 30),
      paid: index % 2 === 0,
      kind: kinds[index % kinds.length],
      carrier: choose('carrier'),
      insurer: choose('insurer', 5 - index),
      client: choose('client'),
      country: city?.country,
      city: city?.id,
      substitute: choose('substitute', 7 - index),
      agent: choose('agent'),
      state: choose('state'),
      urgency: choose('urgency'),
      unit: choose('unit'),
      origin: choose('origin'),
      services: index ? [index, 1 + (index % 3)].slice(0, 1 + (index % 2)) : [],
      labels: lists.labels.slice(index % 4, (index % 4) + (index % 3)).map(({ id }) => id),
      days: lists.days.slice(index % 5).map(({ id }) => id),
      discount: 5 * index,
      extras: toExtras(extras.slice(index % extras.length), isBound),
      terms: `<b>term</b> ${index + 1}`,
    };
  });

/**
 * Both ends of the delays are possible. With failing at 6, one answer in six is an error on
 * average. A silent request gets no timer, so its server doesn't count as busy because of it.
 */
const manners: Record<string, Manners> = {
  quick: { delays: [0, 3], failing: 0, silent: 0 },
  late: { delays: [20, 400], failing: 0, silent: 0 },
  slow: { delays: [300, 1500], failing: 0, silent: 0 },
  failing: { delays: [20, 400], failing: 6, silent: 0 },
  silent: { delays: [20, 400], failing: 0, silent: 8 },
};

/** Where the fields are: in a form beside the orders, in their cells, or in an editor for whole rows. */
export type Place = 'form' | 'cells' | 'row';

const chooser = { wtype: 'combobox', valueField: 'id', displayField: 'name' };
const local = { ...chooser, queryMode: 'local', forceSelection: true };

/** The cities of the chosen country, which the page filters or a server is asked for. */
function makeCities(
  random: Random,
  server: Server,
): { store: any; follow: (_field: any, country: any) => void } {
  const fields = ['id', 'name', 'country'];
  const filter = (value: any) => ({ id: 'country', property: 'country', value }) as any;
  // 0 filters a list within the page, 1 loads with the country as a parameter, 2 leaves the filter
  // to the server. ListServer understands both of the latter, and looks at the filter first.
  const way = random(3);
  const store: any = new Store(
    way ? ({ fields, proxy: server, remoteFilter: way > 1 } as any) : { fields, data: lists.city },
  );
  return {
    store,
    follow: (_field, country) =>
      way === 1 ? store.load({ params: { country } }) : store.filter(filter(country)),
  };
}

/**
 * Whoever implements this also has to keep the server, as the screen must know all of them. The
 * options go into the server's config, such as findsNumbers.
 */
type MakeServer = (rows: readonly Choice[], options?: object) => Server;

/** Fields for what can be chosen. */
function makeChoosers(random: Random, makeServer: MakeServer): Record<string, any> {
  // A function, so that each field draws its own options.
  const typing = () => ({
    typeAhead: !random(3),
    selectOnFocus: !random(3),
    minChars: pick(random, [undefined, 0, 1, 2]),
  });
  const remote = (rows: readonly Choice[], options?: object) => ({
    ...chooser,
    store: new Store({ fields: ['id', 'name'], proxy: makeServer(rows, options) } as any),
    autoLoadOnValue: true,
    pageSize: random(3) ? 0 : 3,
    ...typing(),
  });
  // Made once and spread into substitute below, so both fields have the very same store and typing
  // options. Whatever loads the list for one changes it for the other.
  const carrier = { ...remote(lists.carrier), forceSelection: !random(3) };
  const { store, follow } = makeCities(random, makeServer(lists.city));
  const making = () => ({ createNewOnEnter: !random(3), createNewOnBlur: !random(3) });
  const fromData = (data: readonly Choice[]) => ({
    ...local,
    store: { fields: ['id', 'name'], data },
    ...typing(),
  });
  // Needs lists whose ids equal their names, since only the names get into the field.
  const ofTexts = (rows: readonly Choice[]) => ({
    wtype: 'combobox',
    store: rows.map(({ name }) => name),
    ...typing(),
  });
  // Later keys win in these spreads: wtype and forceSelection have to come after the parts they
  // override. The listener of country and the store of city belong to the same call of makeCities.
  return {
    carrier,
    // Two fields that share their list
    substitute: { ...carrier, forceSelection: true },
    insurer: { ...remote(lists.insurer), forceSelection: true },
    client: { ...remote(lists.client, { findsNumbers: true }), forceSelection: true },
    origin: { ...remote(lists.origin), valueField: 'name' },
    agent: fromData(lists.agent),
    country: { ...fromData(lists.country), listeners: { change: follow } },
    city: { ...local, store },
    state: ofTexts(lists.state),
    urgency: { ...ofTexts(lists.urgency), forceSelection: true },
    unit: { ...fromData(lists.unit), displayField: 'id', forceSelection: !random(2) },
    services: { ...remote(lists.services), wtype: 'tagfield', ...making() },
    labels: { ...fromData(lists.labels), wtype: 'tagfield', ...making() },
    days: { ...fromData(lists.days), multiSelect: true },
  };
}

/** Some of the fields that there are. Boxes and the like have no place in cells. */
function makeFields(
  random: Random,
  place: Place,
  isBound: boolean,
  makeServer: MakeServer,
): Record<string, any> {
  const fields: Record<string, any> = {
    customer: { wtype: 'textfield', selectOnFocus: !random(2) },
    note: { wtype: 'textarea', height: 50 },
    pieces: { wtype: 'numberfield', allowDecimals: false, selectOnFocus: !random(2) },
    net: { wtype: 'numberfield' },
    due: { wtype: 'datefield', selectOnFocus: !random(2) },
    at: { wtype: 'timefield' },
    ...makeChoosers(random, makeServer),
  };
  if (place === 'form') {
    Object.assign(fields, {
      paid: { wtype: 'checkbox', inputValue: true, uncheckedValue: false },
      kind:
        isBound && random(2)
          ? {
              wtype: 'segmentedbutton',
              itemId: 'kind',
              forceSelection: !random(2),
              items: kinds.map((kind) => ({ text: kind, value: kind })),
            }
          : {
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
    });
  } else {
    for (const name of ['country', 'city', 'note', ...several]) {
      delete fields[name];
    }
  }
  const wanted = import.meta.env.VITE_FIELDS?.split(',');
  for (const name of Object.keys(fields)) {
    // Two fields in five stay on average, and there may be none at all. City is spared here, as
    // its fate depends on country. With VITE_FIELDS nothing is drawn, so the choices after this
    // one differ from those of the same seed without it.
    if (wanted ? !wanted.includes(name) : random(5) > 1 && name !== 'city') {
      delete fields[name];
    }
  }
  // Without country nothing would ever tell the cities which ones to show. This also holds if
  // VITE_FIELDS names city alone.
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

const plugins = {
  form: undefined,
  cells: { ptype: 'cellediting', clicksToEdit: 1 },
  row: { ptype: 'rowediting', clicksToEdit: 1 },
};

/** Orders in a grid, and some of their fields: bound to the selected order, filled with it, or in its row. */
export function makeScreen(random: Random, save: () => void) {
  const place: Place = import.meta.env.VITE_PLACE || pick(random, ['form', 'form', 'form', 'cells', 'row']);
  // Cells always count as bound and whole rows never do; a form is bound three times in four.
  const isBound = place === 'cells' || (place === 'form' && random(4) > 0);
  // Changes nothing in the screen itself, but is handed on and told in the description.
  const enterGoesOn = place === 'form' && !random(4);
  const manner = pick(random, ['quick', 'late', 'late', 'slow', 'failing', 'silent']);
  const servers: Server[] = [];
  // Servers are kept even if their fields are dropped afterwards, so some may never get a request.
  const fields = makeFields(random, place, isBound, (rows, options) => {
    const server = new ListServer({ rows, manners: manners[manner], random, ...options } as any);
    servers.push(server);
    return server;
  });
  const language = random(4) ? languages.english : languages.german;
  // Needed for English, too: a series played before in the same page may have set German.
  applyLocale(language.pack);
  const allowNull = !random(3);
  // Servers write dates as texts, which records keep where their fields have no type.
  const hasTexts = !random(3);
  const rows = makeOrders(isBound, hasTexts);
  // Always late, whatever the other servers do, so that saving and loading orders neither fails
  // nor stays unanswered. It copies the rows, so changes to records reach it only by an update;
  // lists within a row, such as services, are still shared.
  const orderServer = new OrderServer({ rows, manners: manners['late'], random } as any);
  const store: any = new Store({
    fields: [
      { name: 'id', type: 'int' },
      { name: 'customer', type: 'string' },
      { name: 'note', type: 'string' },
      { name: 'pieces', type: 'int' },
      { name: 'net', type: 'float' },
      hasTexts ? 'due' : { name: 'due', type: 'date' },
      { name: 'at', type: 'date' },
      { name: 'paid', type: 'bool' },
      { name: 'kind', type: 'string' },
      { name: 'carrier', type: 'int', allowNull },
      { name: 'insurer', type: 'int', allowNull: true },
      { name: 'client', type: 'int', allowNull: true },
      { name: 'country', type: 'string' },
      { name: 'city', type: 'string', allowNull: true },
      { name: 'substitute', type: 'int', allowNull: true },
      { name: 'agent', type: 'int', allowNull: true },
      { name: 'state', type: 'string', allowNull },
      { name: 'urgency', type: 'string', allowNull: true },
      { name: 'unit', type: 'string' },
      { name: 'origin', type: 'string' },
      { name: 'discount', type: 'int' },
      { name: 'terms', type: 'string' },
      'services',
      'labels',
      'days',
      'extras',
    ],
    data: rows,
    proxy: orderServer,
  } as any);
  const names = Object.keys(fields);
  // Bindings such as {orders.selection.carrier} rely on the grid's reference, orders. Without
  // them, the fields have to be filled from outside.
  const form = {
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
  };
  const onSave = (event: any) => {
    // Keeps the browser from its own action for the key, such as saving the page on Ctrl+S.
    event.stopEvent();
    save();
  };
  // Is rendered at once, so whoever asks for a screen has to destroy the panel in the end, as play
  // does.
  const panel: any = new Panel({
    renderTo: document.body,
    width: 950,
    height: 600,
    layout: 'border',
    viewModel: true,
    keyMap: { 'CTRL+S': { handler: onSave, scope: 'this' }, F9: { handler: onSave, scope: 'this' } },
    items: [
      {
        region: 'center',
        wtype: 'grid',
        title: 'Orders',
        reference: 'orders',
        store,
        plugins: plugins[place],
        columns: [
          { text: 'No.', dataIndex: 'id', width: 60 },
          ...(place === 'form'
            ? [{ text: 'Customer', dataIndex: 'customer', flex: 1 }]
            : names.map((name) => ({ text: name, dataIndex: name, width: 110, editor: fields[name] }))),
        ],
      },
      ...(place === 'form' ? [form] : []),
    ],
  } as any);
  const about = [
    place === 'form' ? (isBound ? 'bound' : 'loaded') : place,
    `${manner} servers`,
    language.pack.name,
    allowNull && 'carrier and state may be null',
    hasTexts && 'dates are texts',
    enterGoesOn && 'Enter goes on',
  ];
  // Options that make a difference, to be read by people
  const options = names.map((name) => {
    // Only options that are on are told; a minChars or pageSize of 0 is left out like a missing
    // one. A field may read: carrier (typeAhead, minChars 2).
    const on = Object.entries(fields[name]).filter(([key, value]) => value && told.includes(key));
    return `${name}${on.length ? ` (${on.map(([key, value]) => (value === true ? key : `${key} ${value}`)).join(', ')})` : ''}`;
  });
  const grid = panel.down('grid');
  // The order server isn't among the servers, so whoever waits for all answers has to ask it as
  // well.
  return {
    panel,
    grid,
    editing: grid.editingPlugin,
    form: panel.down('form'),
    store,
    servers,
    orderServer,
    names,
    language,
    place,
    isBound,
    enterGoesOn,
    about: [...about, ...options].filter(Boolean).join(', '),
  };
}

export type Screen = ReturnType<typeof makeScreen>;
