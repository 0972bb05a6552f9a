import { MultiSelector, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 8;
export const title = 'Multi-selector';
export const summary =
  'Holds what has been chosen from a long list. The plus opens a search, whose check boxes add and remove.';

const names = [
  'Yılmaz',
  'Petersen',
  'Nowak',
  'Lenz',
  'Okafor',
  'Brandt',
  'Silva',
  'Voss',
  'Haddad',
  'Jansen',
];
const firstNames = ['Ada', 'Jonas', 'Mira', 'Emre', 'Ines', 'Tom'];

const people = names.flatMap((name, index) =>
  firstNames.map((first, place) => ({ id: index * 10 + place, name: `${first} ${name}` })),
);

export function render(host: HTMLElement) {
  const store = new Store({ fields: ['id', 'name'], data: people });
  const selector = new MultiSelector({
    renderTo: host,
    title: 'Packs the order',
    width: 280,
    height: 260,
    search: { store, width: 240, height: 300 },
  });
  selector.getStore().add(people[3], people[20]);
  return () => {
    selector.destroy();
    store.destroy();
  };
}
