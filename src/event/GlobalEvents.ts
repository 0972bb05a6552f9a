import { bindHook } from '../core/app/Scheduler';
import { define, instanceOf } from '../core/class/define';
import { extendRoot } from '../core/namespace';
import { Observable } from '../core/Observable';
import { idleHook } from '../core/TaskRunner';

const presses = new WeakSet<object>();

/** Events of the whole page: of its window, its focus, its components and its layout. */
class GlobalEventsClass extends Observable {
  static {
    define(this, 'Dova.GlobalEvents', { singleton: true });
  }

  override construct(): void {
    window.addEventListener('resize', () => this.fireEvent('resize'));
  }

  /** Fires "mousedown" for a press, once, whoever tells of it first. */
  fireMouseDown(event: { browserEvent: object }): void {
    if (!presses.has(event.browserEvent)) {
      presses.add(event.browserEvent);
      this.fireEvent('mousedown', event);
    }
  }
}

export const GlobalEvents = instanceOf(GlobalEventsClass);

idleHook.fire = () => GlobalEvents.fireEvent('idle');
bindHook.beforeNotify = () => GlobalEvents.fireEvent('beforebindnotify');

const members = {
  on: (...args: Parameters<Observable['addListener']>) => GlobalEvents.addListener(...args),
  un: (...args: Parameters<Observable['removeListener']>) => GlobalEvents.removeListener(...args),
};
extendRoot(members);
type Members = typeof members;
declare module '../core/namespace' {
  interface DovaRoot extends Members {}
}
