export { QuickTip, type QuickTipOptions } from './QuickTip';
export { QuickTipManager } from './QuickTipManager';
export type { QuickTipRegistration, QuickTipTarget, TagConfig } from './quickTipTargets';
export { Tip, type TipOptions } from './Tip';
export { ToolTip, type ToolTipEvents, type ToolTipOptions } from './ToolTip';
