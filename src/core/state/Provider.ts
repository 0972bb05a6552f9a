import { define } from '../class/define';
import { apply } from '../lang';
import { Observable } from '../Observable';
import { decodeValue, encodeValue } from './valueEncoding';

/** Keeps state for as long as the page lives. */
export class Provider extends Observable {
  static {
    define(this, 'Dova.state.Provider', { prefix: 'dova-' });
  }

  /** Stands in front of every name in a storage. */
  declare prefix: string;
  declare state: Record<string, any>;

  override construct(config?: object): void {
    apply(this, config);
    this.state = Object.create(null);
    this.initListeners();
  }

  get(name: string, otherwise?: any): any {
    return this.state[name] === undefined ? otherwise : this.state[name];
  }

  clear(name: string): void {
    delete this.state[name];
    this.fireEvent('statechange', this, name, null);
  }

  set(name: string, value: any): void {
    this.state[name] = value;
    this.fireEvent('statechange', this, name, value);
  }

  decodeValue(text: string): any {
    return decodeValue(text);
  }

  encodeValue(value: any): string {
    return encodeValue(value);
  }
}
