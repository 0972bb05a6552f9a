import '../../theme/base/index.scss';
import { Container, type Item } from '../../src';
import { compare } from '../compare';

const kinds = ['textfield', 'numberfield', 'textarea', 'triggerfield', 'textfield'] as const;

const makeConfigs = (): Item[] =>
  Array.from({ length: 500 }, (_, index) => ({
    wtype: kinds[index % kinds.length] as 'textfield',
    fieldLabel: `Field ${index}`,
    value: index,
  }));

function element<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  className: string,
  ...content: (HTMLElement | string)[]
): HTMLElementTagNameMap[K] {
  const node = document.createElement(tag);
  node.className = className;
  node.append(...content);
  return node;
}

/** What people see of the same fields: label, input and triggers. */
function makeField(index: number): HTMLElement {
  const kind = kinds[index % kinds.length];
  const isArea = kind === 'textarea';
  const input = element(isArea ? 'textarea' : 'input', `w-form-text${isArea ? ' w-form-textarea' : ''}`);
  input.id = `field-${index}`;
  input.value = String(index);
  const label = element('label', 'w-form-item-label', `Field ${index}:`);
  label.htmlFor = input.id;
  label.style.width = '105px';
  const box = element('div', 'w-form-trigger-wrap', element('div', 'w-form-text-wrap', input));
  if (kind === 'triggerfield') {
    box.append(element('div', 'w-form-trigger w-form-arrow-trigger'));
  } else if (kind === 'numberfield') {
    box.append(
      element(
        'div',
        'w-form-trigger w-form-trigger-spinner',
        element('div', 'w-form-spinner w-form-spinner-up'),
        element('div', 'w-form-spinner w-form-spinner-down'),
      ),
    );
  }
  const body = element('div', `w-form-item-body${isArea ? ' w-form-textarea-body' : ''}`, box);
  return element('div', 'w-form-item', label, body);
}

compare('500 mixed fields: made, laid out and destroyed', {
  ours() {
    const view = new Container({ renderTo: document.body, items: makeConfigs() });
    view.el.dom.offsetHeight;
    view.destroy();
  },
  reference() {
    const view = element('div', '', ...Array.from({ length: 500 }, (_, index) => makeField(index)));
    document.body.append(view);
    view.offsetHeight;
    view.remove();
  },
  rounds: 40,
  aim: 5,
});
