export type ElementClasses = typeof elementClasses;

export const elementClasses = {};
