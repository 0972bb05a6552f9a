const input = ['mousedown', 'mouseup', 'click', 'dblclick', 'contextmenu'];
const keys = ['keydown', 'keyup', 'keypress'];
const withBefore = (place: string, names: readonly string[]) =>
  names.flatMap((name) => [`before${place}${name}`, `${place}${name}`]);

/** Events of the headers that the panel fires too. */
export const headerEvents = [
  'columnresize',
  'columnmove',
  'columnhide',
  'columnshow',
  'columnschanged',
  'sortchange',
  'headerclick',
  'headercontextmenu',
  'headertriggerclick',
];

/** The same for events of the view. */
export const viewEvents = [
  ...withBefore('item', ['longpress', ...input, 'mouseenter', 'mouseleave', ...keys]),
  ...withBefore('cell', [...input, 'keydown']),
  ...[...input, 'keydown'].map((name) => `row${name}`),
  ...withBefore('container', [...input, 'mouseover', 'mouseout', ...keys]),
  ...['beforeselect', 'select', 'beforedeselect', 'deselect', 'beforerowexit'],
];
