import { expect, test } from 'vitest';
import { type CompositeElementLite, DomHelper, Dova, define, get } from '../../src';
import { show } from '../support/stage';

test('markup from descriptions keeps encoded values and closes no attribute early', () => {
  expect(
    DomHelper.markup({
      tag: 'a',
      cls: ['x', 'y'],
      title: 'a &amp; "b"',
      style: { marginTop: '2px' },
      cn: ['t', { tag: 'br' }],
    }),
  ).toBe('<a title="a &amp; &quot;b&quot;" class="x y" style="margin-top:2px;">t<br></a>');
});

test('children come from descriptions, nodes and lists, before or after others', () => {
  const stage = show('<i></i>');
  stage.createChild({ tag: 'b' }, stage.dom.firstChild);
  stage.appendChild([{ tag: 'u' }, document.createElement('s')]);
  stage.insertFirst({ tag: 'p', html: 'x' });
  expect(stage.dom.innerHTML.replace(/ id="[^"]*"/g, '')).toBe('<p>x</p><b></b><i></i><u></u><s></s>');
  get(stage.dom.lastChild).insertBefore(stage.dom.firstChild);
  expect(stage.dom.firstChild.tagName).toBe('S');
});

test('finding nodes around and below', () => {
  const stage = show('<ul class="list"><li>1</li><li class="on">2</li></ul>');
  const item = stage.down('.on');
  expect(item.up('.list').dom.tagName).toBe('UL');
  expect(item.up('#stage', stage)).toBe(null);
  expect(item.prev(null, true).textContent).toBe('1');
  expect(stage.selectNode('li').textContent).toBe('1');
  expect(stage.child('ul').dom.className).toBe('list');
  expect(item.is('li.on')).toBe(true);
  expect(stage.contains(item)).toBe(true);
});

test('wrapping moves a field without taking its focus', () => {
  const stage = show('<input id="in">');
  const input = get('in');
  input.focus();
  const events: string[] = [];
  stage.on('focusleave', () => events.push('leave'));
  const wrapper = input.wrap({ cls: 'w' });
  expect([document.activeElement, input.dom.parentNode]).toEqual([input.dom, wrapper.dom]);
  input.unwrap();
  expect([document.activeElement, events]).toEqual([input.dom, []]);
});

test('content with scripts runs them in turn, and one that fails stops no other', async () => {
  const errors: unknown[] = [];
  const keep = (event: ErrorEvent) => {
    errors.push(event.error.message);
    event.preventDefault();
  };
  window.addEventListener('error', keep);
  const done = await new Promise<string>((resolve) => {
    const page = window as any;
    page.ran = '';
    show('').setHtml(
      '<b>x</b><script>ran += "a"</script><script>throw new Error("no")</script><script>ran += "b"</script>',
      true,
      () => resolve(page.ran),
    );
  });
  window.removeEventListener('error', keep);
  expect([done, errors, document.getElementById('stage')?.innerHTML]).toEqual(['ab', ['no'], '<b>x</b>']);
});

test('cleaning joins texts with the blank between them', () => {
  const stage = show('');
  stage.dom.append('foo', ' bar', document.createElement('i'), '  ');
  stage.clean();
  expect(stage.dom.innerHTML).toBe('foo bar<i></i>');
});

test('syncing changes only what differs and leaves the state of the moment', () => {
  const stage = show('<div id="old" style="color:red" aria-selected="true"><b>1</b><i>2</i></div>');
  const old = get('old');
  const kept = old.dom.firstChild;
  const fresh = document.createElement('div');
  fresh.innerHTML = '<div class="new"><b>1</b><i title="t">3</i></div>';
  old.syncContent(fresh.firstChild);
  expect(stage.dom.innerHTML).toBe(
    '<div id="old" aria-selected="true" class="new"><b>1</b><i title="t">3</i></div>',
  );
  expect(old.dom.firstChild).toBe(kept);
});

test('a text takes the place of the one before, also when it is empty or a number', () => {
  const stage = show('');
  const texts = ['12', 0, '', null].map((text) => {
    stage.updateText(text);
    return stage.dom.textContent;
  });
  expect(texts).toEqual(['12', '0', '', '']);
});

test('a composite hands element calls to all of its nodes', () => {
  const stage = show('<i></i><i></i><i></i>');
  const all = stage.select('i') as CompositeElementLite & { [method: string]: (...args: any[]) => void };
  all.addCls('x');
  expect(stage.query('.x').length).toBe(3);
  all.fadeOut({ autoEnd: true });
  expect(stage.query('.x').map((node: Element) => get(node).isVisible())).toEqual([false, false, false]);
  expect(all.removeRange(0, 1, true).length).toBe(2);
  expect([all.getCount(), all.item(5), stage.dom.childNodes.length]).toEqual([1, null, 1]);

  const calls: unknown[] = [];
  const Group: any = define(null, { invoke: (name: string, args: unknown[]) => void calls.push(name, args) });
  Dova.CompositeElementLite.importElementMethods(Group);
  new Group().addCls('x');
  expect(calls).toEqual(['addCls', ['x']]);
});
