/*
 * Drives tab panels in the browser and checks that the tabs in the bar and the cards below stay in
 * step. A test builds a panel with make, changes it by code or by real clicks and keys, and
 * compares the string that state makes of tabs and visible cards. Where the order of questions and
 * news matters, listen attaches first and its log is compared afterwards. The tests go from
 * activation and vetoes through closing, sides and sizes to saved state, bindings and cards that
 * move to another container.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  Container,
  GridPanel,
  LocalStorageProvider,
  StateManager,
  TabPanel,
  type TabPanelOptions,
} from '../../src';

/**
 * The options are spread last, so a test that gives items replaces the three default cards as a
 * whole; nothing is merged.
 */
const make = (options: Partial<TabPanelOptions> = {}): any =>
  new TabPanel({
    renderTo: document.body,
    width: 400,
    height: 200,
    items: ['A', 'B', 'C'].map((title) => ({ title, itemId: title, html: `card ${title}`, closable: true })),
    ...options,
  });

/** The tabs, the active one in capitals as all; then what people see of the cards. */
const state = (panel: any) => {
  // Active is asked before disabled, so a disabled tab that is active still shows in brackets.
  // With D disabled and E active this gives "A (D) [E]". Hidden tabs are listed like others.
  const tabs = panel.tabBar.items.items.map(({ text, active, disabled }: any) =>
    active ? `[${text}]` : disabled ? `(${text})` : text,
  );
  // A card that was never rendered counts as unseen without being asked. When no card shows, trim
  // takes the space that would be left at the end.
  const cards = panel.items.items.filter((card: any) => card.rendered && card.isVisible());
  return `${tabs.join(' ')} ${cards.map((card: any) => card.title).join(' ')}`.trim();
};
const tabOf = (panel: any, id: string) => panel.getComponent(id).tab;

/** Notes what the panel and its bar tell. */
const listen = (panel: any) => {
  // In the log "A?B" is the question before a change, "B=B" the word of the bar and "A>B" the news
  // afterwards. A dash stands for no card.
  const log: string[] = [];
  const name = (card: any) => card?.title ?? '-';
  // A handler that returns false refuses the change. Here void drops the length that push returns,
  // so listening has no say in the outcome.
  panel.on({
    beforetabchange: (_panel: any, card: any, old: any) => void log.push(`${name(old)}?${name(card)}`),
    tabchange: (_panel: any, card: any, old: any) => void log.push(`${name(old)}>${name(card)}`),
  });
  panel.tabBar.on('change', (_bar: any, tab: any, card: any) => void log.push(`${tab.text}=${name(card)}`));
  return log;
};

test('one card shows at a time, rendered when it is first wanted', () => {
  const panel = make();
  const log = listen(panel);
  expect(state(panel)).toBe('[A] B C A');
  expect(panel.getComponent('B').rendered).toBe(false);
  expect(panel.setActiveTab('B')).toBe(panel.getComponent('B'));
  panel.setActiveTab(2);
  // Showing a card directly takes the same path as setActiveTab, with the same three entries in
  // the log.
  panel.getComponent('A').show();
  // An id that fits no card changes nothing and asks nobody: the log has no entry for it.
  panel.setActiveTab('nowhere');
  expect(state(panel)).toBe('[A] B C A');
  expect(log).toEqual(['A?B', 'B=B', 'A>B', 'B?C', 'C=C', 'B>C', 'C?A', 'A=A', 'C>A']);
  // A plain config is added as a new card and activated in one go.
  panel.setActiveTab({ title: 'D' });
  expect(state(panel)).toBe('A B C [D] D');
  // A is hidden by now, so its size comes from its last layout. D, rendered just now, must get the
  // same box.
  const { width, height } = panel.getComponent('A').lastBox;
  expect(panel.getActiveTab().getSize()).toEqual({ width, height });
});

