import type { FieldConfig } from '../../../src/data';

export type Row = Record<string, any>;

export const fields: FieldConfig[] = [
  { name: 'id', type: 'int' },
  'key',
  'name',
  'city',
  { name: 'stock', type: 'int' },
  'version',
];

export const makeRows = (count: number, letter = 'k'): Row[] =>
  Array.from({ length: count }, (_, index) => ({
    id: index + 1,
    key: `${letter}${index}`,
    name: `n${index}`,
    city: 'Ulm',
    stock: index,
    version: 1,
  }));

/** Rows on a server, which is as strict as a database. Those with a `parentId` are a tree below "root". */
export class Table {
  readonly rows: Map<string, Row>;
  /** What no sound client asks for. */
  readonly faults: string[] = [];
  /** Which rows of a page the asking user may see; they are counted all the same. */
  isSeen: (row: Row) => boolean = () => true;
  /** Whether the answer for a node is the whole tree. */
  isFlat = false;
  private lastId = 1000;

  constructor(
    rows: readonly Row[],
    private readonly random: (below: number) => number,
  ) {
    this.rows = new Map(rows.map((row) => [String(row.id), { ...row }]));
  }

  private fault(text: string): void {
    this.faults.push(text);
  }

  create({ id = ++this.lastId, ...values }: Row): Row {
    const row = { id, ...values, version: 1 };
    if (this.rows.has(String(id)) || [...this.rows.values()].some(({ key }) => key === values.key)) {
      this.fault(`created twice: ${values.key}`);
    }
    this.checkParent(row);
    this.rows.set(String(id), row);
    return row;
  }

  update({ id, ...values }: Row): Row {
    const row = this.rows.get(String(id));
    if (!row) {
      this.fault(`no row ${id} to change`);
      return {};
    }
    Object.assign(row, values, { version: row.version + 1 });
    this.checkParent(row);
    return row;
  }

  /** Removes a row, and those below it that no client has seen. */
  destroy({ id }: Row): Row {
    if (!this.rows.delete(String(id))) {
      this.fault(`no row ${id} to remove`);
    }
    for (const child of this.childrenOf(id)) {
      this.destroy(child);
    }
    return { id };
  }

  childrenOf(id: unknown): Row[] {
    return [...this.rows.values()].filter(
      ({ parentId }) => parentId !== undefined && String(parentId) === String(id),
    );
  }

  private checkParent(row: Row): void {
    const passed = new Set<Row>();
    for (let each: Row | undefined = row; each && each.parentId !== undefined && each.parentId !== 'root'; ) {
      passed.add(each);
      const parent = this.rows.get(String(each.parentId));
      if (!parent || passed.has(parent)) {
        this.fault(`${row.key} has no way up: ${each.parentId}`);
        return;
      }
      each = parent;
    }
  }

  /** Somebody else changes a row. */
  changeOne(): void {
    const rows = [...this.rows.values()];
    const row = rows[this.random(rows.length)];
    if (row) {
      row.stock = this.random(100);
      row.version++;
    }
  }

  read({ node, sort, start = 0, limit = Number.POSITIVE_INFINITY }: any): { total: number; rows: Row[] } {
    const found = node === undefined || this.isFlat ? [...this.rows.values()] : this.childrenOf(node);
    const [{ property, direction }] = sort ? JSON.parse(sort) : [{ property: 'key', direction: 'ASC' }];
    const turn = direction === 'DESC' ? -1 : 1;
    found.sort((a, b) =>
      a[property] === b[property] ? a.id - b.id : a[property] > b[property] ? turn : -turn,
    );
    return { total: found.length, rows: found.slice(start, start + limit).filter(this.isSeen) };
  }
}
