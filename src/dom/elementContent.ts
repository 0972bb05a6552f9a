export type ElementContent = typeof elementContent;

export const elementContent = {};
