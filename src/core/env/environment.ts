import { Dova, extendRoot } from '../namespace';
import { setVersion } from '../versions';
import { Browser, type BrowserName, type EngineName } from './Browser';
import { feature, supports } from './features';
import { OS, type SystemName, systemNames } from './OS';

type IEVersion = 7 | 8 | 9 | 10 | 11;

/** The flags of the root namespace. Those of old browsers are there and false. */
export type RootFlags = Record<
  | `is${BrowserName | EngineName | SystemName}`
  | `isIE${IEVersion}${'' | 'm' | 'p'}`
  | 'isOpera12m'
  | 'isMac'
  | 'isStrict'
  | 'isSecure'
  | 'isClassic',
  boolean
> &
  Record<`${'chrome' | 'firefox' | 'ie' | 'opera' | 'safari' | 'webKit'}Version`, number>;

declare module '../namespace' {
  interface DovaRoot extends RootFlags {}
}

/** The root namespace as the holder of its flags. */
export const flags: RootFlags = Dova;

export const browser = new Browser(navigator.userAgent, true);
if (browser.version) {
  setVersion(browser.name, browser.version);
}

export const os = new OS({
  userAgent: navigator.userAgent,
  platform: navigator.platform,
  search: location.search,
  shellDevice: (window as { deviceType?: string }).deviceType,
  maxTouchPoints: navigator.maxTouchPoints,
  isSilk: browser.is('Silk'),
});
if (os.is('Desktop')) {
  browser.setFlag('WebView', browser.is('Ripple'));
}
for (const name of systemNames) {
  flags[`is${name}`] = os.is(name);
}

feature.tests.pop();
feature.detect();

const majorOf = (name: BrowserName) => (browser.name === name ? Number(browser.major) : 0);

extendRoot({
  browser,
  os,
  /** Flags of the system. */
  is: { ...os.is, Mac: os.is('MacOS'), mac: os.is('MacOS') },
  isClassic: true,
  isMac: os.is('MacOS'),
  isStrict: browser.isStrict,
  isSecure: browser.isSecure,
  chromeVersion: majorOf('Chrome'),
  firefoxVersion: majorOf('Firefox'),
  ieVersion: majorOf('IE'),
  operaVersion: majorOf('Opera'),
  safariVersion: majorOf('Safari'),
  webKitVersion: browser.is('WebKit') ? (browser.engineVersion?.getMajor() ?? 0) : 0,
  /** Tags that the rules of `platformConfig` are made of; the page may have set some before. */
  platformTags: {
    ...Dova.platformTags,
    classic: true,
    modern: false,
    desktop: os.is('Desktop'),
    tablet: os.is('Tablet'),
    phone: os.is('Phone'),
    touch: supports.Touch,
    [os.name.toLowerCase()]: true,
    [browser.name.toLowerCase()]: true,
  },
});

export { feature, supports };
