import { utility } from '../registry';
import { escapeText, unescapeText } from './escaping';

export interface CookiePlace {
  expires?: Date | null;
  path?: string | null;
  domain?: string | null;
  secure?: boolean;
}

/** A time long gone, as cookies that are to vanish carry it. */
export const pastTime = 'Thu, 01-Jan-1970 00:00:01 GMT';

export function writeCookie(text: string): void {
  document.cookie = text;
}

/** What follows a cookie's name and value. */
export function cookiePlace({ path, domain, secure }: CookiePlace): string {
  return (
    (path == null ? '' : `; path=${path}`) +
    (domain == null ? '' : `; domain=${domain}`) +
    (secure ? '; secure' : '')
  );
}

export const cookieExpiry = (expires?: Date | null) =>
  expires == null ? '' : `; expires=${expires.toUTCString()}`;

/** Names and raw values of the page's cookies. */
export function readCookies(text = document.cookie): [name: string, value: string][] {
  return text
    .split(';')
    .filter((item) => item.includes('='))
    .map((item) => {
      const at = item.indexOf('=');
      return [item.slice(0, at).trim(), item.slice(at + 1).trim()];
    });
}

/** Single cookies of the page. */
export const Cookies = utility('Dova.util.Cookies', {
  set(
    name: string,
    value: unknown,
    expires: Date | null = null,
    path: string | null = '/',
    domain: string | null = null,
    secure = false,
  ): void {
    const place = cookiePlace({ path, domain, secure: secure === true });
    writeCookie(`${name}=${escapeText(String(value))}${cookieExpiry(expires)}${place}`);
  },

  get(name: string): string | null {
    const value = readCookies().find(([each]) => each === name)?.[1];
    return value === undefined ? null : unescapeText(value);
  },

  clear(name: string, path?: string): void {
    if (Cookies.get(name)) {
      writeCookie(`${name}=; expires=${pastTime}; path=${path || '/'}`);
    }
  },
});
