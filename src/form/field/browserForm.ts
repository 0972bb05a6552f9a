import type { Container } from '../../container/Container';
import type { BaseField } from './BaseField';

/** Texts in none of the others, such as a search in a tool bar, belong to the viewport. */
const owners = 'form, window, viewport';

/**
 * Whether a password has a name beside it. Browsers fill in no other one then, and Firefox offers to keep what lies within
 * a form, or has none, but not what only names one.
 */
function isLogin(owner: Container): boolean {
  const texts = owner
    .query('textfield:not(textarea):not([hidden])')
    .filter((text) => text.up(owners) === owner);
  return texts.findIndex(({ inputType }) => inputType === 'password') > 0;
}

/** A form that goes with its owner, and is never sent: Enter would do so with a single text, if there were no button. */
function addForm(id: string, owner: Container): void {
  const form = Object.assign(document.createElement('form'), { id, method: 'dialog' });
  form.append(Object.assign(document.createElement('button'), { disabled: true }));
  form.style.display = 'none';
  document.documentElement.append(form);
  // A field may be called "remove".
  owner.on('destroy', () => Element.prototype.remove.call(form));
}

/**
 * Browsers take all texts without a form for one, and would fill in what lies behind a dialog with its password or its
 * address. So those of a form panel, or else of a window or the viewport, name a form of their own.
 */
export function joinBrowserForm(field: BaseField): void {
  const input = field.inputEl?.dom;
  // Files are lent to the form that they are sent with.
  const isText = !!input && field.isTextInput && input.type !== 'file';
  const owner = isText && !input.form ? field.up(owners) : null;
  if (!owner) {
    return;
  }
  const id = `${owner.id}-browserForm`;
  if (!document.getElementById(id)) {
    if (isLogin(owner)) {
      return;
    }
    addForm(id, owner);
  }
  input.setAttribute('form', id);
}
