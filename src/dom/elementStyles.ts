export type ElementStyles = typeof elementStyles;

export const elementStyles = {};
