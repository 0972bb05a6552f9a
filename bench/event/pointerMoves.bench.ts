import { get } from '../../src';
import { compare, retained } from '../compare';

// 5,000 nodes, twelve levels deep; and a copy that the framework doesn't listen to.
const row = `${'<div>'.repeat(9)}<i></i>${'</div>'.repeat(9)}`;
const other = document.implementation.createHTMLDocument();
for (const { body } of [document, other]) {
  body.innerHTML = `<div id="page"><div>${row.repeat(500)}</div></div>`;
}

function moveOver(page: Document): void {
  const cells = page.querySelectorAll('i');
  for (let i = 0; i < 10_000; i++) {
    const move = new PointerEvent('pointermove', { bubbles: true, clientX: i % 800, clientY: 10 });
    cells[i % cells.length]?.dispatchEvent(move);
  }
}

let total = 0;
const add = (event: { pageX: number }) => {
  total += event.pageX;
};
const element = get('page');

compare('10,000 moves that nobody hears', {
  ours: () => moveOver(document),
  reference: () => moveOver(other),
  aim: 2,
});

element.on('mousemove', add);
other.addEventListener('pointermove', add);
compare('10,000 moves with one listener', {
  ours: () => moveOver(document),
  reference: () => moveOver(other),
  aim: 2,
});

const held = retained(() => {
  moveOver(document);
  return total;
});
console.log(`  held after 10,000 moves: ${held.toFixed()} KB`);
