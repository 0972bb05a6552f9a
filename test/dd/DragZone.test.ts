import { expect, test, vi } from 'vitest';
import {
  DragSource,
  DragTracker,
  DragZone,
  DropTarget,
  DropZone,
  get,
  ScrollManager,
  StatusProxy,
} from '../../src';
import { mouse } from '../support/pointer';
import { show } from '../support/stage';

const list = (id: string, x: number, names: string, style = '') =>
  `<div id="${id}" style="position:absolute;left:${x}px;top:0;width:150px;height:120px;${style}">${names
    .split(' ')
    .filter(Boolean)
    .map((name) => `<div id="${name}" class="row" style="height:30px">${name}</div>`)
    .join('')}</div>`;

/** A zone over the rows of a list. */
const makeSource = (id: string, config: object = {}) =>
  new DragZone(id, {
    ddGroup: 'rows',
    getDragData: (event: any) => {
      const row = event.getTarget('.row');
      return row && { ddel: row, name: row.id };
    },
    ...config,
  });

const makeZone = (id: string, seen: string[], config: object = {}) =>
  new DropZone(id, {
    ddGroup: 'rows',
    overClass: 'over',
    getTargetFromEvent: (event: any) => event.getTarget('.row'),
    onNodeOver(this: DropZone, node: Element, _source: unknown, _event: unknown, data: any) {
      seen.push(`over ${node.id} ${data.name}`);
      return node.id === 'closed' ? this.dropNotAllowed : this.dropAllowed;
    },
    onNodeOut: (node: Element) => void seen.push(`out ${node.id}`),
    onNodeDrop(node: Element) {
      seen.push(`drop ${node.id}`);
      return node.id !== 'closed';
    },
    onContainerDrop: () => void seen.push('drop beside'),
    ...config,
  });

test('a zone gives data to the nodes of another, whose answer the proxy shows', async () => {
  show(list('from', 0, 'a b') + list('to', 200, 'open closed'));
  const seen: string[] = [];
  const source = makeSource('from');
  const zone = makeZone('to', seen);
  const own = new DropTarget('from', {
    ddGroup: 'rows',
    notifyEnter: () => undefined,
    notifyOver: () => undefined,
  });
  const onValidDrop = vi.spyOn(source, 'onValidDrop');
  await mouse.press(get('b'));
  await mouse.move([100, 50]);
  const { proxy } = source;
  expect([proxy.isVisible(), proxy.ghost.dom.textContent, proxy.dropStatus]).toEqual([
    true,
    'b',
    'w-dd-drop-nodrop',
  ]);
  await mouse.move(get('open'));
  // At once, not with the next move.
  expect([proxy.el.hasCls('w-dd-drop-ok'), get('to').hasCls('over')]).toEqual([true, true]);
  await mouse.move(get('closed'));
  expect(proxy.el.hasCls('w-dd-drop-nodrop')).toBe(true);
  await mouse.move(get('open'));
  expect(seen.splice(0)).toEqual(['over open b', 'out open', 'over closed b', 'out closed', 'over open b']);
  await mouse.release(get('open'));
  expect(seen.splice(0)).toEqual(['over open b', 'drop open', 'out open']);
  expect([proxy.isVisible(), source.dragging, get('to').hasCls('over'), get('b').getY()]).toEqual([
    false,
    false,
    false,
    30,
  ]);
  expect(onValidDrop.mock.calls[0]?.[0]).toBe(zone);
  zone.lock();
  await mouse.press(get('b'));
  await mouse.move(get('open'));
  await mouse.release(get('open'));
  source.lock();
  await mouse.press(get('b'));
  expect([seen, source.dragData?.name]).toEqual([[], 'b']);
  await mouse.release(get('b'));
  source.destroy();
  zone.destroy();
  own.destroy();
  expect([proxy.destroyed, document.querySelectorAll('.w-dd-drag-proxy').length]).toEqual([true, 0]);
});

