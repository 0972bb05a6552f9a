/*
 * Drags floating components with the mouse and checks where they end up: held inside a region,
 * represented by a ghost, or destroyed on the way. `panel` makes a component that is already
 * shown, 200 by 100 at 20, 20, with a head 20 high to drag it by. Drags against the region go far
 * beyond it, so the final place shows the limit itself.
 */
import { expect, test } from 'vitest';
import { Component, ComponentDragger, Container, Dova, define } from '../../src';
import { drag } from '../support/mouse';

const panel = (more: object = {}): any => {
  const component = new Component({
    floating: true,
    shadow: false,
    x: 20,
    y: 20,
    width: 200,
    height: 100,
    html: '<div class="head" style="height:20px">head</div>',
    ...more,
  });
  component.show();
  return component;
};

test('only the handle has to stay inside when that is what is constrained', async () => {
  const region = new Component({
    renderTo: document.body,
    style: 'position:absolute;left:0;top:0',
    width: 400,
    height: 200,
  });
  const whole = panel({ draggable: { delegate: '.head', constrain: true, constrainTo: region.el } });
  const dragHead = (component: any, dx: number, dy: number) => drag(component.el.down('.head'), dx, dy);
  await dragHead(whole, 0, 300);
  // The whole component has to fit: the region is 200 high and the component 100, so it stops at y
  // = 100 and not at 320.
  expect(whole.getXY()).toEqual([20, 100]);
  whole.destroy();

  const headed = panel();
  const dragger = new ComponentDragger(headed, {
    el: headed.el,
    delegate: headed.el.down('.head'),
    constrainDelegate: true,
    constrainTo: region.el,
  });
  await dragHead(headed, 0, 300);
  // Only the head, 20 high, has to stay inside, so y may reach 200 - 20 = 180 while the rest hangs
  // out below.
  expect(headed.getXY()).toEqual([20, 180]);
  // The insets run top, right, bottom, left, so the limit at the top and left moves to 10. They
  // are set after the dragger was made and still count for the next drag.
  headed.constraintInsets = '10 0 0 10';
  await dragHead(headed, -300, -300);
  expect(headed.getXY()).toEqual([10, 10]);
  dragger.destroy();
  headed.destroy();

  // The same limit has to hold when the dragger comes from the config and finds its handle by a
  // selector.
  const found = panel({ draggable: { delegate: '.head', constrainDelegate: true, constrainTo: region.el } });
  await dragHead(found, 0, 300);
  expect(found.getXY()).toEqual([20, 180]);
});

test('a component with a ghost follows it at the end, and is told of both ends', async () => {
  const seen: string[] = [];
  define('Test.Dragged', {
    extend: 'Dova.Component',
    beginDrag: () => void seen.push('begin'),
    endDrag: () => void seen.push('end'),
    ghost(this: any) {
      this.shade = new Component({
        floating: true,
        shadow: false,
        x: this.x,
        y: this.y,
        width: 200,
        height: 100,
      });
      this.shade.show();
      return this.shade;
    },
    unghost(this: any) {
      // Until here only the shade has moved. The component takes over its place, which has to be
      // read before the shade is destroyed.
      this.setPagePosition(this.shade.getXY());
      this.shade.destroy();
    },
  });
  const dragged = Dova.create('Test.Dragged', {
    floating: true,
    x: 10,
    y: 10,
    width: 200,
    height: 100,
    draggable: true,
  });
  dragged.show();
  dragged.dd.on('drag', () => seen.push(`${dragged.getX()} ${dragged.shade.getX()}`));
  await drag(dragged.el, 40, 0);
  // The component stays at 10 during the three moves while the shade runs ahead to 50; only the
  // end brings the component there.
  expect([seen, dragged.getXY()]).toEqual([
    ['begin', '10 20', '10 30', '10 50', 'end'],
    [50, 10],
  ]);
});

test('a component may go while it is dragged', async () => {
  document.body.insertAdjacentHTML('beforeend', '<p><iframe></iframe></p>');
  const owner = new Container({ renderTo: document.body });
  const a = panel({ draggable: true, shim: true });
  // The component goes at its first move, while the button is still down, so the drag has to end
  // without it and leave neither a mask nor a dragging class on the page.
  a.dd.on('drag', () => a.destroy());
  await drag(a.el, 40, 0);
  expect([
    a.destroyed,
    document.querySelectorAll('.w-mask').length,
    document.documentElement.className,
  ]).toEqual([true, 0, expect.not.stringContaining('dragging')]);
  owner.destroy();
  document.querySelector('iframe')?.parentElement?.remove();
});
