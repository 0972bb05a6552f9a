import { finishLoading } from './core/startup';

export * from './core';
export * from './dom';
export * from './event';
export * from './fx';
export * from './scroll';

finishLoading();
