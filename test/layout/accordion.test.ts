/*
 * Checks an accordion in a real document: which panels are open, how high they are, and what
 * expanding, collapsing, moving, hiding and vetoes do to the others. Most views are built from
 * single letters at 200x300, and their state is read back as a line such as 'a* b c', where the
 * star marks what isn't collapsed. The steps within a test build on each other, so an expectation
 * depends on the panels that the earlier steps left open.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Panel } from '../../src';
import { outline } from '../support/outline';

/** An accordion of panels named by letters; a capital one says that it isn't collapsed. */
function makeAccordion(names: string, layout: object = {}, config: object = {}): any {
  // Capitals sort before 'a', so 'B' gets collapsed: false, while 'b' gets no setting at all and
  // leaves the choice to the layout.
  return new Panel({
    renderTo: document.body,
    width: 200,
    height: 300,
    border: false,
    layout: { type: 'accordion', animate: false, ...layout },
    items: [...names].map((name) => ({
      itemId: name,
      title: name,
      html: `Text of ${name}`,
      ...(name < 'a' ? { collapsed: false } : {}),
    })),
    ...config,
  } as never);
}

/** The panels in their order, the open ones marked. */
const look = (view: any) =>
  view.items.items.map(({ itemId, collapsed }: any) => itemId + (collapsed ? '' : '*')).join(' ');
const panel = (view: any, name: string) => view.items.get(name);

test('one panel is open and has the height that the headers leave', () => {
  const view = makeAccordion('abc');
  // b is collapsed here, so its height is that of a header. With headers of 30, the open panel
  // would get 300 - 2 * 30 = 240.
  const header = panel(view, 'b').getHeight();
  expect(look(view)).toBe('a* b c');
  const boxes = () =>
    outline(view)
      .split('\n')
      .filter((line) => /^[abc] /.test(line));
  const open = 300 - 2 * header;
  expect(boxes()).toEqual([
    `a 0,0 200x${open}`,
    `b 0,${open} 200x${header}`,
    `c 0,${open + header} 200x${header}`,
  ]);
  panel(view, 'c').expand();
  expect(look(view)).toBe('a b c*');
  expect(boxes()[2]).toBe(`c 0,${2 * header} 200x${open}`);
  // Nothing follows c, so the panel before it opens instead.
  panel(view, 'c').collapse();
  expect(look(view)).toBe('a b* c');
  // Collapsed ones must not take a share when they are moved.
  view.insert(0, panel(view, 'c'));
  expect(boxes()).toEqual([
    `c 0,0 200x${header}`,
    `a 0,${header} 200x${header}`,
    `b 0,${2 * header} 200x${open}`,
  ]);
  expect(look(makeAccordion('aBc'))).toBe('a B* c');
});

test('panels that come, go and hide leave one open; one that has left changes nothing', () => {
  const view = makeAccordion('abc');
  // Even without a title it gets a header, or nobody could open it.
  view.add({ itemId: 'd', html: 'No title' });
  expect([look(view), panel(view, 'd').header.isHeader]).toEqual(['a* b c d', true]);
  const a = panel(view, 'a');
  view.remove(a, false);
  expect(look(view)).toBe('b* c d');
  // a lives on outside the view. If the layout still listened to it, showing it could close b.
  a.hide();
  a.show();
  expect(look(view)).toBe('b* c d');
  view.add(a);
  expect(look(view)).toBe('b* c d a');
  // A hidden panel keeps its open state, so b and c are both marked until b returns and c closes.
  panel(view, 'b').hide();
  expect(look(view)).toBe('b* c* d a');
  panel(view, 'b').show();
  expect(look(view)).toBe('b* c d a');
  view.items.each((item: any) => void item.hide());
  panel(view, 'd').show();
  expect(panel(view, 'd').collapsed).toBe(false);
  view.items.each((item: any) => void item.show());
  panel(view, 'b').expand();
  for (const name of 'cda') {
    view.remove(name);
  }
  // b is alone now, and with no other to take its place it stays open.
  panel(view, 'b').collapse();
  expect(look(view)).toBe('b*');
  a.destroy();
});

test('in place of an open panel that hides or goes, the next one opens that may', () => {
  const view = makeAccordion('abcd');
  panel(view, 'b').on('beforeexpand', () => false);
  panel(view, 'a').hide();
  expect(look(view)).toBe('a* b c* d');
  // a is hidden and b refuses, so d is the next one that may open.
  view.remove('c');
  expect(look(view)).toBe('a* b d*');
  // One that hides before anybody has seen it is open when it comes.
  const later = makeAccordion('aBc', {}, { renderTo: null });
  panel(later, 'B').hide();
  later.render(document.body);
  expect(look(later)).toBe('a* B* c');
  panel(later, 'B').show();
  expect(look(later)).toBe('a B* c');
});

