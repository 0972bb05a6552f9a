import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';

/** Styles at one point of an animation. */
export class State extends Base {
  static {
    define(this, 'Dova.fx.State', { isState: true });
  }

  declare data: Record<string, any>;

  override construct(data?: Record<string, any> | State): void {
    this.data = { ...(data instanceof State ? data.data : data) };
  }

  /** Sets one style, or several; `transform` takes a record of its functions. */
  set(name: string | Record<string, any>, value?: any): this {
    Object.assign(this.data, typeof name === 'string' ? { [name]: value } : name);
    return this;
  }

  getData(): Record<string, any> {
    return this.data;
  }
}
