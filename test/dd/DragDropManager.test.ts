/*
 * Presses, moves and releases a pointer over boxes at known places, and checks which hooks the
 * dragged object is called with, in what order, and what remains afterwards. A spy object writes
 * its hook calls into an array that the tests empty between gestures. Objects that are kept go
 * into one shared list, which the closing call of each test destroys. That matters because the
 * drag manager is shared too: a leftover object or a changed mode would reach the next test.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { DD, DDTarget, DragDrop, DragDropManager, get } from '../../src';
import { finger, mouse } from '../support/pointer';
import { show } from '../support/stage';

const hooks = [
  'b4StartDrag',
  'startDrag',
  'onDrag',
  'onDragEnter',
  'b4DragOver',
  'onDragOver',
  'b4DragDrop',
  'onDragDrop',
  'b4DragOut',
  'onDragOut',
  'onInvalidDrop',
  'b4EndDrag',
  'endDrag',
  'onMouseUp',
];

/** An object that notes which of its hooks are called, with ids of targets. */
function spy(element: string, group: string, config: object = {}): { object: DragDrop; seen: string[] } {
  const seen: string[] = [];
  // The second argument decides the text: a target id gives "onDragOver b", an array of targets
  // gives "onDragOver [high,low]", and anything else leaves the bare name.
  const note = (name: string) => [
    name,
    (_event: unknown, about: unknown) =>
      void seen.push(
        `${name}${Array.isArray(about) ? ` [${about.map(({ id }) => id)}]` : typeof about === 'string' ? ` ${about}` : ''}`,
      ),
  ];
  // The config is spread last, so a hook passed in it replaces the noting one and no longer shows
  // up in the seen list.
  const object = new DragDrop(element, group, { ...Object.fromEntries(hooks.map(note)), ...config });
  return { object, seen };
}

/**
 * With the default size, a box at x 100 covers 100 to 160. The pointer positions in the tests are
 * chosen from such sums.
 */
const box = (id: string, x: number, y: number, size = 60, content = '') =>
  `<div id="${id}" style="position:absolute;left:${x}px;top:${y}px;width:${size}px;height:${size}px">${content}</div>`;

const made: { destroy(): void }[] = [];
const keep = <T extends { destroy(): void }>(object: T): T => {
  made.push(object);
  return object;
};
const target = (id: string, group = 'g', config = {}) => keep(new DDTarget(id, group, config));
const end = () => {
  // Taking the entries out first leaves the list empty for the next test. Some objects were
  // already destroyed within their test, so destroy has to bear a second call.
  for (const each of made.splice(0)) {
    each.destroy();
  }
};

test('a drag calls the hooks in their order; a click only the last', async () => {
  show(box('a', 0, 0) + box('b', 100, 0) + box('c', 200, 0));
  const { object, seen } = spy('a', 'g');
  keep(object);
  target('b');
  target('c');
  target('a', 'other');
  await mouse.press([30, 30]);
  // Eight pixels each way is too little to begin a drag, so the release counts as a click.
  await mouse.move([38, 38]);
  await mouse.release([38, 38]);
  // Reads the notes and empties them in one go, so the next gesture starts with a blank list.
  expect(seen.splice(0)).toEqual(['onMouseUp']);

  await mouse.press([30, 30]);
  // One move of 80 pixels both begins the drag and lands on b, which is why the start hooks and
  // the first enter come together below.
  await mouse.move([110, 30]);
  expect(get('a').hasCls('w-dd-drag-current')).toBe(true);
  await mouse.move([120, 30]);
  await mouse.move([210, 30]);
  await mouse.release([210, 30]);
  // One row for each move, then the release. The new target is entered before the old one is left.
  expect(seen.splice(0)).toEqual([
    ...['b4StartDrag', 'startDrag', 'onDrag', 'onDragEnter b'],
    ...['onDrag', 'b4DragOver b', 'onDragOver b'],
    ...['onDrag', 'onDragEnter c', 'b4DragOut b', 'onDragOut b'],
    // Once more before the drop, since targets may have moved.
    ...['b4DragOver c', 'onDragOver c', 'b4DragDrop c', 'onDragDrop c', 'b4DragOut c', 'onDragOut c'],
    ...['b4EndDrag', 'endDrag', 'onMouseUp'],
  ]);
  expect([get('a').hasCls('w-dd-drag-current'), document.documentElement.className]).toEqual([
    false,
    expect.not.stringContaining('w-dragging'),
  ]);

  await mouse.press([30, 30]);
  await mouse.move([110, 30]);
  await mouse.move([110, 200]);
  await mouse.release([110, 200]);
  // The second move goes below b, so b is left before the release, and the release finds no
  // target.
  expect(seen.slice(-6)).toEqual([
    'b4DragOut b',
    'onDragOut b',
    'onInvalidDrop',
    'b4EndDrag',
    'endDrag',
    'onMouseUp',
  ]);
  end();
});

