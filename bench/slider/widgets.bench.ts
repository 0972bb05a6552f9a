/*
 * Sets giving new values to 1,000 slider widgets against moving as many plain thumbs. Both sides
 * take their values from `valueAt`, which depends on the shared `round`, so `prepare` has to raise
 * it for the values to change.
 */
import '../../theme/base/index.scss';
import { Container, widget } from '../../src';
import { compare } from '../compare';

const count = 1000;
let round = 0;
/**
 * Stays within 0 to 100, so it can serve as a percentage too. Index 20 gives 140 % 101 = 39 in
 * round 0 and 153 % 101 = 52 in round 1.
 */
const valueAt = (index: number) => (index * 7 + round * 13) % 101;

const view = new Container({
  renderTo: document.body,
  items: Array.from({ length: count }, (_, index) =>
    widget('sliderwidget', { value: valueAt(index), width: 200 }),
  ),
});
const thumbs = Array.from({ length: count }, () => {
  const thumb = document.createElement('div');
  const track = document.createElement('div');
  thumb.className = 'w-slider-thumb';
  track.className = 'w-slider';
  track.append(thumb);
  document.body.append(track);
  return thumb;
});

compare('1,000 slider widgets given new values', {
  prepare() {
    round++;
  },
  ours() {
    view.items.items.forEach((slider, index) => {
      slider.setValue(valueAt(index));
    });
    view.el.dom.offsetHeight;
  },
  reference() {
    thumbs.forEach((thumb, index) => {
      thumb.style.left = `${valueAt(index)}%`;
      thumb.parentElement?.setAttribute('aria-valuenow', String(valueAt(index)));
    });
    document.body.offsetHeight;
  },
  rounds: 40,
});
view.destroy();
