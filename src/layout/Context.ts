import type { Component } from '../component/Component';
import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import type { DovaElement } from '../dom/DovaElement';
import type { Panel } from '../panel/Panel';
import { animateRun, prepareAnimation } from './animation';
import { ContextEntry, type Readers } from './ContextEntry';
import { AutoComponentLayout } from './component/AutoComponentLayout';
import type { ContainerEntry, ContainerLayout } from './container/ContainerLayout';
import type { Layout } from './Layout';
import { measureRoom } from './measure';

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
  declare invalidQueue: Component[];
  /** @internal Entries with values that the document lacks. */
  declare dirtyEntries: ContextEntry[];
  /** @internal Entries whose items somebody waits for. */
  declare awaiting: Set<ContextEntry>;
  declare private entries: Map<object, ContextEntry>;
  /** Entries of the components whose layouts calculate, owners first. */
  declare private taking: ContextEntry[];
  /** Entries of those whose sizes are taken for what they were. */
  declare private resting: ContextEntry[];
  /** All of them, owners first. */
  declare private members: ContextEntry[];
  declare private queue: Layout[];
  /** Layouts that measure once the first values are written. */
  declare private measuring: Layout[] | null;
  /** @internal How often something was written to the document. */
  declare writeCount: number;
  declare private flushers: Map<string, Flusher>;
  declare private current: Layout | null;
  declare private gaveUp: boolean;

  override construct(): void {
    this.invalidQueue = [];
    this.reset();
  }

  private reset(): void {
    this.dirtyEntries = [];
    this.awaiting = new Set();
    this.entries = new Map();
    this.taking = [];
    this.resting = [];
    this.members = [];
    this.queue = [];
    this.measuring = [];
    this.writeCount = 0;
    this.flushers = new Map();
    this.current = null;
    this.gaveUp = false;
  }

  queueInvalidate(component: Component): void {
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

  private runWave(queued: readonly Component[]): boolean {
    const candidates = queued.filter(
      (component) => component.rendered && component.el.dom && !component.hidden && !component.destroying,
    );
    const asked = new Set(candidates);
    const roots = [...asked].filter(
      (component) =>
        !component.findParentBy((owner: Component) => asked.has(owner) && component.isLayoutChild(owner)),
    );
    if (!roots.length) {
      return true;
    }
    this.reset();
    try {
      for (const root of roots) {
        this.include(root as Panel);
      }
      this.begin(this.taking);
      do {
        this.settle();
      } while (this.completeLayouts());
      return this.finish();
    } finally {
      for (const entry of this.members) {
        for (const layout of entry.layouts) {
          if (layout.running) {
            layout.abandonLayout(entry);
          }
        }
      }
    }
  }

  /** Takes a component in, with all that its layouts name. */
  private include(component: Panel, owner?: ContextEntry): ContextEntry {
    component.$layoutAnim?.jumpToEnd();
    component.beforeLayout?.();
    const entry = new ContextEntry(this, component);
    // What a collapsed component contains is out of sight.
    const isCollapsed = component.getCollapsed ? component.getCollapsed() : component.collapsed;
    const containerLayout = !isCollapsed && component.layout?.isLayout ? component.layout : null;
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
    this.members.push(entry);
    if (owner && layouts.length === 1 && componentLayout.self === AutoComponentLayout && entry.rest()) {
      componentLayout.done = true;
      this.resting.push(entry);
      return entry;
    }
    this.taking.push(entry);
    for (const layout of layouts) {
      layout.renderChildren();
    }
    entry.items = [];
    for (const layout of layouts) {
      for (const item of layout.getLayoutItems()) {
        if (item.rendered && !item.hidden && !item.destroying) {
          entry.items.push(this.include(item as Panel, entry));
        }
      }
      if (layout === componentLayout) {
        entry.dockedCount = entry.items.length;
      }
    }
    return entry;
  }

  /** Finds out who decides the component's size. Answers whether it is somebody else than before. */
  private takeModels(entry: ContextEntry): boolean {
    const { widthModel, heightModel, ownerCtContext: owner } = entry;
    entry.widthModel = entry.heightModel = undefined as never;
    const { width, height } = entry.target.getSizeModel(
      owner?.widthModel.pairsByHeightOrdinal[owner.heightModel.ordinal],
    );
    entry.widthModel = width;
    entry.heightModel = height;
    entry.freeHeightModel = height;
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
    // Layouts clear styles when they begin.
    this.writeCount++;
    // Owners may still change their models before anybody reads them.
    for (const entry of entries) {
      for (const layout of entry.layouts) {
        layout.beforeLayoutCycle?.(entry);
      }
    }
    for (const entry of entries) {
      entry.freeSizes();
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
    this.current = layout;
    layout.calculate(layout.ownerContext!);
    this.current = null;
  }

  /** Writes everything new at once. Answers whether that gave a layout something to do. */
  private flush(): boolean {
    const { dirtyEntries: entries, measuring } = this;
    this.dirtyEntries = [];
    this.writeCount += Number(entries.length > 0 || this.flushers.size > 0);
    for (const entry of entries) {
      entry.flush();
    }
    if (this.flushers.size) {
      const flushers = [...this.flushers.values()];
      this.flushers.clear();
      for (const flusher of flushers) {
        flusher.flush.call(flusher);
      }
    }
    for (const entry of entries) {
      entry.tellFlushed();
    }
    for (const entry of [...this.awaiting]) {
      if (!entry.checkDerived()) {
        this.awaiting.delete(entry);
      }
    }
    if (measuring) {
      this.measuring = null;
      for (const layout of measuring) {
        this.queueLayout(layout);
      }
    }
    return this.queue.length > 0 || this.dirtyEntries.length > 0 || this.flushers.size > 0;
  }

  /**
   * @internal Whether a layout must wait for the first values to be written before it measures: they would have the
   * document arrange everything twice.
   */
  mustWriteFirst(layout: Layout): boolean {
    this.measuring?.push(layout);
    return !!this.measuring;
  }

  /** Gives layouts a last look at the document. Answers whether one of them has started anew. */
  private completeLayouts(): boolean {
    const { members } = this;
    if (
      this.gaveUp ||
      members.some((entry) => entry.layouts.some((layout) => layout.running && !layout.done))
    ) {
      return false;
    }
    // One look at each, when all is in place, costs much less than calculating.
    const changed = this.resting.filter((entry) => entry.rests && !entry.cancelled && !entry.isAsBefore());
    if (changed.length) {
      this.wake(changed);
      return true;
    }
    if (this.followDocument() || this.settleLayouts()) {
      return true;
    }
    for (const entry of members) {
      for (const layout of entry.layouts) {
        if (layout.running) {
          this.current = layout;
          layout.completeLayout?.(entry);
        }
      }
    }
    this.current = null;
    return this.queue.length > 0 || this.dirtyEntries.length > 0;
  }

  /** Takes over what the document has changed: scroll bars that came or went, and the widths that it gives. Owners first. */
  private followDocument(): boolean {
    let isChanged = false;
    for (const entry of this.taking) {
      const { widthModel, el, props, layouts } = entry;
      // What has started anew with its owner is yet to look.
      if (entry.cancelled || layouts.some(({ pending }) => pending)) {
        continue;
      }
      if ((layouts[1] as ContainerLayout | undefined)?.calculateOverflow?.(entry as ContainerEntry)) {
        isChanged = true;
      } else if (widthModel.natural) {
        const width = measureRoom(el);
        if (width !== props.width && entry.mayLookAgain()) {
          isChanged = true;
          entry.invalidate();
          // Measured once more, it could be another one while heights are missing, and scroll bars with them.
          entry.setWidth(width, false);
        }
      }
    }
    return isChanged;
  }

  /** Lets layouts change their items. Owners wait for what that does to their own items. */
  private settleLayouts(): boolean {
    const waiting = new Set<ContextEntry>();
    for (const entry of this.taking.toReversed()) {
      // What fills a component before what sizes it.
      for (let i = entry.layouts.length - 1; i >= 0 && !waiting.has(entry); i--) {
        const layout = entry.layouts[i] as Layout;
        this.current = layout;
        // A layout that has just started anew has nothing to go by yet.
        if (layout.running && (layout.pending || layout.settle(entry))) {
          for (let each: ContextEntry | undefined = entry; each; each = each.ownerCtContext) {
            waiting.add(each);
          }
        }
      }
    }
    this.current = null;
    return waiting.size > 0;
  }

  private finish(): boolean {
    const isComplete = this.dropUnfinished();
    // Items before their owners.
    const members = this.members.filter(({ layouts }) => layouts.some((layout) => layout.running)).reverse();
    const animations = this.taking.flatMap((entry) => prepareAnimation(entry) ?? []);
    // What sizes components before what fills them.
    for (const index of [0, 1]) {
      for (const entry of members) {
        const layout = entry.layouts[index];
        if (layout?.running) {
          layout.finishedLayout(entry);
          layout.running = false;
          layout.layoutCount++;
        }
      }
    }
    for (const animation of animations) {
      animateRun(animation);
    }
    for (const entry of members) {
      for (let i = entry.layouts.length - 1; i >= 0; i--) {
        const layout = entry.layouts[i] as Layout;
        if (layout.done && !layout.owner?.destroyed) {
          layout.notifyOwner?.(entry);
        }
      }
    }
    return isComplete;
  }

  private dropUnfinished(): boolean {
    const names: string[] = [];
    for (const entry of this.members) {
      for (const layout of entry.layouts) {
        if (layout.running && !layout.done) {
          names.push(`${layout.type} of ${layout.owner?.id}`);
          layout.abandonLayout(entry);
        }
      }
    }
    if (names.length) {
      console.warn(`A layout run could not finish: ${names.join(', ')}`);
    }
    return !names.length;
  }

  // ---- For entries and layouts

  getCmp(component: Component): ContextEntry {
    const entry = component.componentLayout?.ownerContext;
    return entry?.context === this ? entry : this.entryOf(component);
  }

  /** @internal */
  getElementEntry(element: DovaElement, owner: ContextEntry): ContextEntry {
    const known = this.entries.size;
    const entry = this.entryOf(element);
    if (this.entries.size > known) {
      owner.children = [...owner.children, entry];
    }
    return entry;
  }

  private entryOf(target: Component | DovaElement): ContextEntry {
    let entry = this.entries.get(target);
    if (!entry) {
      entry = new ContextEntry(this, target as Component);
      this.entries.set(target, entry);
    }
    return entry;
  }

  /** @internal Notes that the layout at work reads a value, so that it hears when that changes. */
  remember(readers: Readers, name: string): void {
    const { current } = this;
    if (!current) {
      return;
    }
    const { length } = readers;
    const { modelChanges } = current;
    const isNoted =
      readers[length - 1] === modelChanges && readers[length - 2] === current && readers[length - 3] === name;
    if (!isNoted) {
      readers.push(name, current, modelChanges);
      current.triggerCount++;
    }
  }

  /** @internal Lets the readers of a value calculate again. */
  trigger(readers: Readers, name: string): void {
    for (let i = 0; i < readers.length; i += 3) {
      if (readers[i] === name) {
        const layout = readers[i + 1] as Layout;
        if (layout !== this.current && layout.modelChanges === readers[i + 2]) {
          this.queueLayout(layout);
        }
      }
    }
  }

  clearTriggers(layout: Layout, _inDom?: boolean): void {
    layout.modelChanges++;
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
  onSizeChange(entry: ContextEntry, name: 'width' | 'height', old: unknown): void {
    const { ownerCtContext } = entry;
    if (ownerCtContext?.isAwaited) {
      ownerCtContext.awaitItems();
    }
    const isOwn = this.current?.owner === entry.target;
    if (old !== undefined && !isOwn && !entry.rests && entry.widthModel && this.current) {
      if (name === 'width') {
        entry.freeHeight();
      }
      this.restart(entry, {}, true);
    }
  }

  /** @internal Starts the layouts of an entry anew, and of those below whose size depends on it. */
  restart(entry: ContextEntry, state: object, keepSize: boolean): void {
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
  cancelComponent(component: Component, _isChild?: boolean, _isDestroying?: boolean): void {
    this.invalidQueue = this.invalidQueue.filter((each) => each !== component);
    const entry: ContextEntry | undefined = component.componentLayout?.ownerContext;
    if (entry?.context === this && !entry.cancelled) {
      entry.cancelled = true;
      for (const layout of entry.layouts) {
        if (layout?.running) {
          layout.abandonLayout(entry);
        }
      }
      for (const item of entry.items) {
        this.cancelComponent(item.target);
      }
      entry.ownerCtContext?.awaitItems();
    }
  }
}
