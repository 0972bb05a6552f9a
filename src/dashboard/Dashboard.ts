import type { Item } from '../component/widgets';
import { define } from '../core/class/define';
import { Collection } from '../core/collection/Collection';
import { isArray, isString, raise } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { suggest } from '../core/spelling';
import { StateManager } from '../core/state/StateManager';
import type { DropTargetOptions } from '../dd/DropTarget';
import type { PanelEvents } from '../panel/options';
import { Panel, type PanelOptions } from '../panel/Panel';
import { arrange, type ViewRecord } from './arrangement';
import type { DashboardColumn } from './DashboardColumn';
import { type DashboardDragEvent, DashboardDropZone } from './DashboardDropZone';
import type { DashboardPanel } from './DashboardPanel';
import { Part, type PartOptions } from './Part';

export interface DashboardEvents extends PanelEvents {
  /** Asked during a drag and at its end: false refuses the place. */
  validatedrop: [over: DashboardDragEvent];
  beforedragover: [over: DashboardDragEvent];
  dragover: [over: DashboardDragEvent];
  beforedrop: [over: DashboardDragEvent];
  drop: [over: DashboardDragEvent];
}

export interface DashboardOptions extends PanelOptions {
  listeners: Listeners<DashboardEvents> | null;
  /** The most columns in a row. */
  maxColumns: number | null;
  /** What makes the views, by ids: each with options, or the type key of its class. */
  parts: Record<string, string | (Partial<PartOptions> & Record<string, any>)> | null;
  /** The views for those who have arranged none yet. */
  defaultContent: ViewRecord[];
  /** Shares of a row, from 0 to 1, by position. */
  columnWidths: number[];
  /** The next number in the ids of new views. */
  idSeed: number;
  dropConfig: Partial<DropTargetOptions>;
}

export interface Dashboard
  extends Omit<DashboardOptions, keyof PanelOptions | 'parts' | 'maxColumns' | 'columnWidths'> {
  columnWidths?: (number | undefined)[];
  getMaxColumns(): number | null;
  setMaxColumns(maxColumns: number | null): this;
  getParts(): Collection<Part> | null;
  setParts(parts: DashboardOptions['parts']): this;
}

/** Columns of views that people arrange as they like, and find so again. */
export class Dashboard extends Panel {
  static {
    define(this, 'Dova.dashboard.Dashboard', {
      wtype: 'dashboard',
      isDashboard: true,
      config: { maxColumns: 4, parts: null },
      cls: 'w-dashboard',
      bodyCls: 'w-dashboard-body',
      defaultType: 'dashboard-column',
      layout: 'dashboard',
      scrollable: true,
      stateful: false,
      idSeed: 1,
    });
  }

  declare readonly isDashboard: true;
  declare dropZone?: DashboardDropZone | null;
  /** Whether the columns come from the saved state, widths and all. */
  declare private isRestored?: boolean;

  constructor(options?: Partial<DashboardOptions>) {
    super(options as Partial<PanelOptions>);
  }

  override initComponent(): void {
    super.initComponent();
    this.addStateEvents(['add', 'remove', 'childmove', 'resize', 'expand', 'collapse', 'drop']);
  }

  override initItems(): void {
    const stateId = this.getStateful() ? this.getStateId() : null;
    const state = stateId ? StateManager.get(stateId) : null;
    const saved = isArray(state?.items) ? state.items : null;
    const records = saved ?? this.defaultContent;
    if (!this.items && records) {
      this.isRestored = !!saved;
      if (saved) {
        this.columnWidths = isArray(state.columnWidths) ? state.columnWidths : undefined;
      }
      this.items = this.deserializeItems(records) as never;
    }
    super.initItems();
  }

  override initEvents(): void {
    super.initEvents();
    this.dropZone = new DashboardDropZone(this, this.dropConfig);
  }

  updateMaxColumns(): void {
    if (this.rendered) {
      this.updateLayout();
    }
  }

  // ---- Parts

  applyParts(parts: DashboardOptions['parts'], former?: Collection<Part>): Collection<Part> | null {
    for (const part of former?.items ?? []) {
      part.destroy();
    }
    if (!parts) {
      return null;
    }
    const collection = new Collection<Part>({ keyFn: (part: Part) => part.getId() });
    for (const [id, given] of Object.entries(parts)) {
      collection.add(Part.create({ ...(isString(given) ? { type: given } : given), id, dashboard: this }));
    }
    return collection;
  }

  getPart(id: string): Part | null {
    return this.getParts()?.getByKey(id) ?? null;
  }

