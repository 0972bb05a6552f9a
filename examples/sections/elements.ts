import './demo.scss';
import { type DovaEvent, get } from '../../src';
import { fill, type Section } from '../section';

export const group: Section['group'] = 'Foundation';
export const title = 'Elements';
export const summary =
  'Mouse, pen and touch speak one language, and every element can be masked, moved and animated.';

const effects: Record<string, (card: any) => void> = {
  Highlight: (card) => card.highlight(),
  Slide: (card) => card.slideOut('t', { callback: () => card.slideIn('t') }),
  Fade: (card) => card.fadeOut({ opacity: 0.1, callback: () => card.fadeIn() }),
  Frame: (card) => card.frame('#2d6a8e', 2, { duration: 500 }),
  Mask: (card) => {
    card.mask('One moment …');
    setTimeout(() => card.isMasked() && card.unmask(), 1200);
  },
};

export function render(host: HTMLElement) {
  const { buttons, card, list } = fill(
    host,
    `<div class="demo plain">
       <div name="buttons" class="demo-row">${Object.keys(effects)
         .map((name) => `<button class="demo-button" data-effect="${name}">${name}</button>`)
         .join('')}</div>
       <div name="card" class="demo-box demo-card">Press, double-click or hold me.</div>
       <ul name="list" class="demo-log" aria-live="polite"></ul>
     </div>`,
  );
  const cardEl = get(card);
  const buttonsEl = get(buttons);
  const log = ({ type, pointerType }: DovaEvent) => {
    list.insertAdjacentHTML('afterbegin', `<li>${type} by ${pointerType || 'mouse'}</li>`);
    list.children[5]?.remove();
  };

  cardEl.on({ tap: log, doubletap: log, longpress: log });
  buttonsEl.on(
    'click',
    (_event: DovaEvent, button: HTMLElement) => effects[button.dataset.effect ?? '']?.(cardEl),
    null,
    {
      delegate: 'button',
    },
  );
  return () => {
    cardEl.stopAnimation();
    cardEl.destroy();
    buttonsEl.destroy();
  };
}
