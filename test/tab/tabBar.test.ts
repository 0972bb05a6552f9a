import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Button, resumeLayouts, suspendLayouts, Tab, TabBar, type TabBarOptions, TabPanel } from '../../src';

const make = (options: Partial<TabBarOptions> = {}, names = 'ABCD'): any =>
  new TabBar({
    renderTo: document.body,
    width: 600,
    items: names.split('').map((text) => ({ text, itemId: text, closable: false })),
    ...options,
  });

/** Whether all of a tab can be seen. */
const isWhole = ({ tabBar, el }: any) => {
  const [view, box] = [tabBar.layout.innerCt.getRegion(), el.getRegion()];
  return box.left >= view.left - 1 && box.right <= view.right + 1;
};

const activeOf = (bar: any) => bar.activeTab?.text;
/** The tab with the focus, the active one, and those that the Tab key reaches. */
const state = (bar: any) => {
  const tabs: any[] = bar.items.items;
  const stops = tabs.filter(({ el }) => el.dom.getAttribute('tabindex') === '0').map(({ text }) => text);
  return `${tabs.find(({ hasFocus }) => hasFocus)?.text ?? '-'} ${activeOf(bar) ?? '-'} ${stops.join('')}`;
};

test('keys lead from tab to tab, which show at once or when they are told to', async () => {
  new Button({ renderTo: document.body, text: 'before' }).focus();
  const bar = make();
  bar.setActiveTab(bar.getComponent('B'), true);
  bar.getComponent('C').disable();
  const steps: [string, string][] = [
    ['{Tab}', 'B B B'],
    ['{ArrowRight}', 'D D D'],
    ['{ArrowDown}', 'A A A'],
    ['{ArrowLeft}', 'D D D'],
    ['{Shift>}{Tab}{/Shift}', '- D D'],
    ['{Tab}', 'D D D'],
  ];
  for (const [keys, expected] of steps) {
    await userEvent.keyboard(keys);
    expect([keys, state(bar)]).toEqual([keys, expected]);
  }
  bar.setActivateOnFocus(false);
  await userEvent.keyboard('{ArrowLeft}');
  expect(state(bar)).toBe('B D B');
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(state(bar)).toBe('- D D');
  await userEvent.keyboard('{Tab}{ArrowRight}{Enter}');
  expect(activeOf(bar)).toBe('A');
  await userEvent.keyboard('{ArrowRight} ');
  expect(activeOf(bar)).toBe('B');
});

test('clicks activate tabs that are enabled, and tell so once', async () => {
  const bar = make();
  const log: string[] = [];
  bar.on('change', (_bar: any, tab: any) => void log.push(tab.text));
  for (const tab of bar.items.items) {
    tab.on({
      activate: () => void log.push(`+${tab.text}`),
      deactivate: () => void log.push(`-${tab.text}`),
    });
  }
  bar.getComponent('B').disable();
  for (const id of ['A', 'B', 'A', 'C']) {
    await userEvent.click(bar.getComponent(id).el.dom, { force: true });
  }
  expect(log).toEqual(['+A', 'A', '-A', '+C', 'C']);
  const selected = bar.items.items.map(({ el }: any) => el.dom.getAttribute('aria-selected'));
  expect(selected).toEqual(['false', 'false', 'true', 'false']);
});

test('a disabled panel lets nobody change tabs, and afterwards all is as before', async () => {
  const panel = new TabPanel({
    renderTo: document.body,
    width: 400,
    height: 100,
    activeTab: 1,
    items: [{ title: 'A' }, { title: 'B' }, { title: 'C', disabled: true }],
  }) as any;
  const bar = panel.tabBar;
  panel.disable();
  expect(bar.items.items.map(({ disabled }: any) => disabled)).toEqual([true, true, true]);
  bar.doActivateTab(bar.items.first());
  expect(activeOf(bar)).toBe('B');
  panel.enable();
  expect(bar.items.items.map(({ disabled }: any) => disabled)).toEqual([false, false, true]);
  expect(state(bar)).toBe('- B B');
});

test('a tab can be closed by its button or the Delete key, as long as it is closable', async () => {
  const panel = new TabPanel({
    renderTo: document.body,
    width: 400,
    height: 100,
    items: ['A', 'B', 'C'].map((title) => ({ title })),
  }) as any;
  const { tabBar } = panel;
  const texts = () => tabBar.items.items.map(({ text }: any) => text).join('');
  const tab = panel.items.first().tab;
  tab.focus();
  await userEvent.keyboard('{Delete}');
  expect(texts()).toBe('ABC');
  tab.closeText = 'gone for good';
  tab.setClosable();
  expect([tab.closeEl.dom.textContent, panel.items.first().closable]).toEqual(['gone for good', true]);
  tab.setClosable(false);
  expect(tab.el.dom.querySelector('.w-tab-close-btn')).toBe(null);
  tab.setClosable(true);
  await userEvent.keyboard('{Delete}');
  expect([texts(), state(tabBar)]).toEqual(['BC', 'B B B']);
  panel.items.last().tab.setClosable(true);
  await userEvent.hover(panel.items.last().tab.closeEl.dom);
  expect(panel.items.last().tab.closeEl.hasCls('w-tab-close-btn-over')).toBe(true);
  await userEvent.click(panel.items.last().tab.closeEl.dom);
  expect([texts(), state(tabBar)]).toEqual(['B', 'B B B']);
});

