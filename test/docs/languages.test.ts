import { expect, test } from 'vitest';
import guide from '../../docs/languages.md?raw';
import german from '../../locale/de';
import { applyLocale, DateField, DateUtil, define, Format, PagingToolbar, Viewport } from '../../src';

/** Runs the blocks of code under a heading. */
function run(heading: string): void {
  const [, section = ''] = guide.split(`\n## ${heading}\n`);
  const [chapter = ''] = section.split('\n## ');
  const code = [...chapter.matchAll(/```ts\n(.*?)```/gs)].map(([, block]) => block).join('\n');
  const script = code.replace(/^import .*$/gm, '').replace(': Locale', '');
  new Function('define', 'applyLocale', 'german', script)(define, applyLocale, german);
}

test('the guide knows what the letters of dates write', () => {
  const rows = [...guide.matchAll(/^\| (`\w`.*?) +\| (.*?) +\|$/gm)];
  expect(rows.length).toBeGreaterThan(5);
  const date = new Date(2026, 2, 3, 8, 5, 9);
  for (const [, letters = '', texts] of rows) {
    expect(DateUtil.format(date, letters.replaceAll('`', '').replaceAll(' ', ', '))).toBe(texts);
  }
});

test('the guide replaces texts, varies a language and makes one', () => {
  run('Other words');
  expect(new PagingToolbar().emptyMsg).toBe('There are no orders');

  run('A variety of a language');
  expect([Format.currency(1234.5), DateUtil.dayNames[0]]).toEqual(['CHF 1’234.50', 'Sonntag']);

  run('A language of your own');
  const day = new Date(2024, 3, 5);
  expect(DateUtil.format(day, 'l j F')).toBe('freed 5 april');
  expect(new DateField().parseDate('5/4/24')).toEqual(day);
  expect(new PagingToolbar().nextText).toBe('Folgjende side');
});

test('the guide changes the language of a page that is open', async () => {
  const [, change = ''] = guide.match(/```ts\n(const \{ default: german.*?)```/s) ?? [];
  const createScreen = () => new PagingToolbar({ store: { fields: ['id'] } });
  const screen: Viewport = await new Function(
    ...['pack', 'applyLocale', 'Viewport', 'createScreen'],
    `return (async () => {
      let viewport = new Viewport({ items: [createScreen()] });
      ${change.replace("import('dova/locale/de')", 'pack')}
      return viewport;
    })()`,
  )({ default: german }, applyLocale, Viewport, createScreen);
  expect(screen.el.dom.textContent).toContain('Seite');
});
