export type ElementSizes = typeof elementSizes;

export const elementSizes = {};
