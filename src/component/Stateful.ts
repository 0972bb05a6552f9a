import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { isDate, isFunction, isPlainObject } from '../core/lang';
import { StateManager } from '../core/state/StateManager';
import { type RunnableTask, TaskRunner } from '../core/TaskRunner';
import type { Component } from './Component';

type State = Record<string, any>;

let runner: TaskRunner | undefined;

/** The names that a component saves: those that `stateful` lists, and those that its `getState` asks for. */
function namesOf(component: any): Set<string> {
  const selected = component.getStateful();
  // The values don't matter, nor whether they have changed, and the component itself must not notice.
  const inquirer = Object.create(component, {
    addPropertyToState: { value: (state: State | null, name: string) => ({ ...state, [name]: null }) },
    savePropToState: {
      value(name: string, state?: State | null, stateName = name) {
        if (state) {
          state[stateName] = null;
        }
        return true;
      },
    },
  });
  const names = new Set(Object.keys(inquirer.getState() ?? {}));
  for (const name of typeof selected === 'object' ? Object.keys(selected ?? {}) : []) {
    if (selected[name]) {
      names.add(name);
    } else {
      names.delete(name);
    }
  }
  return names;
}

/** Components, records and the like can't be told in a storage. */
const isInstance = (value: unknown): boolean =>
  typeof value === 'object' && !!value && !isPlainObject(value) && !isDate(value);

export interface StatefulOptions {
  /** True saves what the class says. An object says so by name: `{ width: true, collapsed: false }`. */
  stateful: boolean | Record<string, boolean> | null;
  /** Key of the saved state: the component's `id` if it has been given one. */
  stateId: string;
  /** Events after which the state is saved, beside those of the class. */
  stateEvents: string | string[];
  /** Milliseconds from an event until the state is saved. */
  saveDelay: number;
}

export interface Stateful {
  getStateful(): StatefulOptions['stateful'];
  setStateful(stateful: StatefulOptions['stateful']): this;
}

/** Keeps parts of a component from one visit of the page to the next. */
export class Stateful extends Base {
  static {
    define(this, 'Dova.state.Stateful', {
      mixinId: 'state',
      config: { stateful: null },
      saveDelay: 100,
    });
  }

  declare private stateEventsByName?: Record<string, true>;
  /** Saves the state once events are over. */
  declare private stateTask?: RunnableTask | null;

  /** Called while the component is constructed: brings its state back and begins to watch it. */
  initStateful(this: Component): void {
    if (this.getStateful()) {
      this.stateEvents = [this.stateEvents ?? []].flat();
      this.addStateEvents(this.stateEvents);
      this.initState();
    }
  }

  getStateId(this: Component): string | null {
    return this.stateId || (this.autoGenId ? null : this.id) || null;
  }

  addStateEvents(this: Component, ...events: (string | string[])[]): void {
    if (this.getStateful() && this.getStateId()) {
      this.stateEventsByName ??= {};
      for (const event of events.flat()) {
        if (!this.stateEventsByName[event]) {
          this.stateEventsByName[event] = true;
          this.on(event, this.onStateChange, this);
        }
      }
    }
  }

  onStateChange(this: Component): void {
    if (!this.getStateful()) {
      return;
    }
    if (!this.saveDelay) {
      this.saveState();
      return;
    }
    if (!this.stateTask) {
      runner ??= new TaskRunner();
      this.stateTask = runner.newTask({
        run: this.saveState,
        scope: this,
        interval: this.saveDelay,
        repeat: 1,
        fireIdleEvent: false,
      });
    }
    this.stateTask.start();
  }

  saveState(this: Component): void {
    const selected = this.getStateful();
    const id = selected && this.getStateId();
    if (!id || this.destroyed) {
      return;
    }
    const state: State = { ...this.getState() };
    if (typeof selected === 'object') {
      for (const name of Object.keys(selected)) {
        if (!selected[name]) {
          delete state[name];
        } else if (!(name in state)) {
          const isConfig = name in this.self.getConfigurator().configs;
          const value = isConfig ? this.getConfig(name) : (this as any)[name];
          if ([value].flat().some(isInstance)) {
            console.warn(`"${id}" can't save its option "${name}": that is an object with a life of its own`);
          } else if (value !== undefined) {
            state[name] = value;
          }
        }
      }
    }
    for (const plugin of this.getPlugins?.() ?? []) {
      const own = plugin.getState?.(state);
      if (own && !(plugin.ptype in state)) {
        state[plugin.ptype] = own;
      }
    }
    if (this.fireEvent('beforestatesave', this, state) !== false) {
      StateManager.set(id, state);
      this.fireEvent('statesave', this, state);
    }
  }

  initState(this: Component): void {
    const id = this.getStateful() && this.getStateId();
    const stored: State | undefined = id ? StateManager.get(id) : undefined;
    if (!stored || this.fireEvent('beforestaterestore', this, stored) === false) {
      return;
    }
    const state = { ...stored };
    for (const plugin of this.getPlugins?.() ?? []) {
      const own = state[plugin.ptype];
      if (own) {
        plugin.applyState?.(own, stored);
        delete state[plugin.ptype];
      }
    }
    this.applyState(state);
    this.fireEvent('staterestore', this, stored);
  }

  getState(): State | null {
    return null;
  }

  /**
   * Takes stored values over. Others may have changed what is stored, and many options hold markup or code, so only
   * names count that saving writes.
   */
  applyState(this: Component, state: State | null): void {
    const names = namesOf(this);
    for (const name of Object.keys(state ?? {})) {
      if (names.has(name) && !isFunction((this as any)[name])) {
        (this as any)[name] = (state as State)[name];
      }
    }
    this.invalidateInheritedState?.();
  }

  /** Adds a property that differs from the initial config. Answers whether it did. */
  savePropToState(this: Component, name: string, state?: State | null, stateName = name): boolean {
    const value = (this as any)[name];
    if (Object.hasOwn(this, name) && this.initialConfig?.[name] !== value) {
      if (state) {
        state[stateName] = value;
      }
      return true;
    }
    return false;
  }

  savePropsToState(this: Component, names: string | readonly string[], state: State = {}): State {
    for (const name of [names].flat()) {
      this.savePropToState(name as string, state);
    }
    return state;
  }

  destroyStateful(this: Component): void {
    this.stateTask?.destroy();
    this.stateTask = null;
  }
}
