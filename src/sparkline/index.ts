export { SparklineBar, type SparklineBarOptions } from './Bar';
export { SparklineBox, type SparklineBoxOptions } from './Box';
export { SparklineBullet, type SparklineBulletOptions } from './Bullet';
export { SparklineDiscrete, type SparklineDiscreteOptions } from './Discrete';
export { SparklineLine, type SparklineLineOptions } from './Line';
export { SparklinePie, type SparklinePieOptions } from './Pie';
export { RangeMap } from './RangeMap';
export { Sparkline, type SparklineOptions } from './Sparkline';
export { SparklineTriState, type SparklineTriStateOptions } from './TriState';
