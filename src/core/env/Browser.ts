import { Boot } from '../Boot';
import { isEmpty } from '../lang';
import { Dova } from '../namespace';
import { registerName } from '../registry';
import { Version } from '../Version';
import { createFlags, enterFlag, type Flags } from './flags';

const { browserNames, browserPrefixes, maxIEVersion } = Boot;

const enginePrefixes: Record<string, string> = {
  WebKit: 'AppleWebKit/',
  Gecko: 'Gecko/',
  Trident: 'Trident/',
};

const engineNames = { WebKit: 'WebKit', Gecko: 'Gecko', Trident: 'Trident', Other: 'Other' } as const;

export type BrowserName = (typeof browserNames)[keyof typeof browserNames];
export type EngineName = (typeof engineNames)[keyof typeof engineNames];

export interface DetectedBrowser {
  name: BrowserName;
  version: Version | null;
  engineName: EngineName;
  engineVersion: Version | null;
  /** The major version that counts: for IE the one whose ways the document mode asks for. */
  major: number | '';
}

/** What a page tells of its browser beside the user agent. */
export interface PageFacts {
  isStrict?: boolean;
  isSecure?: boolean;
  /** Only IE has it. */
  documentMode?: number;
  /** Started from the home screen. */
  isStandalone?: boolean;
  isRipple?: boolean;
  isWebWorks?: boolean;
  isCordova?: boolean;
}

/** Which browser a user agent names, told apart from those that it claims to be like. */
export function detectBrowser(userAgent: string, documentMode?: number): DetectedBrowser {
  const token = findToken(userAgent, { Edge: 'Edge/' }) ?? findToken(userAgent, browserPrefixes);
  const engine = findToken(userAgent, enginePrefixes);
  let name: BrowserName = browserNames[(token?.key ?? 'Other') as BrowserName];
  let engineName: EngineName = engineNames[(engine?.key ?? 'Other') as EngineName];
  let version = token?.version;

  if (name === 'Safari' && userAgent.startsWith('Opera')) {
    name = 'Opera';
  }
  if (engineName === 'Trident' && name !== 'IE') {
    name = 'IE';
    version = userAgent.match(/rv:(\d+\.\d+)/)?.[1] ?? version;
  }
  if (name === 'Other' && userAgent.includes('FB')) {
    name = 'Safari';
    engineName = 'WebKit';
  }
  // Pages inside of apps name a "Version/4.0" first, which is not the browser's.
  const mobile = userAgent.match(/Android.*Chrome(?:\/([\d.]+))?/);
  if (mobile) {
    name = 'ChromeMobile';
    version = mobile[1] ?? version;
  }
  // Builds of Android are named like "OPR6.170623".
  const opera = userAgent.match(/\bOPR\b(?:\/(\d+\.\d+))?/);
  if (opera) {
    name = 'Opera';
    version = opera[1] ?? version;
  }

  const known = version ? new Version(version) : null;
  const major = known?.getMajor() ?? '';
  return {
    name,
    version: known,
    engineName,
    engineVersion: engine ? new Version(engine.version) : null,
    major: name === 'IE' && major ? effectiveMajor(major, documentMode) : major,
  };
}

/** The token that comes first in the text, with the version behind it. */
function findToken(
  userAgent: string,
  prefixes: Record<string, string>,
): { key: string; version: string } | undefined {
  const match = userAgent.match(new RegExp(`(${Object.values(prefixes).join('|')})([\\w.]+)`));
  const key = match && Object.keys(prefixes).find((each) => prefixes[each] === match[1]);
  return key ? { key, version: match[2] as string } : undefined;
}

/** The IE version whose ways a document mode asks for. */
function effectiveMajor(major: number, mode?: number): number {
  const otherModes: [version: number, modes: number[]][] = [
    [7, [8, 9, 10]],
    [8, [8, 9, 10]],
    [9, [7, 8, 10]],
    [10, [7, 8, 9]],
    [11, [7, 8, 9, 10]],
  ];
  const found = otherModes.find(
    ([version, modes]) => mode === version || (major === version && !modes.includes(mode as number)),
  );
  return found?.[0] ?? major;
}

