import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { isArray, isFunction } from '../core/lang';
import { StateManager } from '../core/state/StateManager';
import { TaskRunner } from '../core/TaskRunner';

type State = Record<string, any>;

let runner: TaskRunner | undefined;

/** Markup comes from the application; a stored one could come from anywhere. */
const markupNames = new Set(['html', 'tpl']);

/** Keeps parts of a component from one visit of the page to the next. */
export class Stateful extends Base {
  static {
    define(this, 'Dova.state.Stateful', {
      mixinId: 'state',
      config: { stateful: null },
      saveDelay: 100,
    });
  }

  /** Called while the component is constructed: brings its state back and begins to watch it. */
  initStateful(this: any): void {
    this.stateEvents = isArray(this.stateEvents)
      ? this.stateEvents
      : this.stateEvents
        ? [this.stateEvents]
        : [];
    if (this.getStateful()) {
      this.addStateEvents(this.stateEvents);
      this.initState();
    }
  }

  getStateId(this: any): string | null {
    return this.stateId || (this.autoGenId ? null : this.id) || null;
  }

  addStateEvents(this: any, ...events: (string | string[])[]): void {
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

  onStateChange(this: any): void {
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

  saveState(this: any): void {
    const id = this.getStateful() && this.getStateId();
    if (!id || this.destroyed) {
      return;
    }
    const state: State = { ...this.getState() };
    const selected = this.getStateful();
    if (typeof selected === 'object') {
      for (const name of Object.keys(selected)) {
        if (!selected[name]) {
          delete state[name];
        } else if (!(name in state)) {
          const value = this.getConfigurator?.().configs[name] ? this.getConfig(name) : this[name];
          if (value !== undefined) {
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

  initState(this: any): void {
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

  /** Takes stored values over. What is stored may have been changed by others, so it can't replace methods. */
  applyState(this: any, state: State | null): void {
    const selected = this.getStateful();
    for (const name of Object.keys(state ?? {})) {
      const isUnsafe =
        name === '__proto__' ||
        name === 'constructor' ||
        isFunction(this[name]) ||
        (markupNames.has(name) && !(typeof selected === 'object' && selected[name]));
      if (!isUnsafe) {
        this[name] = (state as State)[name];
      }
    }
  }

  /** Adds a property that differs from the initial config. Answers whether it did. */
  savePropToState(this: any, name: string, state?: State | null, stateName = name): boolean {
    const value = this[name];
    if (Object.hasOwn(this, name) && this.initialConfig?.[name] !== value) {
      if (state) {
        state[stateName] = value;
      }
      return true;
    }
    return false;
  }

  savePropsToState(this: any, names: string | readonly string[], state: State = {}): State {
    for (const name of [names].flat()) {
      this.savePropToState(name as string, state);
    }
    return state;
  }

  destroyStateful(this: any): void {
    this.stateTask?.destroy();
    this.stateTask = null;
  }
}
