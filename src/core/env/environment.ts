import { Dova, extendRoot } from '../namespace';
import { registerName } from '../registry';
import type { Version } from '../Version';
import { setVersion } from '../versions';
import {
  browserNames,
  browserPrefixes,
  type DetectedBrowser,
  detectBrowser,
  engineNames,
  enginePrefixes,
  maxIEVersion,
} from './detectBrowser';
import { detectSystem, type SystemFacts } from './detectSystem';
import { feature, supports } from './features';

/** Flags by name; called with a name it answers that flag. */
export type Flags = ((name: string) => boolean) & Record<string, boolean>;

const page = window as unknown as Record<string, unknown>;

function makeFlags(): Flags {
  const flags = ((name: string) => !!flags[name]) as Flags;
  return flags;
}

function enter(flags: Flags, name: string, value: boolean): void {
  // Functions have a `name` of their own, which can't be assigned.
  Object.defineProperty(flags, name, { value, writable: true, configurable: true, enumerable: true });
  Object.defineProperty(flags, name.toLowerCase(), {
    value,
    writable: true,
    configurable: true,
    enumerable: true,
  });
}

/** Makes a flag one of the root's: `isChrome`. */
const publishFlag = (name: string, value: boolean) => {
  Dova[`is${name}`] = value;
};

export class Browser {
  static readonly browserPrefixes = browserPrefixes;
  static readonly browserNames = browserNames;
  static readonly enginePrefixes = enginePrefixes;
  static readonly engineNames = engineNames;

  readonly is: Flags = makeFlags();
  readonly name: string;
  readonly version: Version | null;
  readonly engineName: string;
  readonly engineVersion: Version | null;
  readonly isStrict = document.compatMode === 'CSS1Compat';
  readonly isSecure: boolean = location.protocol === 'https:';
  readonly identity: string;
  readonly engineNames = engineNames;
  readonly enginePrefixes = enginePrefixes;

  constructor(
    readonly userAgent: string,
    /** Whether the results become flags of the root namespace. */
    private readonly publish?: boolean,
    documentMode?: number,
  ) {
    const found = detectBrowser(userAgent, documentMode);
    ({
      name: this.name,
      version: this.version,
      engineName: this.engineName,
      engineVersion: this.engineVersion,
    } = found);
    this.identity = `${found.name}${found.major}${this.isStrict ? 'Strict' : 'Quirks'}`;
    this.setFlags(found);
  }

  setFlag(name: string, value = true, publish = false): void {
    enter(this.is, name, value);
    if (publish && this.publish) {
      publishFlag(name, value);
    }
  }

  private setFlags({ name, version, engineName, engineVersion, major }: DetectedBrowser): void {
    for (const each of Object.values(browserNames)) {
      this.setFlag(each, each === name, each === name);
    }
    for (const each of Object.values(engineNames)) {
      this.setFlag(each, each === engineName, true);
    }
    if (version) {
      this.setFlag(`${name}${major}`, true, true);
      this.setFlag(name + version.getShortVersion());
    }
    if (engineVersion) {
      this.setFlag(engineName + engineVersion.getMajor());
      this.setFlag(engineName + engineVersion.getShortVersion());
    }
    if (name === 'IE') {
      for (let n = 7; n <= Math.max(Number(major), maxIEVersion); n++) {
        for (const [suffix, value] of [
          ['', major === n],
          ['m', Number(major) <= n],
          ['p', Number(major) >= n],
        ] as const) {
          this.setFlag(`IE${n}${suffix}`, value, true);
        }
      }
    }
    this.setFlag(
      'Opera12m',
      name === 'Opera' && Number(major) <= 12,
      name === 'Opera' && Number(major) <= 12,
    );
    this.setFlag('Standalone', !!(navigator as { standalone?: boolean }).standalone);
    this.setFlag('Ripple', false);
    this.setFlag('WebWorks', !!page.blackberry);
    const inShell = !!(page.PhoneGap || page.Cordova || page.cordova);
    this.setFlag('PhoneGap', inShell);
    this.setFlag('Cordova', inShell);
    this.setFlag(
      'WebView',
      inShell || /(iPhone|iPod|iPad).*AppleWebKit(?!.*(Safari|FBAN))/i.test(this.userAgent),
    );
  }
}

export class OS {
  readonly is: Flags = makeFlags();
  readonly name: string;
  readonly version: Version | null;
  readonly deviceType: 'Desktop' | 'Tablet' | 'Phone';

  constructor(facts: SystemFacts) {
    const { name, version, deviceType, flags } = detectSystem(facts);
    this.name = name;
    this.version = version;
    this.deviceType = deviceType;
    for (const flag of flags) {
      this.setFlag(flag);
    }
  }

  setFlag(name: string, value = true): void {
    enter(this.is, name, value);
  }
}

registerName('Dova.env.Browser', Browser);
registerName('Dova.env.OS', OS);

const { documentMode } = document as { documentMode?: number };
export const browser = new Browser(navigator.userAgent, true, documentMode);
export const os = new OS({
  userAgent: navigator.userAgent,
  platform: navigator.platform,
  search: location.search,
  shellDevice: page.deviceType as string | undefined,
  maxTouchPoints: navigator.maxTouchPoints,
  isSilk: browser.is('Silk'),
});

const versionOf = (name: string) => (browser.is(name) ? (browser.version?.getMajor() ?? 0) : 0);
if (browser.version) {
  setVersion(browser.name, browser.version);
}
publishFlag(os.name, true);
extendRoot({
  browser,
  os,
  is: { ...os.is },
  isClassic: true,
  isStrict: browser.isStrict,
  isSecure: browser.isSecure,
  isMac: os.is('MacOS'),
  chromeVersion: versionOf('Chrome'),
  firefoxVersion: versionOf('Firefox'),
  ieVersion: versionOf('IE'),
  operaVersion: versionOf('Opera'),
  safariVersion: versionOf('Safari'),
  webKitVersion: browser.is('WebKit') ? (browser.engineVersion?.getMajor() ?? 0) : 0,
  /** Tags that the rules of `platformConfig` are made of. */
  platformTags: {
    ...Dova.platformTags,
    classic: true,
    modern: false,
    desktop: os.is('Desktop'),
    tablet: os.is('Tablet'),
    phone: os.is('Phone'),
    touch: navigator.maxTouchPoints > 0,
    [os.name.toLowerCase()]: true,
    [browser.name.toLowerCase()]: true,
  },
});

feature.tests.pop();
feature.detect();

export { feature, supports };