// Null means that no card opens, which differs from giving nothing, where the first one does. A
// hidden first card is passed over, though its tab still appears in the string.
test.each([
  ['nothing', {}, '[A] B C A'],
  ['an index', { activeTab: 1 }, 'A [B] C B'],
  ['an item id', { activeTab: 'C' }, 'A B [C] C'],
  ['null', { activeTab: null }, 'A B C'],
  ['a first card that is hidden', { items: [{ title: 'A', hidden: true }, { title: 'B' }] }, 'A [B] B'],
])('the card shown first is the one that %s stands for', (_what, options, expected) => {
  const panel = make(options as Partial<TabPanelOptions>);
  expect(state(panel)).toBe(expected);
  // Asking for the first card works from each of these starts, even if it is active already or was
  // hidden.
  panel.setActiveTab(0);
  expect(panel.getActiveTab()).toBe(panel.items.first());
});

test('whoever is against a change keeps card and tab as they are', () => {
  const panel = make();
  const log = listen(panel);
  const veto = (target: any, name: string) => {
    // The handle takes the refusal away after one attempt, so the next call meets its own veto and
    // not an earlier one.
    const handle = target.on(name, () => false, null, { destroyable: true });
    panel.setActiveTab('B');
    handle.destroy();
    return state(panel);
  };
  expect(veto(panel, 'beforetabchange')).toBe('[A] B C A');
  expect(veto(panel.getComponent('A'), 'beforedeactivate')).toBe('[A] B C A');
  expect(veto(panel.getComponent('B'), 'beforeactivate')).toBe('[A] B C A');
  expect(veto(panel.getComponent('B'), 'beforeshow')).toBe('[A] B C A');
  // Questions may have been noted, but an entry with "=" or ">" would mean that somebody was told
  // of a change that didn't happen.
  expect(log.filter((each) => !each.includes('?'))).toEqual([]);
});

test('a tab says what its card says, unless it was told otherwise', () => {
  const panel = make({
    items: [
      { title: 'A', iconCls: 'w-icon-add' },
      { title: 'B', tabConfig: { title: 'own', closable: true, iconAlign: 'right' } },
    ],
  });
  const [a, b] = panel.items.items;
  expect([a.tab.getIconAlign(), b.tab.getIconAlign()]).toEqual(['left', 'right']);
  // B keeps the text from its tabConfig, but takes the new icon, because tabConfig said nothing
  // about icons. A follows in both.
  for (const card of [a, b]) {
    card.setTitle(`new ${card.title}`);
    card.setIconCls('w-icon-info');
  }
  expect([a.tab.text, a.tab.iconCls, b.tab.text, b.tab.iconCls]).toEqual([
    'new A',
    'w-icon-info',
    'own',
    'w-icon-info',
  ]);
  expect([a.tab.closable, b.tab.closable]).toEqual([false, true]);
  a.setClosable(true);
  expect(a.tab.closeEl.isVisible()).toBe(true);
  b.disable();
  expect(b.tab.disabled).toBe(true);
  // Only people are kept from it.
  panel.setActiveTab(b);
  expect(b.tab.active).toBe(true);
  expect(a.ariaEl.dom.getAttribute('role')).toBe('tabpanel');
  expect(b.ariaEl.dom.getAttribute('aria-labelledby')).toBe(b.tab.id);
  expect([a, b].map(({ ariaEl }) => ariaEl.dom.getAttribute('aria-expanded'))).toEqual(['false', 'true']);
});

