// The element class stands on the publishers, and its file is read first so that both are whole.
import '../dom/DovaElement';
import '../dom/Fly';
import './publisher/ElementSizePublisher';
import './publisher/FocusPublisher';
import './publisher/GesturePublisher';
import './publisher/MouseEnterLeavePublisher';
import './gesture';

export { ClickRepeater, type ClickRepeaterOptions } from './ClickRepeater';
export { DovaEvent } from './DovaEvent';
export { EventManager } from './EventManager';
export { GlobalEvents } from './GlobalEvents';
export { type KeyBinding, KeyMap, type KeyMapOptions } from './KeyMap';
export { KeyNav, type KeyNavOptions } from './KeyNav';