test('the innermost target is told; none that is locked, hidden, of another group or the object itself', async () => {
  show(
    box('a', 0, 0) +
      box('outer', 100, 0, 150, box('inner', 10, 10)) +
      box('hidden', 300, 0) +
      box('foreign', 400, 0),
  );
  // Being a target itself, the object could be entered by its own drag. The point at x 45 lies in
  // its own box and must give nothing.
  const { object, seen } = spy('a', 'g', { isTarget: true });
  keep(object);
  target('outer');
  const inner = target('inner');
  target('hidden');
  target('foreign', 'other');
  // A box with hidden visibility still takes up its place, so its position alone would make it a
  // hit.
  get('hidden').dom.style.visibility = 'hidden';
  const enteredAt = async (...points: [number, number][]) => {
    seen.length = 0;
    for (const point of points) {
      await mouse.move(point);
    }
    return seen.filter((name) => /Enter|onDragOut/.test(name));
  };
  await mouse.press([30, 30]);
  // Three points, one each over the object itself, the hidden box and the box of the other group.
  expect(await enteredAt([45, 30], [330, 30], [430, 30])).toEqual([]);
  // The inner box covers x 110 to 170 and y 10 to 70, so this point lies in both boxes. The later
  // ones move on by a pixel, enough to have the targets looked up again.
  expect(await enteredAt([140, 40])).toEqual(['onDragEnter inner']);
  inner.lock();
  expect(await enteredAt([141, 40])).toEqual(['onDragEnter outer', 'onDragOut inner']);
  inner.unlock();
  expect(await enteredAt([142, 40])).toEqual(['onDragEnter inner', 'onDragOut outer']);
  inner.destroy();
  // The destroyed target is not reported as left; the outer one is simply entered.
  expect(await enteredAt([143, 40])).toEqual(['onDragEnter outer']);
  object.lock();
  // While the dragged object is locked, even leaving the outer box and coming back calls neither
  // hook.
  expect(await enteredAt([30, 200], [143, 40])).toEqual([]);
  object.unlock();
  await mouse.release([30, 200]);
  end();
});

test('a lost release, another press, a cancelled pointer and Escape end a drag without a drop', async () => {
  show(box('a', 0, 0) + box('b', 100, 0));
  const { object, seen } = spy('a', 'g');
  keep(object);
  target('b');
  // What an ended drag has to call when the pointer was over b: the target is left and the drop
  // counts as invalid.
  const refused = ['b4DragOut b', 'onDragOut b', 'onInvalidDrop', 'b4EndDrag', 'endDrag', 'onMouseUp'];
  let pointerId: number;
  // Notes the id of the real pointer, so that the events made below can pass for the same one. It
  // is set by a press on a, so start has to run first.
  get('a').on('pointerdown', ({ browserEvent }: any) => {
    pointerId = browserEvent.pointerId;
  });
  const start = async () => {
    await mouse.press([30, 30]);
    await mouse.move([130, 30]);
    seen.length = 0;
  };
  // The options are spread last and so override the pointer id and the pressed button.
  const press = (type: string, options: object = {}) =>
    get('b').dom.dispatchEvent(
      new PointerEvent(type, { bubbles: true, pointerType: 'mouse', pointerId, buttons: 1, ...options }),
    );
  await start();
  // A move without buttons from another pointer says nothing about this drag. The same move from
  // the dragging pointer means that its release was missed.
  press('pointermove', { buttons: 0, pointerId: 7 });
  expect(seen).toEqual([]);
  press('pointermove', { buttons: 0 });
  expect(seen).toEqual(refused);
  await mouse.release([130, 30]);
  await start();
  press('pointerdown');
  expect(seen).toEqual(refused);
  await mouse.release([130, 30]);
  await start();
  press('pointercancel');
  expect(seen).toEqual(refused);
  await mouse.release([130, 30]);
  // The real release after the cancel adds nothing, so the closing hooks do not run twice.
  expect(seen).toEqual(refused);
  await start();
  let clicks = 0;
  // A press on a and a release on b can still give a click on their common ancestor, which would
  // bubble up to the document. The count of 0 shows that none gets there.
  document.addEventListener('click', () => clicks++, { once: true });
  await userEvent.keyboard('{Escape}');
  await mouse.release([130, 30]);
  expect([seen, clicks]).toEqual([refused, 0]);
  end();
});

