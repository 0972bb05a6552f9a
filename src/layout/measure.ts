/** An element's outer size in whole pixels, rounded up: given less than it needs, a text would wrap. */
export function measure({ dom }: any, name: 'width' | 'height'): number {
  const whole = name === 'width' ? dom.offsetWidth : dom.offsetHeight;
  const exact = dom.getBoundingClientRect()[name];
  // A transform shows the element in another size than it has.
  return Math.abs(exact - whole) < 1 ? Math.ceil(exact - 0.01) : whole;
}
