import { Base } from '../class/Base';
import { define } from '../class/define';
import { isArray, isDate } from '../lang';
import { StringUtil } from '../StringUtil';

export type FilterFn<T = any> = (item: T) => unknown;

export interface FilterOptions {
  id: string;
  property: string;
  /** The member of an item that holds the property. */
  root: string | null;
  value: any;
  operator: string;
  /** Texts may match anywhere, not only at their start. */
  anyMatch: boolean;
  caseSensitive: boolean;
  filterFn: FilterFn;
  scope: object;
  /** Makes the value that is compared from the property's, and from the filter's. */
  convert: (value: any) => any;
  /** May change what is sent to servers and kept in saved state. */
  serializer: (serialized: Record<string, unknown>) => unknown;
  /** Whether grids that save their state save the filter with it. */
  stateful: boolean;
}

export interface Filter extends FilterOptions {
  getProperty(): string;
  getValue(): any;
  getOperator(): string | null;
  setOperator(operator: string | null): this;
  getConvert(): FilterOptions['convert'];
  setConvert(convert: FilterOptions['convert'] | null): this;
  setSerializer(serializer: FilterOptions['serializer'] | null): this;
  getRoot(): string | null;
  setRoot(root: string | null): this;
  getFilterFn(): FilterFn | null;
  setFilterFn(fn: FilterFn | null): this;
}

/** Dates as numbers, so that equal ones are the same. */
export const comparable = (value: any) =>
  typeof value === 'object' && isDate(value) ? value.getTime() : value;

/** Comparisons by the names under which they are written and sent. */
const comparisons: Record<string, (value: any, wanted: any) => boolean> = {
  // biome-ignore lint/suspicious/noDoubleEquals: texts of a query match the numbers they denote
  '=': (value, wanted) => value == wanted,
  // biome-ignore lint/suspicious/noDoubleEquals: the opposite of "="
  '!=': (value, wanted) => value != wanted,
  '<': (value, wanted) => value != null && value < wanted,
  '<=': (value, wanted) => value != null && value <= wanted,
  '>': (value, wanted) => value != null && value > wanted,
  '>=': (value, wanted) => value != null && value >= wanted,
};

const otherNames: Record<string, string> = {
  '==': '=',
  eq: '=',
  ne: '!=',
  lt: '<',
  le: '<=',
  gt: '>',
  ge: '>=',
};

/** A test that items must pass. */
export class Filter extends Base {
  static {
    define(this, 'Dova.util.Filter', {
      isFilter: true,
      $configPrefixed: false,
      config: {
        id: null,
        property: null,
        root: null,
        value: null,
        operator: null,
        anyMatch: false,
        caseSensitive: false,
        filterFn: null,
        scope: null,
        convert: null,
        serializer: null,
        stateful: false,
      },
    });
  }

  declare readonly isFilter: true;

  /** Whether two filters test the same thing. */
  static isEqual(a: Filter, b: Filter): boolean {
    const same = (name: keyof FilterOptions) => comparable(a[name]) === comparable(b[name]);
    return (
      (['property', 'operator', 'filterFn', 'anyMatch', 'caseSensitive'] as const).every(same) &&
      isSameValue(a.value, b.value)
    );
  }

  getId(): string {
    return this.id ?? this.property ?? '';
  }

  /** Changes the value only: the owner of the filter says when to filter anew. */
  setValue(value: any): this {
    this.value = value;
    return this;
  }

  filter(item: any): boolean {
    return !!this.getTest()(item);
  }

  /** A function for testing many items by this filter as it is now. */
  getTest(): FilterFn {
    const { filterFn, scope, property, root, convert } = this;
    if (filterFn) {
      return (item) => filterFn.call(scope ?? this, item);
    }
    const matches = this.getComparison();
    if (!convert) {
      return root
        ? (item) => matches(comparable(item[root][property]))
        : (item) => matches(comparable(item[property]));
    }
    return (item) => {
      const value = (root ? item[root] : item)[property];
      return matches(comparable(convert.call(scope ?? this, value)));
    };
  }

  private getComparison(): (value: any) => boolean {
    const { operator, convert, scope } = this;
    const prepare = (value: any) => comparable(convert ? convert.call(scope ?? this, value) : value);
    const name = operator && (otherNames[operator] ?? operator);
    if (name === 'in') {
      // Many servers send the numbers of other tables as texts.
      const keyOf = (value: any) => (typeof value === 'number' ? String(value) : value);
      const list = isArray(this.value) ? this.value : [this.value];
      const wanted = new Set(list.map((each) => keyOf(prepare(each))));
      return (value) => wanted.has(keyOf(value));
    }
    const comparison = name ? comparisons[name] : undefined;
    if (comparison) {
      const wanted = prepare(this.value);
      return (value) => comparison(value, wanted);
    }
    const { value: given } = this;
    if (typeof given === 'string' || given instanceof RegExp || name === 'like') {
      const isAnywhere = this.anyMatch || name === 'like';
      const pattern = StringUtil.createRegex(given, !isAnywhere, false, !this.caseSensitive);
      return (value) => matchesText(pattern, value);
    }
    const wanted = prepare(given);
    return (value) => comparisons['=']?.(value, wanted) as boolean;
  }

  /** What is sent to servers. */
  serialize(): Record<string, unknown> {
    const { value, operator, serializer, property } = this;
    const serialized: Record<string, unknown> = { property, value };
    if (operator) {
      serialized.operator = operator;
    }
    return (serializer?.call(this, serialized) as Record<string, unknown> | undefined) ?? serialized;
  }

  getState(): Record<string, unknown> {
    const { id, root, anyMatch, caseSensitive, stateful } = this;
    const others = { id, root, anyMatch, caseSensitive, stateful };
    const set = Object.entries(others).filter(([, value]) => value);
    return { ...Object.fromEntries(set), ...this.serialize() };
  }
}

function matchesText(pattern: RegExp, value: unknown): boolean {
  // A pattern with the g flag would go on where it last stopped.
  pattern.lastIndex = 0;
  return pattern.test(value == null ? '' : String(value));
}

function isSameValue(a: any, b: any): boolean {
  if (isArray(a) && isArray(b)) {
    return a.length === b.length && a.every((value, index) => isSameValue(value, b[index]));
  }
  return comparable(a) === comparable(b) || (a instanceof RegExp && String(a) === String(b));
}
