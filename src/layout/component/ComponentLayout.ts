import type { Component } from '../../component/Component';
import type { Container } from '../../container/Container';
import { define } from '../../core/class/define';
import { isString } from '../../core/lang';
import type { DovaElement } from '../../dom/DovaElement';
import { addUnits } from '../../dom/elementStyles';
import type { ContextEntry } from '../ContextEntry';
import { Layout } from '../Layout';
import { measure, measureRoom } from '../measure';
import type { SizeModel } from '../SizeModel';
import type { Edges } from '../types';

export interface Measured {
  gotWidth: boolean;
  gotHeight: boolean;
  gotAll: boolean;
  isContainer: boolean;
  contentWidth: number;
  contentHeight: number;
  width: number;
  height: number;
}

/** What the layout reads of a component that has it. */
export interface LaidOut extends Component {
  readonly layout?: any;
  /** Whether the height is the same in every width. */
  noWrap?: boolean;
  /** Whether the content has one size in all components of a look. */
  cacheWidth?: boolean;
  cacheHeight?: boolean;
  /** Sizes for which docked items have widened a panel. */
  dockConstrainedWidth?: number;
  dockConstrainedHeight?: number;
}

/** The names that differ between the two dimensions. */
const dimensions = {
  width: {
    position: 'x',
    model: 'widthModel',
    set: 'setWidth',
    content: 'contentWidth',
    setContent: 'setContentWidth',
    measureContent: 'measureContentWidth',
    measureOwner: 'measureOwnerWidth',
    consumers: 'consumersWidth',
    contentConsumers: 'consumersContentWidth',
    inDom: 'setWidthInDom',
    cached: 'cacheWidth',
    cache: 'widthCache',
    got: 'gotWidth',
    bit: 1,
  },
  height: {
    position: 'y',
    model: 'heightModel',
    set: 'setHeight',
    content: 'contentHeight',
    setContent: 'setContentHeight',
    measureContent: 'measureContentHeight',
    measureOwner: 'measureOwnerHeight',
    consumers: 'consumersHeight',
    contentConsumers: 'consumersContentHeight',
    inDom: 'setHeightInDom',
    cached: 'cacheHeight',
    cache: 'heightCache',
    got: 'gotHeight',
    bit: 2,
  },
} as const;
type Dimension = keyof typeof dimensions;

const sizes = ['width', 'height'] as const;

/** Decides the size of a component's own element. */
export class ComponentLayout extends Layout {
  static {
    define(this, 'Dova.layout.component.Component', {
      type: 'component',
      isComponentLayout: true,
      nullBox: {},
      usesContentWidth: true,
      usesContentHeight: true,
      usesWidth: true,
      usesHeight: true,
      /** Sizes of contents that look alike wherever they are, by type key and look. */
      widthCache: Object.create(null),
      heightCache: Object.create(null),
    });
  }

  declare owner: LaidOut;
  declare readonly isComponentLayout: true;
  declare lastComponentSize?: Record<string, any> | null;
  declare nullBox: Record<string, never>;
  declare usesWidth: boolean;
  declare usesHeight: boolean;
  declare usesContentWidth: boolean;
  declare usesContentHeight: boolean;
  declare widthCache: Record<string, number>;
  declare heightCache: Record<string, number>;
  /** Whether sizes that the content has decided are written to the element all the same. */
  declare setWidthInDom?: boolean;
  declare setHeightInDom?: boolean;
  declare targetInfo?: { padding: Edges; border: Edges };
  /** The limits that the element's styles hold. */
  declare private domLimits?: Record<string, number | null>;

  override getTarget(): DovaElement {
    return this.owner.el;
  }

  override getRenderTarget(): DovaElement {
    return this.owner.el;
  }

  override beginLayoutCycle(ownerContext: ContextEntry, firstCycle?: boolean): void {
    const before = { width: this.lastWidthModel, height: this.lastHeightModel };
    super.beginLayoutCycle(ownerContext, firstCycle);
    if (firstCycle) {
      this.countConsumers(ownerContext);
    }
    for (const name of sizes) {
      this.pushSize(ownerContext, name, !!firstCycle, before[name]);
    }
    if (this.owner.floating && ownerContext.widthModel.shrinkWrap) {
      this.offerWholeWidth();
    }
  }

  /** Lets what floats find its width in all the room there is, however near to the right edge it stands. */
  private offerWholeWidth(): void {
    const { style } = this.owner.el.dom;
    const margin = /^\d/.test(style.left) && !this.owner.margin ? `-${style.left}` : '';
    if (margin && style.marginRight !== margin) {
      style.marginRight = margin;
    }
  }

