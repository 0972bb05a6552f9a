import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container } from '../../../src';

test.each([
  ['made by it', false],
  ['made before, with a view model that was asked for', true],
])('what a view has of its own stays apart from its owner’s: %s', async (_name, isAsked) => {
  const fields = [
    { wtype: 'textfield', itemId: 'customer', bind: '{customer}' },
    { wtype: 'textfield', itemId: 'town', bind: '{town}' },
    { wtype: 'textfield', reference: 'note', value: 'none' },
    { wtype: 'component', itemId: 'text', bind: '{customer} {town} {note.value}' },
  ] as const;
  const main = new Container({
    renderTo: document.body,
    viewModel: { data: { customer: 'Ann', town: 'Ulm' } },
    items: [...fields],
  });
  const options = {
    wtype: 'container',
    viewModel: { data: { customer: 'Bob' } },
    items: [...fields],
  } as const;
  const made = isAsked ? new Container(options) : null;
  const early = made?.getViewModel()?.bind('{town}', () => {});
  const inner: any = main.add(made ?? options);
  const texts = () =>
    [main, inner].map((view: any) => {
      view.getViewModel().notify();
      return view.down('#text').el.dom.textContent;
    });
  expect(texts()).toEqual(['Ann Ulm none', 'Bob Ulm none']);
  await expect.poll(() => early?.getValue()).toBe(isAsked ? 'Ulm' : undefined);
  for (const [name, text] of [
    ['#customer', 'Cleo'],
    ['#town', 'Bonn'],
    ['[reference=note]', 'some'],
  ] as const) {
    await userEvent.fill(inner.down(name).inputEl.dom, text);
    inner.down(name).finishCheckChange();
  }
  expect(texts()).toEqual(['Ann Bonn none', 'Cleo Bonn some']);
  main.remove(inner);
  main.getViewModel().notify();
  expect(main.down('#text').el.dom.textContent).toBe('Ann Bonn none');
});
