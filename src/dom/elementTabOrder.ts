export type ElementTabOrder = typeof elementTabOrder;

export const elementTabOrder = {};
