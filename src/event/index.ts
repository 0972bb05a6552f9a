// The element class stands on the publishers, and its file is read first so that both are whole.
import '../dom/Element';
import '../dom/Fly';
import './publisher/ElementSize';
import './publisher/Focus';
import './publisher/Gesture';
import './publisher/MouseEnterLeave';
import './gesture';

export { ClickRepeater } from './ClickRepeater';
export { DovaEvent } from './Event';
export { EventManager } from './EventManager';
export { GlobalEvents } from './GlobalEvents';
export { KeyMap } from './KeyMap';
export { KeyNav } from './KeyNav';