test('what scrolls below a resting pointer is entered, and gets the drop', async () => {
  show(
    `${box('a', 0, 0)}<div id="list" style="position:absolute;left:100px;top:0;width:100px;height:100px;overflow:auto">
      <div id="one" style="height:100px"></div><div id="two" style="height:300px"></div></div>`,
  );
  const { object, seen } = spy('a', 'g');
  keep(object);
  target('one');
  target('two');
  await mouse.press([30, 30]);
  await mouse.move([130, 30]);
  seen.length = 0;
  // Scrolling by 100, the height of the first part, puts the second one below the pointer without
  // a mouse move. The scroll event comes later, hence the polling.
  get('list').dom.scrollTop = 100;
  await expect.poll(() => seen.at(-1)).toBe('onDragOut one');
  expect(seen).toContain('onDragEnter two');
  // The scroll event comes after the release.
  get('list').dom.scrollTop = 0;
  await mouse.release([130, 30]);
  // The second part was the last one entered, yet the drop goes to the first, so targets are
  // looked up again on release.
  expect(seen.filter((name) => name.startsWith('onDragDrop'))).toEqual(['onDragDrop one']);
  end();
});

test('a finger is followed over targets, and neither it nor the press selects or scrolls', async () => {
  // The tall paragraph gives the page room to scroll, without which the check of scrollY would
  // prove nothing.
  show(`${box('a', 0, 0, 60, '<b>text to select</b>')}${box('b', 100, 0)}<p style="height:3000px"></p>`);
  const { object, seen } = spy('a', 'g');
  keep(object);
  target('b');
  await finger.press([5, 10]);
  await finger.move([5, 30]);
  // What was touched is drawn anew.
  get('a').dom.innerHTML = '<b>text to select</b>';
  for (const y of [50, 70, 90]) {
    await finger.move([5, y]);
  }
  // Back up from y 90 to 10, the direction in which a finger would scroll a page that is at its
  // top.
  await finger.move([120, 10]);
  await finger.release();
  expect([seen.includes('onDragDrop b'), window.scrollY]).toEqual([true, 0]);
  await mouse.press([5, 5]);
  // Passes over the text while staying in the box, a move that would normally select it.
  await mouse.move([50, 15]);
  await mouse.release([50, 15]);
  expect(String(getSelection())).toBe('');
  end();
});

test('hooks that throw or destroy the object leave no gesture behind', async () => {
  show(box('a', 0, 0) + box('b', 100, 0));
  target('b');
  const errors: string[] = [];
  // Keeps the expected error from listeners that come after this one, and from being reported. It
  // has to be removed after the drag, or it would hide later errors as well.
  const onError = (event: ErrorEvent) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    errors.push(event.message);
  };
  window.addEventListener('error', onError, true);
  const dragOnce = async () => {
    await mouse.press([30, 30]);
    await mouse.move([130, 30]);
    await mouse.release([130, 30]);
  };
  const first = spy('a', 'g', {
    onDragDrop() {
      throw new Error('no');
    },
  });
  await dragOnce();
  window.removeEventListener('error', onError, true);
  // A throw in the drop hook does not cut the ending short: the target is still left and the
  // closing hooks still run. The throwing hook replaced the noting one, so it is not in the list.
  expect([errors.length, first.seen.slice(-5)]).toEqual([
    1,
    ['b4DragOut b', 'onDragOut b', 'b4EndDrag', 'endDrag', 'onMouseUp'],
  ]);
  // This object is not in the shared list, and left in place it would answer the next press on the
  // same element.
  first.object.destroy();
  const second = spy('a', 'g', {
    onDragDrop(this: DragDrop) {
      this.destroy();
    },
  });
  await dragOnce();
  // Once destroyed in its drop hook, the object still hears that the target is left, but gets none
  // of the closing hooks.
  expect(second.seen.slice(-3)).toEqual(['b4DragDrop b', 'b4DragOut b', 'onDragOut b']);
  expect([DragDropManager.dragCurrent, DragDropManager.isMouseDown]).toEqual([null, false]);
  end();
});

