import { define } from '../../core/class/define';
import { DataProxy } from './DataProxy';

/** Keeps records in the browser; what is asked of it is done at once. */
export class Client extends DataProxy {
  static {
    define(this, 'Dova.data.proxy.Client', {
      alternateClassName: 'Dova.data.ClientProxy',
      isSynchronous: true,
    });
  }

  /** Forgets everything, where something is kept. */
  clear(): void {}
}
