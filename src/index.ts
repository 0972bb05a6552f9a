import { finishLoading } from './core/startup';

export * from './component';
export * from './container';
export * from './core';
export * from './data';
export * from './dd';
export * from './dom';
export * from './event';
export * from './fx';
export * from './layout';
export * from './resizer';
export * from './scroll';

finishLoading();
