export type ElementStructure = typeof elementStructure;

export const elementStructure = {};
