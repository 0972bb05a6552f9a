import type { Component } from '../component/Component';
import type { Container } from '../container/Container';
import { isString } from '../core/lang';
import { registerName } from '../core/registry';
import type { DovaElement } from '../dom/DovaElement';
import { get } from '../dom/lookups';
import type { Context } from './Context';
import type { Layout } from './Layout';
import { measureRoom, measures } from './measure';
import type { SizeModel } from './SizeModel';
import type { Edges, InvalidateOptions, LastBox, SizePolicy } from './types';

type Dimension = 'width' | 'height';

/** Who has read what: a value's name, the layout, and how often its size models had changed by then. */
export type Readers = (string | Layout | number)[];

/** The styles that values are written to; null for what layouts only tell each other. */
const styles = new Map<string, string | null>([
  ['x', 'left'],
  ['y', 'top'],
]);

function styleOf(name: string): string | null {
  let style = styles.get(name);
  if (style === undefined) {
    style = /^[a-z-]+$/.test(name) && name in document.documentElement.style ? name : null;
    styles.set(name, style);
  }
  return style;
}

/** Stands for lists until something comes into them. */
const none: never[] = [];
Object.freeze(none);

const noEdges: Edges = Object.freeze({ top: 0, right: 0, bottom: 0, left: 0, width: 0, height: 0 });

/** How often a run measures a size anew that has turned out to be another one. */
const maxLooks = 6;

/** Values that stay when layouts start anew. */
const places: ReadonlySet<string> = new Set(['x', 'y', 'margin']);

/** Values that follow from those of the items. */
const derivedNames = ['containerChildrenSizeDone', 'containerLayoutDone'];
const derived = new Set(derivedNames);

/**
 * What one layout run knows of a component, or of an element inside one. Each layout notes more in the entries of its
 * owner and items, and has interfaces for them that say what: `beginLayout(ownerContext: BoxEntry)`.
 */
export class ContextEntry {
  /** The element that is measured and written. */
  readonly el: DovaElement;
  readonly isComponent: boolean;
  props: Record<string, any> = {};
  /** Scratch space of the entry's layouts, whose interfaces say what is in there; new whenever they start anew. */
  state: object = {};
  declare widthModel: SizeModel;
  declare heightModel: SizeModel;
  /** The height's model before the component's limits had their say. */
  declare freeHeightModel: SizeModel;
  /** The model of a height that its content has brought to a limit, until the run makes it final. */
  declare heightLimit?: SizeModel;
  isTopLevel = false;
  hasRawContent = false;
  isBoxParent = false;
  ownerCtContext?: ContextEntry;
  boxParent?: ContextEntry;
  /** Components laid out below this one, by whichever of its layouts. */
  items: ContextEntry[] = none;
  /** How many of them, the first ones, belong to the component layout. */
  dockedCount = 0;
  /** Elements asked for by `getEl`. */
  children: ContextEntry[] = none;
  cancelled = false;
  /** The layouts of the component that take part. */
  layouts: Layout[] = none;
  /** Set while the component's size is taken for what it was. */
  rests = false;
  /** The size that the component had by itself before its owner's layout stretched it, and who decided it. */
  declare ownSize?: { along: number; across: number; model: SizeModel };

  consumersWidth = 0;
  consumersHeight = 0;
  consumersContentWidth = 0;
  consumersContentHeight = 0;
  consumersContainerWidth = 0;
  consumersContainerHeight = 0;

  marginInfo?: Edges;
  paddingInfo?: Edges;
  borderInfo?: Edges;
  frameInfo?: Edges;
  /** The frame, if the component is drawn with frame elements. */
  declare framing?: Edges;
  /** What the owner's layout does with the size. */
  declare ownerSizePolicy?: SizePolicy;
  /** The component's box after its last run. */
  declare lastBox?: LastBox;
  /** The component's size after the run before; set by the component layout when this one ends. */
  declare previousSize?: Record<string, any> | null;
  declare animatePolicy?: Record<string, boolean> | null;
  private looks?: number;
  private measuredAt?: number;

