import { batchLayouts } from '../core/lang';
import type { DovaElement } from '../dom/DovaElement';
import { measureRoom } from '../layout/measure';
import type { Component } from './Component';
import { ComponentManager } from './ComponentManager';

/** Elements that had no room when they were last looked at. */
const closed = new WeakSet<Element>();

const observer = new ResizeObserver((entries) => {
  /** Elements with room, and whether they had none before. */
  const open = new Map<Element, boolean>();
  for (const { target, contentRect } of entries) {
    if (contentRect.width) {
      open.set(target, closed.delete(target));
    } else {
      closed.add(target);
    }
  }
  if (open.size) {
    // Layouts change sizes, which browsers report as an error of the page if it happens here.
    requestAnimationFrame(() => layOutIn(open));
  }
});

function layOutIn(open: Map<Element, boolean>): void {
  batchLayouts(() => {
    for (const each of ComponentManager.getAll()) {
      const parent = each.rendered && isOnPage(each) && each.el.dom?.parentElement;
      // What the page itself hides in there keeps its size.
      if (open.has(parent) && each.el.dom.checkVisibility() && (open.get(parent) || isResized(each))) {
        each.updateLayout();
      }
    }
  });
}

const isOnPage = (component: Component): boolean => !component.floating && !component.getRefOwner();

/** Whether the page gives a component another size than it was laid out with. */
function isResized(component: Component): boolean {
  const { el, lastBox } = component;
  const { width, height } = component.getSizeModel();
  return (
    !!lastBox &&
    ((width.natural && measureRoom(el) !== lastBox.width && isGiven(el, 'width')) ||
      (height.natural && el.getHeight() !== lastBox.height && isGiven(el, 'height')))
  );
}

/**
 * Whether the element around a component has its size whatever is in it. Others, such as cells and many columns, would be
 * held open by what is laid out for them, or change again with each layout.
 */
function isGiven({ dom }: DovaElement, name: 'width' | 'height'): boolean {
  const { style, parentElement, offsetWidth, offsetHeight } = dom;
  const limit = name === 'width' ? 'minWidth' : 'minHeight';
  const former = style[limit];
  const size = parentElement.getBoundingClientRect()[name];
  style[limit] = `${(name === 'width' ? offsetWidth : offsetHeight) + 1}px`;
  // It may also get smaller, by a scroll bar that the page shows meanwhile.
  const isFixed = parentElement.getBoundingClientRect()[name] <= size;
  style[limit] = former;
  return isFixed;
}

/** Has a component laid out anew when the element around it gets another size, or room after it had none. */
export function followRoom(component: Component): void {
  const { parentElement } = component.el.dom;
  if (parentElement && isOnPage(component)) {
    if (!parentElement.checkVisibility()) {
      closed.add(parentElement);
    }
    observer.observe(parentElement);
  }
}