test('told of all targets below the pointer, an object gets the topmost first', async () => {
  show(box('a', 0, 0) + box('low', 100, 0) + box('high', 120, 0));
  get('high').dom.style.zIndex = '5';
  const { object, seen } = spy('a', 'g');
  keep(object);
  target('low');
  target('high');
  // This and the mode are settings of the shared manager, so both are put back before the test
  // ends.
  DragDropManager.notifyOccluded = true;
  await mouse.press([30, 30]);
  await mouse.move([140, 30]);
  // The point at x 140 lies in both boxes. The lower one was registered first, so the order comes
  // from the stacking and not from registration.
  expect(seen.filter((name) => name.startsWith('onDragEnter'))).toEqual([
    'onDragEnter high',
    'onDragEnter low',
  ]);
  DragDropManager.mode = DragDropManager.INTERSECT;
  await mouse.move([141, 30]);
  // In this mode the hook gets all targets in one call, as an array, instead of one call for each
  // id.
  expect(seen.at(-1)).toBe('onDragOver [high,low]');
  await mouse.release([141, 30]);
  DragDropManager.mode = DragDropManager.POINT;
  DragDropManager.notifyOccluded = false;
  end();
});

test('a target keeps its entry beside a source on the same element, and padding widens it', async () => {
  show(box('a', 0, 0) + box('b', 100, 0));
  const zone = target('b');
  const source = keep(new DragDrop('b', 'g'));
  // The source made later for the same id must not take the place of the target in the lookup by
  // id, nor appear among the related targets.
  expect([DragDropManager.getDDById('b'), DragDropManager.getRelated(zone)]).toEqual([zone, [zone]]);
  source.destroy();
  // Destroying the source takes away its own registration and leaves that of the target.
  expect(DragDropManager.isLegalTarget(zone, zone)).toBe(true);
  expect(new DDTarget().id).toBe(undefined);
  zone.padding = [1, 2, 3, 4];
  const { top, right, bottom, left } = DragDropManager.getLocation(zone) as any;
  // Padding runs top, right, bottom, left. The box covers x 100 to 160 and y 0 to 60, which gives
  // 0 - 1, 160 + 2, 60 + 3 and 100 - 4.
  expect([top, right, bottom, left]).toEqual([-1, 162, 63, 96]);
  end();
});

test('an element follows the pointer within its limits, in steps; a frame may do so for it', async () => {
  show(box('a', 0, 0) + box('b', 0, 100));
  const object = keep(new DD('a', 'g'));
  // From 0 to 100 in steps of 25, so a drag by 40 ends at 50, the nearest step. The vertical
  // limits of 0 hold the element in its row.
  object.setXConstraint(0, 100, 25);
  object.setYConstraint(0, 0);
  // Grabs the element 10 pixels in from its corner and moves by the given distance, so without
  // limits the corner moves by just as much.
  const dragBy = async (id: string, x: number, y: number) => {
    const [left, top] = get(id).getXY();
    await mouse.press([left + 10, top + 10]);
    await mouse.move([left + 10 + x, top + 10 + y]);
    await mouse.release([left + 10 + x, top + 10 + y]);
    return get(id).getXY();
  };
  expect(await dragBy('a', 40, 50)).toEqual([50, 0]);
  object.resetConstraints();
  // The element starts from 50 here and stops at 100, not 150, so the limits still count from
  // where it first stood.
  expect(await dragBy('a', 300, 0)).toEqual([100, 0]);
  const framed = get('b').initDDProxy('g', { moveOnly: true }, { onMouseDown: () => {} });
  keep(framed);
  expect(await dragBy('b', 70, 20)).toEqual([70, 120]);
  // After the drag the element itself has moved and no frame is left in the document.
  expect(document.querySelector('.w-dd-frame')).toBe(null);
  end();
});

test('handles start a drag, parts named otherwise and fields do not', async () => {
  show(
    box(
      'a',
      0,
      0,
      200,
      '<b id="grip">grip</b> <i class="no" id="no">no</i> <u id="u">u</u> <input id="input">',
    ),
  );
  const { object, seen } = spy('a', 'g');
  keep(object);
  // The box is 200 pixels wide and high, so each drag ends well outside it, and the answer depends
  // on where the press began.
  const starts = async (id: string) => {
    seen.length = 0;
    await mouse.press(get(id));
    await mouse.move([300, 300]);
    await mouse.release([300, 300]);
    return seen.includes('startDrag');
  };
  object.addInvalidHandleClass('no');
  const ids = ['grip', 'no', 'u', 'input'];
  const all = [];
  for (const id of ids) {
    all.push(await starts(id));
  }
  // With no handle set, any part may start a drag except the excluded class and the input, which
  // is refused without being named.
  expect(all).toEqual([true, false, true, false]);
  object.setHandleElId('grip');
  // Once a handle is set, the part that could start a drag before no longer can.
  expect([await starts('grip'), await starts('u')]).toEqual([true, false]);
  end();
});