  // Set by layouts for others
  /** What the container layout places, if it sizes items or reads their sizes. */
  declare childItems: ContextEntry[];
  declare visibleItems: Component[];
  /** The element around the content, from component layouts that size one. */
  declare bodyContext?: ContextEntry;
  /** 1 while a panel collapses, 2 while it expands; from its dock layout. */
  declare isCollapsingOrExpanding?: 1 | 2;

  // Runs have thousands of entries, so what few need is made late, and short lists do for sets.
  /** @internal Whether a layout wants to hear when the items are settled. */
  isAwaited = false;
  /** Values that follow from the items, and whose readers wait for them. */
  private untold: string[] = none;
  /** Values that the document lacks, and those that it has got with the last writing. */
  private dirty: string[] = none;
  private flushed: string[] = none;
  private isQueued = false;
  private readers?: Readers;
  private domReaders?: Readers;
  private blocks?: Map<string, Layout[]>;
  private domBlocks?: Map<string, Layout[]>;
  private computed?: CSSStyleDeclaration;
  /** Values that this run has written, and what the element had before. */
  private written: string[] = none;
  private readonly former: Record<string, any>;

  constructor(
    readonly context: Context,
    /** The component. For an element inside one it is that element, which is asked for `el` alone. */
    readonly target: Component,
  ) {
    this.isComponent = !!target.isComponent;
    this.el = this.isComponent ? target.el : (target as unknown as DovaElement);
    this.lastBox = target.lastBox;
    this.former = this.el?.lastBox ?? {};
  }

  // ---- Values

  getProp(name: string): any {
    if (derived.has(name)) {
      return this.hasDomProp(name) || undefined;
    }
    this.readers ??= [];
    this.context.remember(this.readers, name);
    return this.props[name];
  }

  peek(name: string): any {
    return derived.has(name) ? this.isDerivedDone(name) || undefined : this.props[name];
  }

  /** A value once the document has it. */
  getDomProp(name: string): any {
    return this.hasDomProp(name) ? (this.props[name] ?? true) : undefined;
  }

  hasDomProp(name: string): boolean {
    this.domReaders ??= [];
    this.context.remember(this.domReaders, name);
    if (derived.has(name)) {
      const done = this.isDerivedDone(name);
      this.isAwaited = true;
      if (!done) {
        this.awaitItems(name);
      }
      return done;
    }
    return this.isInDom(name);
  }

  isInDom(name: string): boolean {
    return this.props[name] !== undefined && !this.dirty.includes(name);
  }

  /** Whether the document shows the component in its size, which may come from an element inside. */
  private isShown(): boolean {
    return (
      this.isInDom('width') &&
      this.isInDom('height') &&
      this.isArranged() &&
      this.children.every((child) => !child.dirty.length)
    );
  }

  /** Whether the container layout, if there is one, has done its work. */
  private isArranged(): boolean {
    const { layout } = this.target as Container;
    return !layout?.running || (layout.done && !layout.pending);
  }

  private isDerivedDone(name: string): boolean {
    if (name === 'containerLayoutDone') {
      return this.isArranged() && this.contents.every((item) => item.cancelled || !item.dirty.length);
    }
    return this.contents.every((item) => item.cancelled || item.isShown());
  }

  /** The entries of what the container layout places. */
  get contents(): ContextEntry[] {
    return this.dockedCount ? this.items.slice(this.dockedCount) : this.items;
  }

  /** @internal Has the readers of a value that follows from the items, or of all, told once when it is there. */
  awaitItems(name?: string): void {
    if (!name) {
      this.untold = derivedNames;
    } else if (!this.untold.includes(name)) {
      this.untold = [...this.untold, name];
    }
    this.context.awaiting.add(this);
  }

