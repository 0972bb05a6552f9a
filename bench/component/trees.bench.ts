import { ComponentManager, Container, GlobalEvents, type Item } from '../../src';
import { elementCache } from '../../src/dom/nodeRecords';
import { compare } from '../compare';

const times = <T>(count: number, make: (index: number) => T): T[] =>
  Array.from({ length: count }, (_, index) => make(index));

/** 2,000 components in three levels, as configs and as elements made by hand. */
const makeConfigs = () =>
  times(
    10,
    (): Item => ({
      wtype: 'container',
      cls: 'group',
      items: times(
        10,
        (): Item => ({
          wtype: 'container',
          cls: 'row',
          items: times(19, (i): Item => ({ wtype: 'component', cls: 'cell', html: `cell ${i}` })),
        }),
      ),
    }),
  );

function makeElement(cls: string, content: string | HTMLElement[]): HTMLElement {
  const node = document.createElement('div');
  node.className = cls;
  node.append(...[content].flat());
  return node;
}

const makeElements = () =>
  times(10, () =>
    makeElement(
      'group',
      times(10, () =>
        makeElement(
          'row',
          times(19, (i) => makeElement('cell', `cell ${i}`)),
        ),
      ),
    ),
  );

const countAll = () => [
  ComponentManager.getCount(),
  Object.keys(elementCache).length,
  Object.values(GlobalEvents.events ?? {}).reduce((sum, { list }) => sum + list.length, 0),
];

function makeAndDestroy(): void {
  const view = new Container({ renderTo: document.body, items: makeConfigs() });
  view.el.dom.offsetHeight;
  view.destroy();
}

makeAndDestroy();
let runs = 0;
let cycles = 0;
const counter = GlobalEvents.on({ afterlayout: () => void runs++, destroyable: true });
const before = countAll();

compare('2,000 nested components: made, laid out and destroyed', {
  ours() {
    makeAndDestroy();
    cycles++;
  },
  reference() {
    const view = makeElement('view', makeElements());
    document.body.append(view);
    view.offsetHeight;
    view.remove();
  },
  rounds: 50,
  aim: 4,
});
console.log(
  `  layout runs for each: ${runs / cycles}; components, cached elements and page listeners left over: ${countAll().map((count, i) => count - (before[i] as number))}`,
);
counter?.destroy();
