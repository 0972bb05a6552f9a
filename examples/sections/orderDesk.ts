import { createDesk } from '../desk/desk';
import type { Section } from '../section';

export const group: Section['group'] = 'Screens';
export const order = 1;
export const title = 'Order desk';
export const summary =
  'Regions around a center, with boxes, cards and a form inside. Drag the splitters, or move them with the arrow keys.';

export function render(host: HTMLElement) {
  host.classList.add('page-stage-screen');
  host.insertAdjacentHTML('afterend', '<p><a href="desk/">Open it in a window of its own</a></p>');
  const link = host.nextElementSibling;
  const desk = createDesk({ renderTo: host, width: host.clientWidth, height: host.clientHeight });
  const observer = new ResizeObserver(() => desk.setSize(host.clientWidth, host.clientHeight));
  observer.observe(host);
  return () => {
    observer.disconnect();
    desk.destroy();
    link?.remove();
  };
}