test('a refused proxy flies back; another press ends the flight, and destroying the source the drag', async () => {
  show(list('from', 0, 'a b') + list('to', 200, 'open closed'));
  const repaired: string[] = [];
  const source = makeSource('from', {
    getRepairXY: () => [7, 8],
    afterRepair() {
      repaired.push('repaired');
    },
  });
  const zone = makeZone('to', []);
  const dragTo = async (id: string) => {
    await mouse.press(get('a'));
    await mouse.move(get(id));
  };
  await dragTo('closed');
  await mouse.release(get('closed'));
  expect([source.dragging, source.proxy.isVisible(), repaired]).toEqual([true, true, []]);
  await expect.poll(() => repaired).toEqual(['repaired']);
  expect([source.dragging, source.proxy.isVisible(), source.proxy.el.hasCls('w-dd-drag-repair')]).toEqual([
    false,
    false,
    false,
  ]);
  await dragTo('closed');
  await mouse.release(get('closed'));
  await mouse.press(get('a'));
  expect([repaired.length, source.dragging]).toEqual([2, false]);
  await mouse.move(get('open'));
  source.destroy();
  expect([
    repaired.length,
    get('to').hasCls('over'),
    document.querySelectorAll('.w-dd-drag-proxy').length,
  ]).toEqual([3, false, 0]);
  await mouse.release(get('open'));
  zone.destroy();
});

test('a plain target takes what its answer accepts, in the group without a name', async () => {
  show(list('from', 0, 'a') + list('to', 200, 'open'));
  const source = new DragSource('from', { dragData: { text: 'all' }, animRepair: false });
  const target = new DropTarget('to', {
    notifyDrop: (_source: unknown, _event: unknown, data: any) => data.text === 'all',
  });
  const onValidDrop = vi.spyOn(source, 'onValidDrop');
  await mouse.press(get('a'));
  await mouse.move(get('open'));
  await mouse.release(get('open'));
  expect([onValidDrop.mock.calls.length, source.dragging]).toEqual([1, false]);
  await mouse.press(get('a'));
  await mouse.move([100, 300]);
  await mouse.release([100, 300]);
  expect([onValidDrop.mock.calls.length, source.dragging]).toEqual([1, false]);
  source.destroy();
  target.destroy();
});

test('a proxy shows markup or an element, and calls back once', () => {
  const proxy = new StatusProxy();
  proxy.update('<b>two</b> rows');
  expect(proxy.getGhost().dom.innerHTML).toBe('<b style="float: none;">two</b> rows');
  const node = document.createElement('div');
  node.style.margin = '5px';
  proxy.update(node);
  expect([proxy.ghost.dom.firstChild, node.style.margin]).toEqual([node, '0px']);
  proxy.setStatus('w-other');
  const back = vi.fn();
  proxy.repair([1, 2], back);
  proxy.stop();
  expect([back.mock.calls.length, proxy.dropStatus, proxy.el.hasCls('w-other')]).toEqual([
    1,
    'w-dd-drop-nodrop',
    false,
  ]);
});

test('an element scrolls near its edges: during a drag, and for a press of its own', async () => {
  show(list('from', 0, 'a') + list('to', 200, 'b c d e f g h i j k l m', 'overflow:auto;user-select:none'));
  const source = makeSource('from');
  const zone = makeZone('to', [], { containerScroll: true });
  const { dom } = get('to');
  const holdAt = async (start: string) => {
    await mouse.press(get(start));
    await mouse.move([250, 60]);
    await mouse.move([250, 110]);
    await expect.poll(() => dom.scrollTop).toBeGreaterThan(60);
    await mouse.move([250, 10]);
    await expect.poll(() => dom.scrollTop).toBe(0);
    await mouse.release([250, 10]);
  };
  await holdAt('a');
  await holdAt('c');
  // A tracker has taken the press, or the element is no longer registered.
  const tracker = new DragTracker({ el: 'to' });
  await mouse.press(get('c'));
  await mouse.move([250, 115]);
  await new Promise((done) => setTimeout(done, 120));
  await mouse.release([250, 115]);
  get('to').ddScrollConfig = { vthresh: -1 };
  await mouse.press(get('a'));
  await mouse.move([250, 115]);
  await new Promise((done) => setTimeout(done, 120));
  expect(dom.scrollTop).toBe(0);
  await mouse.release([250, 115]);
  ScrollManager.register([get('to')]);
  zone.destroy();
  tracker.destroy();
  get('to').ddScrollConfig = undefined;
  await holdAt('a');
  ScrollManager.unregister('to');
  source.destroy();
});
