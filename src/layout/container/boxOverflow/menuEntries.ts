type Config = Record<string, any>;

/** What belongs to the place of the hidden item, or may be there only once. */
const ownToItem = new Set(
  'id itemId reference stateId stateful hidden margin ownerCt flex listeners'.split(' '),
);
/** What buttons have otherwise than the entries of a menu. */
const ownToButton = new Set(
  'wtype wclass bind autoEl ui scale cls width height menuAlign tooltip'.split(' '),
);

/** What people do in a field beside entering a value. */
const fieldEvents = ['select', 'specialkey'];

const without = (config: Config, names: Set<string>): Config =>
  Object.fromEntries(Object.entries(config).filter(([name]) => !names.has(name)));

const isToggle = (item: any): boolean => !!item.isButton && (!!item.toggleGroup || !!item.enableToggle);
const isChosen = (item: any): boolean => !!(item.isTab ? item.active : item.pressed);

/** An icon alone is known by its tip. */
const textOf = ({ overflowText, text, tooltip }: any): string =>
  overflowText || text || (tooltip?.text ?? tooltip) || '';

/** Does what a click on the hidden item does, but for opening its menu. */
function clickItem(item: any, event: any): void {
  if (isToggle(item)) {
    item.doToggle();
  }
  if (!item.destroyed) {
    item.fireHandler(event);
  }
}

/** The config of the entry that stands for a hidden item in the overflow menu. */
export function describeEntry(item: any, hideOnClick = true): Config {
  const { name, disabled } = item;
  const common = { masterComponent: item, disabled, destroyMenu: false };
  if (item.isCheckbox) {
    return {
      ...common,
      wtype: 'menucheckitem',
      group: item.isRadio ? `${name}_clone` : undefined,
      text: item.boxLabel || item.fieldLabel,
      checked: !!item.getValue(),
      hideOnClick: false,
      checkHandler: (_entry: any, checked: boolean) => item.setValue(checked),
    };
  }
  const config = { ...without(item.initialConfig, ownToItem), ...common };
  if (item.isFormField) {
    const listeners: Config = { change: (_entry: any, value: unknown) => item.setValue(value) };
    for (const name of fieldEvents) {
      listeners[name] = (entry: any, ...details: unknown[]) => {
        item.setValue(entry.getValue());
        item.fireEvent(name, item, ...details);
      };
    }
    // The form has the hidden field already.
    return { ...config, excludeForm: true, value: item.getValue(), listeners };
  }
  if (!item.isButton && !item.isMenuItem) {
    return config;
  }
  const { icon, iconCls, glyph, menu, toggleGroup } = item;
  const state =
    isToggle(item) || item.isTab
      ? { checked: isChosen(item), group: item.isTab ? `${item.ownerCt.id}-tabs` : toggleGroup }
      : {};
  return {
    ...without(config, ownToButton),
    ...state,
    text: textOf(item),
    icon,
    iconCls,
    glyph,
    menu,
    isSplit: !!item.isSplitButton,
    hideOnClick: hideOnClick && !isToggle(item),
    scope: null,
    handler(entry: any, event: any) {
      clickItem(item, event);
      if (!item.destroyed && !entry.destroyed) {
        // A listener may have kept the item as it was.
        syncEntry(item, entry);
      }
    },
  };
}

/** Brings an entry up to date with its item. */
export function syncEntry(item: any, entry: any): void {
  const text = textOf(item);
  if (entry.disabled !== item.disabled) {
    entry.setDisabled(item.disabled);
  }
  if (item.isCheckbox) {
    entry.setChecked(!!item.getValue());
    return;
  }
  if (item.isFormField) {
    if (entry.getValue() !== item.getValue()) {
      entry.setValue(item.getValue());
    }
    return;
  }
  if (entry.setText && entry.text !== text) {
    entry.setText(text);
  }
  if (entry.isMenuItem) {
    syncIcon(item, entry);
    if (entry.menu !== (item.menu ?? null)) {
      entry.setMenu(item.menu, false);
    }
    entry.setChecked?.(isChosen(item));
  }
}

function syncIcon({ icon, iconCls, glyph }: any, entry: any): void {
  if ((entry.iconCls || '') !== (iconCls || '')) {
    entry.setIconCls(iconCls);
  }
  if ((entry.icon || '') !== (icon || '')) {
    entry.setIcon(icon);
  }
  if ((entry.glyph || null) !== (glyph || null)) {
    entry.setGlyph(glyph);
  }
}
