/*
 * Covers random components of random nested pages in several ways, opens them again, scrolls and
 * resizes, and after each step checks that a press on what is covered meets a mask. One random
 * source per seed drives the layout, the steps and the probed points, so adding or moving a draw
 * changes what a seed stands for. The map of covers holds how each one is undone, and the history
 * of steps becomes the message of a failing check.
 */
import { expect, test } from 'vitest';
import { type Component, DovaWindow, type Item, Panel } from '../../src';
import { getSeeds, numbersFrom } from '../support/random';

/**
 * Callers use the answer as an index, so it has to be a whole number from 0 to `below` - 1.
 */
type Random = (below: number) => number;

const pick = <T>(random: Random, list: readonly T[]): T => list[random(list.length)] as T;

/** Things that scroll in things that scroll, with fields and buttons between them. */
function makePart(random: Random, depth = 0): Item {
  // Kinds 0 to 2 are leaves and 3 to 5 are boxes. From depth 3 on only leaves can be drawn, which
  // ends the recursion.
  const kind = random(depth < 3 ? 6 : 3);
  const margin = random(6);
  if (kind < 3) {
    return [
      { wtype: 'textfield' as const, fieldLabel: 'Name', margin },
      { wtype: 'button' as const, text: 'Run', margin },
      { wtype: 'component' as const, html: 'text', height: 40 + random(300), margin },
    ][kind] as Item;
  }
  const items = Array.from({ length: 1 + random(4) }, () => makePart(random, depth + 1));
  // Container and panel share this box, which scrolls half of the time and has a fixed height of
  // 80 to 329 half of the time, so that content may overflow. The fieldset takes only its items
  // and margin.
  const box = { items, margin, scrollable: !!random(2), ...(random(2) ? { height: 80 + random(250) } : {}) };
  return [
    { wtype: 'container' as const, ...box },
    { wtype: 'panel' as const, title: 'Part', ...box },
    { wtype: 'fieldset' as const, title: 'Set', items, margin },
  ][kind - 3] as Item;
}

interface Cover {
  covered: Element;
  uncover: () => void;
}

/** Ways to cover a component. Each answers the element that is covered, and how it is laid open again. */
const ways: ((component: any) => Cover)[] = [
  (component) => {
    component.setLoading('Wait');
    return { covered: component.el.dom, uncover: () => component.setLoading(false) };
  },
  (component) => {
    component.mask('Saving…');
    return { covered: component.el.dom, uncover: () => component.unmask() };
  },
  (component) => {
    // Where there is a body, only that is masked, so the covered element is smaller than the
    // component itself.
    const body = component.body?.dom ? component.body : component.el;
    body.mask();
    return { covered: body.dom, uncover: () => body.unmask() };
  },
  (component) => {
    const dialog = new DovaWindow({ width: 60, height: 40, header: false, x: 0, y: 0, modal: true });
    // The dialog has to be added to its owner, which takes a container; anything else is covered
    // in the first way.
    if (!component.isContainer) {
      return (ways[0] as (typeof ways)[0])(component);
    }
    component.add(dialog);
    dialog.show();
    // Only the element of the dialog is hidden. Hiding the dialog itself would end its modal state
    // and take the mask away with it.
    dialog.el.hide();
    return { covered: component.el.dom, uncover: () => dialog.destroy() };
  },
];

function runsOver(owner: Element | undefined, x: number, y: number): boolean {
  // Points on the edge count as outside: for a box from 10 to 50, x = 10 and x = 50 answer true, x
  // = 11 does not.
  const { left, top, right, bottom } = owner?.getBoundingClientRect() ?? new DOMRect(x, y);
  return x <= left || y <= top || x >= right || y >= bottom;
}

/** Where a press and what people see differ on what is covered: null, or the place and what lies there. */
function findHole(random: Random, covered: readonly Element[]): string | null {
  for (let count = 0; count < 80; count++) {
    const [x, y] = [random(window.innerWidth), random(window.innerHeight)];
    const hit = document.elementFromPoint(x, y);
    // The class takes every mask out of the page for the second look at the same point. It has to
    // go again before the next round, or the first look would pass through the masks too.
    document.body.classList.add('test-open');
    const below = document.elementFromPoint(x, y);
    document.body.classList.remove('test-open');
    const owner = covered.find((each) => each.contains(below));
    // Borders can't be covered; presses there don't reach the owner either. A window can always be resized, and what
    // runs over belongs to no place.
    const isLoose = below === owner || below?.matches('.w-resizable-handle') || runsOver(owner, x, y);
    if (!isLoose && !!hit?.closest('.w-mask') !== !!owner) {
      return `${x}, ${y}: ${hit?.className} over ${below?.className}`;
    }
  }
  return null;
}

test('what is covered is what can be seen of it, whatever scrolls, moves or gets another size', async () => {
  const style = document.head.appendChild(document.createElement('style'));
  style.textContent = '.test-open .w-mask { display: none }';
  for (const seed of getSeeds('1-8')) {
    const random = numbersFrom(seed);
    const items = () => Array.from({ length: 4 }, () => makePart(random));
    const page = new Panel({
      renderTo: document.body,
      width: 600,
      height: 500,
      scrollable: true,
      items: items(),
    });
    const [x, y] = [random(500), random(300)];
    const window = new DovaWindow({ x, y, width: 300, height: 250, scrollable: true, items: items() }).show();
    // The list is made once, so dialogs that a cover adds later never become targets themselves.
    const all: Component[] = [page, window, ...page.query('component'), ...window.query('component')];
    const covers = new Map<Component, Cover>();
    const history: string[] = [];
    for (let count = 0; count < 8; count++) {
      const target: any = pick(random, all);
      const step = random(4);
      if (step < 2) {
        const cover = covers.get(target);
        // Drawn even when the target is only laid open, so that both cases use up the same number
        // of draws.
        const way = random(ways.length);
        // A component that is covered is opened and not covered anew, so there is at most one
        // cover for each target to undo.
        cover?.uncover();
        covers.delete(target);
        if (!cover) {
          covers.set(target, (ways[way] as (typeof ways)[0])(target));
        }
        history.push(`${target.id} ${cover ? 'is open' : `is covered by ${way}`}`);
      } else if (step === 2) {
        for (const each of document.querySelectorAll('*')) {
          each.scrollTo(0, random(400));
        }
        history.push('all scrolls');
      } else {
        target.setHeight(60 + random(300));
        history.push(`${target.id} gets another height`);
      }
      const elements = [...covers.values()].map(({ covered }) => covered);
      expect(findHole(random, elements), `${seed}: ${history.join(', ')}`).toBeNull();
    }
    window.destroy();
    page.destroy();
  }
  style.remove();
});
