import { DDTarget, DragDrop, DragDropManager } from '../../src';
import { DovaEvent } from '../../src/event/DovaEvent';
import { compare } from '../compare';

const moves = 500;

/** A grid of boxes to drag over, each a target, and a box to drag. */
function makePage(count: number): { nodes: Element[]; destroy(): void } {
  const stage = document.createElement('div');
  stage.innerHTML = `<div id="dragged">x</div>${Array.from(
    { length: count },
    (_, index) =>
      `<div class="target" id="target-${index}" style="display:inline-block;width:20px;height:10px"><b>x</b></div>`,
  ).join('')}`;
  document.body.append(stage);
  const targets = Array.from({ length: count }, (_, index) => new DDTarget(`target-${index}`, 'bench'));
  return {
    nodes: [...stage.querySelectorAll('b')].slice(0, 20),
    destroy() {
      for (const target of targets) {
        target.destroy();
      }
      stage.remove();
    },
  };
}

/** The pointer's way over the first boxes, and back. */
const makeMoves = (nodes: Element[]): PointerEvent[] =>
  Array.from({ length: moves }, (_, index) => {
    const node = nodes[index % nodes.length] as Element;
    const { left, top } = node.getBoundingClientRect();
    const event = new PointerEvent('pointermove', {
      clientX: left + 2,
      clientY: top + 2,
      buttons: 1,
      pointerType: 'mouse',
    });
    Object.defineProperty(event, 'target', { value: node });
    return event;
  });

for (const count of [20, 2000]) {
  const page = makePage(count);
  const events = makeMoves(page.nodes);
  const object = new DragDrop('dragged', 'bench');
  DragDropManager.handleMouseDown(
    new DovaEvent(new PointerEvent('pointerdown', { clientX: 900, clientY: 900, pointerType: 'mouse' })),
    object,
  );
  let over: Element | null = null;
  compare(`${moves} moves over ${count.toLocaleString('en')} targets`, {
    ours() {
      for (const event of events) {
        DragDropManager.handleMouseMove(new DovaEvent(event));
      }
    },
    reference() {
      for (const event of events) {
        const { target, clientX, clientY } = event;
        const found = (target as Element).closest('.target');
        const box = found?.getBoundingClientRect();
        if (found !== over && box && clientX < box.right && clientY < box.bottom) {
          over = found;
        }
      }
    },
  });
  object.destroy();
  page.destroy();
}
