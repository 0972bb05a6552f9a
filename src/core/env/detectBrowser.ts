import { Version } from '../Version';

export const browserPrefixes: Record<string, string> = {
  IE: 'MSIE ',
  Edge: 'Edge/',
  Firefox: 'Firefox/',
  Chrome: 'Chrome/',
  Safari: 'Version/',
  OperaWeb: 'OPR/',
  Opera: 'Opera/',
  Dolfin: 'Dolfin/',
  WebOS: 'wOSBrowser/',
  ChromeMobile: 'CrMo/',
  ChromeiOS: 'CriOS/',
  Silk: 'Silk/',
};

export const browserNames: Record<string, string> = {
  IE: 'IE',
  Edge: 'Edge',
  Firefox: 'Firefox',
  Chrome: 'Chrome',
  Safari: 'Safari',
  OperaWeb: 'Opera',
  Opera: 'Opera',
  Dolfin: 'Dolfin',
  WebOS: 'WebOS',
  ChromeMobile: 'ChromeMobile',
  ChromeiOS: 'ChromeiOS',
  Silk: 'Silk',
  Other: 'Other',
};

export const enginePrefixes: Record<string, string> = {
  WebKit: 'AppleWebKit/',
  Gecko: 'Gecko/',
  Trident: 'Trident/',
};

export const engineNames: Record<string, string> = {
  WebKit: 'WebKit',
  Gecko: 'Gecko',
  Trident: 'Trident',
  Other: 'Other',
};

export const maxIEVersion = 12;

export interface DetectedBrowser {
  name: string;
  version: Version | null;
  engineName: string;
  engineVersion: Version | null;
  /** The major version that counts: for IE the one whose ways the document mode asks for. */
  major: number | '';
}

type Match = { key: string; version: string } | undefined;

/** The first of the tokens in the text, with the version behind it. */
function findToken(userAgent: string, prefixes: Record<string, string>): Match {
  const tokens = Object.values(prefixes);
  const pattern = new RegExp(`(${tokens.map((each) => each.replace('/', '\\/')).join('|')})([\\w._]+)`);
  const match = userAgent.match(pattern);
  const key = match && Object.keys(prefixes).find((each) => prefixes[each] === match[1]);
  return key ? { key, version: match?.[2] as string } : undefined;
}

/** Which browser a user agent names, told apart from what it claims to be like. */
export function detectBrowser(userAgent: string, documentMode?: number): DetectedBrowser {
  const edge = userAgent.match(/Edge\/([\w.]+)/);
  const browser: Match = edge
    ? { key: 'Edge', version: edge[1] as string }
    : findToken(userAgent, browserPrefixes);
  const engine = findToken(userAgent, enginePrefixes);
  let name = browserNames[browser?.key ?? 'Other'] as string;
  let version = browser?.version ?? '';
  let engineName = engineNames[engine?.key ?? 'Other'] as string;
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
  if (/Android.*Chrome/.test(userAgent)) {
    name = 'ChromeMobile';
  }
  const opera = userAgent.match(/OPR\/(\d+\.\d+)/);
  if (userAgent.includes('OPR')) {
    name = 'Opera';
    version = opera?.[1] ?? version;
  }
  const known = version ? new Version(version) : null;
  return {
    name,
    version: known,
    engineName,
    engineVersion: engine ? new Version(engine.version) : null,
    major: known ? (name === 'IE' ? effectiveMajor(known.getMajor(), documentMode) : known.getMajor()) : '',
  };
}

/** The IE version whose ways a document mode asks for. */
function effectiveMajor(major: number, mode?: number): number {
  const others: [number, number[]][] = [
    [7, [8, 9, 10]],
    [8, [8, 9, 10]],
    [9, [7, 8, 10]],
    [10, [7, 8, 9]],
    [11, [7, 8, 9, 10]],
  ];
  const found = others.find(
    ([each, modes]) => mode === each || (major === each && !modes.includes(mode as number)),
  );
  return found ? found[0] : major;
}
