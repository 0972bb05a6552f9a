import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { animateRun } from './animation';
import { ContextEntry } from './ContextEntry';
import { AutoComponentLayout } from './component/Auto';
import type { Layout } from './Layout';

/** A write to the document that a layout makes itself, together with the others. */
export interface Flusher {
  id: string;
  flush: (this: any) => void;
  [data: string]: any;
}

/** More calls than this of one layout in one run mean that it will never be done. */
const callLimit = 200;
/** Handlers may ask for layouts while a run ends; those that always do would never let it. */
const waveLimit = 50;

/** One pass over a tree of components that settles their sizes and places. */
export class Context extends Base {
  static {
    define(this, 'Dova.layout.Context', {});
  }

  /** Components to lay out. */
  declare invalidQueue: any[];
  /** @internal Entries with values that the document lacks. */
  declare dirtyEntries: Set<ContextEntry>;
  /** @internal Entries whose items somebody waits for. */
  declare awaiting: Set<ContextEntry>;
  declare private entries: Map<object, ContextEntry>;
  /** Entries of the components whose layouts calculate, owners first. */
  declare private taking: ContextEntry[];
  /** Entries of those whose sizes are taken for what they were. */
  declare private resting: ContextEntry[];
  declare private layouts: Layout[];
  declare private queue: Layout[];
  declare private flushers: Map<string, Flusher>;
  declare private current: Layout | null;
  declare private gaveUp: boolean;

  override construct(): void {
    this.invalidQueue = [];
    this.reset();
  }

  private reset(): void {
    this.dirtyEntries = new Set();
    this.awaiting = new Set();
    this.entries = new Map();
    this.taking = [];
    this.resting = [];
    this.layouts = [];
    this.queue = [];
    this.flushers = new Map();
    this.current = null;
    this.gaveUp = false;
  }

  queueInvalidate(component: any): void {
    if (!this.invalidQueue.includes(component)) {
      this.invalidQueue.push(component);
    }
  }

  /** Lays the queued components out, and those that handlers queue meanwhile. */
  run(): boolean {
    let complete = true;
    try {
      for (let wave = 0; this.invalidQueue.length; wave++) {
        const roots = this.invalidQueue;
        this.invalidQueue = [];
        if (wave === waveLimit) {
          console.warn('Layouts are asked for again and again by', roots.map((root) => root.id).join(', '));
          complete = false;
          break;
        }
        complete = this.runWave(roots) && complete;
      }
    } finally {
      this.runComplete();
    }
    return complete;
  }

  runComplete(): boolean {
    return true;
  }

  private runWave(queued: readonly any[]): boolean {
    const candidates = queued.filter(
      (component) => component.rendered && !component.hidden && !component.destroying,
    );
    const asked = new Set(candidates);
    const roots = [...asked].filter(
      (component) =>
        !component.findParentBy((owner: any) => asked.has(owner) && component.isLayoutChild(owner)),
    );
    if (!roots.length) {
      return true;
    }
    this.reset();
    try {
      for (const root of roots) {
        this.include(root);
      }
      this.begin(this.taking);
      do {
        this.settle();
      } while (this.completeLayouts());
      return this.finish();
    } finally {
      for (const layout of this.layouts) {
        if (layout.running) {
          layout.abandonLayout(layout.ownerContext as ContextEntry);
        }
      }
    }
  }

  /** Takes a component in, with all that its layouts name. */
  private include(component: any, owner?: ContextEntry): void {
    component.$layoutAnim?.jumpToEnd();
    component.beforeLayout?.();
    const entry = this.getCmp(component);
    const containerLayout = component.layout?.isLayout ? component.layout : null;
    const componentLayout: Layout = component.getComponentLayout();
    const layouts: Layout[] = containerLayout ? [componentLayout, containerLayout] : [componentLayout];
    entry.ownerCtContext = owner;
    entry.isTopLevel = !owner;
    entry.hasRawContent = !containerLayout;
    entry.isBoxParent = !!containerLayout?.isItemBoxParent(entry);
    entry.boxParent = owner?.isBoxParent ? owner : owner?.boxParent;
    entry.framing = component.frameSize || undefined;
    entry.layouts = layouts;
    for (const layout of layouts) {
      layout.start(entry);
    }
    this.takeModels(entry);
    this.layouts.push(...layouts);
    if (owner && layouts.length === 1 && componentLayout.self === AutoComponentLayout && entry.rest()) {
      componentLayout.done = true;
      this.resting.push(entry);
      return;
    }
    this.taking.push(entry);
    for (const layout of layouts) {
      layout.renderChildren();
    }
    for (const layout of layouts) {
      for (const item of layout.getLayoutItems()) {
        if (item.rendered && !item.hidden && !item.destroying) {
          this.include(item, entry);
          entry.items.push(this.getCmp(item));
        }
      }
    }
  }