  private findPart(id: string): Part {
    const known = this.getParts()?.items.map((part) => part.getId()) ?? [];
    return this.getPart(id) ?? raise(`${this.id} has no part "${id}"${suggest(String(id), known)}`);
  }

  // ---- Views and columns

  getColumns(): DashboardColumn[] {
    return this.items.items.filter((item: any) => !item.isSplitter);
  }

  /** Lets a part ask what a new view is to show, and adds it. */
  addNew(type: string, columnIndex?: number, placement?: number): void {
    this.findPart(type).displayForm(
      null,
      null,
      (config) => {
        if (config && !this.destroyed) {
          this.addView({ ...config, type }, columnIndex, placement);
        }
      },
      this,
    );
  }

  /** Adds a view, or one from a record, to a column; with a placement to a new one before (-1) or after it (1). */
  addView(given: any, columnIndex = 0, placement = 0): any {
    const view = given.isComponent ? given : this.createView(given);
    const { columnWidths } = this;
    let columns = this.getColumns();
    if (!columns.length) {
      this.add(0, this.createColumn({ columnWidth: columnWidths?.[0] ?? 1 }));
      columns = this.getColumns();
    }
    const isBeyond = columnIndex >= columns.length;
    const position = isBeyond ? columns.length - 1 : columnIndex;
    const side = isBeyond ? 1 : placement;
    if (!side) {
      return (columns[position] as DashboardColumn).add(view);
    }
    const at = position + Number(side > 0);
    if (columnWidths) {
      columnWidths[at] ??= 1;
    }
    const before = columns[at];
    const column = this.insert(
      before ? this.items.indexOf(before) : this.items.length,
      this.createColumn({ items: [view], columnWidth: columnWidths?.[at] }),
    );
    return column.items.first();
  }

  /** The config of a view, by the part that its record names. */
  createView(record: ViewRecord): Record<string, any> {
    const { type } = record;
    const view = this.findPart(type).createView(record);
    // Templates may leave it out; what is saved of a view is found by it.
    view.id ??= record.id ?? `${this.id}_${type}_${this.idSeed++}`;
    view.stateful = this.getStateful();
    return view;
  }

  createColumn(config: object = {}): Item {
    return { wtype: 'dashboard-column', items: [], ...config };
  }

  /** Called for views that are gone for good. */
  clearViewState(view: DashboardPanel): void {
    const id = !view.isMoving && view.getStateful?.() && view.getStateId();
    if (id && !this.destroying) {
      StateManager.clear(id);
    }
  }

  // ---- State

  override getState(): Record<string, any> {
    this.columnWidths = this.getColumns().map(({ columnWidth }) => columnWidth);
    const { columnWidths, idSeed } = this;
    return { ...super.getState(), columnWidths, idSeed, items: this.serializeItems() };
  }

  serializeItems(): ViewRecord[] {
    return this.getColumns().flatMap((column, columnIndex) =>
      column.items.items
        .filter(({ part }: DashboardPanel) => part)
        .map((view: DashboardPanel) => {
          view.columnIndex = columnIndex;
          return this.serializeItem(view);
        }),
    );
  }

  serializeItem(view: DashboardPanel): ViewRecord {
    const { part, partConfig, id, columnIndex } = view;
    return { ...partConfig, type: (part as Part).getId(), id, columnIndex };
  }

  /** Configs of columns for records of views. Those of parts that there are no more are left out. */
  deserializeItems(records: readonly ViewRecord[]): Item[] {
    const known = records.filter((record) => this.getPart(record?.type));
    const columns = arrange(known, this.columnWidths, this.getMaxColumns());
    if (this.columnWidths) {
      this.columnWidths = columns.map(({ columnWidth }) => columnWidth);
    }
    return columns.map(({ columnWidth, records: own }) =>
      this.createColumn({ columnWidth, items: own.map((record) => this.createView(record)) }),
    );
  }

  override applyState(state: Record<string, any> | null): void {
    // The views are there already.
    const { items: _items, columnWidths, ...rest } = state ?? {};
    super.applyState(rest);
    if (isArray(columnWidths) && !this.isRestored) {
      const columns = this.getColumns();
      columns.forEach((column, index) => {
        column.columnWidth = columnWidths[index] || 1 / columns.length;
      });
      this.columnWidths = columns.map(({ columnWidth }) => columnWidth);
    }
    this.isRestored = false;
  }

  override doDestroy(): void {
    this.dropZone?.destroy();
    this.dropZone = null;
    super.doDestroy();
    this.setParts(null);
  }
}

declare module '../component/widgets' {
  interface Widgets {
    dashboard: { type: Dashboard; options: DashboardOptions };
  }
}
