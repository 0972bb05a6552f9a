import { expect, test } from 'vitest';
import { Component, Container } from '../../src';

const address = (text: string) => URL.createObjectURL(new Blob([text]));
const ajaxOptions = { disableCaching: false };

test.each([
  ['html', {}, '<b>text</b>', 'text'],
  ['data', { tpl: 'Hello {name}' }, '{"name": "Ada"}', 'Hello Ada'],
  [
    'component',
    {},
    '[{"wtype": "component", "html": "one"}, {"wtype": "component", "html": "two"}]',
    'onetwo',
  ],
])('a component fills itself from an address with %s', async (renderer, config, text, shown) => {
  const target = new Container({
    renderTo: document.body,
    ...config,
    loader: { url: address(text), renderer, loadMask: true, ajaxOptions },
  });
  target.loader.load();
  expect(target.isMasked()).toBe(true);
  await expect.poll(() => target.el.dom.textContent.replace('Loading...', '')).toBe(shown);
  expect(target.isMasked()).toBe(false);
});

test('a component that goes takes its loader along', () => {
  const target = new Component({
    renderTo: document.body,
    loader: { url: address('x'), autoLoad: true, ajaxOptions },
  });
  const { loader } = target;
  target.destroy();
  expect(loader.destroyed).toBe(true);
});
