import { ViewModel } from '../../src';
import { fill, type Section } from '../section';

export const group: Section['group'] = 'Data';
export const order = 2;
export const title = 'View models';
export const summary = 'Values are bound by name: change one, and every text that uses it follows.';

export function render(host: HTMLElement) {
  const { letter, ...fields } = fill(
    host,
    `<div class="plain plain-columns">
      <div class="plain-fields">
        <label>Customer <input name="customer"></label>
        <label>Number of chairs <input name="chairs" type="number" min="1"></label>
        <label>Delivery <input name="delivery" type="date"></label>
        <label>Signed by <input name="clerk"></label>
      </div>
      <div class="plain-output" name="letter"></div>
    </div>`,
  );
  const model = new ViewModel({
    data: { customer: 'Ms Okafor', chairs: 24, delivery: '2031-03-14', clerk: 'Ida Lund' },
  });
  for (const [name, field] of Object.entries(fields)) {
    const binding = model.bind(`{${name}}`, (value) => {
      field.value = value;
    });
    field.oninput = () => binding.setValue(field.value);
  }
  for (const text of [
    'Dear {customer},',
    'your {chairs:number("0,000")} chairs leave our house on {delivery:date("l, F jS")}.',
    'Kind regards, {clerk}',
  ]) {
    const paragraph = letter.appendChild(document.createElement('p'));
    model.bind(text, (value) => {
      paragraph.textContent = value;
    });
  }
  return () => model.destroy();
}
