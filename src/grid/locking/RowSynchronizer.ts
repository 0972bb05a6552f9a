import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import { getDom } from '../../dom/lookups';
import type { TableView } from '../view/TableView';

interface Part {
  el: HTMLElement;
  height: number;
}

/** Heights of an item and, by their names, of the rows in it. */
export interface ItemHeights {
  item: number;
  rows: ReadonlyMap<string, number>;
}

/**
 * What an item has to be given to get as high as the one beside it, with each of its rows as high as the one of the
 * same name there. An `item` of 0 is high enough by its rows.
 */
export function matchHeights(own: ItemHeights, other: ItemHeights): ItemHeights {
  const rows = new Map<string, number>();
  let growth = 0;
  let otherGrowth = 0;
  for (const [name, height] of own.rows) {
    const otherHeight = other.rows.get(name) ?? 0;
    if (otherHeight > height) {
      rows.set(name, otherHeight);
      growth += otherHeight - height;
    } else {
      otherGrowth += height - otherHeight;
    }
  }
  const target = other.item + otherGrowth;
  return { item: own.item + growth < target ? target : 0, rows };
}

/** Measures the item of one record in one half of a locked panel, and makes it as high as that in the other half. */
export class RowSynchronizer extends Base {
  static {
    define(this, 'Dova.grid.locking.RowSynchronizer', {});
  }

  declare view: TableView;
  declare rowEl: HTMLElement;
  /** The rows in the item that have one of their own in the other half. */
  declare els: Record<string, Part>;
  declare rowHeight: number;

  override construct(view: TableView, rowEl: any): void {
    this.view = view;
    this.rowEl = getDom(rowEl);
    this.els = {};
    this.add('data', view.rowSelector);
    for (let step = view.rowTpl; step; step = step.nextTpl) {
      step.beginRowSync?.(this);
    }
  }

  /** Takes the first row that matches, if there is one. */
  add(name: string, selector: string): void {
    const el = this.rowEl.querySelector<HTMLElement>(selector);
    if (el) {
      this.els[name] = { el, height: 0 };
    }
  }

  /** Lets the contents decide about the heights. */
  reset(): void {
    setHeight(this.rowEl, '');
    for (const { el } of Object.values(this.els)) {
      setHeight(el, '');
    }
  }

  measure(): void {
    this.rowHeight = heightOf(this.rowEl);
    for (const part of Object.values(this.els)) {
      part.height = heightOf(part.el);
    }
  }

  /** Whether neither item needs anything to be as high as the other, row by row. */
  isLike(other: RowSynchronizer): boolean {
    const names = new Set([...Object.keys(this.els), ...Object.keys(other.els)]);
    return (
      this.rowHeight === other.rowHeight &&
      [...names].every((name) => (this.els[name]?.height ?? 0) === (other.els[name]?.height ?? 0))
    );
  }

  finish(other: RowSynchronizer): void {
    if (this.isLike(other)) {
      return;
    }
    const { item, rows } = matchHeights(this.getHeights(), other.getHeights());
    for (const [name, { el, height }] of Object.entries(this.els)) {
      // Also the higher one, which may lack a part of a pixel.
      setHeight(el, `${rows.get(name) ?? height}px`);
    }
    if (item) {
      setHeight(this.rowEl, `${item}px`);
    }
  }

  private getHeights(): ItemHeights {
    return {
      item: this.rowHeight,
      rows: new Map(Object.entries(this.els).map(([name, { height }]) => [name, height])),
    };
  }
}

const heightOf = (element: HTMLElement): number => Math.ceil(element.getBoundingClientRect().height);

/** Rows that are as high as they were cost the browser nothing. */
function setHeight({ style }: HTMLElement, height: string): void {
  if (style.height !== height) {
    style.height = height;
  }
}
