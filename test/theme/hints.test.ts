/*
 * Compares the computed style of a placeholder with that of the input around it, under the Osprey
 * style sheet.
 */
import { expect, test } from 'vitest';
import { TextField } from '../../src';
import { inWebKit } from '../support/browser';
import '../../theme/osprey/index.scss';

// WebKit doesn't tell of the style of hints.
test.skipIf(inWebKit)('a hint in an empty field is as thin as a value, and paler', () => {
  const { dom } = new TextField({ renderTo: document.body, emptyText: 'Customer' }).inputEl;
  const value = getComputedStyle(dom);
  const hint = getComputedStyle(dom, '::placeholder');
  // Takes the first number of the colour, its red part, as a measure; higher is paler.
  const lightness = ({ color }: CSSStyleDeclaration) => Number(color.match(/\d+/)?.[0]);
  expect(hint.fontWeight).toBe(value.fontWeight);
  expect(lightness(hint)).toBeGreaterThan(lightness(value) + 50);
});
