/** Options for the two halves of a table panel with locked columns. */
export interface LockableOptions {
  /** Type of both halves. They must not be of a class that sets `columns` itself. */
  subGridWType: string;
  /** Options of single halves, and of their views. */
  lockedGridConfig: Record<string, any>;
  normalGridConfig: Record<string, any>;
  lockedViewConfig: Record<string, any>;
  normalViewConfig: Record<string, any>;
  /** Gives rows that stand beside each other the height of the higher one. */
  syncRowHeight: boolean;
}
