import type { Component } from '../../component/Component';
import { Configurator } from '../class/Configurator';
import { define } from '../class/define';
import { Factory } from '../class/Factory';
import { isDevelopment } from '../development';
import { Evented } from '../Evented';
import { clone, isPlainObject } from '../lang';
import { type BindDescriptor, Binding, type BindOptions } from './Binding';
import { isRecord, memberOf, Place } from './members';
import { Scheduler } from './Scheduler';

/** The data of a view, which it shares with the views inside it. Names that it lacks are sought further up. */
export class ViewModel extends Evented {
  static {
    define(this, 'Dova.app.ViewModel', {
      alias: 'viewmodel.default',
      factoryConfig: { type: 'viewmodel', defaultType: 'default' },
      isViewModel: true,
      config: {
        parent: null,
        data: {
          $value: null,
          merge: (data: object, inherited: object | null) => ({ ...clone(inherited), ...data }),
        },
        view: null,
      },
    });
    // Aliases are written small, the factory isn't.
    Factory.viewModel = Factory.viewmodel as typeof Factory.viewModel;
  }

  declare readonly isViewModel: true;
  declare getParent: () => ViewModel | null;
  declare setParent: (parent: ViewModel | null) => this;
  declare getView: () => Component | null;
  declare readonly bindings: Set<Binding>;
  declare children: Set<ViewModel>;
  declare private values: Record<string, any>;
  /** Paths of what components tell of themselves, by their references or by bindings. */
  declare private publishedPaths: Set<string>;
  declare private scheduler?: Scheduler;
  /** Records that values are read from, and that tell of their changes. */
  declare private records: Set<any>;
  /** How many of them there may be until somebody looks which are still in use. */
  declare private recordLimit: number;

  override construct(config?: object): void {
    (this as { bindings: Set<Binding> }).bindings = new Set();
    this.children = new Set();
    this.records = new Set();
    this.publishedPaths = new Set();
    this.recordLimit = 10;
    this.values = Object.create(null);
    super.construct(config);
    if (isDevelopment) {
      const known = ['type', ...Configurator.of(this.self).names()];
      for (const name of Object.keys(config ?? {}).filter(
        (each) => !known.includes(each) && !(each in Object.getPrototypeOf(this)),
      )) {
        console.warn(`A view model has no option "${name}"`);
      }
    }
  }

  updateParent(parent: ViewModel | null, old?: ViewModel | null): void {
    old?.children.delete(this);
    parent?.children.add(this);
    for (const binding of this.bindings) {
      // What it reads may have been missing.
      binding.schedule();
    }
  }

  applyData(data: Record<string, any>): Record<string, any> {
    for (const name of Object.keys(data)) {
      this.setOwn(name, data[name]);
    }
    return this.values;
  }

  getData(): Record<string, any> {
    return this.values;
  }

  getRoot(): ViewModel {
    return this.getParent()?.getRoot() ?? this;
  }

  getScheduler(): Scheduler {
    const root = this.getRoot();
    root.scheduler ??= new Scheduler();
    return root.scheduler;
  }

  /** The value at a dotted path, from here or from further up. */
  get(path: string): any {
    const [name = '', ...rest] = path.split('.');
    let value = this.holderOf(name)?.values[name];
    for (const member of rest) {
      value = this.readMember(value, member);
    }
    return value;
  }

  /**
   * Sets a value by its path, or several by an object. Without a value the name is cleared. A name that only a view model
   * further up has is set there.
   */
  set(path: string | Record<string, any>, value?: any): this {
    if (typeof path !== 'string') {
      for (const name of Object.keys(path)) {
        this.set(name, path[name]);
      }
      return this;
    }
    const [name = ''] = path.split('.');
    (this.holderOf(name) ?? this).setOwn(path, value);
    return this;
  }

  /**
   * Sets a value here, whatever others further up have under its name. What is entered while something `isPublished` is
   * nothing, such as no selection, goes nowhere, and so does what a component publishes where a value or a record is.
   */
  setOwn(path: string, value: unknown, isPublished?: boolean): this {
    const [name = '', ...members] = path.split('.');
    if (isPublished) {
      if (!this.takesStates(name)) {
        return this;
      }
      this.publishedPaths.add(path);
    }
    if (!members.length && value === undefined) {
      delete this.values[name];
    } else {
      let place = new Place(this.values, name);
      let way = name;
      for (const member of members) {
        const next = place.get();
        const isOpen = next === undefined || (next === null && !this.publishedPaths.has(way));
        if (isOpen && !isRecord(place.owner)) {
          place.set({});
        }
        place = place.getMember(member);
        way += `.${member}`;
      }
      place.set(value);
    }
    this.changed(name, path);
    return this;
  }

  /** Whether components can tell their states under a name. Nothing is a value, too, where a binding writes one. */
  private takesStates(name: string): boolean {
    const data = this.values[name];
    return data == null ? !this.publishedPaths.has(name) : typeof data === 'object' && !isRecord(data);
  }

