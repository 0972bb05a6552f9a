import { extendRoot } from '../namespace';

export interface FeatureTest {
  name: string;
  fn: () => unknown;
}

const hasStyle = (property: string, value: string) => CSS.supports(property, value);
const yes = () => true;
const no = () => false;

/** Faults of browsers that are gone, and ways that only they had, read false. */
const tests = [
  { name: 'Touch', fn: () => navigator.maxTouchPoints > 0 || 'ontouchend' in window },
  { name: 'PointerEvents', fn: () => 'PointerEvent' in window },
  { name: 'MSPointerEvents', fn: no },
  // Pointer events tell of touches as well; where they are, nothing listens to touch events.
  { name: 'TouchEvents', fn: () => !('PointerEvent' in window) && 'ontouchend' in window },
  { name: 'MouseEnterLeave', fn: () => 'onmouseenter' in document.documentElement },
  { name: 'FocusinFocusoutEvents', fn: yes },
  { name: 'SpecialKeyDownRepeat', fn: yes },
  { name: 'Placeholder', fn: () => 'placeholder' in document.createElement('input') },
  { name: 'TextAreaMaxLength', fn: () => 'maxLength' in document.createElement('textarea') },
  { name: 'Canvas', fn: () => 'CanvasRenderingContext2D' in window },
  { name: 'HighContrastMode', fn: () => matchMedia('(forced-colors: active)').matches },
  { name: 'CSS3BorderRadius', fn: () => hasStyle('border-radius', '1px') },
  { name: 'CSS3NegationSelector', fn: yes },
  { name: 'CSSPointerEvents', fn: () => hasStyle('pointer-events', 'none') },
  { name: 'CssTransforms', fn: () => hasStyle('transform', 'translate(0, 0)') },
  { name: 'Float', fn: () => 'cssFloat' in document.documentElement.style },
  { name: 'matchesSelector', fn: yes },
  { name: 'GetPositionPercentage', fn: no },
  { name: 'FixedTableWidthBug', fn: no },
  { name: 'PercentageHeightOverflowBug', fn: no },
  { name: 'ScrollWidthInlinePaddingBug', fn: no },
  { name: 'Direct2DBug', fn: no },
] as const satisfies readonly FeatureTest[];

export type Features = Record<(typeof tests)[number]['name'], boolean> & {
  /** Known once the page can be measured. */
  touchScroll?: number;
  /** What tests of the application found. */
  [name: string]: unknown;
};

/** What the browser can do, and where it errs. */
export const supports = {} as Features;

export const feature = {
  // Start-up drops the last test.
  tests: [...tests, { name: 'none', fn: no }] as FeatureTest[],

  detect(): void {
    for (const { name, fn } of feature.tests) {
      (supports as Record<string, unknown>)[name] = fn();
    }
  },
};

const members = { feature, supports };
extendRoot(members);
type Members = typeof members;
declare module '../namespace' {
  interface DovaRoot extends Members {}
}
