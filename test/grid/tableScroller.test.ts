/*
 * Checks a table scroller that is tied to a locking one: it scrolls its own element sideways, but
 * hands movement up and down to the outer element that both halves share. `makeHalf` builds the
 * nested boxes with both scrollers, and the hook removes the boxes after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { get, LockingScroller } from '../../src';
import { create } from '../../src/core/class/define';

let host: HTMLElement;

afterEach(() => {
  host.remove();
});

/** Half of a locked panel: a view as high as all its rows, in an element that scrolls both halves up and down. */
function makeHalf(): { outer: any; half: any; cell: any } {
  host = document.createElement('div');
  host.innerHTML = `
    <div style="width:200px;height:100px">
      <div style="height:1000px">
        <i style="display:block;width:900px;height:1000px;padding:500px 0 0 400px;box-sizing:border-box">
          <b style="display:block;width:50px;height:20px"></b>
        </i>
      </div>
    </div>`;
  document.body.append(host);
  // The cell lies 400 to 450 pixels from the left and 500 to 520 from the top, outside the 200 by
  // 100 that can be seen at first.
  const [body, view, cell] = [':scope > div', ':scope div > div', 'b'].map((selector) =>
    get(host.querySelector(selector)),
  );
  const half = create('Dova.scroll.TableScroller', { element: view });
  const outer = new LockingScroller({ element: body, x: false, normalScroller: half });
  return { outer, half, cell };
}

test('half of a locked panel scrolls up and down with the other one', () => {
  const { outer, half, cell } = makeHalf();
  const places = () =>
    [half, outer]
      .map((scroller) => scroller.getElement().dom)
      .map((dom) => `${dom.scrollLeft} ${dom.scrollTop}`);
  half.scrollTo(10, 200);
  expect(places()).toEqual(['10 0', '0 200']);
  // `null` leaves that direction where it is, here at 200.
  half.scrollTo(20, null);
  expect(places()).toEqual(['20 0', '0 200']);
  expect(half.isInView(cell)).toEqual({ x: false, y: false });
  // `false` keeps the sideways place, so the cell comes into view by height alone.
  half.scrollIntoView(cell, false);
  expect([half.isInView(cell), places()[0]]).toEqual([{ x: false, y: true }, '20 0']);
  half.scrollIntoView(cell);
  expect(half.isInView(cell)).toEqual({ x: true, y: true });
  half.setLockingScroller(null);
  half.scrollTo(0, 0);
  expect(places()[0]).toBe('0 0');
  half.destroy();
  outer.destroy();
});
