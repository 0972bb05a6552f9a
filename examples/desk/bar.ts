import type { ConfigOf, Item, MenuItemOptions } from '../../src';
import { actions, listActions, toMenuItem } from './actions';
import { moods, server } from './server';

/** Check items of which one is checked. */
const choice = (
  names: Record<string, string>,
  chosen: string,
  choose: (name: string) => void,
): Item<MenuItemOptions>[] =>
  Object.entries(names).map(([name, text]) => ({
    wtype: 'menucheckitem',
    text,
    group: Object.keys(names).join(),
    checked: name === chosen,
    checkHandler: (_item, checked) => checked && choose(name),
  }));

/** The menus of the application. */
export const bar: ConfigOf<'menubar'> = {
  wtype: 'menubar',
  dock: 'top',
  ariaLabel: 'Order desk',
  items: [
    { wtype: 'component', cls: 'desk-brand', html: 'Order desk' },
    {
      text: 'Orders',
      menu: [
        toMenuItem(actions.add),
        toMenuItem(actions.copy),
        toMenuItem(actions.edit),
        toMenuItem(listActions.remove),
        '-',
        toMenuItem(actions.save),
        toMenuItem(actions.undo),
      ],
    },
    {
      text: 'View',
      menu: [toMenuItem(actions.customer), toMenuItem(actions.search), toMenuItem(actions.fold)],
    },
    {
      text: 'Server',
      menu: choice(moods, server.mood, (mood) => {
        server.mood = mood as keyof typeof moods;
      }),
    },
    { text: 'Help', menu: [toMenuItem(actions.keys)] },
    { wtype: 'component', flex: 1 },
    {
      text: 'Mara Lenz',
      iconCls: 'w-icon-user',
      menu: choice(
        { plain: 'Plain', marlin: 'Marlin', osprey: 'Osprey' },
        document.documentElement.dataset['theme'] as string,
        (theme) => {
          window.location.search = `?theme=${theme}`;
        },
      ),
    },
  ],
};
