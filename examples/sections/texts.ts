import { DateUtil, XTemplate } from '../../src';
import { fill, type Section } from '../section';

export const group: Section['group'] = 'Foundation';
export const order = 2;
export const title = 'Templates and dates';
export const summary = 'Write a template, its data or a date format and see what comes of it.';

const template = `<h2>{customer:htmlEncode}</h2>
<ul>
  <tpl for="items">
    <li>
      {name:htmlEncode}: {price:currency}
      <tpl if="price &gt; 500">(large)</tpl>
    </li>
  </tpl>
</ul>`;

const data = {
  customer: 'Birch & Partners',
  items: [
    { name: 'Desk', price: 890 },
    { name: 'Lamp', price: 64.5 },
  ],
};

export function render(host: HTMLElement) {
  const fields = fill(
    host,
    `<div class="plain plain-stack">
      <div class="plain-columns">
        <label>Template <textarea name="template" rows="13" spellcheck="false"></textarea></label>
        <label>Data <textarea name="data" rows="13" spellcheck="false"></textarea></label>
      </div>
      <div class="plain-output" name="result"></div>
      <div class="plain-columns">
        <label>Date format <input name="format" value="l, jS F Y \\a\\t H:i"></label>
        <div class="plain-output" name="date"></div>
      </div>
    </div>`,
  );
  const showTemplate = () => {
    try {
      fields.result.innerHTML = new XTemplate(fields.template.value).apply(JSON.parse(fields.data.value));
    } catch (error) {
      fields.result.textContent = String(error);
    }
  };
  const showDate = () => {
    fields.date.textContent = DateUtil.format(new Date(), fields.format.value);
  };
  fields.template.value = template;
  fields.data.value = JSON.stringify(data, null, 2);
  fields.template.oninput = showTemplate;
  fields.data.oninput = showTemplate;
  fields.format.oninput = showDate;
  showTemplate();
  showDate();
}