  /** Tells those who wait for the items, if these are settled now. Answers whether somebody still waits. */
  checkDerived(): boolean {
    const { domReaders } = this;
    this.untold = this.untold.filter((name) => {
      const isDone = !domReaders?.includes(name) || this.isDerivedDone(name);
      if (isDone && domReaders) {
        this.context.trigger(domReaders, name);
      }
      return !isDone;
    });
    return this.untold.length > 0;
  }

  /** Stores a value; one that isn't there (absent or NaN) is refused. With `dirty` false the document shows it already. */
  setProp(name: string, value: any, dirty: boolean | number = true): number {
    if (value === undefined || Number.isNaN(value)) {
      return 0;
    }
    const style = styleOf(name);
    const old = this.props[name];
    const mustWrite = !!dirty && style !== null;
    const isSame = old === value;
    const isDirty = this.dirty.includes(name);
    if (isSame && (!mustWrite || isDirty || this.written.includes(name))) {
      return 1;
    }
    this.props[name] = value;
    if (!mustWrite) {
      this.clean(name);
    } else if (!isDirty) {
      if (!this.isQueued) {
        this.isQueued = true;
        this.context.dirtyEntries.push(this);
      }
      if (this.dirty === none) {
        this.dirty = [name];
      } else {
        this.dirty.push(name);
      }
    }
    if (!isSame) {
      if (this.readers) {
        this.context.trigger(this.readers, name);
      }
      release(this.context, this.blocks, name);
      if (this.isComponent && (name === 'width' || name === 'height')) {
        this.context.onSizeChange(this, name, old);
      }
    }
    if (!mustWrite) {
      this.onInDom(name);
    }
    return 1;
  }

  private onInDom(name: string): void {
    if (this.domReaders) {
      this.context.trigger(this.domReaders, name);
    }
    release(this.context, this.domBlocks, name);
  }

  /** Stores a width within the component's limits and answers it; NaN when there is none to store. */
  setWidth(width: number, dirty: boolean | number = true): number {
    return this.setSize('width', this.constrain('width', width), dirty);
  }

  setHeight(height: number, dirty: boolean | number = true): number {
    return this.setSize('height', this.constrain('height', height), dirty);
  }

  /** A size within the component's limits. */
  constrain(name: 'width' | 'height', value: number): number {
    if (!this.isComponent || typeof value !== 'number') {
      return value;
    }
    const [min, max] =
      name === 'width' ? (['minWidth', 'maxWidth'] as const) : (['minHeight', 'maxHeight'] as const);
    return Math.max(Math.min(value, this.target[max] ?? value), this.target[min] ?? 0);
  }

  private setSize(name: string, value: number, dirty: boolean | number): number {
    return this.setProp(name, value, dirty) ? value : Number.NaN;
  }

  setContentWidth(width: number, _measured?: boolean): number {
    return this.setProp('contentWidth', width);
  }

  setContentHeight(height: number, _measured?: boolean): number {
    return this.setProp('contentHeight', height);
  }

  setContentSize(width: number, height: number, measured?: boolean): boolean {
    const [hasWidth, hasHeight] = [
      this.setContentWidth(width, measured),
      this.setContentHeight(height, measured),
    ];
    return !!hasWidth && !!hasHeight;
  }

  /** Holds a layout back until a value is there. */
  block(layout: Layout, name: string): void {
    if (this.props[name] === undefined) {
      this.blocks ??= new Map();
      hold(this.blocks, name, layout);
    }
  }

  /** Holds a layout back until a value is in the document. */
  domBlock(layout: Layout, name: string): void {
    if (!this.isInDom(name)) {
      this.domBlocks ??= new Map();
      hold(this.domBlocks, name, layout);
    }
  }

  // ---- The document

  /** Writes what is new. */
  flush(): void {
    const names = this.dirty;
    this.dirty = none;
    this.flushed = names;
    this.isQueued = false;
    if (this.written === none) {
      this.written = names;
    } else {
      for (const name of names) {
        if (!this.written.includes(name)) {
          this.written = [...this.written, name];
        }
      }
    }
    for (const name of names) {
      this.write(name, this.props[name]);
    }
  }

