import { define } from '../../core/class/define';
import { DomPublisher } from './DomPublisher';

/** Browsers tell of the pointer's coming and leaving themselves, so there is nothing to do here. */
export class MouseEnterLeavePublisher extends DomPublisher {
  static {
    define(this, 'Dova.event.publisher.MouseEnterLeave', { type: 'mouseEnterLeave' });
  }
}

MouseEnterLeavePublisher.instance = new MouseEnterLeavePublisher();
