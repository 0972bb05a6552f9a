import { finishLoading } from './core/startup';

export * from './core';

finishLoading();
