/*
 * Drives panel drags with a simulated mouse and checks where the panel ends up and what is left
 * behind in the document. The first two tests work on a view of two equal halves with one panel in
 * the left one, and make one of the halves a drop target that either takes or refuses what is
 * dropped. They press on the panel's header, move and release, so each step depends on the mouse
 * state that the one before it left. The last test needs no target, since it asks only from which
 * elements a drag can start.
 */
import { expect, test } from 'vitest';
import { Container, DropTarget, Panel } from '../../src';
import { mouse } from '../support/pointer';

const makeView = (draggable: unknown = true): any =>
  new Container({
    renderTo: document.body,
    width: 400,
    layout: { type: 'hbox', align: 'stretch' },
    height: 300,
    defaultType: 'container',
    items: ['left', 'right'].map((itemId) => ({
      itemId,
      flex: 1,
      items:
        itemId === 'left' ? [{ wtype: 'panel', itemId: 'p', title: 'Orders', height: 90, draggable }] : [],
    })),
  } as never);

/** Takes panels, after it has been told where their place holder belongs. */
const takeAt = (container: any, accepts = true) =>
  new DropTarget(container.el, {
    // The place holder has to be moved here, while the pointer is over the target, because the
    // accepted drop puts the panel where the holder stands.
    notifyOver: (source: any) => {
      source.panelProxy.moveProxy(container.layout.getRenderTarget().dom, null);
      return 'w-dd-drop-ok';
    },
    notifyDrop: () => accepts,
  });

test('a panel leaves its place to a place holder, and goes where that is dropped', async () => {
  const view = makeView();
  const [left, right] = view.items.items;
  const panel = view.down('#p');
  const target = takeAt(right);
  const { dd } = panel;
  await mouse.press(panel.header.el);
  // The view is 400 wide, so x 100 lies over the left half and x 300 over the right one, which is
  // the target.
  await mouse.move([100, 100]);
  const holder = dd.panelProxy.getProxy();
  // The holder takes over the panel's height of 90 while the panel itself takes no room.
  expect([holder.getHeight(), panel.el.dom.offsetHeight, dd.proxy.getProxy().dom.textContent]).toEqual([
    90,
    0,
    'Orders',
  ]);
  await mouse.move([300, 100]);
  await mouse.release([300, 105]);
  expect([left.items.length, panel.ownerCt, panel.el.dom.offsetHeight]).toEqual([0, right, 90]);
  // After the drop the holder has lost its element for good, while the drag proxy is merely
  // hidden.
  expect([holder.dom, dd.proxy.isVisible()]).toEqual([null, false]);
  target.destroy();
});

test('refused, called off, hidden or destroyed, it is as it was', async () => {
  const view = makeView({ moveOnDrag: false });
  const panel = view.down('#p');
  const target = takeAt(view.items.last(), false);
  const start = async () => {
    await mouse.press(panel.header.el);
    await mouse.move([300, 100]);
    await mouse.move([301, 100]);
  };
  // An empty display string means that no inline style hides the panel any more. The place holders
  // are counted in the whole document, so one left in either half would show.
  const state = () => [
    panel.ownerCt.itemId,
    panel.el.dom.style.display,
    document.querySelectorAll('.w-panel-dd-spacer').length,
  ];
  await start();
  await mouse.release([301, 100]);
  expect(state()).toEqual(['left', '', 0]);
  await start();
  // The drag is ended by code while the button is still down. The release further down is needed
  // so that the next start begins with a fresh press.
  panel.dd.endDrag();
  expect(state()).toEqual(['left', '', 0]);
  await mouse.release([301, 100]);
  await start();
  panel.hide();
  // A hidden panel may well have an inline display, so that entry is left out and only the owner
  // and the number of holders count.
  expect([panel.ownerCt.itemId, panel.isVisible(), state()[2]]).toEqual(['left', false, 0]);
  await mouse.release([301, 100]);
  panel.show();
  await start();
  // The view goes in the middle of a drag and has to take both the place holder and the drag proxy
  // out of the document.
  view.destroy();
  expect(document.querySelectorAll('.w-panel-dd-spacer, .w-dd-drag-proxy').length).toBe(0);
  await mouse.release([301, 100]);
  target.destroy();
});

test('the header takes the press, its tools and fields keep theirs', async () => {
  const panel: any = new Panel({
    renderTo: document.body,
    title: 'T',
    width: 200,
    height: 100,
    draggable: true,
    tools: [{ type: 'refresh', tooltip: 'Again' }],
    html: 'Body',
  });
  const starts = async (element: any) => {
    await mouse.press(element);
    await mouse.move([150, 250]);
    // The flag is read before the release, while a drag would still be going on.
    const isDragging = panel.dd.dragging;
    await mouse.release([150, 250]);
    return isDragging;
  };
  expect([
    await starts(panel.header.getTitle().el),
    await starts(panel.header.tools.refresh.el),
    await starts(panel.body),
  ]).toEqual([true, false, false]);
});
