import { Version } from '../Version';

/** What the page knows about the machine it runs on. */
export interface SystemFacts {
  userAgent: string;
  platform: string;
  /** The query of the page's address. */
  search?: string;
  /** `deviceType` as a native shell may have set it. */
  shellDevice?: string;
  /** Points that the screen can feel at once; tells an iPad from a Mac, whose name it gives. */
  maxTouchPoints?: number;
  isSilk?: boolean;
}

export interface DetectedSystem {
  name: string;
  version: Version | null;
  deviceType: 'Desktop' | 'Tablet' | 'Phone';
  flags: string[];
}

const bySystem: [name: string, pattern: RegExp, version?: RegExp][] = [
  ['WindowsPhone', /Windows Phone/, /Windows Phone (?:OS )?([\d.]+)/],
  ['Tizen', /Tizen/, /Tizen ([\d.]+)/],
  ['Android', /Android|Silk/, /Android ([\d.]+)/],
  ['iOS', /iPhone|iPad|iPod/, /OS (\d+[_\d]*) like Mac/],
  ['BlackBerry', /BlackBerry|BB10/, /Version\/([\d.]+)/],
  ['RIMTablet', /RIM Tablet/, /RIM Tablet OS ([\d.]+)/],
  ['webOS', /webOS|hpwOS/],
  ['ChromeOS', /CrOS/],
  ['Windows', /Windows|Win32|Win64/, /Windows NT ([\d.]+)/],
  ['MacOS', /Mac OS X|Macintosh|MacIntel/, /Mac OS X (\d+[_.\d]*)/],
  ['Linux', /Linux|X11|FreeBSD|OpenBSD|SunOS/],
];

/** System, version and kind of device. */
export function detectSystem(facts: SystemFacts): DetectedSystem {
  const { userAgent, platform, maxTouchPoints = 0 } = facts;
  const text = `${userAgent} ${platform}`;
  let [name, , versionPattern] = bySystem.find(([, pattern]) => pattern.test(text)) ?? [
    'Other',
    /^/,
    undefined,
  ];
  const flags: string[] = [];
  const isMacLikeTablet = name === 'MacOS' && maxTouchPoints > 1 && !/Chrome|Firefox/.test(userAgent);
  if (isMacLikeTablet) {
    name = 'iOS';
  }
  // A desktop system that no row knows behaves like a Linux one.
  if (name === 'Other' || name === 'ChromeOS') {
    flags.push(name);
    name = 'Linux';
  }
  const found = versionPattern && userAgent.match(versionPattern)?.[1];
  const version = found ? new Version(found) : null;
  flags.push(name);
  if (version) {
    flags.push(`${name}${version.getMajor()}`, name + version.getShortVersion());
  }
  for (const device of ['iPhone', 'iPad', 'iPod']) {
    if (userAgent.includes(device) || (device === 'iPad' && isMacLikeTablet)) {
      flags.push(device);
    }
  }
  const deviceType = deviceTypeOf(facts, name, flags);
  return { name, version, deviceType, flags: [...new Set([...flags, deviceType])] };
}

function deviceTypeOf(
  { userAgent, search = '', shellDevice, isSilk }: SystemFacts,
  name: string,
  flags: string[],
): DetectedSystem['deviceType'] {
  const asked = search.match(/[?&]deviceType=(Tablet|Phone)\b/)?.[1];
  if (asked) {
    return asked as 'Tablet' | 'Phone';
  }
  if (shellDevice === 'iPhone') {
    return 'Phone';
  }
  if (shellDevice === 'iPad') {
    return 'Tablet';
  }
  if (/Windows$|Linux|MacOS/.test(name)) {
    return 'Desktop';
  }
  const isTablet =
    flags.includes('iPad') ||
    name === 'RIMTablet' ||
    flags.includes('Android3') ||
    isSilk ||
    (name === 'Android' && !/mobile/i.test(userAgent));
  return isTablet ? 'Tablet' : 'Phone';
}
