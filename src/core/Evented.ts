import { define } from './class/define';
import { Observable } from './Observable';

/** An observable whose options are configs. */
export class Evented extends Observable {
  static {
    define(this, 'Dova.Evented', {});
  }

  override construct(config?: any): void {
    this.initConfig(config);
    this.initListeners();
  }
}