  /** Finds out who decides the component's size. Answers whether it is somebody else than before. */
  private takeModels(entry: ContextEntry): boolean {
    const { widthModel, heightModel, ownerCtContext: owner } = entry;
    entry.widthModel = entry.heightModel = undefined as never;
    const { width, height } = entry.target.getSizeModel(
      owner && { width: owner.widthModel, height: owner.heightModel },
    );
    entry.widthModel = width;
    entry.heightModel = height;
    return width !== widthModel || height !== heightModel;
  }

  private begin(entries: readonly ContextEntry[]): void {
    for (const entry of entries) {
      for (const layout of entry.layouts) {
        layout.beginLayout(entry);
      }
    }
    this.startCycle(entries, true);
  }

  /** Lets entries calculate after all. */
  private wake(entries: readonly ContextEntry[]): void {
    for (const entry of entries) {
      entry.rests = false;
      entry.forget(false);
    }
    this.begin(entries);
  }

  private startCycle(entries: readonly ContextEntry[], first: boolean): void {
    // Owners may still change their models before anybody reads them.
    for (const entry of entries) {
      for (const layout of entry.layouts) {
        (layout as any).beforeLayoutCycle?.(entry);
      }
    }
    for (const entry of entries) {
      for (const layout of entry.layouts) {
        layout.done = false;
        layout.beginLayoutCycle(entry, first);
        this.queueLayout(layout);
      }
    }
  }

  /** Calculates and writes in turn until nothing moves any more. */
  private settle(): void {
    do {
      for (let i = 0; i < this.queue.length && !this.gaveUp; i++) {
        this.calculate(this.queue[i] as Layout);
      }
      this.queue = [];
    } while (!this.gaveUp && this.flush());
  }

  private calculate(layout: Layout): void {
    layout.pending = false;
    if (!layout.running || layout.blockCount) {
      return;
    }
    if (++layout.calcCount > callLimit) {
      this.gaveUp = true;
      return;
    }
    layout.done = true;
    this.withCurrent(layout, () => (layout as any).calculate(layout.ownerContext));
  }

  private withCurrent(layout: Layout, call: () => void): void {
    const { current } = this;
    this.current = layout;
    try {
      call();
    } finally {
      this.current = current;
    }
  }

  /** Writes everything new at once. Answers whether that gave a layout something to do. */
  private flush(): boolean {
    const entries = [...this.dirtyEntries];
    const flushers = [...this.flushers.values()];
    this.dirtyEntries.clear();
    this.flushers.clear();
    const names = entries.map((entry) => entry.flush());
    for (const flusher of flushers) {
      flusher.flush.call(flusher);
    }
    entries.forEach((entry, index) => {
      entry.told(names[index] as string[]);
    });
    for (const entry of [...this.awaiting]) {
      if (!entry.checkDerived()) {
        this.awaiting.delete(entry);
      }
    }
    return this.queue.length > 0 || this.dirtyEntries.size > 0 || this.flushers.size > 0;
  }

  /** Gives layouts a last look at the document. Answers whether one of them has started anew. */
  private completeLayouts(): boolean {
    if (this.gaveUp || this.layouts.some((layout) => layout.running && !layout.done)) {
      return false;
    }
    // One look at each, when all is in place, costs much less than calculating.
    const changed = this.resting.filter((entry) => entry.rests && !entry.cancelled && !entry.isAsBefore());
    if (changed.length) {
      this.wake(changed);
      return true;
    }
    for (const layout of this.layouts) {
      if (layout.running) {
        this.withCurrent(layout, () => (layout as any).completeLayout?.(layout.ownerContext));
      }
    }
    return this.queue.length > 0 || this.dirtyEntries.size > 0;
  }

