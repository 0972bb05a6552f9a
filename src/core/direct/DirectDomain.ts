import { EventDomain } from '../app/EventDomain';
import { define, instanceOf } from '../class/define';
import { Provider } from './Provider';

/** Lets controllers listen to the events of remoting providers, by the provider's id. */
class DirectDomainClass extends EventDomain {
  static {
    define(this, 'Dova.app.domain.Direct', { singleton: true, type: 'direct', idProperty: 'id' });
  }

  override construct(): void {
    super.construct();
    this.monitor(Provider);
  }
}

export const DirectDomain = instanceOf(DirectDomainClass);
