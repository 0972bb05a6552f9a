import type { AbstractSummaryOptions } from './AbstractSummary';
import type { FeatureOptions } from './Feature';
import type { GroupingOptions } from './Grouping';
import type { RowBodyOptions } from './RowBody';
import type { SummaryOptions } from './Summary';

/** Options of features by type key. An application's own features add theirs. */
export interface FeatureTypes {
  feature: FeatureOptions;
  abstractsummary: AbstractSummaryOptions;
  grouping: GroupingOptions;
  groupingsummary: GroupingOptions;
  rowbody: RowBodyOptions;
  summary: SummaryOptions;
}

/** A feature, its config, or its type key. */
export type FeatureConfig =
  | keyof FeatureTypes
  | { [K in keyof FeatureTypes]: { ftype: K } & Partial<FeatureTypes[K]> }[keyof FeatureTypes]
  | { readonly isFeature: true };