test('a grid as a card stays a table, within the panel of its tab', () => {
  const grid = {
    wtype: 'grid' as const,
    store: { data: [{ name: 'Ann' }] },
    columns: [{ dataIndex: 'name' }],
  };
  const panel = make({ items: [{ ...grid, title: 'People &amp; towns' }, { title: 'B' }] });
  // This grid is rendered on its own before it becomes a card, so its roles have to be put right
  // on elements that exist already.
  const late = panel.add(new GridPanel({ ...grid, title: 'Late', renderTo: document.body }));
  for (const card of [panel.items.first(), late]) {
    // The search goes upwards from the view to the nearest grid role. The card's outer element
    // must carry tabpanel instead, so the two roles need two elements.
    const parts = [card.el.dom, card.view.el.dom.closest('[role=grid]')];
    expect(parts.map((part) => part.getAttribute('role'))).toEqual(['tabpanel', 'grid']);
    expect(parts[0].getAttribute('aria-labelledby')).toBe(card.tab.id);
  }
  // The title is HTML, so "&amp;" has to reach the accessible name as a plain "&".
  expect(page.getByRole('grid', { name: 'People & towns' }).elements()).toHaveLength(1);
});

test('bindings hold for cards that nobody has seen yet', async () => {
  const panel = make({
    viewModel: { data: { count: 3 } },
    items: [{ title: 'A' }, { title: 'B', bind: { title: '{count} messages' } }],
  });
  // The bound value need not be there when the constructor returns, hence the polling. The check
  // after it makes sure that the tab got its text without the card being rendered.
  await expect.poll(() => panel.items.last().tab.text).toBe('3 messages');
  expect(panel.items.last().rendered).toBe(false);
});

test('tabs move and go with their cards, and one that is shown is always active', () => {
  // The button belongs to no card. It has to stay last while tabs are moved, added and removed
  // before it.
  const panel = make({ tabBar: { items: [{ wtype: 'button', text: '+' }] } });
  const texts = () => panel.tabBar.items.items.map(({ text }: any) => text).join('');
  expect(texts()).toBe('ABC+');
  panel.move(panel.getComponent('C'), 0);
  expect(texts()).toBe('CAB+');
  panel.move(panel.getComponent('C'), 1);
  expect(texts()).toBe('ACB+');
  panel.setActiveTab('C');
  panel.setActiveTab('B');
  // Nobody is asked when code removes a card.
  panel.on('beforetabchange', () => false);
  // C was active before B and is also its neighbour, so the panel goes there. The refusal above
  // stays in force for the destroy that follows, too.
  panel.remove('B');
  expect(state(panel)).toBe('A [C] + C');
  panel.getComponent('C').destroy();
  expect(state(panel)).toBe('[A] + A');
  // The refusal has to go before new cards come, since the first card added to an empty panel
  // becomes active.
  panel.clearListeners();
  panel.removeAll();
  expect([texts(), panel.getActiveTab()]).toEqual(['+', undefined]);
  panel.add({ title: 'X' }, { title: 'Y' });
  expect(state(panel)).toBe('[X] Y + X');
  // The card survives its removal but loses its tab; inserting it again gives it a new one.
  const kept = panel.remove(0, false);
  expect([kept.tab, kept.destroyed]).toEqual([null, false]);
  panel.insert(0, kept);
  panel.setActiveTab(kept);
  expect(state(panel)).toBe('[X] Y + X');
  // With its tab hidden a card can't take the place of another.
  panel.items.last().tab.hide();
  panel.remove(kept);
  expect(state(panel)).toBe('Y +');
});

/**
 * Clicks the real cross and appends the text of the tab that has the focus. "A [C] D E C C" thus
 * reads: tabs, visible card C, focus on C.
 */
const close = async (panel: any, id: string) => {
  await userEvent.click(tabOf(panel, id).closeEl.dom);
  const focused = panel.tabBar.items.items.find(({ hasFocus }: any) => hasFocus);
  return `${state(panel)} ${focused?.text ?? ''}`.trim();
};

