/*
 * Checks how the browser, the system and the device are told from a user agent, and what becomes
 * of that on the root namespace. The first tests hand made-up facts to the detectors, so their
 * results don't depend on the machine. The later ones read what was detected for the running page,
 * and so need a desktop Linux. The last one adds a feature test to a shared list and starts the
 * detection again.
 */
import { expect, test } from 'vitest';
import { server } from 'vitest/browser';
import { browser, Dova, os, supports } from '../../src/core';
import { Browser, detectBrowser } from '../../src/core/env/Browser';
import { feature } from '../../src/core/env/features';
import { detectSystem, OS } from '../../src/core/env/OS';
import { inChromium } from '../support/browser';

const webKit = 'AppleWebKit/605.1.15 (KHTML, like Gecko)';
const blink = 'AppleWebKit/537.36 (KHTML, like Gecko)';
/**
 * The same text as a Mac sends; only the touch points given beside it make it a tablet.
 */
const iPad = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)';

/** User agents as browsers send them, with the points that their screens feel. */
test.each([
  ['Chrome 130 WebKit, Linux Desktop', `(X11; Linux x86_64) ${blink} Chrome/130.0.0.0 Safari/537.36`],
  ['Chrome 130 WebKit, Linux Desktop', `(X11; CrOS x86_64 14541) ${blink} Chrome/130.0.0.0 Safari/537.36`],
  [
    'Chrome 130 WebKit, Windows Desktop',
    `(Windows NT 10.0; Win64; x64) ${blink} Chrome/130.0.0.0 Safari/537.36 Edg/130.0.0.0`,
    10,
  ],
  [
    'Opera 115 WebKit, Windows Desktop',
    `(Windows NT 10.0) ${blink} Chrome/130.0.0.0 Safari/537.36 OPR/115.0.0.0`,
  ],
  ['Opera 130 WebKit, Windows Desktop', `(Windows NT 10.0) ${blink} Chrome/130.0.0.0 Safari/537.36 OPR`],
  ['Firefox 133 Gecko, Windows Desktop', '(Windows NT 10.0; rv:133.0) Gecko/20100101 Firefox/133.0'],
  [
    'Safari 18 WebKit, MacOS Desktop',
    `(Macintosh; Intel Mac OS X 10_15_7) ${webKit} Version/18.1 Safari/605.1.15`,
  ],
  ['Edge 18 WebKit, Windows Desktop', `(Windows NT 10.0) ${blink} Chrome/64.0 Safari/537.36 Edge/18.17763`],
  ['IE 11 Trident, Windows Desktop', '(Windows NT 10.0; Trident/7.0; rv:11.0) like Gecko'],
  [
    'Safari 18 WebKit, iOS Tablet',
    `(Macintosh; Intel Mac OS X 10_15_7) ${webKit} Version/18.1 Safari/605.1.15`,
    5,
  ],
  [
    'Safari 17 WebKit, iOS Phone',
    `(iPhone; CPU iPhone OS 17_1 like Mac OS X) ${webKit} Version/17.1 Mobile/15E148 Safari/604.1`,
  ],
  [
    'ChromeiOS 130 WebKit, iOS Tablet',
    `(iPad; CPU OS 17_1 like Mac OS X) ${webKit} CriOS/130.0 Mobile/15E148`,
  ],
  [
    'FirefoxiOS 133 WebKit, iOS Phone',
    `(iPhone; CPU iPhone OS 17_1 like Mac OS X) ${webKit} FxiOS/133.0 Mobile/15E148 Safari/605.1.15`,
  ],
  [
    'Safari  WebKit, iOS Phone',
    `(iPhone; CPU iPhone OS 17_1 like Mac OS X) ${webKit} Mobile/15E148 [FBAN/FBIOS]`,
  ],
  [
    'ChromeMobile 130 WebKit, Android Phone',
    `(Linux; Android 14) ${blink} Chrome/130.0.0.0 Mobile Safari/537.36`,
  ],
  ['ChromeMobile 130 WebKit, Android Tablet', `(Linux; Android 14) ${blink} Chrome/130.0.0.0 Safari/537.36`],
  [
    'ChromeMobile 130 WebKit, Android Phone',
    `(Linux; Android 8.0.0; Build/OPR6.170623; wv) ${blink} Version/4.0 Chrome/130.0 Mobile Safari/537.36`,
  ],
  ['Firefox 133 Gecko, Android Phone', '(Android 14; Mobile; rv:133.0) Gecko/133.0 Firefox/133.0'],
  ['Other  Other, Linux Desktop', '(Haiku)'],
])('%s is told from "%s"', (expected, text, maxTouchPoints = 0) => {
  // Look-alikes decide the order of the checks: `Edg/` still counts as Chrome, `OPR` without a
  // number takes Chrome's 130, and the build name `OPR6.170623` must not pass for Opera.
  const userAgent = `Mozilla/5.0 ${text}`;
  const { name, major, engineName } = detectBrowser(userAgent);
  // The Macintosh text appears twice in the table: with 0 touch points it is a desktop, with 5 an
  // iOS tablet. Touch alone isn't enough, as Windows with 10 points stays a desktop.
  const system = detectSystem({ userAgent, maxTouchPoints });
  // An unknown version leaves `major` empty, hence the two spaces in a row in some expected texts.
  expect(`${name} ${major} ${engineName}, ${system.name} ${system.deviceType}`).toBe(expected);
});

