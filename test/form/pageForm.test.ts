import { afterEach, describe, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, DovaWindow, FormPanel, type Item, Viewport } from '../../src';

const form = document.createElement('form');

afterEach(() => {
  form.remove();
  form.replaceChildren();
});

/** Fields in a form that the browser sends itself. */
function makeFields(items: Item[]): Container {
  document.body.append(form);
  return new Container({ renderTo: form, items });
}

const getSent = () => Object.fromEntries(new FormData(form));

test('after a form of the page was reset, fields stand for what they show', async () => {
  const fields = makeFields([
    {
      wtype: 'combobox',
      name: 'text',
      hiddenName: 'kind',
      store: [
        [1, 'One'],
        [2, 'Two'],
      ],
      value: 2,
    },
    { wtype: 'checkbox', name: 'express', reference: 'express' },
    { wtype: 'hidden', name: 'id', value: 1 },
  ]);
  const [kind, express, id] = fields.query('field');
  kind.setValue(1);
  express.setValue(true);
  id.setValue(20431);
  form.insertAdjacentHTML('beforeend', '<button type="reset">Reset</button>');
  await userEvent.click(form.lastElementChild as Element);
  // The page sets hidden fields, also for forms that are reset.
  await expect.poll(getSent).toEqual({ text: 'Two', kind: '2', id: '20431' });
  expect([kind.getValue(), express.hasCls('w-form-cb-checked')]).toEqual([2, false]);
});

test('what a page sets after it has reset its form counts', async () => {
  const [name, express] = makeFields([
    { wtype: 'textfield', name: 'name', value: 'Ann' },
    { wtype: 'checkbox', name: 'express' },
  ]).query('field');
  name.setValue('Ben');
  form.reset();
  name.setValue('Eva');
  express.setValue(true);
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect([getSent(), name.getValue()]).toEqual([{ name: 'Eva', express: 'on' }, 'Eva']);
});

test('a form of the page sends what checked boxes stand for', () => {
  makeFields([
    { wtype: 'checkbox', name: 'express', inputValue: 'yes', checked: true },
    { wtype: 'checkbox', name: 'gift', checked: true },
    { wtype: 'checkbox', name: 'other', inputValue: 'x' },
    { wtype: 'radio', name: 'size', inputValue: 0 },
    { wtype: 'radio', name: 'size', inputValue: 1, checked: true },
    { wtype: 'radiogroup', items: [{ name: 'town', inputValue: 7, checked: true }, { name: 'town' }] },
  ]);
  expect(getSent()).toEqual({ express: 'yes', gift: 'on', size: '1', town: '7' });
});

describe('what the browser fills in stays', () => {
  const text = { wtype: 'textfield' } as const;
  const password = { ...text, inputType: 'password' } as const;
  const formsOf = (owner: Container) => owner.query('textfield').map(({ inputEl }) => inputEl.dom.form);

  test('within a form panel, or else a window, until that goes', async () => {
    const list = new Container({ renderTo: document.body, items: [text] });
    const order = new FormPanel({ renderTo: document.body, items: [text, text] });
    const dialog = new DovaWindow({ items: [password, password, { wtype: 'form', items: [text] }] });
    dialog.show();
    const [own] = formsOf(order);
    const [first, second, inner] = formsOf(dialog);
    expect([formsOf(list), formsOf(order)]).toEqual([[null], [own, own]]);
    expect([first === second, new Set([null, own, first, inner]).size]).toEqual([true, 4]);
    // By Enter browsers send a form with a single text.
    const sent = vi.fn();
    inner.addEventListener('submit', sent);
    await userEvent.type(dialog.down('form textfield').inputEl.dom, 'a{Enter}');
    expect(sent).not.toHaveBeenCalled();
    dialog.destroy();
    order.destroy();
    expect(document.forms.length).toBe(0);
  });

  test('apart from a login that is hidden, within a viewport', () => {
    const login = { wtype: 'form', items: [text, password] } as const;
    const view = new Viewport({
      items: [text, { ...login, hidden: true }, { wtype: 'panel', items: [text] }],
    });
    const [search, name, word, other] = formsOf(view);
    expect([search?.isConnected, name, word, other === search]).toEqual([true, null, null, true]);
    view.destroy();
    expect(document.forms.length).toBe(0);
  });

  test('with a name beside its password, which has no form, and with a form of the page', () => {
    const login = new DovaWindow({ items: [text, password, password] });
    login.show();
    document.body.append(form);
    const inPage = new FormPanel({ renderTo: form, items: [text, text] });
    expect([...formsOf(login), ...formsOf(inPage)]).toEqual([null, null, null, form, form]);
    expect(document.forms.length).toBe(1);
  });
});