test('closing a tab leads to the one before, else to a neighbour that can be used', async () => {
  const items = 'ABCDEF'.split('').map((title) => ({ title, itemId: title, closable: true }));
  const panel = make({ items, width: 800 });
  panel.setActiveTab('C');
  panel.setActiveTab('B');
  // F isn't active, so closing it leaves B open. Closing B then goes back to C, which was active
  // before it.
  expect(await close(panel, 'F')).toBe('A [B] C D E B B');
  expect(await close(panel, 'B')).toBe('A [C] D E C C');
  panel.getComponent('D').disable();
  // B, the one before C, is gone, so a neighbour is sought. D is disabled and the search goes on
  // to E, although A stands right beside C: later tabs come before earlier ones.
  expect(await close(panel, 'C')).toBe('A (D) [E] E E');
  tabOf(panel, 'A').hide();
  panel.getComponent('D').enable();
  // No tab follows E, so the search turns back and finds D, which is enabled again.
  expect(await close(panel, 'E')).toBe('A [D] D D');
  tabOf(panel, 'A').show();
  expect(await close(panel, 'D')).toBe('[A] A A');
  expect(await close(panel, 'A')).toBe('');
});

test.each([
  ['the tab', (panel: any) => tabOf(panel, 'B'), 'beforeclose'],
  ['the card', (panel: any) => panel.getComponent('B'), 'beforeclose'],
  ['the change that comes with it', (panel: any) => panel, 'beforetabchange'],
  ['the removal', (panel: any) => panel, 'beforeremove'],
])('a refusal of %s leaves everything as it was', async (_what, find, event) => {
  // B is active from the start, because closing a card in the background would bring no change of
  // tab that could be refused.
  const panel = make({ activeTab: 1 });
  const told: string[] = [];
  tabOf(panel, 'B').on('close', () => void told.push('closed'));
  const veto = find(panel).on(event, () => false, null, { destroyable: true });
  await userEvent.click(tabOf(panel, 'B').closeEl.dom);
  expect([state(panel), told]).toEqual(['A [B] C B', []]);
  // The same click without the refusal must succeed, which shows that the failed attempt left
  // nothing half done.
  veto.destroy();
  await userEvent.click(tabOf(panel, 'B').closeEl.dom);
  expect([state(panel), told]).toEqual(['A [C] C', ['closed']]);
});

test('a card may close itself as another takes its place, also when it is being closed', async () => {
  const panel = make();
  const card = panel.getComponent('A');
  // Closing A activates B, which deactivates A, whose listener then closes A a second time while
  // the first close is still under way. B must survive this.
  card.on('deactivate', () => card.close());
  await userEvent.click(tabOf(panel, 'A').closeEl.dom);
  expect(state(panel)).toBe('[B] C B');
});

test('a card that is closed by its cross finds in the record what is typed in a cell', async () => {
  const found: unknown[] = [];
  const panel = make({
    items: [
      {
        wtype: 'grid',
        title: 'Lines',
        closable: true,
        store: { fields: ['name'], data: [{ name: 'a' }] },
        columns: [{ dataIndex: 'name', editor: 'textfield' }],
        plugins: 'cellediting',
        listeners: {
          // The record is read while the closing is still a question, so the open editor must have
          // handed over its value by then. "a" plus the typed "x" gives "ax"; without that step
          // undefined would be noted.
          beforeclose: (grid: any) => void found.push(grid.getStore().getUpdatedRecords()[0]?.get('name')),
        },
      },
    ],
  });
  await userEvent.dblClick(panel.el.dom.querySelector('td'));
  await userEvent.keyboard('{End}x');
  await userEvent.click(panel.el.dom.querySelector('.w-tab-close-btn'));
  expect(found).toEqual(['ax']);
});

