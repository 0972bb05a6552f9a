export { RangeMap } from './RangeMap';
export { Sparkline, type SparklineOptions } from './Sparkline';
export { SparklineBar, type SparklineBarOptions } from './SparklineBar';
export { SparklineBox, type SparklineBoxOptions } from './SparklineBox';
export { SparklineBullet, type SparklineBulletOptions } from './SparklineBullet';
export { SparklineDiscrete, type SparklineDiscreteOptions } from './SparklineDiscrete';
export { SparklineLine, type SparklineLineOptions } from './SparklineLine';
export { SparklinePie, type SparklinePieOptions } from './SparklinePie';
export { SparklineTriState, type SparklineTriStateOptions } from './SparklineTriState';
