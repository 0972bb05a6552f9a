import german from '../../../locale/de';
import english from '../../../locale/en';

/** Answers a number from 0 up to one below the argument. */
export type Random = (below: number) => number;

/** One of the values; nothing if there are none. */
export const pick = <T>(random: Random, values: readonly T[]): T => values[random(values.length || 1)] as T;

export interface Choice {
  id: unknown;
  name: string;
  country?: string;
}

const withIds = (names: string[], first = 1): Choice[] =>
  names.map((name, index) => ({ id: first + index, name }));

/** Texts that stand for themselves. */
const plain = (...names: string[]): Choice[] => names.map((name) => ({ id: name, name }));

const carriers = withIds(['Arndt', 'Arnold', 'Brandt', 'Brauer', 'Conrad', 'Dorn', 'Eberle', 'Falke']);

/** What there is to choose from. */
export const lists = {
  carrier: carriers,
  substitute: carriers,
  insurer: withIds(['Allianz', 'Alte Post', 'Barmer', 'Concordia', 'Debeka', 'Ergo']),
  client: withIds(['Adler', 'Ahorn', 'Birke', 'Buche', 'Linde'], 10017),
  agent: withIds(['Adam', 'Anna', 'Bodo', 'Carla', 'Dora']),
  country: [
    { id: 'at', name: 'Austria' },
    { id: 'de', name: 'Germany' },
    { id: 'it', name: 'Italy' },
  ],
  city: [
    { id: 'w', name: 'Wien', country: 'at' },
    { id: 'g', name: 'Graz', country: 'at' },
    { id: 'b', name: 'Berlin', country: 'de' },
    { id: 'u', name: 'Ulm', country: 'de' },
    { id: 'k', name: 'Kiel', country: 'de' },
    { id: 'r', name: 'Roma', country: 'it' },
    { id: 'm', name: 'Milano', country: 'it' },
  ],
  state: plain('New', 'Packed', 'Shipped'),
  urgency: plain('high', 'low', 'normal'),
  unit: plain('box', 'kg', 'litre', 'piece'),
  origin: plain('Aachen', 'Bonn', 'Bremen', 'Trier'),
  services: withIds(['Assembly', 'Insurance', 'Packing', 'Pickup', 'Storage', 'Tracking']),
  labels: [
    { id: 'c', name: 'cold' },
    { id: 'e', name: 'express' },
    { id: 'f', name: 'fragile' },
    { id: 'h', name: 'heavy' },
    { id: 'x', name: 'extra' },
  ],
  days: ['Mon', 'Tue', 'Wed', 'Thu', 'Fri'].map((name) => ({ id: name.toLowerCase(), name })),
} satisfies Record<string, readonly Choice[]>;

export const listOf = (name: string): readonly Choice[] | undefined =>
  Object.hasOwn(lists, name) ? lists[name as keyof typeof lists] : undefined;

/** Fields for several of them. */
export const several = ['services', 'labels', 'days'];

/** Lists of texts that may take any other. */
export const free = ['state', 'unit', 'origin'];

export const kinds = ['offer', 'order', 'return'];
export const extras = ['box', 'card', 'gift'];

/** How people write in a language. */
export const languages = {
  english: { pack: english, date: 'm/d/Y', dates: ['m/d/Y', 'n/j/y', 'Y-m-d'], time: 'g:i A', point: '.' },
  german: { pack: german, date: 'd.m.Y', dates: ['d.m.Y', 'j.n.y', 'Y-m-d'], time: 'H:i', point: ',' },
};

export type Language = (typeof languages)['english' | 'german'];

/** A group's value names its boxes; boxes alone have a list. */
export const toExtras = (chosen: string[], isBound: boolean) =>
  isBound ? (chosen.length ? { extras: chosen.length > 1 ? chosen : chosen[0] } : {}) : chosen;

/** What is checked, in either form. */
export const toChosen = (value: any): string[] =>
  Array.isArray(value) ? value : [value.extras ?? []].flat();