  private countConsumers(ownerContext: ContextEntry): void {
    ownerContext.consumersContentWidth += Number(this.usesContentWidth);
    ownerContext.consumersContentHeight += Number(this.usesContentHeight);
    ownerContext.consumersWidth += Number(this.usesWidth);
    ownerContext.consumersHeight += Number(this.usesHeight);
    const { ownerCtContext } = ownerContext;
    if (ownerCtContext && !ownerCtContext.hasRawContent) {
      const { layout } = ownerCtContext.target as Container;
      ownerContext.consumersWidth += Number(layout.usesWidth);
      ownerContext.consumersHeight += Number(layout.usesHeight);
    }
  }

  /** Tells the run the size that is known before anything is calculated. */
  private pushSize(ownerContext: ContextEntry, name: Dimension, first: boolean, lastModel?: SizeModel): void {
    const { owner } = this;
    const { position, set, inDom, model: modelName } = dimensions[name];
    const model: SizeModel = ownerContext[modelName];
    const lastBox = owner.lastBox ?? this.nullBox;
    const elementBox = owner.el.lastBox ?? this.nullBox;
    const isBody = owner.el.dom === document.body;
    this.limitInDom(name, model.natural || (model.shrinkWrap && !!owner.ownerLayout?.leavesItemsToDom));
    if (model.configured) {
      if (!first && model.calculatedFrom && ownerContext.props[name] !== undefined) {
        return;
      }
      const names = model.names!;
      const given =
        ownerContext.isTopLevel && model.calculatedFrom && lastBox[name] !== undefined
          ? lastBox[name]
          : owner[names[name]];
      // The element may have been rendered with a size beyond the limits.
      const value = ownerContext.constrain(name, given);
      // A size that was only measured before isn't written anywhere yet, even if it is the same.
      const isNew = value !== elementBox[name] || (!!lastModel && !lastModel.configured);
      ownerContext[set](value, !isBody && !!(this[inDom] || isNew || (!first && model.constrained)));
    } else if (ownerContext.isTopLevel) {
      if (model.calculated && lastBox[name] !== undefined) {
        ownerContext[set](lastBox[name], lastBox[name] !== elementBox[name]);
      }
      if (lastBox[position] !== undefined) {
        // Where it stands is not this run's matter: people may have moved it since.
        ownerContext.setProp(position, lastBox[position], false);
      }
    }
  }

  /** Tells the document the limits of a size that it decides itself. */
  private limitInDom(name: Dimension, isNatural: boolean): void {
    const { owner, domLimits } = this;
    const [min, max] =
      name === 'width' ? (['minWidth', 'maxWidth'] as const) : (['minHeight', 'maxHeight'] as const);
    const least = isNatural ? (owner[min] ?? null) : null;
    const most = isNatural ? (owner[max] ?? null) : null;
    if (least !== (domLimits?.[min] ?? null) || most !== (domLimits?.[max] ?? null)) {
      owner.el.setStyle({ [`min-${name}`]: addUnits(least), [`max-${name}`]: addUnits(most) });
      this.domLimits = { ...domLimits, [min]: least, [max]: most };
    }
  }

  /** Measures anew what the document shows otherwise by now, since the components around have changed. */
  override settle(ownerContext: ContextEntry): boolean {
    const isSame =
      !ownerContext.hasRawContent ||
      ownerContext.isMeasureValid() ||
      // In a box nobody's size depends on the neighbours.
      this.owner.ownerLayout?.manageMargins ||
      ownerContext.isAsBefore();
    if (isSame || !ownerContext.mayLookAgain()) {
      return false;
    }
    ownerContext.measureAgain();
    return true;
  }

  override finishedLayout(ownerContext: ContextEntry): void {
    const { owner } = this;
    const { props } = ownerContext;
    for (const child of ownerContext.children) {
      child.el.lastBox = child.props;
    }
    ownerContext.previousSize = this.lastComponentSize;
    this.lastComponentSize = props;
    owner.el.lastBox = props;
    owner.lastBox ??= {};
    const { lastBox } = owner;
    lastBox.x = props.x ?? lastBox.x;
    lastBox.y = props.y ?? lastBox.y;
    lastBox.width = props.width;
    lastBox.height = props.height;
    lastBox.invalid = false;
    super.finishedLayout(ownerContext);
  }

  override notifyOwner({ previousSize }: ContextEntry): void {
    const { width, height } = this.lastComponentSize as Record<string, number>;
    this.owner.afterComponentLayout(width, height, previousSize?.width, previousSize?.height);
  }

  /** Finds out the sizes that content or document decide: both, or those of the bits 1 (width) and 2 (height). */
  measureAutoDimensions(ownerContext: ContextEntry, wanted = 3): Measured {
    const bits = wanted || 3;
    const result = { isContainer: !ownerContext.hasRawContent, gotAll: true } as Measured;
    for (const name of sizes) {
      result[dimensions[name].got] = false;
      this.measureDimension(ownerContext, name, (bits & dimensions[name].bit) !== 0, result);
    }
    if (ownerContext.boxParent) {
      ownerContext.onBoxMeasured();
    }
    return result;
  }

