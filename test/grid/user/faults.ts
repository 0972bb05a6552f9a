/** The halves of a panel that can be seen, or the panel itself. */
export const halvesOf = (panel: any): any[] =>
  panel.lockable
    ? [panel.lockedGrid, panel.normalGrid].filter((half) => half.isVisible() && !half.collapsed)
    : [panel];

/**
 * In a locked panel the normal half is asked for the feature. The answer is null for a store that
 * isn't grouped or, like one without `isGrouped`, can't be, and callers then take the rows as a
 * plain list.
 */
export function groupingOf({ view }: any): any {
  const { store } = view;
  const own = view.normalView ?? view;
  return store.isGrouped?.() ? (own.findFeature('grouping') ?? own.findFeature('groupingsummary')) : null;
}

/** The element in which the rows scroll up and down. */
export const roomOf = (panel: any): HTMLElement => (panel.lockable ? panel.scrollBody : panel.view.el).dom;

/**
 * A missing element reads as "nothing", which keeps the comparisons going and makes sense in the
 * messages.
 */
export const textOf = (element?: Element | null): string => element?.textContent?.trim() ?? 'nothing';
const boxOf = (element: Element): DOMRect => element.getBoundingClientRect();
/**
 * Boxes have fractions of pixels, so equal places are those within a tolerance.
 */
const differ = (one: number, other: number, most = 0.5) => Math.abs(one - other) > most;

/** The rows as they belong: records, and the names of closed groups. */
function rowsOf(panel: any): any[] {
  const feature = groupingOf(panel);
  if (!feature) {
    return panel.store.getRange();
  }
  return panel.store.getGroups().items.flatMap((group: any) => {
    const name = group.getGroupKey();
    // A closed group is one row, given as its name. With Aue closed and two records in an open
    // Bonn, the list is "Aue" and the two records. `checkRow` tells the kinds apart by their type.
    return feature.isExpanded(name) ? group.items : [name];
  });
}

/** Rows that are drawn leave no gap, and the range of scrolling begins and ends with them. */
function checkRange(half: any, room: HTMLElement, count: number): string[] {
  const { view } = half;
  const { startIndex, endIndex } = view.all;
  const body = boxOf(view.body.dom);
  const top = boxOf(room).top + room.clientTop;
  // Where the top of the whole range would be on the screen. A room at 100 that is scrolled by 40
  // begins at 60, and with a height of 1000 it ends at 1060.
  const begin = top - room.scrollTop;
  const end = begin + room.scrollHeight;
  // `scrollHeight` is at least `clientHeight`, so the end of a short list needn't be the end of
  // the range.
  const overflows = room.scrollHeight > room.clientHeight;
  // Drawn rows may be a part of all rows. A gap is a fault just where more rows follow on that
  // side, and the ends of the range are compared once the first or the last row is drawn.
  const faults = {
    'a gap above the rows': startIndex > 0 && body.top > top + 0.5,
    'a gap below the rows': endIndex < count - 1 && body.bottom < top + room.clientHeight - 0.5,
    'too many rows': endIndex >= count,
    'the range begins elsewhere': !startIndex && differ(body.top, begin, 1.5),
    'the range ends elsewhere': overflows && endIndex === count - 1 && differ(body.bottom, end, 2.5),
  };
  return Object.entries(faults).flatMap(([text, isTrue]) => (isTrue ? [text] : []));
}

