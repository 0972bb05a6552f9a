export { CookieProvider } from './CookieProvider';
export { Cookies } from './Cookies';
export { LocalStorage } from './LocalStorage';
export { LocalStorageProvider } from './LocalStorageProvider';
export { Provider } from './Provider';
export { StateManager } from './StateManager';