test('a card that is closed by its cross hears what waits for a pause in the typing', async () => {
  const told: unknown[] = [];
  // A minute is far longer than the test runs, so the values can arrive only if closing sends off
  // what is still waiting.
  const change = { buffer: 60_000, fn: (_field: unknown, value: unknown) => void told.push(value) };
  const panel = make({
    items: [
      {
        title: 'A',
        closable: true,
        items: [
          { wtype: 'textfield', listeners: { change } },
          { wtype: 'checkboxgroup', items: [{ boxLabel: 'A', name: 'a' }], listeners: { change } },
        ],
      },
    ],
  });
  // The box is ticked before the text is typed, yet the text is told first, in the order of the
  // fields. Three letters make one call.
  await userEvent.click(panel.down('checkbox').inputEl.dom);
  await userEvent.click(panel.down('textfield').inputEl.dom);
  await userEvent.keyboard('Ulm');
  await userEvent.click(panel.el.dom.querySelector('.w-tab-close-btn'));
  expect([state(panel), told]).toEqual(['', ['Ulm', { a: 'on' }]]);
});

test('the bar lies on any side, also in the header', () => {
  const panel = make({ title: 'Title', tabBarHeaderPosition: 1, headerPosition: 'top' });
  const { header, tabBar } = panel;
  expect(header.items.indexOf(tabBar)).toBe(1);
  expect(tabBar.hasCls('w-panel-header-default-tab-bar')).toBe(true);
  panel.setHeaderPosition('left');
  expect(tabBar.items.first().getActualRotation()).toBe(2);
  expect(tabBar.getWidth()).toBeLessThan(tabBar.getHeight());

  const other = make();
  // Names the sides on which the bar lies fully outside the body. An overlap gives an empty string
  // and a bar off a corner gives two names, so both would fail.
  const place = () => {
    const [bar, body] = [other.tabBar.getRegion(), other.body.getRegion()];
    return [
      bar.bottom <= body.top && 'top',
      bar.top >= body.bottom && 'bottom',
      bar.right <= body.left && 'left',
      bar.left >= body.right && 'right',
    ]
      .filter(Boolean)
      .join();
  };
  for (const side of ['left', 'bottom', 'right', 'top'] as const) {
    other.setTabPosition(side);
    expect(place()).toBe(side);
    for (const tab of other.tabBar.items.items) {
      // A range measures the text as drawn, also when it is turned, while the element's own box
      // could hide an overflow.
      const range = document.createRange();
      range.selectNodeContents(tab.btnInnerEl.dom);
      const { left, right, top, bottom } = range.getBoundingClientRect();
      const box = tab.getRegion();
      expect(left >= box.left && right <= box.right && top >= box.top && bottom <= box.bottom).toBe(true);
    }
  }
});

test('cards fill the panel whatever has happened while they were hidden', () => {
  const panel = make({ border: false });
  const sizeOf = (card: any) => [card.getWidth(), card.getHeight()];
  // A is rendered and hidden when the panel shrinks to 300 by 150, so it has to catch up when it
  // returns.
  panel.setActiveTab('B');
  panel.setSize(300, 150);
  const size = sizeOf(panel.getActiveTab());
  expect(size[0]).toBe(300);
  panel.setActiveTab('A');
  expect(sizeOf(panel.getActiveTab())).toEqual(size);
  // Without a height the panel is as high as its open card, so two paragraphs must make it grow.
  const high = new TabPanel({
    renderTo: document.body,
    width: 300,
    items: [{ html: 'a' }, { html: '<p>b</p><p>b</p>' }],
  }) as any;
  const before = high.getHeight();
  high.setActiveTab(1);
  expect(high.getHeight()).toBeGreaterThan(before);
});

test('limits of the tabs hold along their text, on whatever side they stand', () => {
  const panel: any = new TabPanel({
    renderTo: document.body,
    width: 400,
    height: 300,
    minTabWidth: 100,
    tabPosition: 'left',
    items: [{ title: 'A' }],
  });
  const { el } = panel.items.first().tab;
  // On the left and right the text runs upright, so the 100 pixels bind the height; on top they
  // bind the width. The same element is measured throughout.
  const size = () => [el.getWidth() >= 100, el.getHeight() >= 100];
  const seen = [size()];
  panel.setTabPosition('top');
  seen.push(size());
  panel.setTabPosition('right');
  seen.push(size());
  expect(seen).toEqual([
    [false, true],
    [true, false],
    [false, true],
  ]);
});