function checkRow(panel: any, half: any, item: HTMLElement, row: any): string[] {
  const { view, headerCt } = half;
  const faults: string[] = [];
  const title = item.querySelector('.w-grid-group-hd');
  if (typeof row === 'string') {
    return textOf(title) === row ? [] : [`titled ${textOf(title)} instead of ${row}`];
  }
  const groups: any[] = groupingOf(panel) ? panel.store.getGroups().items : [];
  // The title belongs to the first record of a group and to no other. Without grouping the list is
  // empty, so any title is a fault.
  if (!!title !== groups.some((group) => group.first() === row)) {
    faults.push(title ? 'has a title' : 'lacks a title');
  }
  const cells: HTMLElement[] = [...item.querySelectorAll<HTMLElement>(`.w-grid-row ${view.cellSelector}`)];
  const columns: any[] = half.getVisibleColumns();
  const { selModel } = panel;
  if (cells.length !== columns.length) {
    faults.push(`${cells.length} cells for ${columns.length} columns`);
  }
  for (const column of columns) {
    const cell = cells.find((each) => each.getAttribute('data-columnid') === column.getItemId());
    // Columns without a field, such as those for checkboxes, have no text to compare, but their
    // cell must exist.
    const text = column.dataIndex ? String(row.get(column.dataIndex)).trim() : null;
    if (!cell || (text !== null && textOf(cell) !== text)) {
      faults.push(`${column.itemId} is ${textOf(cell)} instead of ${text}`);
      // The checks below need the right cell, and one message for it is enough.
      continue;
    }
    const [box, header] = [cell, column.el.dom].map(boxOf) as [DOMRect, DOMRect];
    // Headers that are hidden or without height give no place to compare with.
    const hasHeader = headerCt.isVisible() && headerCt.getHeight() > 1;
    if (hasHeader && (differ(box.left, header.left, 1) || differ(box.width, header.width, 1))) {
      faults.push(`${column.itemId} at ${box.left} ${box.width} below ${header.left} ${header.width}`);
    }
    const position = selModel.isCellModel ? selModel.getPosition() : null;
    const isSelected = !!position && position.record === row && position.column === column;
    if (selModel.isCellModel && isSelected !== cell.classList.contains(view.selectedCellCls)) {
      faults.push(`${column.itemId} is ${isSelected ? 'not ' : ''}marked`);
    }
  }
  // Cell models were checked cell by cell above, and for a spreadsheet the marks are not compared.
  const marksRows = !selModel.isCellModel && !selModel.isSpreadsheetModel;
  if (marksRows && selModel.isSelected(row) !== item.classList.contains(view.selectedItemCls)) {
    faults.push('marked otherwise than selected');
  }
  return faults;
}

function checkHalf(panel: any, half: any): string[] {
  const { view } = half;
  const items: HTMLElement[] = [...view.el.dom.querySelectorAll(view.itemSelector)];
  // A half without visible columns is expected to draw no rows.
  const wanted = half.getVisibleColumns().length ? rowsOf(panel) : [];
  // The document and the view must agree on the number of items, since the steps below pair them
  // by index. When nothing is drawn, that is a fault only if rows were wanted.
  if (!items.length || items.length !== view.all.getCount()) {
    return items.length || wanted.length ? [`${items.length} rows of ${wanted.length}`] : [];
  }
  const room = roomOf(panel);
  const seen = boxOf(room);
  const faults = checkRange(half, room, wanted.length);
  items.forEach((item, index) => {
    const { top, bottom } = boxOf(item);
    // The index among all rows: with `startIndex` 20, the third drawn item is row 22.
    const place = view.all.startIndex + index;
    // Rows out of sight are passed over, and places beyond the wanted rows are left to
    // `checkRange`, which reports them as too many.
    if (bottom > seen.top && top < seen.bottom && place < wanted.length) {
      faults.push(...checkRow(panel, half, item, wanted[place]).map((fault) => `row ${place}: ${fault}`));
    }
  });
  return faults;
}

/** Rows of one record stand side by side. */
function checkSides(panel: any): string[] {
  const halves = halvesOf(panel).filter((half) => half.getVisibleColumns().length);
  // A panel with a single half is compared with itself and so passes.
  const [rows = [], others = rows] = halves.map(({ view }) => view.all.slice().map(boxOf));
  const isEven = (box: DOMRect, index: number) =>
    !!others[index] && !differ(box.top, others[index].top) && !differ(box.bottom, others[index].bottom);
  return rows.length === others.length && rows.every(isEven) ? [] : ['the halves have come apart'];
}

function checkSums(panel: any): string[] {
  const half = halvesOf(panel).find((each) => each.down('#amount')?.isVisible());
  const feature = groupingOf(panel);
  if (!half || !feature?.showSummaryRow) {
    return [];
  }
  return panel.store.getGroups().items.flatMap((group: any) => {
    // The sums of a group are in the item of its last record. Closed groups have none to check,
    // nor have those whose last record has no node.
    const item = feature.isExpanded(group.getGroupKey()) ? half.view.getNode(group.last()) : null;
    const sum = group.items.reduce((total: number, record: any) => total + record.get('amount'), 0);
    const cell = item?.querySelector('.w-grid-row-summary [data-columnid="amount"]');
    return item && textOf(cell) !== String(sum) ? [`the sum is ${textOf(cell)} instead of ${sum}`] : [];
  });
}

/** What people would call wrong about a grid or a tree. */
export function findFaults(panel: any): string[] {
  if (!panel.isVisible() || panel.collapsed) {
    return [];
  }
  const faults = halvesOf(panel).flatMap((half) => checkHalf(panel, half));
  // The halves and the sums are compared once each row is right, so one wrong row isn't reported
  // in several ways.
  return faults.length ? faults : [...checkSides(panel), ...checkSums(panel)];
}
