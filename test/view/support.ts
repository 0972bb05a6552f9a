import { afterEach } from 'vitest';
import { Store, View, type ViewOptions } from '../../src';

const stores: any[] = [];

/** A store of records that are named by letters, with the letters as ids. */
export function makeStore(letters = 'abcde', config: Record<string, unknown> = {}): any {
  const data = [...letters].map((name) => ({ id: name, name }));
  const store = new Store({ fields: ['id', 'name'], data, ...config });
  stores.push(store);
  return store;
}

export function makeView(store: any, options: Partial<ViewOptions> = {}): any {
  return new View({
    renderTo: document.body,
    store,
    itemTpl: '{name:htmlEncode}',
    width: 200,
    height: 300,
    ...options,
  });
}

/** The items in their order: their texts, "*" behind the selected ones, "!" behind the one with the focus. */
export function look(view: any): string {
  const nodes: HTMLElement[] = [...view.el.dom.querySelectorAll(view.getItemSelector())];
  const mark = (node: HTMLElement) => {
    const isSelected = node.classList.contains(view.selectedItemCls);
    return (
      (isSelected && node.getAttribute('aria-selected') === 'true' ? '*' : isSelected ? '?' : '') +
      (node === document.activeElement ? '!' : '')
    );
  };
  return nodes.map((node) => node.textContent + mark(node)).join(' ');
}

afterEach(() => {
  for (const store of stores.splice(0)) {
    store.destroy();
  }
});