  private finish(): boolean {
    const running = this.layouts.filter((layout) => layout.running);
    const unfinished = running.filter((layout) => !layout.done);
    if (unfinished.length) {
      const names = unfinished.map((layout) => `${layout.type} of ${layout.owner?.id}`);
      console.warn(`A layout run could not finish: ${names.join(', ')}`);
      for (const layout of unfinished) {
        layout.abandonLayout(layout.ownerContext as ContextEntry);
      }
    }
    // Items before their owners, and what sizes a component before what fills it.
    const finished = running.filter((layout) => layout.done).reverse();
    const ordered = [
      ...finished.filter((layout) => (layout as any).isComponentLayout),
      ...finished.filter((layout) => !(layout as any).isComponentLayout),
    ];
    const entries = new Map(ordered.map((layout) => [layout, layout.ownerContext as ContextEntry]));
    const animated = this.taking.filter((entry) => {
      entry.animatePolicy = entry.layouts.map((layout) => layout.getAnimatePolicy(entry)).find(Boolean);
      return entry.animatePolicy;
    });
    for (const layout of ordered) {
      layout.finishedLayout(entries.get(layout) as ContextEntry);
      layout.running = false;
      layout.layoutCount++;
    }
    for (const entry of animated) {
      animateRun(entry);
    }
    for (const layout of finished) {
      if (!layout.owner?.destroyed) {
        (layout as any).notifyOwner?.(entries.get(layout));
      }
    }
    return !unfinished.length;
  }

  // ---- For entries and layouts

  getCmp(component: any): ContextEntry {
    return this.entryOf(component);
  }

  /** @internal */
  getElementEntry(element: any, owner: ContextEntry): ContextEntry {
    const known = this.entries.has(element);
    const entry = this.entryOf(element);
    if (!known) {
      owner.children.push(entry);
    }
    return entry;
  }

  private entryOf(target: any): ContextEntry {
    let entry = this.entries.get(target);
    if (!entry) {
      entry = new ContextEntry(this, target);
      this.entries.set(target, entry);
    }
    return entry;
  }

  /** @internal Notes that the layout at work reads a value, so that it hears when that changes. */
  remember(readers: Map<string, Set<Layout>>, name: string): void {
    if (this.current) {
      const held = readers.get(name);
      if (held) {
        held.add(this.current);
      } else {
        readers.set(name, new Set([this.current]));
      }
      this.current.triggerCount++;
      this.current.triggers.add(readers);
    }
  }

  /** @internal Lets the readers of a value calculate again. */
  trigger(readers: Set<Layout> | undefined): void {
    if (readers) {
      for (const layout of readers) {
        if (layout !== this.current) {
          this.queueLayout(layout);
        }
      }
    }
  }

  clearTriggers(layout: Layout, _inDom?: boolean): void {
    for (const readers of layout.triggers) {
      for (const held of readers.values()) {
        held.delete(layout);
      }
    }
    layout.triggers.clear();
  }

  queueLayout(layout: Layout): void {
    if (layout.running && !layout.pending) {
      layout.pending = true;
      layout.done = false;
      this.queue.push(layout);
    }
  }

  queueFlush(flusher: Flusher, _replace?: boolean): void {
    this.flushers.set(flusher.id, flusher);
  }

  /** @internal Items sized otherwise than before lay out their content anew. */
  onSizeChange(entry: ContextEntry, old: unknown): void {
    const { ownerCtContext } = entry;
    if (ownerCtContext) {
      this.awaiting.add(ownerCtContext);
    }
    const isOwn = this.current?.owner === entry.target;
    if (old !== undefined && !isOwn && !entry.rests && entry.widthModel && this.current) {
      this.restart(entry, {}, true);
    }
  }

  /** @internal Starts the layouts of an entry anew, and of those below whose size depends on it. */
  restart(entry: ContextEntry, state: Record<string, any>, keepSize: boolean): void {
    if (entry.rests) {
      entry.state = state;
      this.wake([entry]);
      return;
    }
    const entries: ContextEntry[] = [];
    const woken: ContextEntry[] = [];
    const collect = (each: ContextEntry, keeps: boolean) => {
      each.forget(keeps);
      each.state = each === entry ? state : {};
      entries.push(each);
      for (const item of each.items) {
        if (item.cancelled) {
          continue;
        }
        const isSizedOtherwise = this.takeModels(item);
        if (item.rests) {
          if (isSizedOtherwise) {
            woken.push(item);
          }
        } else if (isSizedOtherwise || item.widthModel.auto || item.heightModel.auto) {
          collect(item, false);
        }
      }
    };
    collect(entry, keepSize);
    this.startCycle(entries, false);
    if (woken.length) {
      this.wake(woken);
    }
  }

  /** Takes a component out of the run, with all below it. */
  cancelComponent(component: any, _isChild?: boolean, _isDestroying?: boolean): void {
    this.invalidQueue = this.invalidQueue.filter((each) => each !== component);
    const entry = this.entries.get(component);
    if (entry && !entry.cancelled) {
      entry.cancelled = true;
      for (const layout of entry.layouts) {
        if (layout?.running) {
          layout.abandonLayout(entry);
        }
      }
      for (const item of entry.items) {
        this.cancelComponent(item.target);
      }
      if (entry.ownerCtContext) {
        this.awaiting.add(entry.ownerCtContext);
      }
    }
  }
}