test('the focus goes on in the page when the last tab is closed', async () => {
  const panel = new TabPanel({ renderTo: document.body, items: [{ title: 'A', closable: true }] });
  const button = new Button({ renderTo: document.body, text: 'After' });
  panel.items.first().tab.focus();
  await userEvent.keyboard('{Delete}{Tab}');
  expect([panel.items.length, button.hasFocus]).toEqual([0, true]);
});

test('the active tab is scrolled into view, and arrows scroll without activating', async () => {
  const bar = make({ width: 150 }, 'ABCDEFGH');
  const isInView = (id: string) => isWhole(bar.getComponent(id));
  expect([isInView('A'), isInView('H')]).toEqual([true, false]);
  bar.setActiveTab(bar.getComponent('F'));
  expect([isInView('A'), isInView('F')]).toEqual([false, true]);
  bar.ensureTabVisible(0);
  bar.getComponent('F').setText('FF');
  expect(isInView('F')).toBe(true);
  await userEvent.click(bar.el.dom.querySelector('.w-box-scroller-left'));
  expect(activeOf(bar)).toBe('FF');
  suspendLayouts();
  const late = bar.insert(5, { text: 'late', itemId: 'late' });
  bar.setActiveTab(late);
  resumeLayouts(true);
  expect(isInView('late')).toBe(true);
  bar.setWidth(500);
  bar.setWidth(120);
  expect(isInView('late')).toBe(true);
});

test('the active tab is whole though its title comes later', () => {
  const panel: any = new TabPanel({ renderTo: document.body, width: 700, height: 100 });
  for (const name of Array(9).fill('A customer with a name')) {
    panel.setActiveTab(panel.add({ viewModel: { data: { name } }, bind: { title: '{name}' } }));
    panel.getActiveTab().getViewModel().notify();
  }
  expect(isWhole(panel.getActiveTab().tab)).toBe(true);
});

test('tabs that find no room can stand in a menu', async () => {
  const panel = new TabPanel({
    renderTo: document.body,
    width: 200,
    height: 100,
    tabBar: { layout: { type: 'hbox', overflowHandler: 'menu' } },
    items: [...'ABCDEFGH'].map((title) => ({ title, closable: true })),
  }) as any;
  const { menuTrigger, menu } = panel.tabBar.layout.overflowHandler;
  await userEvent.click(menuTrigger.el.dom);
  await userEvent.click(menu.items.last().el.dom);
  expect(panel.getActiveTab().title).toBe('H');
  // There it is marked, as is the way there; the keyboard reaches the tabs that can be seen.
  expect(menuTrigger.hasCls('w-btn-pressed')).toBe(true);
  expect(panel.tabBar.items.items.map((tab: any) => tab.getTabIndex())).toEqual([0, ...Array(7).fill(-1)]);
  menu.lastHide = 0;
  menuTrigger.showMenu();
  expect(menu.items.items.filter(({ checked }: any) => checked)).toEqual([menu.items.last()]);
  panel.setActiveTab(0);
  expect(menuTrigger.hasCls('w-btn-pressed')).toBe(false);
  // One that only lacks the room can still follow on a tab that goes.
  panel.setActiveTab(6);
  panel.remove(0);
  panel.remove(panel.getActiveTab());
  expect(panel.getActiveTab().title).toBe('H');
});

test.each([
  ['top', 'default', 0, 'top'],
  ['right', 'default', 1, 'top'],
  ['bottom', 'default', 0, 'bottom'],
  ['left', 'default', 2, 'top'],
  ['right', 0, 0, 'right'],
  ['left', 1, 1, 'bottom'],
  ['top', 2, 2, 'right'],
  ['bottom', 1, 1, 'right'],
] as const)('a tab at the %s with the rotation %s', (side, rotation, actual, word) => {
  const bar = make({ dock: side, tabRotation: rotation, width: undefined });
  const late = make({ width: undefined });
  late.setDock(side);
  late.setTabRotation(rotation);
  for (const tab of [bar.add({ text: 'A long text' }), late.add({ text: 'A long text' })]) {
    expect([tab.getActualRotation(), tab.hasCls(`w-tab-default-${word}`)]).toEqual([actual, true]);
    expect(tab.getHeight() > tab.getWidth()).toBe(actual > 0);
  }
});

test('limits for all tabs hold along their text, and an icon adds to the least', () => {
  const limits = { minTabWidth: 100, maxTabWidth: 150, width: undefined };
  const items = [
    { text: 'A' },
    { text: 'B', iconCls: 'w-icon-add' },
    { text: 'C'.repeat(50) },
    { minWidth: 30 },
  ];
  const sizes = (bar: any, name: string) => bar.items.items.map((tab: any) => tab[name]());
  expect(sizes(make({ ...limits, items }), 'getWidth').slice(0, 3)).toEqual([100, 125, 150]);
  const upright = make({ ...limits, items, dock: 'left' });
  expect(sizes(upright, 'getHeight').slice(0, 3)).toEqual([100, 125, 150]);
});

test('a tab stays as wide when it becomes active', () => {
  const bar = make({ items: [{ text: 'Several <i>words</i> &amp; more' }, { text: 'Others' }] });
  const widths = () => bar.items.items.map((tab: any) => tab.getWidth());
  const before = widths();
  const runs = bar.layoutCounter;
  bar.setActiveTab(bar.items.first());
  expect([widths(), bar.layoutCounter]).toEqual([before, runs]);
});

test('a tab without a bar tells of its end and leaves it to others', async () => {
  const tab = new Tab({ renderTo: document.body, text: 'Alone' });
  let count = 0;
  tab.on('close', () => void count++);
  await userEvent.click(tab.closeEl?.dom);
  tab.onCloseClick();
  expect([count, tab.destroyed]).toEqual([1, false]);
});
