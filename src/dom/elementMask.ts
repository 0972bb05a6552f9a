export type ElementMask = typeof elementMask;

export const elementMask = {};