test('the kind of device can be asked for by the address, then by a native shell', () => {
  const windows = { userAgent: 'Windows NT 10.0', platform: 'Win32' };
  // The address wins over the shell, so the first is a Tablet in spite of `iPhone`. `Fridge` is no
  // known kind and is passed over, which lets the shell's iPhone make the second a Phone.
  expect(
    [
      { ...windows, search: '?a=1&deviceType=Tablet', shellDevice: 'iPhone' },
      { ...windows, search: '?deviceType=Fridge', shellDevice: 'iPhone' },
      { ...windows, shellDevice: 'iPad' },
    ].map((facts) => detectSystem(facts).deviceType),
  ).toEqual(['Tablet', 'Phone', 'Tablet']);
});

test('flags follow the document mode, under both spellings', () => {
  // The user agent speaks of version 11, but the document mode of 8 decides the version flags.
  const old = new Browser('Mozilla/5.0 (Windows NT 10.0; Trident/7.0; rv:11.0) like Gecko', false, {
    documentMode: 8,
  });
  const names = ['IE8', 'ie8', 'IE8m', 'IE9m', 'IE7p', 'IE8p', 'IE9p', 'IE11', 'IE7m', 'toString'];
  // With version 8, a trailing `m` holds for 8 and above and `p` for 8 and below, so `IE9m` and
  // `IE7p` are true, `IE7m` and `IE9p` false. `toString` shows that a name inherited by every
  // object is not taken for a flag.
  expect(names.filter((name) => old.is(name))).toEqual(['IE8', 'ie8', 'IE8m', 'IE9m', 'IE7p', 'IE8p']);
  // `is` is both a function and the holder of the flags. The engine's flag still follows the user
  // agent, not the document mode.
  expect([old.identity, old.is.IE9p, old.is.Trident7]).toEqual(['IE8Quirks', false, true]);
  const pad = new OS({ userAgent: iPad, maxTouchPoints: 5 });
  // Being an iPad excludes `MacOS`, though the user agent names a Macintosh.
  expect([pad.is('iPad'), pad.is.tablet, pad.is.iOS, pad.is.MacOS]).toEqual([true, true, true, false]);
});

test('this page runs in a browser of today on a desktop, and says so on the root namespace', () => {
  const isFirefox = server.browser === 'firefox';
  expect([Dova.isChrome, Dova.isWebKit, Dova.isGecko]).toEqual([inChromium, !isFirefox, isFirefox]);
  expect([Dova.isStrict, Dova.isLinux, Dova.is.Linux]).toEqual(Array(3).fill(true));
  // Theme scripts hand them on as a `compatibility`, where only false counts.
  expect([Dova.isIE, Dova.isIE8, Dova.isIE10m, Dova.isEdge, Dova.isMac]).toEqual(Array(5).fill(false));
  // The version of a browser that isn't the running one is 0, so it can be compared as a number.
  expect([Dova.chromeVersion, Dova.ieVersion]).toEqual([inChromium ? browser.major : 0, 0]);
  expect(Dova.versions[browser.name]).toBe(browser.version);
  expect([os.deviceType, Dova.platformTags.desktop, Dova.platformTags.modern]).toEqual([
    'Desktop',
    true,
    false,
  ]);
});

test('features are tested once more on demand, with the tests of the application', () => {
  expect([
    supports.PointerEvents,
    supports.CSS3BorderRadius,
    supports.Direct2DBug,
    'none' in supports,
  ]).toEqual([true, true, false, false]);
  // A new entry has no effect until `detect` runs. What its `fn` returns is kept as it is, here 42
  // and not true.
  feature.tests.push({ name: 'Answer', fn: () => 42 });
  feature.detect();
  expect(Dova.supports.Answer).toBe(42);
});
