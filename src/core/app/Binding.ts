import { define } from '../class/define';
import { isDevelopment } from '../development';
import { isArray, isDate, isPlainObject } from '../lang';
import { BindTemplate } from '../text/BindTemplate';
import { Schedulable } from '../text/Schedulable';
import { getTeller, tellEntry } from './entry';
import { isRecord, type Place } from './members';
import { checkNames } from './nameCheck';
import type { Scheduler } from './Scheduler';
import type { ViewModel } from './ViewModel';

/** The component that writes a value back to where it comes from. */
export interface BindWriter {
  /** The value is about to come from another object: what is to be written to the one before goes now. */
  beforeBindMove(name: string): void;
  /** The record that has the value has been saved. */
  afterBindSave?(name: string): void;
  /** The changes of the record that has the value are given up. */
  afterBindReject?(name: string): void;
}

export interface BindOptions {
  /** Ends after its first call. */
  single?: boolean;
  scope?: any;
  /** The value is written as markup, so what formatters answer in it is encoded. */
  forMarkup?: boolean;
  writer?: BindWriter;
  /** By which the writer knows the value. */
  name?: string;
}

/** A value, a text with values, or several of them by name or in a list. */
export type BindDescriptor = string | readonly BindDescriptor[] | { [name: string]: any };

type Read = (model: ViewModel, isTold?: boolean) => unknown;

const wholeSlot = /^\{(!)?([\p{ID_Start}_][\p{ID_Continue}.-]*)\}$/u;

/**
 * What reads a descriptor's value, and the names it reads. A value that isn't there yet is undefined. So is a list, until
 * all of it is there; once that has been told, null stands for what the next record doesn't have.
 */
function readerOf(descriptor: BindDescriptor, tokens: Set<string>, forMarkup?: boolean): Read {
  if (typeof descriptor === 'string') {
    const [, not, path] = descriptor.match(wholeSlot) ?? [];
    if (path) {
      tokens.add(path);
      return not ? (model) => !model.get(path) : (model) => model.get(path);
    }
    const template = new BindTemplate(descriptor);
    const names = template.getTokens();
    for (const name of names) {
      tokens.add(name);
    }
    return (model) => {
      const values = names.map((name) => model.get(name));
      return names.length && values.every((value) => value === undefined)
        ? undefined
        : template.apply(values, undefined, forMarkup);
    };
  }
  if (isArray(descriptor)) {
    const reads = descriptor.map((each) => readerOf(each, tokens));
    return (model, isTold) => {
      const values = reads.map((read) => read(model, isTold));
      return isTold ? values.map((value) => value ?? null) : complete(values);
    };
  }
  if (isPlainObject(descriptor) && typeof (descriptor as { bindTo?: unknown }).bindTo === 'string') {
    return readerOf(`{${(descriptor as { bindTo?: unknown }).bindTo}}`, tokens);
  }
  const reads = Object.entries(descriptor).map(([name, each]) => [name, readerOf(each, tokens)] as const);
  return (model) => {
    const values = reads.map(([name, read]) => [name, read(model)] as const);
    return complete(values.map(([, value]) => value)) && Object.fromEntries(values);
  };
}

const complete = (values: unknown[]) => (values.some((value) => value === undefined) ? undefined : values);

const isObject = (value: unknown) => typeof value === 'object' && value !== null;

/** Whether nobody needs to hear of a value again. Objects may have changed inside, and so may those in lists. */
function isKnown(value: unknown, told: unknown): boolean {
  if (isDate(value)) {
    return isDate(told) && value.getTime() === told.getTime();
  }
  if (isArray(value)) {
    return (
      isArray(told) &&
      value.length === told.length &&
      value.every((each, index) => each === told[index] && !isObject(each))
    );
  }
  // Records make NaN of a text that is no number.
  return Object.is(value, told) && !isObject(value);
}

/** The binding that is telling of its value. Others may be about to. */
let telling: Binding | null = null;

/** The record that is giving its changes up. */
let rejected: object | null = null;