  /** Tells those who wait for the document to have what was written. */
  tellFlushed(): void {
    if (this.domReaders || this.domBlocks) {
      for (const name of this.flushed) {
        if (!this.dirty.includes(name)) {
          this.onInDom(name);
        }
      }
    }
  }

  private clean(name: string): void {
    if (this.dirty.includes(name)) {
      this.dirty = this.dirty.filter((each) => each !== name);
    }
  }

  private write(name: string, value: any): void {
    const style = this.el?.dom?.style;
    if (style) {
      if (name === 'width' || name === 'height') {
        this.noteSize(name, true);
      }
      const property = styleOf(name) as string;
      const text = typeof value === 'number' ? `${value}px` : (value ?? '');
      if (property.includes('-')) {
        style.setProperty(property, text);
      } else {
        // Takes half the time.
        style[property] = text;
      }
    }
  }

  /**
   * @internal Takes away what layouts have written, in this run or before, of the sizes that content or document decide:
   * what they are about to measure must not contain it.
   */
  freeSizes(): void {
    const { lastWidthModel, lastHeightModel } = this.target.componentLayout;
    if (this.widthModel.auto) {
      this.freeSize('width', lastWidthModel?.fixed || this.hasSize('width'));
    }
    if (this.heightModel.auto) {
      // The height around a body isn't measured, and may be what owners have their scroll bars for.
      this.freeSize('height', lastHeightModel?.fixed || (this.hasSize('height') && !this.bodyContext));
    }
  }

  private freeSize(name: Dimension, isOwn: boolean): void {
    if (this.props[name] !== undefined) {
      return;
    }
    if (isOwn) {
      this.release(name);
    }
    // Nobody measures what boxes have calculated.
    for (const child of this.isBoxParent && !this.hasRawContent ? [this.bodyContext] : this.children) {
      if (child?.hasSize(name)) {
        child.release(name);
      }
    }
  }

  /** Whether a layout has written the size, in this run or before. */
  private hasSize(name: Dimension): boolean {
    return !!this.el.writtenSizes?.[name];
  }

  private noteSize(name: Dimension, isWritten: boolean): void {
    this.el.writtenSizes ??= {};
    this.el.writtenSizes[name] = isWritten;
  }

  private release(name: Dimension): void {
    this.written = this.written.filter((each) => each !== name);
    delete this.props[name];
    this.clean(name);
    this.noteSize(name, false);
    this.el.dom.style[name] = this.isComponent ? this.getStyledSize(name) : '';
  }

  /** What the component's own style says of a size that nobody sets. */
  private getStyledSize(name: Dimension): string {
    const { [name]: size, ownerLayout } = this.target;
    return isString(size) && !ownerLayout?.isPercentage?.(size) ? size : '';
  }

  /** Takes an element that finds its own width to the left: further right the document gives it less room for that. */
  moveToLeftEdge(): void {
    if (this.widthModel.auto && this.el.lastBox?.x) {
      this.el.dom.style.left = '0';
    }
  }

  /** Shows the element as it was before the run. */
  undo(deep?: boolean): void {
    for (const name of this.written) {
      this.write(name, this.former[name]);
    }
    this.eachBelow(deep, (entry) => entry.undo(deep));
  }

  /** Shows the results of the run again. */
  redo(deep?: boolean): void {
    for (const name of this.written) {
      this.write(name, this.props[name]);
    }
    this.eachBelow(deep, (entry) => entry.redo(deep));
  }

  private eachBelow(deep: boolean | undefined, call: (entry: ContextEntry) => void): void {
    if (deep) {
      for (const entry of [...this.children, ...this.items]) {
        call(entry);
      }
    }
  }

