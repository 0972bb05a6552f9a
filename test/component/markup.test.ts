/*
 * Gives components a value that would turn into an element if it were put into markup unescaped,
 * then searches the page for that element. The first test spoils the configs of the widgets that
 * the theme harness registers, nested configs included, and the second sends the same value
 * through the nodes of a tree.
 */
import { afterEach, expect, test } from 'vitest';
import { Breadcrumb, Dova } from '../../src';

/**
 * The quote would end an attribute and the bracket its tag, after which a new element begins. It
 * has no space, so splitting a list of classes leaves it whole.
 */
const evil = 'w-x"><i/data-evil></i>';
/**
 * Returns the markup around the find, so a failed test shows where the value got in.
 */
const findEvil = () => document.querySelector('[data-evil]')?.parentElement?.outerHTML;

afterEach(() => {
  document.body.innerHTML = '';
});

/** Classes, addresses and names that a component, or something in it, may be given. */
const names = ['cls', 'iconCls', 'ui', 'bodyCls', 'fieldCls', 'labelCls', 'tdCls', 'innerCls'].concat([
  'icon',
  'href',
  'hrefTarget',
  'name',
  'itemId',
]);

/** A config with all of them, also in the configs within it. */
function spoil(config: any): any {
  if (Array.isArray(config)) {
    return config.map(spoil);
  }
  // Strings, functions and instances of classes go through unchanged, only plain objects are
  // copied. The 0 stands in for null and undefined, for which getPrototypeOf() would throw.
  if (Object.getPrototypeOf(config ?? 0) !== Object.prototype) {
    return config;
  }
  const copy = Object.fromEntries(Object.entries(config).map(([name, value]) => [name, spoil(value)]));
  // Configs within may lack a wtype, so a caption also marks a component. Other objects, such as
  // those for a layout, keep their own options.
  const isComponent = ['wtype', 'text', 'title', 'fieldLabel', 'boxLabel'].some((name) => name in config);
  return isComponent ? { ...copy, ...Object.fromEntries(names.map((name) => [name, evil])) } : copy;
}

test('whatever a class, an id or an address holds, it never becomes markup', async () => {
  const entries: any[] = [];
  // Has to be in place before the import below, since the widgets register themselves while their
  // module runs. They may come singly or in arrays, hence flat().
  Dova.theme = { addShortcuts() {}, addManifest: (...given: any[]) => entries.push(...given.flat()) };
  // Has every component.
  await import('../../theme/harness/widgets');
  // Without this, an empty list would let the loop pass having tested nothing.
  expect(entries.length).toBeGreaterThan(50);
  for (const { wtype, config, setup } of entries) {
    const component: any = Dova.create({ ...spoil({ ...config, wtype }), id: evil });
    if (setup) {
      setup(component, document.body);
    } else if (component.floating) {
      component.show();
    } else {
      component.render(document.body);
    }
    expect(findEvil(), wtype).toBeUndefined();
    // The next component gets the same id, so this one has to go first.
    component.destroy();
  }
});

test('nor does what a server has sent with a node', () => {
  const node = { text: 'a', icon: evil, iconCls: evil, cls: evil, id: evil };
  const root = { expanded: true, children: [{ ...node, children: [{ ...node, id: `${evil}2` }] }] };
  const breadcrumb = new Breadcrumb({ store: { type: 'tree', root } as any, renderTo: document.body }) as any;
  // Selecting the node two levels down makes a button for the root, the child and the grandchild,
  // which are the three counted at the end. Their menus are opened because they show nodes as
  // well.
  breadcrumb.setSelection(breadcrumb.getStore().getRoot().firstChild.firstChild);
  for (const button of breadcrumb.query('button')) {
    button.showMenu();
  }
  expect([breadcrumb.query('button').length, findEvil()]).toEqual([3, undefined]);
});
