import { define } from '../class/define';
import { isDevelopment } from '../development';
import { isArray, isPlainObject } from '../lang';
import { BindTemplate } from '../text/BindTemplate';
import { Schedulable } from '../text/Schedulable';
import { checkNames } from './nameCheck';
import type { ViewModel } from './ViewModel';

export interface BindOptions {
  /** Ends after its first call. */
  single?: boolean;
  scope?: any;
  /** The value is written as markup, so what formatters answer in it is encoded. */
  forMarkup?: boolean;
}

/** A value, a text with values, or several of them by name or in a list. */
export type BindDescriptor = string | readonly BindDescriptor[] | { [name: string]: any };

type Read = (model: ViewModel) => unknown;

const wholeSlot = /^\{(!)?([a-z_][\w.-]*)\}$/i;

/** What reads a descriptor's value, and the names it reads. A value that isn't there yet is undefined. */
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
    return (model) => complete(reads.map((read) => read(model)));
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

/** Calls back when data that it names has changed. */
export class Binding extends Schedulable {
  static {
    define(this, 'Dova.app.bind.Binding', { calls: 0 });
  }

  declare owner: ViewModel;
  declare descriptor: BindDescriptor;
  declare callback: ((value: any, old: any, binding: Binding) => void) | null;
  declare options: BindOptions;
  /** Paths of the data that the value is made of. */
  declare readonly tokens: ReadonlySet<string>;
  declare value: unknown;
  declare calls: number;
  /** True while the value is being written into the bound object. */
  declare syncing?: boolean;
  declare private read: Read;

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
    (this as { tokens: ReadonlySet<string> }).tokens = tokens;
    this.name = JSON.stringify(descriptor);
    super.construct();
    this.schedule();
  }

  /** Whether the value is one place in the data, so that it can be written back. */
  isTwoWay(): boolean {
    return (
      typeof this.descriptor === 'string' &&
      !!this.descriptor.match(wholeSlot) &&
      !this.descriptor.startsWith('{!')
    );
  }

  getValue(): unknown {
    return this.value;
  }

  /** Writes a value back to where it comes from. */
  setValue(value: unknown): void {
    if (this.isTwoWay()) {
      this.value = value;
      this.owner.set([...this.tokens][0] as string, value);
    }
  }

  /**
   * Keeps a component told of the record field that the value stands in: its setter is called with the field and the
   * record. Values that can't belong to a record have nothing to tell.
   */
  bindValidationField(setter: string, component: any): Binding | null {
    const path = this.isTwoWay() ? ([...this.tokens][0] as string) : '';
    const end = path.lastIndexOf('.');
    return end < 0
      ? null
      : this.owner.bind(`{${path.slice(0, end)}}`, (record) => {
          if (record?.isModel) {
            component[setter](record.getField(path.slice(end + 1)), record);
          }
        });
  }

  override react(): void {
    const old = this.value;
    const value = this.read(this.owner);
    const isFirst = !this.calls;
    if (isDevelopment && value === undefined) {
      checkNames(this);
    }
    if (value === undefined && (isFirst || old === undefined)) {
      return;
    }
    if (isFirst || value !== old || typeof value === 'object') {
      this.value = value;
      this.calls++;
      this.callback?.call(this.options.scope ?? this.owner, value ?? null, old, this);
      if (this.options.single && !this.destroyed) {
        this.destroy();
      }
    }
  }

  override destroy(): void {
    this.owner.bindings.delete(this);
    super.destroy();
  }
}
