export type ElementListeners = typeof elementListeners;

export const elementListeners = {};
