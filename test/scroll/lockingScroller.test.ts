/*
 * Checks that a LockingScroller over two halves side by side holds one vertical position for both
 * and a sideways position for each, reported as x and lockedX. A helper builds real elements,
 * gives each half its own scroller and hands both to the locking one. The test then scrolls by the
 * outer scroller or by a half and compares what they report.
 */
import { expect, test } from 'vitest';
import { get, LockingScroller } from '../../src';
import { create } from '../../src/core/class/define';

/** Two wide elements, as high as all that they hold, in one that is lower. */
function makeHalves(): { scroller: any; locked: any; normal: any; leave: () => void } {
  const stage = document.createElement('div');
  const half = `
    <div style="float:left;width:100px">
      <div style="width:400px;height:1000px"></div>
    </div>`;
  stage.innerHTML = `<div style="width:200px;height:100px">${half}${half}</div>`;
  document.body.append(stage);
  // The matches come in document order: the outer element first, then the two halves. The 400
  // pixel elements lie one level too deep for the selector.
  const [body, lockedView, normalView] = [...stage.querySelectorAll(':scope > div, :scope > div > div')].map(
    (element) => get(element),
  );
  const [locked, normal] = [lockedView, normalView].map((element) =>
    create('Dova.scroll.TableScroller', { element }),
  );
  const scroller = new LockingScroller({
    element: body,
    x: false,
    lockedScroller: locked,
    normalScroller: normal,
  });
  const leave = () => {
    for (const each of [scroller, locked, normal]) {
      each.destroy();
    }
    get(stage).destroy();
  };
  return { scroller, locked, normal, leave };
}

test('both halves have one place up and down, and one each sideways', () => {
  const { scroller, locked, normal, leave } = makeHalves();
  // Each step starts where the one before ended, so their order matters: scrollBy(5, 5) after y
  // 100 gives 105. Null leaves an axis alone, and -10 counts back from the furthest position.
  const steps: [() => void, { x: number; y: number; lockedX: number }][] = [
    [() => scroller.scrollTo(10, 200), { x: 10, y: 200, lockedX: 0 }],
    [() => scroller.scrollTo({ x: 20, y: 300, lockedX: 30 }), { x: 20, y: 300, lockedX: 30 }],
    [() => scroller.scrollTo({ x: 0, y: 100, lockedX: 0 }), { x: 0, y: 100, lockedX: 30 }],
    [() => scroller.scrollBy(5, 5), { x: 5, y: 105, lockedX: 30 }],
    [() => locked.scrollTo(40, 200), { x: 5, y: 200, lockedX: 40 }],
    [() => normal.scrollBy(5, -50), { x: 10, y: 150, lockedX: 40 }],
    [() => normal.scrollTo(null, -10), { x: 10, y: scroller.getMaxPosition().y - 10, lockedX: 40 }],
  ];
  for (const [scroll, position] of steps) {
    scroll();
    expect(scroller.getPosition(), String(scroll)).toEqual(position);
    expect([locked.getPosition().y, normal.getPosition().y]).toEqual([position.y, position.y]);
  }
  leave();
});
