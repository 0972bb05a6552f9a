import './plugin/LazyItems';
import './plugin/MouseEnter';
import './ConfigState';

export { Action } from './Action';
export { Container, type ContainerOptions } from './Container';
export { Monitor } from './Monitor';
