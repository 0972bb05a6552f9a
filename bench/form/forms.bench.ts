import '../../theme/base/index.scss';
import { FormPanel, type Item } from '../../src';
import { compare } from '../compare';

const count = 300;
const perSet = 10;

/** A third are boxes, every tenth is required; sets of ten lie three deep. */
function makeItems(from: number, depth: number): Item[] {
  const fields: Item[] = Array.from({ length: perSet }, (_, index) => {
    const name = `field${from + index}`;
    return index % 3 === 2
      ? { wtype: 'checkbox', name, boxLabel: name }
      : { wtype: 'textfield', name, fieldLabel: name, allowBlank: index !== 0 };
  });
  const inner = from + perSet;
  return depth < 3 && inner < count
    ? [...fields, { wtype: 'fieldset', title: `From ${inner}`, items: makeItems(inner, depth + 1) }]
    : fields;
}

const makeForm = () =>
  new FormPanel({
    renderTo: document.body,
    width: 600,
    items: Array.from({ length: count / (perSet * 3) }, (_, index) => ({
      wtype: 'fieldset' as const,
      title: `Part ${index}`,
      items: makeItems(index * perSet * 3, 1),
    })),
  });

const names = Array.from({ length: count }, (_, index) => `field${index}`);
const isBox = (index: number) => (index % perSet) % 3 === 2;

/** The same fields, as people see them, written by hand. */
function makePlain(): HTMLFormElement {
  const form = document.createElement('form');
  const parts: string[] = [];
  names.forEach((name, index) => {
    if (index % perSet === 0) {
      parts.push(`<fieldset class="w-fieldset"><legend class="w-fieldset-header">From ${index}</legend>`);
    }
    parts.push(
      isBox(index)
        ? `<div class="w-form-item"><div class="w-form-cb-wrap-inner"><span class="w-form-cb"><input id="${name}" name="${name}" type="checkbox" class="w-form-cb-input"></span><label class="w-form-cb-label" for="${name}">${name}</label></div></div>`
        : `<div class="w-form-item"><label class="w-form-item-label" for="${name}">${name}:</label><div class="w-form-item-body"><div class="w-form-trigger-wrap"><div class="w-form-text-wrap"><input id="${name}" name="${name}" class="w-form-text"${index % perSet ? '' : ' required'}></div></div></div></div>`,
    );
    if (index % (perSet * 3) === perSet * 3 - 1) {
      parts.push('</fieldset></fieldset></fieldset>');
    }
  });
  form.innerHTML = parts.join('');
  document.body.append(form);
  return form;
}

compare(`${count} fields in nested field sets: made, laid out and destroyed`, {
  ours() {
    const form = makeForm();
    form.el.dom.offsetHeight;
    form.destroy();
  },
  reference() {
    const form = makePlain();
    form.offsetHeight;
    form.remove();
  },
  aim: 8,
});

const ours = makeForm();
const plain = makePlain();
const values = [1, 2].map((round) =>
  Object.fromEntries(names.map((name, index) => [name, isBox(index) ? round === 1 : `value ${round}`])),
);
/** Both sides take turns with the same values. */
const turns = { ours: 0, reference: 0 };
const next = (side: keyof typeof turns) => values[turns[side]++ % 2] as Record<string, any>;

const inputs = [...plain.elements].filter(
  (each): each is HTMLInputElement => each instanceof HTMLInputElement,
);

function showValidity(input: HTMLInputElement): void {
  input.closest('.w-form-item')?.classList.toggle('w-form-invalid', !input.checkValidity());
}

compare('the same fields given new values', {
  ours: () => ours.getForm().setValues(next('ours')),
  reference() {
    const given = next('reference');
    for (const input of inputs) {
      const value = given[input.name];
      if (input.type === 'checkbox') {
        input.checked = value;
        input.parentElement?.classList.toggle('w-form-cb-checked', value);
      } else {
        input.value = value;
      }
      showValidity(input);
    }
  },
  rounds: 40,
  aim: 8,
});

compare('the same fields checked ten times', {
  ours() {
    for (let i = 0; i < 10; i++) {
      ours.getForm().isValid();
    }
  },
  reference() {
    for (let i = 0; i < 10; i++) {
      inputs.forEach(showValidity);
    }
  },
  aim: 3,
});

compare('the same fields reset', {
  prepare() {
    ours.getForm().setValues(values[0] as object);
    for (const input of inputs) {
      input.defaultChecked = false;
      input.checked = true;
      input.value = input.type === 'checkbox' ? 'on' : 'x';
    }
  },
  ours: () => ours.getForm().reset(),
  reference() {
    plain.reset();
    for (const input of inputs) {
      input.closest('.w-form-item')?.classList.remove('w-form-invalid', 'w-form-dirty');
      input.parentElement?.classList.remove('w-form-cb-checked');
    }
  },
  aim: 12,
});

/** What a letter costs that makes one of them invalid, or valid again: nobody may ask all the others. */
ours.getForm().isValid();
const field = ours.down('textfield');
compare('one field emptied and filled a hundred times', {
  ours() {
    for (let i = 0; i < 100; i++) {
      field.setValue('');
      field.setValue('x');
    }
  },
  reference() {
    const [input] = inputs as [HTMLInputElement];
    for (let i = 0; i < 100; i++) {
      for (const value of ['', 'x']) {
        input.value = value;
        showValidity(input);
        plain.checkValidity();
      }
    }
  },
});

ours.destroy();
plain.remove();
