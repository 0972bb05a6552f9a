import type { DovaElement } from '../dom/DovaElement';

/** An element's outer size in whole pixels, rounded up: given less than it needs, a text would wrap. */
export function measure({ dom }: DovaElement, name: 'width' | 'height'): number {
  const whole = name === 'width' ? dom.offsetWidth : dom.offsetHeight;
  const exact = dom.getBoundingClientRect()[name];
  // A transform shows the element in another size than it has.
  return Math.abs(exact - whole) < 1 ? Math.ceil(exact - 0.01) : whole;
}

/** The width that an element has from the document, rounded down: items in a row would not fit, or be cut off. */
export function measureRoom({ dom }: DovaElement): number {
  const whole = dom.offsetWidth;
  const exact = dom.getBoundingClientRect().width;
  return Math.abs(exact - whole) < 1 ? Math.floor(exact + 0.01) : whole;
}

/** Whether measuring would give a size; quicker than that when it does. */
export const measures = (element: DovaElement, name: 'width' | 'height', size: number): boolean =>
  Math.ceil(element.dom.getBoundingClientRect()[name] - 0.01) === size || measure(element, name) === size;