test('the active tab can be kept from one visit of the page to the next', () => {
  // The provider is shared by everything on the page, so the former one is put back in the finally
  // block.
  const provider = StateManager.getProvider();
  StateManager.setProvider(new LocalStorageProvider());
  try {
    const visit = (options: object = {}) =>
      make({ stateful: { activeTab: true, items: true }, stateId: 'tabs', saveDelay: 0, ...options });
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const first = visit();
    first.setActiveTab('C');
    // What can't be saved doesn't keep the rest from it.
    expect(warn.mock.lastCall?.[0]).toContain('"items"');
    first.destroy();
    // The new card shifts C from index 2 to 3. C is still found, so a bare index would not do as
    // the saved value.
    const second = visit({ items: [{ title: 'new' }, ...first.initialConfig.items] });
    expect(state(second)).toBe('new A B [C] C');
    // This card has no itemId, and the next visit doesn't have it. That visit starts with A and
    // not with C, so the older choice is no longer in force.
    second.setActiveTab(0);
    second.destroy();
    expect(state(visit())).toBe('[A] B C A');
    warn.mockRestore();
  } finally {
    StateManager.clear('tabs');
    StateManager.setProvider(provider);
  }
});

test('tab and card go together, whoever takes which of them away', async () => {
  const items = ['A', 'B', 'C', 'D'].map((title) => ({ title, itemId: title }));
  const panel = make({ viewModel: { data: { b: false, c: false } }, items });
  const [a, b, c, d] = panel.items.items;
  // B is hidden through its card and C through its tab; either way both halves must vanish.
  b.setBind({ hidden: '{!b}' });
  c.tab.setBind({ hidden: '{!c}' });
  const model = panel.getViewModel();
  const seen = () => {
    // Unlike state, this leaves hidden tabs out. With no tab and no card, just the space between
    // them remains.
    const tabs = panel.tabBar.items.items.filter((tab: any) => !tab.hidden).map(({ text }: any) => text);
    return `${tabs.join('')} ${panel.items.items.filter((card: any) => card.isVisible()).map((card: any) => card.title)}`;
  };
  const change = (data: object) => {
    model.set(data);
    // Delivers the bound values at once, so that the result can be read in the next statement.
    model.notify();
    return seen();
  };
  expect(change({})).toBe('AD A');
  // Nothing opens by itself.
  expect(change({ b: true, c: true })).toBe('ABCD A');
  panel.setActiveTab(b);
  expect(change({ b: false })).toBe('ACD A');
  panel.setActiveTab(c);
  expect(change({ c: false })).toBe('AD A');
  d.hide();
  a.hide();
  expect(seen()).toBe(' ');
  // No card is open now, so the first to return is opened. A comes back second and gets its tab,
  // but doesn't take over.
  d.setHidden(false);
  a.setHidden(false);
  expect(seen()).toBe('AD D');
  b.show();
  expect(seen()).toBe('ABD B');
});

test('a card that moves elsewhere can be seen there', () => {
  const panel = make();
  const [a, b, c] = panel.items.items;
  // The three cards now differ: A is rendered but hidden, B is open and C was never rendered. Each
  // must show up in the other container.
  panel.setActiveTab(b);
  const other = new Container({ renderTo: document.body, width: 300, height: 200, layout: 'fit' });
  for (const card of [a, b, c]) {
    // The cards are kept alive, because A and B go back to the panel later.
    other.removeAll(false);
    other.add(card);
    expect([card.isVisible(true), card.getXY()]).toEqual([true, other.getXY()]);
    // There is no tab that would say it.
    expect([card.header.isVisible(), card.header.getTitle().getText()]).toEqual([true, card.title]);
  }
  panel.add(a, b);
  expect(b.header.isVisible()).toBe(false);
  expect(state(panel)).toBe('[A] B A');
});