  /** The entry of an element inside the component: the element, or a name that the component or layout has it by. */
  getEl(what: any, owner?: any): ContextEntry | null {
    const holder = owner ?? this.target;
    const found = typeof what === 'string' ? holder[what] : what;
    const element = typeof found === 'function' ? found.call(holder) : found;
    const node = element?.dom ?? element;
    if (!node) {
      return null;
    }
    if (node === this.el.dom) {
      return this;
    }
    return this.context.getElementEntry(element.isElement ? element : get(node), this);
  }

  /** A computed style; lengths come as numbers. */
  getStyle(name: string): any {
    const value = this.compute(name);
    return /^-?[\d.]+px$/.test(value) ? Number.parseFloat(value) : value;
  }

  private compute(name: string): string {
    this.computed ??= getComputedStyle(this.el.dom);
    return this.computed.getPropertyValue(name);
  }

  /** Four edges at once, as far as they are lengths. */
  private edges(name: 'margin' | 'padding' | 'border-width'): Edges {
    const value = this.compute(name);
    if (value === '0px') {
      return noEdges;
    }
    const widths = value.split(' ').map((width) => Number.parseFloat(width) || 0);
    const [top = 0, right = top, bottom = top, left = right] = widths;
    return { top, right, bottom, left, width: left + right, height: top + bottom };
  }

  getMarginInfo(): Edges {
    if (!this.marginInfo) {
      const read = () => this.edges('margin');
      const { target } = this;
      if (this.isComponent && target.ownerLayout?.manageMargins) {
        if (!target.margin$) {
          if (!this.el.dom.isConnected) {
            // Outside the page nothing has styles. That isn't to last.
            return noEdges;
          }
          target.margin$ = read();
          if (target.margin$ !== noEdges) {
            // The layout counts it into the position, so it must not move the element as well.
            this.setProp('margin', 0);
          }
        }
        this.marginInfo = target.margin$ as Edges;
      } else {
        this.marginInfo = read();
      }
    }
    return this.marginInfo;
  }

  clearMarginCache(): void {
    this.marginInfo = undefined;
  }

  getPaddingInfo(): Edges {
    this.paddingInfo ??= this.edges('padding');
    return this.paddingInfo;
  }

  getBorderInfo(): Edges {
    this.borderInfo ??= this.edges('border-width');
    return this.borderInfo;
  }

  /** The frame around the content: the border, unless the component is drawn with frame elements. */
  getFrameInfo(): Edges {
    this.frameInfo ??= this.framing || this.getBorderInfo();
    return this.frameInfo as Edges;
  }

  onBoxMeasured(): void {}

  // ---- Resting

  /**
   * Takes the size over that a component without items had, or that others give it. Answers false if something speaks
   * against it.
   */
  rest(): boolean {
    const { target, widthModel, heightModel } = this;
    const { lastComponentSize, lastWidthModel, lastHeightModel, domLimits } = target.componentLayout;
    // There is nothing to find out then, also in the first run. A size that was measured before isn't written yet.
    const isGiven =
      widthModel.fixed &&
      heightModel.fixed &&
      !domLimits &&
      (!lastComponentSize || (lastWidthModel.fixed && lastHeightModel.fixed));
    const isKnown =
      lastComponentSize &&
      !target.lastBox.invalid &&
      widthModel === lastWidthModel &&
      heightModel === lastHeightModel &&
      !widthModel.natural &&
      !heightModel.natural &&
      (!widthModel.shrinkWrap || this.boxParent === this.ownerCtContext);
    this.rests =
      (isGiven || isKnown) &&
      this.takeSize('width', widthModel, lastComponentSize) &&
      this.takeSize('height', heightModel, lastComponentSize);
    return this.rests;
  }

  /** Takes a size that no layout has to tell. Answers false if the document lacks it. */
  private takeSize(name: 'width' | 'height', model: SizeModel, last?: Record<string, any>): boolean {
    if (model.calculated) {
      return true;
    }
    const size = model.configured ? this.constrain(name, this.target[name] as number) : last?.[name];
    this.props[name] = size;
    return size === (last ?? this.el.lastBox)?.[name];
  }

