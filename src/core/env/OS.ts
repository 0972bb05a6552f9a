import { registerName } from '../registry';
import { Version } from '../Version';
import { createFlags, enterFlag, type Flags } from './flags';

/** What the page knows about the machine it runs on. */
export interface SystemFacts {
  userAgent: string;
  platform?: string;
  /** The query of the page's address. */
  search?: string;
  /** `deviceType` as a native shell may have set it. */
  shellDevice?: string;
  /** Points that the screen feels at once; they tell an iPad from the Mac that it gives itself out as. */
  maxTouchPoints?: number;
  isSilk?: boolean;
}

export type DeviceType = 'Desktop' | 'Tablet' | 'Phone';

/** In this order, since a phone's user agent may name other systems that it is like. */
const systems = [
  { name: 'WindowsPhone', token: /Windows Phone/, version: /Windows Phone (?:OS )?([\d.]+)/ },
  { name: 'Android', token: /Android|Silk/, version: /Android ([\d.]+)/ },
  { name: 'iOS', token: /iPhone|iPad|iPod/, version: /OS (\d[\d_]*) like Mac/ },
  { name: 'RIMTablet', token: /RIM Tablet/, version: /RIM Tablet OS ([\d.]+)/ },
  { name: 'BlackBerry', token: /BlackBerry|BB10/, version: /Version\/([\d.]+)/ },
  { name: 'Windows', token: /Windows|Win32|Win64/, version: /Windows NT ([\d.]+)/ },
  { name: 'MacOS', token: /Mac OS X|Macintosh|MacIntel/, version: /Mac OS X (\d[\d_.]*)/ },
  { name: 'Linux', token: /Linux|X11|CrOS/, version: undefined },
] as const;

const devices = ['iPhone', 'iPad', 'iPod'] as const;

export type SystemName = (typeof systems)[number]['name'];
export const systemNames: readonly SystemName[] = systems.map(({ name }) => name);

export interface DetectedSystem {
  name: SystemName | 'Other';
  version: Version | null;
  device: (typeof devices)[number] | null;
  deviceType: DeviceType;
}

/** System, version and kind of device. */
export function detectSystem(facts: SystemFacts): DetectedSystem {
  const { userAgent, platform = '', maxTouchPoints = 0 } = facts;
  const system =
    systems.find(({ token }) => token.test(userAgent)) ?? systems.find(({ token }) => token.test(platform));
  // No Mac has a screen to touch, and the browsers of an iPad name neither Chrome nor Firefox.
  const isPadAsMac = system?.name === 'MacOS' && maxTouchPoints > 1 && !/Chrome|Firefox/.test(userAgent);
  if (isPadAsMac) {
    return { name: 'iOS', version: null, device: 'iPad', deviceType: deviceTypeOf(facts, 'iOS', true) };
  }
  // A desktop system that no row names behaves like Linux.
  const name = system?.name ?? (/mobile|tablet/i.test(userAgent) ? 'Other' : 'Linux');
  const version = system?.version && userAgent.match(system.version)?.[1];
  const device = (name === 'iOS' && devices.find((each) => userAgent.includes(each))) || null;
  const isTablet =
    device === 'iPad' ||
    name === 'RIMTablet' ||
    !!facts.isSilk ||
    (name === 'Android' && (/^3\b/.test(version ?? '') || !/mobile/i.test(userAgent)));
  return {
    name,
    version: version ? new Version(version) : null,
    device,
    deviceType: deviceTypeOf(facts, name, isTablet),
  };
}

/** What the address or a native shell asks for goes before what the system is. */
function deviceTypeOf(
  { search, shellDevice }: SystemFacts,
  name: DetectedSystem['name'],
  isTablet: boolean,
): DeviceType {
  const asked = new URLSearchParams(search).get('deviceType');
  if (asked === 'Tablet' || asked === 'Phone') {
    return asked;
  }
  if (shellDevice === 'iPhone' || shellDevice === 'iPad') {
    return shellDevice === 'iPad' ? 'Tablet' : 'Phone';
  }
  if (name === 'Windows' || name === 'MacOS' || name === 'Linux') {
    return 'Desktop';
  }
  return isTablet ? 'Tablet' : 'Phone';
}

/** The system and the kind of device that a page runs on; the page's own is `os` of the root namespace. */
export class OS {
  readonly is: Flags = createFlags();
  readonly name: DetectedSystem['name'];
  readonly version: Version | null;
  readonly deviceType: DeviceType;

  constructor(facts: SystemFacts) {
    const { name, version, device, deviceType } = detectSystem(facts);
    this.name = name;
    this.version = version;
    this.deviceType = deviceType;
    for (const each of systemNames) {
      this.setFlag(each, each === name);
    }
    for (const each of devices) {
      this.setFlag(each, each === device);
    }
    for (const each of ['Desktop', 'Tablet', 'Phone']) {
      this.setFlag(each, each === deviceType);
    }
    if (version) {
      this.setFlag(name + version.getMajor());
      this.setFlag(name + version.getShortVersion());
    }
  }

  setFlag(name: string, value = true): void {
    enterFlag(this.is, name, value);
  }
}

registerName('Dova.env.OS', OS);
