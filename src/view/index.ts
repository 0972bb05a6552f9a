export { AbstractView, type AbstractViewOptions } from './AbstractView';
export { NavigationModel } from './NavigationModel';
export { NodeCache } from './NodeCache';
export { View, type ViewOptions } from './View';
