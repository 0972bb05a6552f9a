export type ElementConveniences = typeof elementConveniences;

export const elementConveniences = {};
