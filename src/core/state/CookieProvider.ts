import { define } from '../class/define';
import { cookieExpiry, cookiePlace, pastTime, readCookies, writeCookie } from './Cookies';
import { Provider } from './Provider';

const week = 7 * 24 * 60 * 60 * 1000;

/** Keeps each piece of state in a cookie. */
export class CookieProvider extends Provider {
  static {
    define(this, 'Dova.state.CookieProvider', { alias: 'state.cookie' });
  }

  declare path: string | null;
  declare expires: Date | null;
  declare domain: string | null;
  declare secure: boolean;
  /** Whether the expiry is the default one, which is renewed once it has passed. */
  declare private expiresByDefault: boolean;

  override construct(config?: { expires?: Date | null }): void {
    this.path = '/';
    this.expires = new Date(Date.now() + week);
    this.domain = null;
    this.secure = false;
    this.expiresByDefault = config?.expires === undefined;
    super.construct(config);
    this.state = this.readCookies();
  }

  override set(name: string, value: any): void {
    if (value == null) {
      this.clear(name);
      return;
    }
    this.setCookie(name, value);
    super.set(name, value);
  }

  override clear(name: string): void {
    this.clearCookie(name);
    super.clear(name);
  }

  readCookies(): Record<string, any> {
    const state: Record<string, any> = Object.create(null);
    for (const [name, value] of readCookies()) {
      if (name.startsWith(this.prefix)) {
        state[name.slice(this.prefix.length)] = this.decodeValue(value);
      }
    }
    return state;
  }

  setCookie(name: string, value: any): void {
    // A page open for longer than that would else delete what it saves.
    if (this.expiresByDefault && this.expires && this.expires.getTime() <= Date.now()) {
      this.expires = new Date(Date.now() + week);
    }
    writeCookie(
      `${this.prefix}${name}=${this.encodeValue(value)}${cookieExpiry(this.expires)}${cookiePlace(this)}`,
    );
  }

  clearCookie(name: string): void {
    writeCookie(`${this.prefix}${name}=null; expires=${pastTime}${cookiePlace(this)}`);
  }
}
