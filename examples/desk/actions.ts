import type { ButtonOptions, DovaEvent, MenuItemOptions } from '../../src';

/** Something that can be done at the desk: by a button, a menu or a key. */
interface Action {
  text: string;
  iconCls?: string;
  /** A method of the controller. */
  handler: string;
  key?: string;
  bind?: { disabled: string };
}

const needsOrder = { disabled: '{!order}' };

export const actions = {
  add: { text: 'New order', iconCls: 'w-icon-add', handler: 'onAdd', key: 'INSERT' },
  copy: { text: 'Copy', iconCls: 'w-icon-copy', handler: 'onCopy', key: 'CTRL+D', bind: needsOrder },
  save: {
    text: 'Save',
    iconCls: 'w-icon-check',
    handler: 'onSave',
    key: 'CTRL+S',
    bind: { disabled: '{!changes}' },
  },
  undo: { text: 'Undo', iconCls: 'w-icon-undo', handler: 'onUndo', key: 'CTRL+U' },
  edit: { text: 'Edit', iconCls: 'w-icon-edit', handler: 'onEdit', key: 'CTRL+E', bind: needsOrder },
  search: { text: 'Search', iconCls: 'w-icon-search', handler: 'onSearch', key: 'CTRL+F' },
  customer: {
    text: 'Customer',
    iconCls: 'w-icon-user',
    handler: 'onCustomer',
    key: 'CTRL+I',
    bind: needsOrder,
  },
  fold: { text: 'Fold all groups', handler: 'onFold', key: 'F8' },
  keys: { text: 'Keys', iconCls: 'w-icon-question', handler: 'onKeys', key: 'F1' },
} satisfies Record<string, Action>;

/** The same for keys that mean something else while people type. */
export const listActions = {
  remove: { text: 'Delete', iconCls: 'w-icon-delete', handler: 'onDelete', key: 'DELETE', bind: needsOrder },
} satisfies Record<string, Action>;

/** A key as it stands on keyboards: "Ctrl+S". */
export const nameKey = (key = '') => key.replace(/\w+/g, (word) => word[0] + word.slice(1).toLowerCase());

export const toButton = ({ key, ...rest }: Action): Partial<ButtonOptions> => ({
  ...rest,
  tooltip: nameKey(key),
});

/** A button with its icon alone. */
export const toIcon = ({ text, key, ...rest }: Action): Partial<ButtonOptions> => ({
  ...rest,
  ariaLabel: text,
  overflowText: text,
  tooltip: `${text} (${nameKey(key)})`,
});

export const toMenuItem = ({ text, key, ...rest }: Action): Partial<MenuItemOptions> => ({
  ...rest,
  text: `${text}<kbd class="desk-key">${nameKey(key)}</kbd>`,
});

/** Keys for the whole page, unless a dialog is open. Browsers have some of them for themselves. */
export const keyMap = Object.fromEntries(
  Object.values(actions).map(({ key, handler }) => [
    key,
    (event: DovaEvent, desk: any) => {
      if (!event.getTarget('[aria-modal=true]')) {
        event.stopEvent();
        desk.getController()[handler]();
      }
    },
  ]),
);
