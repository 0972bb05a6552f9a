export { Bar, type BarOptions } from './Bar';
export { ButtonGroup, type ButtonGroupOptions } from './ButtonGroup';
export { Header, type HeaderEvents, type HeaderOptions } from './Header';
export { Memento } from './Memento';
export { Panel, type PanelEvents, type PanelOptions } from './Panel';
export { PanelDrag, type PanelDragOptions } from './PanelDrag';
export { Pinnable } from './Pinnable';
export { Title, type TitleOptions } from './Title';
export { Tool, type ToolEvents, type ToolOptions } from './Tool';
