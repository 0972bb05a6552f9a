import { Base } from '../class/Base';
import { define, instanceOf } from '../class/define';
import { Provider } from './Provider';

/** The state of the application's components, through the provider it chose. */
class StateManagerClass extends Base {
  static {
    define(this, 'Dova.state.Manager', { singleton: true });
  }

  declare provider: Provider;

  override construct(): void {
    this.provider = new Provider();
  }

  setProvider(provider: Provider): void {
    this.provider = provider;
  }

  getProvider(): Provider {
    return this.provider;
  }

  get(name: string, otherwise?: any): any {
    return this.provider.get(name, otherwise);
  }

  set(name: string, value: any): void {
    this.provider.set(name, value);
  }

  clear(name: string): void {
    this.provider.clear(name);
  }
}

export const StateManager = instanceOf(StateManagerClass);
