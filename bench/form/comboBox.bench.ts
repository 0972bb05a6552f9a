import '../../theme/base/index.scss';
import { ComboBox, Store, StringUtil } from '../../src';
import { compare } from '../compare';

const syllables = [
  'ba',
  'be',
  'bru',
  'da',
  'do',
  'ka',
  'ki',
  'kra',
  'lo',
  'ma',
  'no',
  'ri',
  'sa',
  'tu',
  'wo',
];
const syllable = (index: number) => syllables[index % syllables.length] as string;

/** Names of three syllables: a letter finds some thousand of them, five letters some dozen. */
const rows = Array.from({ length: 10_000 }, (_, index) => {
  const parts = [index, Math.floor(index / 15), Math.floor(index / 225)].map(syllable);
  return { id: index + 1, text: StringUtil.capitalize(`${parts.join('')} ${index}`) };
});
const word = 'kraka';

const field: any = new ComboBox({
  renderTo: document.body,
  width: 300,
  queryMode: 'local',
  valueField: 'id',
  store: new Store({ fields: ['id', 'text'], data: rows }),
});

/** A list made by hand, with what people and assistive technology notice of the other one. */
const input = document.createElement('input');
const list = document.createElement('ul');
list.className = 'w-list-plain w-boundlist w-boundlist-floating';
list.setAttribute('role', 'listbox');
list.style.cssText = 'position:absolute;left:400px;top:40px;width:300px;max-height:300px;overflow:auto';
document.body.append(input, list);

function search(): void {
  const text = input.value.toLowerCase();
  const found = rows.filter((row) => row.text.toLowerCase().startsWith(text));
  list.innerHTML = found
    .map(
      (row) =>
        `<li class="w-boundlist-item" role="option" tabindex="-1" id="row-${row.id}">${StringUtil.htmlEncode(row.text)}</li>`,
    )
    .join('');
  const first = list.firstElementChild;
  first?.classList.add('w-boundlist-item-over');
  input.setAttribute('aria-activedescendant', first?.id ?? '');
  list.style.display = found.length ? 'block' : 'none';
}

/** Each letter as the browser tells of it; the search follows at once, not after the pause. */
function type(node: HTMLInputElement, answer: () => void, painted: () => HTMLElement): void {
  for (let length = 1; length <= word.length; length++) {
    node.value = word.slice(0, length);
    node.dispatchEvent(new InputEvent('input', { bubbles: true }));
    answer();
    painted().offsetHeight;
  }
}

compare('five letters typed into a combo box over 10,000 records', {
  prepare() {
    field.setValue(null);
    field.collapse();
    field.clearLocalFilter();
    list.style.display = 'none';
    document.body.offsetHeight;
  },
  ours: () =>
    type(
      field.inputEl.dom,
      () => field.doRawQuery(),
      () => field.picker.el.dom,
    ),
  reference: () => type(input, search, () => list),
  rounds: 40,
  aim: 2,
});

field.destroy();
list.remove();
input.remove();
