/*
 * Describes a horizontal and a vertical line of items, so that layout code written once in terms
 * of a horizontal one serves both. Such code looks up a name like `width` and gets the real one,
 * which is `height` when the line is vertical. Each direction also offers size policies, chosen by
 * whether lengths are shared out and by what happens across. Both are built once, when the module
 * loads, and shared by all who import them, so they must not be changed.
 */
import type { SizePolicy } from '../types';

/** Names of which each stands for itself or for the other, by the direction. */
type Either<Name extends string> = Record<Name, Name>;

/** What a logical name means in one direction: the line runs along `x` and `width`, whatever they are. */
export interface BoxNames
  extends Either<'width' | 'height'>,
    Either<'contentWidth' | 'contentHeight'>,
    Either<'minWidth' | 'minHeight'>,
    Either<'maxWidth' | 'maxHeight'>,
    Either<'widthModel' | 'heightModel'>,
    Either<'x' | 'y'>,
    Either<'getX' | 'getY'>,
    Either<'setX' | 'setY'>,
    Either<'overflowX' | 'overflowY'>,
    Either<'hasOverflowX' | 'hasOverflowY'>,
    Either<'invalidateScrollX' | 'invalidateScrollY'>,
    Either<'getWidth' | 'getHeight'>,
    Either<'setWidth' | 'setHeight'>,
    Either<'gotWidth' | 'gotHeight'>,
    Either<'setContentWidth' | 'setContentHeight'>,
    Either<'setWidthInDom' | 'setHeightInDom'> {
  beforeX: 'left' | 'top';
  beforeScrollX: 'left' | 'top';
  leftCap: 'Left' | 'Top';
  afterX: 'right' | 'bottom';
  beforeY: 'left' | 'top';
  afterY: 'right' | 'bottom';
  widthCap: 'Width' | 'Height';
  heightCap: 'Width' | 'Height';
  /**
   * The place of the line's length in a pair ordered as width, height: 0 in a horizontal line and
   * 1 in a vertical one.
   */
  widthIndex: 0 | 1;
  heightIndex: 0 | 1;
  center: 'center' | 'middle';
  parallelMargins: 'lr' | 'tb';
  perpendicularMargins: 'lr' | 'tb';
  scrollLeft: 'scrollLeft' | 'scrollTop';
  getScrollLeft: 'getScrollLeft' | 'getScrollTop';
  setScrollLeft: 'setScrollLeft' | 'setScrollTop';
  scrollTo: 'scrollTo';
}

export interface BoxDirection {
  direction: 'horizontal' | 'vertical';
  oppositeDirection: 'horizontal' | 'vertical';
  horizontal: boolean;
  vertical: boolean;
  names: BoxNames;
  /** By whether the layout shares out the item's length, then by what it does across. */
  sizePolicy: Record<'flexed' | 'nonFlexed', Record<'' | 'stretch' | 'stretchmax', SizePolicy>>;
}

/**
 * These names stand for themselves in a horizontal line and are turned for a vertical one. Because
 * of the casts to `any` below, the compiler won't notice a name that `BoxNames` has and this list
 * lacks.
 */
const shared = `width contentWidth minWidth maxWidth widthModel x getX setX overflowX hasOverflowX
  invalidateScrollX height contentHeight minHeight maxHeight heightModel y getY setY overflowY hasOverflowY
  invalidateScrollY getWidth getHeight setWidth setHeight gotWidth gotHeight setContentWidth setContentHeight
  setWidthInDom setHeightInDom`.split(/\s+/);

const opposites: Record<string, string> = {
  width: 'height',
  height: 'width',
  Width: 'Height',
  Height: 'Width',
  x: 'y',
  y: 'x',
  X: 'Y',
  Y: 'X',
};

/**
 * The end mark belongs to the single letters only: `maxWidth` becomes `maxHeight` with its inner x
 * untouched, and `overflowX` becomes `overflowY`. Width and height are turned anywhere, as in
 * `setWidthInDom`. The matched part keeps its case, since `opposites` lists both spellings.
 */
const turn = (name: string) => name.replace(/width|height|[xy]$/gi, (part) => opposites[part] as string);

const horizontalNames: BoxNames = {
  ...(Object.fromEntries(shared.map((name) => [name, name])) as any),
  beforeX: 'left',
  beforeScrollX: 'left',
  leftCap: 'Left',
  afterX: 'right',
  beforeY: 'top',
  afterY: 'bottom',
  widthCap: 'Width',
  heightCap: 'Height',
  widthIndex: 0,
  heightIndex: 1,
  center: 'middle',
  parallelMargins: 'lr',
  perpendicularMargins: 'tb',
  scrollLeft: 'scrollLeft',
  getScrollLeft: 'getScrollLeft',
  setScrollLeft: 'setScrollLeft',
  scrollTo: 'scrollTo',
};

/**
 * The names below the spread can't be had by turning, as left and top or right and bottom aren't
 * among the `opposites`.
 */
const verticalNames: BoxNames = {
  ...(Object.fromEntries(shared.map((name) => [name, turn(name)])) as any),
  beforeX: 'top',
  beforeScrollX: 'top',
  leftCap: 'Top',
  afterX: 'bottom',
  beforeY: 'left',
  afterY: 'right',
  widthCap: 'Height',
  heightCap: 'Width',
  widthIndex: 1,
  heightIndex: 0,
  center: 'center',
  parallelMargins: 'tb',
  perpendicularMargins: 'lr',
  scrollLeft: 'scrollTop',
  getScrollLeft: 'getScrollTop',
  setScrollLeft: 'setScrollTop',
  scrollTo: 'scrollTo',
};

/** Reading and setting, along the line and across. */
function policyOf(
  vertical: boolean,
  along: 'reads' | 'sets',
  across: '' | 'stretch' | 'stretchmax',
): SizePolicy {
  const parallel = { reads: along === 'reads', sets: along === 'sets' };
  // Plain stretching sets the size across without reading it. With `stretchmax` it is both read
  // and set, as the largest must be known before the others can match it.
  const perpendicular = { reads: across !== 'stretch', sets: across !== '' };
  // For a vertical line that reads along and stretches across, the width is set but not read, and
  // the height is read but not set.
  const [width, height] = vertical ? [perpendicular, parallel] : [parallel, perpendicular];
  return {
    readsWidth: width.reads ? 1 : 0,
    readsHeight: height.reads ? 1 : 0,
    setsWidth: width.sets ? 1 : 0,
    setsHeight: height.sets ? 1 : 0,
  };
}

const policiesOf = (vertical: boolean, along: 'reads' | 'sets') => ({
  '': policyOf(vertical, along, ''),
  stretch: policyOf(vertical, along, 'stretch'),
  stretchmax: policyOf(vertical, along, 'stretchmax'),
});

const directionOf = (vertical: boolean): BoxDirection => ({
  direction: vertical ? 'vertical' : 'horizontal',
  oppositeDirection: vertical ? 'horizontal' : 'vertical',
  horizontal: !vertical,
  vertical,
  names: vertical ? verticalNames : horizontalNames,
  sizePolicy: { flexed: policiesOf(vertical, 'sets'), nonFlexed: policiesOf(vertical, 'reads') },
});

export const horizontal = directionOf(false);
export const vertical = directionOf(true);