test('the veto of either panel leaves all as it was', () => {
  const view = makeAccordion('abc');
  panel(view, 'a').on('beforecollapse', () => false);
  // Opening b requires closing a, and as a refuses, b must not open either.
  panel(view, 'b').expand();
  expect(look(view)).toBe('a* b c');
  const other = makeAccordion('ab');
  panel(other, 'b').on('beforeexpand', () => false);
  panel(other, 'a').collapse();
  expect(look(other)).toBe('a* b');
  // The second try shows that the refused first one has not left the layout in the middle of its
  // work.
  panel(other, 'a').collapse();
  expect([other.layout.processing, look(other)]).toEqual([false, 'a* b']);
});

test('several may be open, or the open one on top; what is no panel stands between them', () => {
  // With multi, c starts open although it has no setting of its own, unlike the c of 'aBc' above.
  const several = makeAccordion('ABc', { multi: true });
  expect(look(several)).toBe('A* B* c*');
  panel(several, 'c').collapse();
  expect(panel(several, 'A').getHeight()).toBe(panel(several, 'B').getHeight());
  panel(several, 'A').collapse();
  expect(look(several)).toBe('A B* c');
  // One has to stay open even with multi, so closing the last open panel opens its neighbor c.
  panel(several, 'B').collapse();
  expect(look(several)).toBe('A B c*');
  const topped = makeAccordion('abc', { activeOnTop: true });
  panel(topped, 'b').expand();
  expect(look(topped)).toBe('b* a c');
  const mixed = makeAccordion('ab');
  mixed.insert(1, { wtype: 'component', itemId: 'x', html: 'x', height: 20 });
  mixed.insert(1, { wtype: 'panel', itemId: 'y', header: false, html: 'y' });
  // Opening b closes a, but neither the plain component x nor y, which has no header to open it
  // by.
  panel(mixed, 'b').expand();
  expect(look(mixed)).toBe('a y* x* b*');
});

test('titles are tabs with keys of their own, and what moves does so visibly', async () => {
  const view = makeAccordion('abc', { animate: true });
  const title = (name: string) => panel(view, name).header.getTitle().el;
  const open = panel(view, 'a').getHeight();
  title('a').focus();
  await userEvent.keyboard('{ArrowUp}');
  expect(document.activeElement).toBe(title('c').dom);
  // The focus goes round: up from a leads to c, and two steps down lead past a to b.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  expect([look(view), title('b').getAttribute('aria-expanded')]).toEqual(['a b* c', 'true']);
  // The state has changed already while the height is still growing, which is why the final height
  // is polled.
  expect(panel(view, 'b').el.getHeight()).toBeLessThan(open);
  await expect.poll(() => panel(view, 'b').el.getHeight()).toBe(open);
  await userEvent.click(title('c').dom);
  expect(look(view)).toBe('a b c*');
  await expect.poll(() => panel(view, 'c').el.getHeight()).toBe(open);
  // A new size of the container applies without animation, so the height can be read at once.
  view.setHeight(400);
  expect(panel(view, 'c').el.getHeight()).toBe(open + 100);
});

test('panels make room for a tool bar at once, though they move when they are toggled', () => {
  const view = makeAccordion('ab', { animate: true });
  view.addDocked({ wtype: 'toolbar', dock: 'top', items: [{ text: 'New' }] });
  const bottom = (component: any) => component.el.dom.getBoundingClientRect().bottom;
  expect(bottom(panel(view, 'b'))).toBe(bottom(view));
});

test('panels that come from another layout can be opened, and leave as they came', async () => {
  const view: any = new Panel({
    renderTo: document.body,
    width: 200,
    height: 300,
    border: false,
    layout: { type: 'vbox', align: 'stretch' },
    items: ['a', 'b', 'c'].map((itemId) => ({
      itemId,
      title: itemId === 'c' ? undefined : itemId,
      html: itemId,
    })),
  });
  const before = outline(view);
  view.setLayout({ type: 'accordion', animate: false });
  expect(look(view)).toBe('a* b c');
  const title = (name: string) => panel(view, name).header.getTitle().el.dom;
  await userEvent.click(title('b'));
  expect([look(view), title('b').getAttribute('role')]).toEqual(['a b* c', 'tab']);
  // c came without a title, yet the keys reach its header and open it.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(look(view)).toBe('a b c*');
  expect(panel(view, 'c').getHeight()).toBe(300 - 2 * panel(view, 'a').getHeight());
  view.setLayout({ type: 'vbox', align: 'stretch' });
  expect(outline(view)).toBe(before);
  // The click must change nothing now: in the vbox all three stay open, and the title is no tab
  // any more.
  await userEvent.click(title('b'));
  expect([look(view), title('b').getAttribute('role')]).toEqual(['a* b* c*', 'presentation']);
});
