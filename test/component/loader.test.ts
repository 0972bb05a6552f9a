/*
 * Has components load their content through their loader and checks what they show and when their
 * mask goes. The answers come from blobs in the page itself, so a request needs no server, except
 * one that is meant to fail. Since the mask writes its message into the component's own element,
 * the text that is read may contain that message until the answer is in.
 */
import { expect, test } from 'vitest';
import { Component, Container } from '../../src';

const address = (text: string) => URL.createObjectURL(new Blob([text]));
/**
 * The address of a blob works only exactly as it was given out, so no parameter against caching
 * may be appended.
 */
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
  // The same answer text is treated differently by each renderer: taken as markup, filled into the
  // template as JSON, or read as a list of configs whose components show "one" and "two" in a row.
  const target = new Container({
    renderTo: document.body,
    ...config,
    loader: { url: address(text), renderer, loadMask: true, ajaxOptions },
  });
  target.loader.load();
  expect(target.isMasked()).toBe(true);
  // Taking out the message leaves an empty text while the request is under way, which equals none
  // of the expected ones, so the poll waits for the content.
  await expect.poll(() => target.el.dom.textContent.replace('Loading...', '')).toBe(shown);
  expect(target.isMasked()).toBe(false);
});

test('what is masked before there is anything to cover is masked once it is there', async () => {
  const target = new Component({
    renderTo: document.body,
    loader: { url: address('text'), autoLoad: true, loadMask: true, ajaxOptions },
  });
  expect(target.isMasked()).toBe(true);
  await expect.poll(() => target.el.dom.textContent).toBe('text');
  expect(target.isMasked()).toBe(false);

  const [masked, unmasked] = [new Component({ width: 50 }), new Component({ width: 50 })];
  masked.mask('Wait');
  unmasked.mask('Wait');
  unmasked.unmask();
  // Neither was rendered when it was masked. Rendering must make up for the mask that still holds
  // and forget the one that was taken back.
  const shown = [masked, unmasked].map((each) => {
    each.render(document.body);
    return [each.el.dom.textContent, each.isMasked()];
  });
  expect(shown).toEqual([
    ['Wait', true],
    ['', false],
  ]);
  masked.unmask();
  expect([masked.el.dom.textContent, masked.isMasked()]).toEqual(['', false]);
});

test('a component that goes takes its loader along', () => {
  const target = new Component({
    renderTo: document.body,
    loader: { url: address('x'), autoLoad: true, ajaxOptions },
  });
  // Kept before the component goes, while its request may still be open.
  const { loader } = target;
  target.destroy();
  expect(loader.destroyed).toBe(true);
});

test('the answer to the last request is shown, whichever comes first or fails', async () => {
  const target = new Component({ renderTo: document.body, loader: { loadMask: true, ajaxOptions } });
  const { loader } = target;
  for (const former of [address('former'), '/test-server/missing']) {
    // Two requests in a row without waiting. The answer or failure of the first must neither
    // replace the text of the second nor open the mask too early.
    loader.load({ url: former });
    loader.load({ url: address('last') });
    await expect.poll(() => target.isMasked()).toBe(false);
    expect(target.el.dom.textContent).toBe('last');
    // Emptied so that the second round can't pass on the text of the first.
    target.setHtml('');
  }
});