  /** Whether the document shows the size that was taken over. */
  isAsBefore(): boolean {
    const { el, props, widthModel, heightModel } = this;
    return (
      (!widthModel.shrinkWrap || measures(el, 'width', props.width)) &&
      (!widthModel.natural || measureRoom(el) === props.width) &&
      (!heightModel.shrinkWrap || measures(el, 'height', props.height))
    );
  }

  /** To be called with each measurement; with `isWhole` it replaces the former ones. */
  noteMeasured(isWhole?: boolean): void {
    if (isWhole || this.measuredAt === undefined) {
      this.measuredAt = this.context.writeCount;
    }
  }

  /** Whether nothing has been written since the component was measured, if it was. */
  isMeasureValid(): boolean {
    return this.measuredAt === undefined || this.measuredAt === this.context.writeCount;
  }

  /** Ends it when sizes change each other for ever. */
  mayLookAgain(): boolean {
    this.looks = (this.looks ?? 0) + 1;
    return this.looks <= maxLooks;
  }

  // ---- Starting anew

  /** Lets the entry's layouts start anew, with other size models or another state if given. */
  invalidate(options: InvalidateOptions = {}): void {
    const { widthModel, heightModel } = this;
    this.widthModel = options.widthModel ?? widthModel;
    this.heightModel = options.heightModel ?? heightModel;
    options.before?.(this, options);
    if (this.widthModel !== widthModel && this.heightModel === heightModel) {
      this.freeHeight();
    }
    this.context.restart(this, options.state ?? {}, false);
    options.after?.(this, options);
  }

  /** Has the component measured anew, with all owners that are as wide as it asks: theirs would limit it to what it had. */
  measureAgain(): void {
    let entry: ContextEntry = this;
    let owner = this.ownerCtContext;
    while (
      owner?.widthModel.shrinkWrap &&
      entry.widthModel.shrinkWrap &&
      entry.target.ownerLayout.leavesItemsToDom
    ) {
      entry = owner;
      owner = owner.ownerCtContext;
    }
    (entry === this || entry.mayLookAgain() ? entry : this).invalidate();
  }

  /** @internal Lets the content decide the height again: in another width it may keep to the limits. */
  freeHeight(): void {
    if (this.heightModel.constrained) {
      this.heightModel = this.freeHeightModel;
      delete this.props.height;
      this.clean('height');
    }
  }

  /** Forgets what the layouts found out. The place, and a size that the owner gave, stay. */
  forget(keepSize: boolean): void {
    this.measuredAt = undefined;
    if (!keepSize) {
      this.ownSize = undefined;
    }
    const kept = new Set(places);
    if (keepSize || this.widthModel.calculated) {
      kept.add('width');
    }
    if (keepSize || this.heightModel.calculated) {
      kept.add('height');
    }
    this.drop(kept);
    for (const child of this.children) {
      child.drop(places);
    }
  }

  private drop(kept: ReadonlySet<string>): void {
    for (const name of Object.keys(this.props)) {
      if (!kept.has(name)) {
        delete this.props[name];
        this.clean(name);
      }
    }
  }
}

function hold(blocks: Map<string, Layout[]>, name: string, layout: Layout): void {
  const held = blocks.get(name) ?? [];
  if (!held.includes(layout)) {
    blocks.set(name, [...held, layout]);
    layout.blockCount++;
  }
}

function release(context: Context, blocks: Map<string, Layout[]> | undefined, name: string): void {
  const held = blocks?.get(name);
  if (held) {
    blocks?.delete(name);
    for (const layout of held) {
      if (--layout.blockCount === 0) {
        context.queueLayout(layout);
      }
    }
  }
}

registerName('Dova.layout.ContextEntry', ContextEntry);