/** Calls back when data that it names has changed. */
export class Binding extends Schedulable {
  static {
    define(this, 'Dova.app.bind.Binding', { toldIn: 0 });
  }

  declare owner: ViewModel;
  declare descriptor: BindDescriptor;
  declare callback: ((value: any, old: any, binding: Binding) => void) | null;
  declare options: BindOptions;
  /** Paths of the data that the value is made of. */
  declare readonly tokens: ReadonlySet<string>;
  declare value: unknown;
  /** True while the value is being written into the bound object. */
  declare syncing?: boolean;
  /** What the other side knows. */
  declare private told?: { value: unknown };
  /** Whether the program has set this value by its name, so that it is to be told though it may be the same. */
  declare isRenewed?: boolean;
  /** Whether the value stays as its record has it. In one that is changed or new, it may follow from what is entered. */
  declare private isKept: boolean;
  /** The scheduler's pass in which a kept value was told last, and how often it was told again since. */
  declare private toldIn: number;
  declare private retold: number;
  /** Where the value was read, if it is written back there. */
  declare place?: Place;
  declare private read: Read;
  /** The field whose entry has caused what is to be told, if one has. */
  declare private teller?: object | null;
  /** The path of a value that can be written back. */
  declare private path: string | null;

  override construct(
    owner?: ViewModel,
    descriptor: BindDescriptor = '',
    callback: Binding['callback'] = null,
    options: BindOptions = {},
  ): void {
    Object.assign(this, { owner, descriptor, callback, options });
    this.scheduler = (owner as ViewModel).getScheduler();
    const tokens = new Set<string>();
    this.read = readerOf(descriptor, tokens, options.forMarkup);
    const [, not, path = null] = (typeof descriptor === 'string' && descriptor.match(wholeSlot)) || [];
    this.path = not ? null : path;
    (this as { tokens: ReadonlySet<string> }).tokens = tokens;
    this.name = JSON.stringify(descriptor);
    super.construct();
    this.schedule();
  }

  /** Whether the value is one place in the data, so that it can be written back. */
  isTwoWay(): boolean {
    return this.path !== null;
  }

  getValue(): unknown {
    return this.value;
  }

  /**
   * Writes a value back to where it was read from, though the path may lead elsewhere by now. What becomes of it there,
   * such as a number of a text, is no news for whoever has written it. Nor is it written once more what was told: others
   * may have changed it since.
   */
  setValue(value: unknown): void {
    const { owner, path, place, told } = this;
    if (path === null || (told && isKnown(value, told.value)) || (telling && this.hasNews())) {
      return;
    }
    if (telling?.options.writer && this.toldIn === (this.scheduler as Scheduler | null)?.passes) {
      // Nor does it take the place of what has just been told. The field gets that again, unless two fight for it.
      if (this.retold++ < 4) {
        this.renew();
        this.schedule();
      }
      return;
    }
    if (rejected && place?.owner === rejected) {
      // What listeners make of that goes, too, and the field gets its value back once more.
      this.renew();
      return;
    }
    if (place && this.hasMoved()) {
      place.set(value);
      this.remember(place.get());
      return;
    }
    owner.set(path, value);
    this.place = place && owner.findPlace(path);
    this.remember(this.read(owner));
  }

  private remember(value: unknown): void {
    this.value = value;
    this.told = { value: isArray(value) ? value.slice() : value };
    this.isRenewed = false;
  }

  /** Where a value that is written back is read now. */
  private findPlace(): Place | undefined {
    const { owner, options, path } = this;
    return options.writer && path !== null ? owner.findPlace(path) : undefined;
  }

  /** Whether the path leads elsewhere than when the value was read. */
  private hasMoved(now = this.findPlace()): boolean {
    return !!this.place && !!now && !this.place.isSame(now);
  }