  /** Where a path leads to now. */
  findPlace(path: string): Place {
    const [name = '', ...members] = path.split('.');
    const first = new Place((this.holderOf(name) ?? this).values, name);
    return members.reduce((place, member) => place.getMember(member), first);
  }

  /** Calls back with the value once it is there, and whenever it changes. */
  bind(
    descriptor: BindDescriptor,
    callback: (value: any, old: any, binding: Binding) => void,
    scope?: any,
    options?: BindOptions,
  ): Binding {
    const binding = new Binding(this, descriptor, callback, { ...options, scope });
    this.bindings.add(binding);
    if (options?.writer && binding.isTwoWay()) {
      const [path = ''] = binding.tokens;
      this.publishedPaths.add(path);
      this.holderOf(path.replace(/\..*/, ''))?.publishedPaths.add(path);
    }
    return binding;
  }

  /** Brings every binding up to date at once. */
  notify(): void {
    this.getScheduler().notify();
  }

  private holderOf(name: string): ViewModel | null {
    return name in this.values ? this : (this.getParent()?.holderOf(name) ?? null);
  }

  private readMember(owner: any, member: string): any {
    if (isRecord(owner) && !this.records.has(owner)) {
      if (this.records.size >= this.recordLimit) {
        this.dropRecords();
      }
      this.records.add(owner);
      owner.join?.(this);
    }
    return memberOf(owner, member);
  }

  /** Lets go of records that no binding comes by any more. */
  private dropRecords(): void {
    const paths = [...this.bindings].flatMap(({ tokens }) => [...tokens]);
    const used = new Set(paths.flatMap((path) => this.valuesAlong(path)));
    for (const record of this.records) {
      if (!used.has(record)) {
        this.records.delete(record);
        record.unjoin?.(this);
      }
    }
    this.recordLimit = 10 + 2 * this.records.size;
  }

  /** The values on the way along a path. */
  private valuesAlong(path: string): any[] {
    const [name = '', ...members] = path.split('.');
    let value = this.holderOf(name)?.values[name];
    const values = [value];
    for (const member of members) {
      if (value == null) {
        break;
      }
      value = memberOf(value, member);
      values.push(value);
    }
    return values;
  }

  /** All names that have a value here. */
  getNames(): string[] {
    return [...Object.keys(this.values), ...(this.getParent()?.getNames() ?? [])];
  }

  /** Schedules the bindings, here and below, that read the name. The path is that of a value that was set. */
  private changed(name: string, path?: string): void {
    for (const binding of this.bindings) {
      if (path && binding.tokens.has(path)) {
        binding.renew();
      }
      for (const token of binding.tokens) {
        if (token === name || token.startsWith(`${name}.`)) {
          binding.schedule();
          break;
        }
      }
      if (isDevelopment && binding.value === undefined) {
        // A binding without a value may have misspelt this name.
        binding.schedule();
      }
    }
    for (const child of this.children) {
      if (!(name in child.values)) {
        child.changed(name, path);
      }
    }
  }

  /** Hooks that records call on those they are joined to. */
  afterEdit(record: object): void {
    this.recordChanged(record);
  }

  /** The record has got new values from the server beneath its changes. */
  afterRebase(record: object): void {
    this.recordChanged(record);
  }

  afterCommit(record: object): void {
    this.recordChanged(record);
    for (const binding of this.bindings) {
      binding.onSave(record);
    }
  }

  /** What was entered into a field, and is no value for the record, goes with the record's changes. */
  afterReject(record: object): void {
    for (const binding of this.bindings) {
      binding.onReject(record);
    }
    this.recordChanged(record);
  }

  /** A load has given the record's changes up. */
  afterGivenUp(record: object): void {
    for (const binding of this.bindings) {
      binding.onGivenUp(record);
    }
    this.recordChanged(record);
  }

  private recordChanged(record: object): void {
    for (const name in this.values) {
      if (holds(this.values[name], record)) {
        this.changed(name);
      }
    }
    // The record may belong to a view model further up, whose bindings here read it.
    for (const binding of this.bindings) {
      const isRead = (path: string) => this.valuesAlong(path).some((value) => holds(value, record));
      if ([...binding.tokens].some(isRead)) {
        binding.schedule();
      }
    }
  }

  override destroy(): void {
    for (const record of this.records) {
      record.unjoin?.(this);
    }
    for (const child of [...this.children]) {
      child.destroy();
    }
    for (const binding of [...this.bindings]) {
      binding.destroy();
    }
    this.getParent()?.children.delete(this);
    this.scheduler?.destroy();
    super.destroy();
  }
}

const holds = (value: any, record: object): boolean =>
  value === record || (isPlainObject(value) && Object.values(value).some((each) => holds(each, record)));
