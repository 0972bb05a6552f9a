import { extendRoot } from '../namespace';

export interface FeatureTest {
  name: string | readonly string[];
  /** The value of the feature; tests that need the page's body are asked when it is there. */
  fn: () => unknown;
  ready?: boolean;
}

const css = (declaration: string) => typeof CSS !== 'undefined' && CSS.supports(declaration);
const inWindow = (name: string) => name in window;

/** What the browser can do and where it errs. Faults of browsers that are gone read false. */
export const feature = {
  tests: [
    { name: 'PointerEvents', fn: () => inWindow('PointerEvent') },
    { name: 'MSPointerEvents', fn: () => false },
    // Where pointer events exist they tell touches as well, and touch events are not listened to.
    { name: 'TouchEvents', fn: () => !inWindow('PointerEvent') && inWindow('ontouchend') },
    { name: 'Touch', fn: () => navigator.maxTouchPoints > 0 || inWindow('ontouchend') },
    { name: 'CSS3BorderRadius', fn: () => css('border-radius: 1px') },
    { name: 'CSS3BoxShadow', fn: () => css('box-shadow: 0 0 1px red') },
    { name: 'CSS3LinearGradient', fn: () => css('background: linear-gradient(red, blue)') },
    { name: 'CSS3NegationSelector', fn: () => true },
    { name: 'CSSPointerEvents', fn: () => css('pointer-events: none') },
    { name: 'CssTransforms', fn: () => css('transform: translate(0, 0)') },
    { name: 'Placeholder', fn: () => 'placeholder' in document.createElement('input') },
    { name: 'TextAreaMaxLength', fn: () => 'maxLength' in document.createElement('textarea') },
    { name: 'SpecialKeyDownRepeat', fn: () => true },
    { name: 'GetPositionPercentage', fn: () => false },
    { name: 'FixedTableWidthBug', fn: () => false },
    { name: 'Float', fn: () => true },
    { name: 'Canvas', fn: () => !!document.createElement('canvas').getContext?.('2d') },
    { name: 'MouseEnterLeave', fn: () => 'onmouseenter' in document.documentElement },
    { name: 'FocusinFocusoutEvents', fn: () => true },
    { name: 'HighContrastMode', fn: () => matchMedia('(forced-colors: active)').matches },
    { name: 'PercentageHeightOverflowBug', fn: () => false },
    { name: 'ScrollWidthInlinePaddingBug', fn: () => false },
    { name: 'Direct2DBug', fn: () => false },
    // Start-up drops the last test of the list.
    { name: 'none', fn: () => false },
  ] as FeatureTest[],

  detect(): void {
    for (const { name, fn } of feature.tests) {
      const value = fn();
      for (const each of [name].flat()) {
        supports[each] = value;
      }
    }
  },
};

/** Feature names with their values. */
export const supports: Record<string, any> = {};

extendRoot({ feature, supports });
declare module '../namespace' {
  interface DovaRoot {
    feature: typeof feature;
    supports: typeof supports;
  }
}