  private measureDimension(entry: ContextEntry, name: Dimension, isWanted: boolean, result: Measured): void {
    const {
      model: modelName,
      content,
      consumers,
      contentConsumers,
      got,
      set,
      setContent,
      measureOwner,
    } = dimensions[name];
    const model: SizeModel = entry[modelName];
    let value: number | undefined;
    if (model.shrinkWrap && entry[contentConsumers] > 0) {
      if (!isWanted) {
        value = 0;
      } else if (!entry.hasRawContent) {
        value = entry.getProp(content);
      } else {
        value = name === 'height' && this.isShare(entry) ? undefined : entry.props[content];
        if (value === undefined && this.canMeasureContent(entry, name)) {
          value = this.measureRawContent(entry, name);
          entry.noteMeasured();
          entry[setContent](value, true);
        }
      }
      result[content] = value as number;
    } else if (model.natural && entry[consumers] > 0) {
      value = isWanted ? entry.props[name] : 0;
      if (value === undefined && this.isRoomSettled(entry) && !entry.context.mustWriteFirst(this)) {
        value = this[measureOwner](entry);
        entry.noteMeasured();
        entry[set](value, false);
      }
      result[name] = value as number;
    } else {
      return;
    }
    result[got] = value !== undefined && !Number.isNaN(value);
    result.gotAll &&= result[got];
  }

  /** Whether the height is a part of the owner's, so that it must be measured again when that is written. */
  private isShare({ ownerCtContext }: ContextEntry): boolean {
    if (!isString(this.owner.height) || !ownerCtContext?.heightModel.fixed) {
      return false;
    }
    ownerCtContext.hasDomProp('height');
    return true;
  }

  /** @internal Whether the element's width is final in the document as far as it comes from above. */
  isRoomSettled(entry: ContextEntry): boolean {
    let each = entry;
    for (let owner = entry.ownerCtContext; owner; owner = owner.ownerCtContext) {
      if (each.widthModel.auto && each.target.ownerLayout?.manageMargins) {
        // Boxes measure their items without an edge to wrap at.
        return true;
      }
      const isDocked = !!each.target.ownerLayout?.isComponentLayout;
      if (owner.bodyContext && !isDocked && !owner.widthModel.shrinkWrap) {
        return owner.bodyContext.hasDomProp('width');
      }
      if (owner.widthModel.fixed) {
        return owner.hasDomProp('width');
      }
      each = owner;
    }
    return true;
  }

  private canMeasureContent(entry: ContextEntry, name: Dimension): boolean {
    if (!entry.hasDomProp('containerChildrenSizeDone') || entry.context.mustWriteFirst(this)) {
      return false;
    }
    if (name === 'height' && !this.owner.noWrap && !entry.widthModel.auto) {
      // Texts wrap, so that the height depends on the width.
      return (entry.bodyContext ?? entry).hasDomProp('width');
    }
    return (name === 'height' && !!this.owner.noWrap) || this.isRoomSettled(entry);
  }

  private measureRawContent(entry: ContextEntry, name: Dimension): number {
    const { owner } = this;
    const { measureContent, cached, cache } = dimensions[name];
    // That of a collapsed container has no part in the run.
    if (owner.layout?.[measureContent] && entry.layouts.includes(owner.layout)) {
      return owner.layout[measureContent](entry);
    }
    if (!owner[cached]) {
      return this[measureContent](entry);
    }
    const key = `${owner.wtype}-${owner.ui}`;
    const sizesByKey: Record<string, number> = this[cache];
    const value = sizesByKey[key] ?? this[measureContent](entry);
    if (value) {
      sizesByKey[key] = value;
    }
    return value;
  }

  measureContentWidth(entry: ContextEntry): number {
    return measure(entry.el, 'width') - entry.getFrameInfo().width;
  }

  measureContentHeight(entry: ContextEntry): number {
    return measure(entry.el, 'height') - entry.getFrameInfo().height;
  }

  measureOwnerWidth(entry: ContextEntry): number {
    return measureRoom(entry.el);
  }

  measureOwnerHeight(entry: ContextEntry): number {
    return entry.el.getHeight();
  }

  /** Padding and border of the target, which don't change. */
  cacheTargetInfo(ownerContext: ContextEntry): { padding: Edges; border: Edges } {
    if (!this.targetInfo) {
      const target = ownerContext.getEl('getTarget', this) as ContextEntry;
      this.targetInfo = { padding: target.getPaddingInfo(), border: target.getBorderInfo() };
    }
    return this.targetInfo;
  }
}
