import { DateUtil } from '../../../src';
import { type Language, pick, type Random } from './choices';

/** Texts that can be typed, and what they stand for. */
export const texts: Record<string, (random: Random, language: Language) => [text: string, value: unknown]> = {
  customer(random) {
    const text = pick(random, ['Firma', 'Hotel Adler', 'X']) + random(100);
    return [text, text];
  },
  note(random) {
    const text = `call ${random(100)}`;
    return [text, text];
  },
  terms(random) {
    const text = `net${random(100)}`;
    return [text, text];
  },
  pieces(random) {
    const number = random(2000);
    return [String(number), number];
  },
  net(random, { point }) {
    const number = random(20000) / 4;
    return [String(number).replace('.', point), number];
  },
  due(random, { dates }) {
    const date = new Date(2026, random(12), 1 + random(28));
    return [DateUtil.format(date, pick(random, dates)), date];
  },
  at(random, { time }) {
    const date = new Date(2008, 0, 1, random(24), 5 * random(12));
    return [DateUtil.format(date, pick(random, [time, time, 'H:i'])), date];
  },
};

/** Texts that people only add to. */
export const prose = ['customer', 'note', 'terms'];

/** Texts that stand for nothing, and what they stand for while they are being typed. */
export const nonsense: Record<string, [text: string, ...values: unknown[]]> = {
  pieces: ['12..5', 1, 12],
  net: ['12..5', 1, 12],
  due: ['soon'],
  at: ['soon'],
  insurer: ['Nobody'],
  client: ['Nobody'],
  country: ['Nowhere'],
  urgency: ['at once'],
};
