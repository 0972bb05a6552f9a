import { define } from '../../core/class/define';
import { Generator } from './Generator';

/** A number of 64 bits, in halves. */
interface Halves {
  lo: number;
  hi: number;
}

const twoTo32 = 0x1_0000_0000;
const template = 'xxxxxxxx-xxxx-4xxx-Rxxx-xMxxxxxxxxxx';

const split = (value: number | Halves): Halves => {
  if (typeof value !== 'number') {
    return { ...value };
  }
  const hi = Math.floor(value / twoTo32);
  return { lo: Math.floor(value - hi * twoTo32), hi };
};

/** The time as such ids have it: steps of 100 ns since 15 October 1582. */
const timeNow = () => (Date.now() + 12_219_292_800_000) * 10_000;

const hex = (value: number, digits: number) => value.toString(16).slice(-digits).padStart(digits, '0');

/** Makes ids that are unique everywhere: random ones, or with `version` 1 ones that count up. */
export class Uuid extends Generator {
  /** One for everybody. */
  static Global: Uuid;

  static {
    define(this, 'Dova.data.identifier.Uuid', {
      alias: 'data.identifier.uuid',
      isUnique: true,
      clone: null,
    });
    this.Global = new this({ id: 'uuid' });
  }

  override construct(config: any = {}): void {
    const { version: _version, salt: _salt, timestamp: _timestamp, clockSeq: _clockSeq, ...options } = config;
    super.construct(options);
    this.reconfigure(config);
  }

  reconfigure({ version, salt, timestamp, clockSeq }: any): void {
    if (version === 1) {
      const [lo = 0, hi = 0, random = 0] = crypto.getRandomValues(new Uint32Array(3));
      this.generate = Uuid.createSequential(salt ?? { lo, hi }, timestamp ?? timeNow(), clockSeq ?? random);
    } else {
      this.generate = Uuid.createRandom();
    }
  }

  static createRandom(): () => string {
    return () => {
      const random = crypto.getRandomValues(new Uint8Array(template.length));
      return template.replace(/[xRM]/g, (place, index: number) => {
        const digit = (random[index] as number) & 15;
        return (place === 'x' ? digit : place === 'R' ? (digit & 3) | 8 : digit | 1).toString(16);
      });
    };
  }

  static createSequential(salt: number | Halves, timestamp: number | Halves, clockSeq: number): () => string {
    const own = split(salt);
    const time = split(timestamp);
    const sequence = hex(128 | ((clockSeq >>> 8) & 63), 2) + hex(clockSeq & 255, 2);
    const node = hex((own.hi | 256) >>> 0, 4) + hex(own.lo, 8);
    return () => {
      const version = ((time.hi >>> 16) & 4095) | 4096;
      const id = [hex(time.lo, 8), hex(time.hi & 65535, 4), hex(version, 4), sequence, node].join('-');
      time.lo++;
      if (time.lo >= twoTo32) {
        time.lo = 0;
        time.hi++;
      }
      return id;
    };
  }
}
