export type ElementVisibility = typeof elementVisibility;

export const elementVisibility = {};