  /**
   * Whether there is news that is about to be told. What listeners make of other news doesn't take its place. A value that
   * is empty may follow from others, such as the sum of a new order.
   */
  private hasNews(): boolean {
    const { owner, told, isKept } = this;
    const value = this.read(owner);
    const isNew = !!value && value !== this.value;
    const isSettled = !!told || (isKept && !!telling?.options.writer);
    return this.hasMoved() || (isSettled && isNew && !isKnown(value, told?.value));
  }

  /** The program has set the value: who writes it back hears of that, also where it is the same as before. */
  renew(): void {
    this.isRenewed = !!this.options.writer;
  }

  /** The record has been told to give its changes up: what is being typed goes, too, and what is no value for it. */
  onReject(record: object): void {
    if (record === this.place?.owner) {
      this.options.writer?.afterBindReject?.(this.options.name ?? '');
      this.renew();
      this.onGivenUp(record);
    }
  }

  /** The record has given its changes up. Its own value is told at once. */
  onGivenUp(record: object): void {
    const { place } = this;
    if (place?.owner !== record) {
      return;
    }
    const value = place.get();
    if (value !== undefined || this.value !== undefined) {
      rejected = record;
      try {
        this.tell(value, getTeller());
      } finally {
        rejected = null;
      }
    }
  }

  onSave(record: object): void {
    if (record === this.place?.owner) {
      const { writer, name = '' } = this.options;
      writer?.afterBindSave?.(name);
    }
  }

  /**
   * Keeps a component told of the record field that the value stands in: its setter is called with the field and the
   * record. Values that can't belong to a record have nothing to tell.
   */
  bindValidationField(setter: string, component: any): Binding | null {
    const path = this.path ?? '';
    const end = path.lastIndexOf('.');
    return end < 0
      ? null
      : this.owner.bind(`{${path.slice(0, end)}}`, (record) => {
          if (record?.isModel) {
            component[setter](record.getField(path.slice(end + 1)), record);
          }
        });
  }

  override schedule(): void {
    this.teller = getTeller();
    super.schedule();
  }

  /** Whether the value is kept is decided now: listeners of other bindings haven't changed the record yet. */
  override beforeReact(): void {
    const place = this.findPlace();
    const hasMoved = this.leave(place);
    const { owner: record, name = '' } = place ?? {};
    const isSaved = !record?.phantom && !record?.dirty;
    this.isKept = isRecord(record) && (isSaved || hasMoved || (!this.told && !!record.isModified?.(name)));
  }

  /** Who writes the value back hears that it is about to come from elsewhere, if it is. */
  private leave(next?: Place): boolean {
    const { writer, name = '' } = this.options;
    const hasMoved = this.hasMoved(next);
    if (hasMoved) {
      writer?.beforeBindMove(name);
    }
    return hasMoved;
  }

  override react(): void {
    const { owner, options } = this;
    const place = this.findPlace();
    // What was told just now may have led elsewhere.
    const hasMoved = this.leave(place);
    this.place = place;
    // Options of components get all of a list, or nothing.
    const value = this.read(owner, !!this.told && !options.name);
    if (isDevelopment && value === undefined) {
      checkNames(this);
    }
    if (value === undefined && this.value === undefined && !hasMoved) {
      return;
    }
    if (hasMoved || this.isRenewed || !this.told || !isKnown(value, this.told.value)) {
      const { passes } = this.scheduler as Scheduler;
      if (value && this.isKept && this.toldIn !== passes) {
        this.toldIn = passes;
        this.retold = 0;
      }
      this.tell(value, hasMoved ? null : this.teller);
      if (options.single && !this.destroyed) {
        this.destroy();
      }
    }
  }

  private tell(value: unknown, teller?: object | null): void {
    const { owner, options, isRenewed, value: old } = this;
    const before = telling;
    this.remember(value);
    this.isRenewed = isRenewed;
    telling = this;
    try {
      tellEntry(teller, () => this.callback?.call(options.scope ?? owner, value ?? null, old, this));
    } finally {
      telling = before;
    }
    this.isRenewed = false;
  }

  override destroy(): void {
    this.owner.bindings.delete(this);
    super.destroy();
  }
}
