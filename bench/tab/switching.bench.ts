/*
 * Sets changing the active tab of a `TabPanel` against switching classes and `hidden` by hand,
 * with 10 tabs and then with 100. `visit` drives both through the same sequence and forces a
 * layout after every change.
 */
import { TabPanel } from '../../src';
import '../../theme/base/index.scss';
import { compare } from '../compare';

const makeNames = (count: number) => Array.from({ length: count }, (_, index) => `Tab ${index}`);

/** The same as people would write it, which the browser sizes. */
function makePlain(names: string[]): (index: number) => void {
  const node = document.createElement('div');
  node.style.cssText = 'width: 800px; height: 300px';
  const tabs = names.map((name) => `<a class="w-tab" role="tab"><span>${name}</span></a>`);
  const cards = names.map((name) => `<div role="tabpanel" hidden>${name}</div>`);
  node.innerHTML = `<div role="tablist" style="display: flex; overflow: hidden">${tabs.join('')}</div>${cards.join('')}`;
  document.body.append(node);
  // The first child is the bar, and the cards follow in the order of the tabs, so one index serves
  // both.
  const [bar, ...all] = [...node.children] as [HTMLElement, ...HTMLElement[]];
  let active = 0;
  return (index) => {
    // The old tab is put away before the new one is shown, so asking for the active tab again
    // leaves it visible.
    bar.children[active]?.classList.remove('w-tab-active');
    (all[active] as HTMLElement).hidden = true;
    active = index;
    bar.children[active]?.classList.add('w-tab-active');
    (all[active] as HTMLElement).hidden = false;
    bar.children[active]?.scrollIntoView({ block: 'nearest' });
  };
}

for (const count of [10, 100]) {
  const names = makeNames(count);
  const panel = new TabPanel({
    renderTo: document.body,
    width: 800,
    height: 300,
    items: names.map((name) => ({ title: name, html: name })),
  });
  const showPlain = makePlain(names);
  const visit = (show: (index: number) => unknown) => {
    for (let i = 1; i <= 100; i++) {
      // 7 shares no factor with 10 or 100, so every step changes the tab and all get their turn.
      // With 10 tabs it goes 7, 4, 1, 8.
      show((i * 7) % count);
      document.body.offsetHeight;
    }
  };
  // Shows all tabs once beforehand, so that work done only at a first showing isn't measured.
  visit((index) => panel.setActiveTab(index));
  compare(`100 changes among ${count} tabs`, {
    ours: () => visit((index) => panel.setActiveTab(index)),
    reference: () => visit(showPlain),
  });
  panel.destroy();
}