/** The flags that the root namespace has too, as `isChrome` and `isIE8m`. */
function rootFlags({ name, engineName, major, version }: DetectedBrowser): Record<string, boolean> {
  const flags: Record<string, boolean> = {};
  for (const each of Object.values(engineNames)) {
    flags[each] = each === engineName;
  }
  for (const each of Object.values(browserNames)) {
    flags[each] = each === name;
  }
  const isIE = name === 'IE' && !!version;
  for (let n = 7; n <= Math.max(isIE ? Number(major) : 0, maxIEVersion); n++) {
    flags[`IE${n}`] = isIE && major === n;
    flags[`IE${n}m`] = isIE && Number(major) <= n;
    flags[`IE${n}p`] = isIE && Number(major) >= n;
  }
  flags.Opera12m = name === 'Opera' && !!version && Number(major) <= 12;
  if (version) {
    flags[`${name}${major}`] = true;
  }
  return flags;
}

function ownFlags(
  { name, version, engineName, engineVersion }: DetectedBrowser,
  userAgent: string,
  page: PageFacts,
): Record<string, boolean> {
  const flags: Record<string, boolean> = {
    Standalone: !!page.isStandalone,
    Ripple: !!page.isRipple,
    WebWorks: !!page.isWebWorks,
    PhoneGap: !!page.isCordova,
    Cordova: !!page.isCordova,
    WebView: !!page.isCordova || /(?:iPhone|iPod|iPad).*AppleWebKit(?!.*(?:Safari|FBAN))/i.test(userAgent),
  };
  if (version) {
    flags[name + version.getShortVersion()] = true;
  }
  if (engineVersion) {
    flags[engineName + engineVersion.getMajor()] = true;
    flags[engineName + engineVersion.getShortVersion()] = true;
  }
  return flags;
}

/** The browser that a user agent stands for; the page's own is `browser` of the root namespace. */
export class Browser {
  readonly is: Flags = createFlags();
  readonly name: BrowserName;
  readonly version: Version | null;
  readonly major: number | '';
  readonly engineName: EngineName;
  readonly engineVersion: Version | null;
  readonly isStrict: boolean;
  readonly isSecure: boolean;
  /** Such as "Chrome130Strict". */
  readonly identity: string;
  readonly enginePrefixes = enginePrefixes;
  readonly engineNames = engineNames;

  constructor(
    readonly userAgent: string,
    /** Whether the flags become the root namespace's too. */
    publish = false,
    page: PageFacts = readPage(),
  ) {
    const found = detectBrowser(userAgent, page.documentMode);
    this.name = found.name;
    this.version = found.version;
    this.major = found.major;
    this.engineName = found.engineName;
    this.engineVersion = found.engineVersion;
    this.isStrict = !!page.isStrict;
    this.isSecure = !!page.isSecure;
    this.identity = `${found.name}${found.major}${page.isStrict ? 'Strict' : 'Quirks'}`;
    for (const [name, value] of Object.entries(ownFlags(found, userAgent, page))) {
      this.setFlag(name, value);
    }
    for (const [name, value] of Object.entries(rootFlags(found))) {
      this.setFlag(name, value, publish);
    }
  }

  /** Enters a flag; a published one becomes the root namespace's too, as `isChrome`. */
  setFlag(name: string, value = true, publish = false): void {
    enterFlag(this.is, name, value);
    if (publish) {
      Dova[`is${name}`] = value;
    }
  }

  /** How a translatable moves its element, unless its config names a way. */
  getPreferredTranslationMethod({ translationMethod }: { translationMethod?: string } = {}): string {
    return translationMethod && translationMethod !== 'auto' ? translationMethod : 'csstransform';
  }
}

function readPage(): PageFacts {
  const page = window as unknown as Record<string, unknown>;
  return {
    isStrict: document.compatMode === 'CSS1Compat',
    isSecure: location.protocol === 'https:',
    documentMode: (document as { documentMode?: number }).documentMode,
    isStandalone: !!(navigator as { standalone?: boolean }).standalone,
    isRipple: !!document.getElementById('tinyhippos-injected') && !isEmpty((window.top as any)?.ripple),
    isWebWorks: !!page.blackberry,
    isCordova: !!(page.PhoneGap || page.Cordova || page.cordova),
  };
}

registerName('Dova.env.Browser', Browser);
