import { Base } from '../core/class/Base';
import { define, instanceOf } from '../core/class/define';
import { Dova, extendRoot } from '../core/namespace';
import { flyweights, isGarbage } from './lookups';
import { elementCache } from './nodeRecords';

extendRoot({ enableGarbageCollector: true });

/** Lets go, every now and then, of wrappers whose nodes have left the document. */
class GarbageCollectorClass extends Base {
  static {
    define(this, 'Dova.dom.GarbageCollector', { singleton: true, interval: 30_000 });
  }

  declare interval: number;
  declare lastTime: number;
  declare timerId?: number;

  override construct(): void {
    this.collect = this.collect.bind(this);
    this.lastTime = Date.now();
    this.resume();
  }

  collect(): void {
    for (const id of Object.keys(elementCache)) {
      const element = elementCache[id];
      if (!element || element.skipGarbageCollection) {
        continue;
      }
      let garbage: boolean;
      try {
        garbage = isGarbage(element.dom);
      } catch {
        delete elementCache[id];
        continue;
      }
      if (garbage && element.dom) {
        element.collect();
      }
    }
    // A row's node leads to its record, and that to the whole store.
    for (const each of Object.values(flyweights.byName)) {
      if (isGarbage(each.dom)) {
        each.detach();
      }
    }
    this.lastTime = Date.now();
  }

  pause(): void {
    clearInterval(this.timerId);
    this.timerId = undefined;
  }

  resume(): void {
    if (Dova.enableGarbageCollector && Date.now() - this.lastTime > this.interval) {
      this.collect();
    }
    this.pause();
    this.timerId = window.setInterval(this.collect, this.interval);
  }
}

export const GarbageCollector = instanceOf(GarbageCollectorClass);
