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

/** Events of the selection, which both views of a locked panel fire. */
export const selectionEvents = ['beforeselect', 'select', 'beforedeselect', 'deselect', 'selectionchange'];

/** What the view that stands for both halves of a locked panel fires too. */
export const halfViewEvents = [
  ...viewEvents.filter((name) => !selectionEvents.includes(name)),
  ...['hide', 'show', 'enable', 'disable', 'activate', 'deactivate'].flatMap((name) => [
    `before${name}`,
    name,
  ]),
  ...['statesave', 'staterestore', 'render', 'refresh', 'destroy'].flatMap((name) => [`before${name}`, name]),
  ...[
    'afterrender',
    'boxready',
    'viewready',
    'move',
    'resize',
    'scroll',
    'added',
    'removed',
    'blur',
    'focus',
  ],
  ...['itemadd', 'itemremove', 'itemupdate', 'beforeitemupdate', 'highlightitem', 'unhighlightitem'],
  ...['uievent', 'focuschange', 'rowfocus', 'cellfocus', 'groupcollapse', 'groupexpand'],
];
