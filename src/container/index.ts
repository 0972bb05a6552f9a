import './plugin/LazyItems';
import './plugin/MouseEnter';
import './ConfigState';
import './FlashComponent';

export { Action } from './Action';
export { Container, type ContainerEvents, type ContainerOptions } from './Container';
export { DockingContainer } from './DockingContainer';
export { Editor, type EditorOptions } from './Editor';
export { ImageComponent, type ImageOptions } from './ImageComponent';
export { Monitor } from './Monitor';
export { Progress } from './Progress';
export { ProgressBar, type ProgressBarOptions } from './ProgressBar';
export { Viewport } from './Viewport';
