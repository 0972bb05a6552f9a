/*
 * Builds random nested views, has the library lay them out as hbox and vbox containers and the
 * browser as CSS flex boxes, and expects both to put the boxes at the same places. One tree of
 * plain boxes is the source of both: configs and markup are made from it, and the components are
 * tied back to it. A change therefore goes to the tree and to the live view together, after which
 * the markup is drawn anew while the view carries on.
 */
import { expect, test } from 'vitest';
import { Container } from '../../src';
import { numbersFrom } from '../support/random';

type Direction = 'h' | 'v';

/** A box of a random view: ours is made of configs, the browser's own of flex boxes. */
interface Box {
  direction?: Direction;
  boxes?: Box[];
  /** The size of what is in a box without boxes. */
  content?: [width: number, height: number];
  flex?: number;
  width?: number;
  height?: number;
  maxWidth?: number;
  maxHeight?: number;
  margin?: number;
  hidden?: boolean;
  component?: any;
}

/** Whether a box gets its sizes from outside; if not, it is as large as its content, and has no room to share. */
interface Given {
  width: boolean;
  height: boolean;
}

/**
 * Sets a size or flex along the owner's direction at most, as the stretching owner settles the
 * other side. A box drawn for flex where that side isn't given falls through both branches and
 * stays as large as its content.
 */
function makeBox(random: (below: number) => number, depth: number, owner: Direction, given: Given): Box {
  const box: Box = {};
  const along = owner === 'h' ? 'width' : 'height';
  const kind = random(3);
  if (kind === 0 && given[along]) {
    box.flex = 1 + random(3);
  } else if (kind === 1) {
    box[along] = 15 + random(60);
    // The maximum may be the smaller of the two, and then wins: a width of 70 under a maximum of
    // 45 gives 45.
    box[along === 'width' ? 'maxWidth' : 'maxHeight'] = 40 + random(60);
  }
  if (!random(3)) {
    box.margin = random(6);
  }
  if (depth && random(3)) {
    // Inside a child of an hbox, the width counts as given if the child has a flex or a width of
    // its own; the height is passed on from outside, as stretching settles it.
    const own = { ...given, [along]: !!(box.flex || box[along]) };
    box.direction = random(2) ? 'h' : 'v';
    box.boxes = makeBoxes(random, depth - 1, box.direction, own);
  } else {
    box.content = [random(60), random(30)];
  }
  return box;
}

const makeBoxes = (random: (below: number) => number, depth: number, direction: Direction, given: Given) =>
  Array.from({ length: 1 + random(4) }, () => makeBox(random, depth, direction, given));

const contentOf = ([width, height]: [number, number]) =>
  `<div style="width:${width}px;height:${height}px"></div>`;

/**
 * Passes on the rest of the box as it stands, so it has to run before bind puts a component in
 * there.
 */
const configOf = ({ boxes, direction, content, ...rest }: Box): object => ({
  ...rest,
  ...(boxes
    ? {
        wtype: 'container',
        layout: { type: `${direction}box`, align: 'stretch' },
        items: boxes.map(configOf),
      }
    : { wtype: 'component', html: content && contentOf(content) }),
});

/** The same view in flex boxes. */
function markupOf(box: Box): string {
  const styles = {
    display: box.hidden ? 'none' : box.boxes ? 'flex' : 'block',
    'flex-direction': box.direction === 'h' ? 'row' : 'column',
    flex: box.flex ? `${box.flex} 1 0px` : 'none',
    width: box.width && `${box.width}px`,
    height: box.height && `${box.height}px`,
    'max-width': box.maxWidth && `${box.maxWidth}px`,
    'max-height': box.maxHeight && `${box.maxHeight}px`,
    margin: box.margin && `${box.margin}px`,
  };
  const style = Object.entries(styles).map(([name, value]) => (value ? `${name}:${value};` : ''));
  const inside = box.boxes?.map(markupOf).join('') ?? (box.content && contentOf(box.content));
  return `<div style="min-width:0;min-height:0;overflow:hidden;${style.join('')}">${inside}</div>`;
}

/**
 * Relies on the items standing in the order of the boxes. Has to run again after an add, since the
 * new box has no component yet.
 */
function bind(box: Box, component: any): Box[] {
  box.component = component;
  return [box, ...(box.boxes ?? []).flatMap((each, index) => bind(each, component.items.getAt(index)))];
}

const place = (element: Element, origin: DOMRect) => {
  const { x, y, width, height } = element.getBoundingClientRect();
  return [x - origin.x, y - origin.y, width, height];
};

/** Boxes whose place differs by more than rounding, each with both places. */
function differences(box: Box, ours: DOMRect, element: Element, theirs: DOMRect): number[][][] {
  if (box.hidden) {
    return [];
  }
  const [here, there] = [place(box.component.el.dom, ours), place(element, theirs)];
  // Places count from the outermost box, so the roundings of outer boxes add up in the inner ones:
  // 100 against 102 passes, 103 doesn't.
  const differs = here.some((value, index) => Math.abs(value - (there[index] as number)) > 2.5);
  const inside = (box.boxes ?? []).flatMap((each, index) =>
    differences(each, ours, element.children[index] as Element, theirs),
  );
  return differs ? [[here, there], ...inside] : inside;
}

test('boxes in boxes lie where flex boxes would, also after changes of all kinds', () => {
  for (let seed = 1; seed <= 60; seed++) {
    const random = numbersFrom(seed);
    const direction = random(2) ? 'h' : 'v';
    const boxes = makeBoxes(random, 2, direction, { width: true, height: true });
    const root: Box = { direction, boxes, width: 500, height: 400 };
    const view = new Container({ renderTo: document.body, ...configOf(root) });
    const host = document.createElement('div');
    document.body.append(host);
    const changes: ((box: Box) => void)[] = [
      () => view.setWidth((root.width = 300 + random(400))),
      () => view.setHeight((root.height = 200 + random(400))),
      (box) => box.component.setHidden((box.hidden = !box.hidden)),
      (box) => box.content && box.component.update(contentOf((box.content = [random(90), random(40)]))),
      (box) => {
        if (box.boxes) {
          const added = makeBox(random, 1, box.direction as Direction, { width: false, height: false });
          box.boxes.push(added);
          box.component.add(configOf(added));
        }
      },
    ];
    for (let step = 0; step < 8; step++) {
      // The root is left out, so it is neither hidden nor given more boxes, and its size changes
      // by the first two changes alone.
      const all = bind(root, view).slice(1);
      host.innerHTML = markupOf(root);
      const [ours, theirs] = [view.el.dom, host.firstElementChild as Element];
      const found = differences(root, ours.getBoundingClientRect(), theirs, theirs.getBoundingClientRect());
      expect(found, `view ${seed} after ${step} changes`).toEqual([]);
      changes[random(changes.length)]?.(all[random(all.length)] as Box);
    }
    host.remove();
    view.destroy();
  }
});
