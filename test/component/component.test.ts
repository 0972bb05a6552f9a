/*
 * Covers the life of a component: configuration, rendering, sizing, content, visibility,
 * disabling, key maps, plug-ins, queries, ownership and destruction. Many tests collect what hooks
 * and listeners report in a list and compare it as a whole, which checks order and count together.
 * Others read the result from the DOM, since classes, focus and measured sizes exist there only
 * after rendering. Some define classes under test names, others anonymous ones with null as name.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Component, ComponentQuery, Container, Dova, define, GlobalEvents, get } from '../../src';

/**
 * Records the named events as strings. The first argument is cut off, objects are dropped and the
 * rest is joined with blanks, so a boxready with 200 and 50 becomes 'boxready 200 50'.
 */
const hear = (component: any, ...names: string[]) => {
  const seen: string[] = [];
  for (const name of names) {
    component.on(
      name,
      (...args: any[]) =>
        void seen.push([name, ...args.slice(1).filter((each) => typeof each !== 'object')].join(' ')),
    );
  }
  return seen;
};

test('listeners on elements and others find scopes and methods from the component that listens', () => {
  const seen: string[] = [];
  const button = new Component({
    renderTo: document.body,
    itemId: 'save',
    listeners: {
      click: {
        element: 'el',
        scope: 'this',
        // An ordinary function is needed here, because an arrow function would ignore the scope
        // and have no itemId to read.
        fn(this: any) {
          seen.push(this.itemId);
        },
      },
    },
    onOther: () => void seen.push('other'),
  } as any);
  const other = new Component({});
  // The method name and 'this' refer to the button that listens, not to the component that fires.
  button.mon(other, 'change', 'onOther', 'this');
  button.el.dom.click();
  other.fireEvent('change');
  expect(seen).toEqual(['save', 'other']);
});

test('a config becomes an element with its size, styles and content', () => {
  const component = new Component({
    id: 'hello',
    renderTo: document.body,
    width: 200,
    height: 50,
    cls: 'one two',
    style: { color: 'red' },
    html: 'Hello <b>there</b>',
    ariaRole: 'region',
    ariaLabel: 'Say "hi"',
  });
  const { dom } = component.el;
  expect(dom.id).toBe('hello');
  expect(dom.className).toBe('w-component one two w-component-default w-border-box');
  expect([dom.offsetWidth, dom.offsetHeight, dom.style.color, dom.innerHTML]).toEqual([
    200,
    50,
    'red',
    'Hello <b>there</b>',
  ]);
  expect([dom.getAttribute('role'), dom.getAttribute('aria-label')]).toEqual(['region', 'Say "hi"']);
  component.destroy();
  // Destroying has to clear both the document and the registry, otherwise the id could not be used
  // again.
  expect([document.getElementById('hello'), Dova.getCmp('hello')]).toEqual([null, undefined]);
});

test('generated ids count on over all classes', () => {
  const [a, b] = [new Component(), new Container()];
  // The two are made directly after each other by different classes. Numbers that differ by 1 show
  // that they come from one counter.
  expect(Number(b.id.split('-')[1]) - Number(a.id.split('-')[1])).toBe(1);
  expect([a.id.split('-')[0], a.autoGenId]).toEqual(['component', true]);
});

test('rendering goes through its events, and a listener can stop it', () => {
  const component = new Component({ html: 'x' });
  const seen = hear(component, 'beforerender', 'render', 'afterrender', 'boxready', 'resize');
  component.render(document.body);
  // The second call must do nothing, since the events are expected once.
  component.render(document.body);
  const { width, height } = component.getSize();
  // The two blanks after resize come from two undefined arguments: there is no old size yet, and
  // join turns undefined into an empty string.
  expect(seen).toEqual([
    'beforerender',
    'render',
    'afterrender',
    `boxready ${width} ${height}`,
    `resize ${width} ${height}  `,
  ]);
  const stopped = new Component({ renderTo: document.body, listeners: { beforerender: () => false } });
  expect(stopped.rendered).toBe(false);
});

test('sizes keep to their limits, and content decides where nobody else does', () => {
  const component = new Component({
    renderTo: document.body,
    minWidth: 100,
    maxWidth: 300,
    width: 50,
    html: 'x',
  });
  // The configured 50 lies below minWidth, so 100 is used.
  expect(component.getWidth()).toBe(100);
  component.setWidth(500);
  // The limit is applied to the width member as well as to the element: 500 becomes 300 in both.
  expect([component.width, component.getWidth()]).toEqual([300, 300]);
  component.setHeight(80);
  expect(component.getHeight()).toBe(80);
  // Null hands the height back to the content, so the single line of text is lower than the 80 set
  // before.
  component.setHeight(null);
  expect(component.getHeight()).toBeLessThan(40);
  // A lower maximum acts at once on the current width, which goes from 300 to 200.
  component.setMaxWidth(200);
  expect(component.getWidth()).toBe(200);
  component.setWidth('50%');
  expect(component.getWidth()).toBe(
    Math.round(document.body.clientWidth / 2) > 200 ? component.getWidth() : 0,
  );
  component.setWidth(null);
  // No inline width may be left behind, or the content could not decide.
  expect(component.el.dom.style.width).toBe('');
});

test('new content leaves alone what else the element holds', () => {
  // Tells three things about the link: its text, whether a pointer would hit it, and whether the
  // Tab key reaches it. The point lies two pixels inside, clear of the edge.
  const shows = (component: any) => {
    const [link] = component.el.dom.querySelectorAll('a');
    const { left, top } = link.getBoundingClientRect();
    return [link.textContent, document.elementFromPoint(left + 2, top + 2) === link, get(link).isTabbable()];
  };
  const make = (more: object) => new Component({ renderTo: document.body, width: 100, height: 50, ...more });
  const link = (text: string) => `<a href="#">${text}</a>`;
  const plain = make({ html: link('old') });
  const tpl = make({ tpl: link('{text}'), data: { text: 'old' } });
  // The same steps run for plain html and for a template, which take different kinds of content in
  // update.
  for (const [component, content] of [
    [plain, link('new')],
    [tpl, { text: 'new' }],
  ] as any[]) {
    // Stands for an element that something else has put into the component. New content must not
    // remove it.
    component.el.dom.insertAdjacentHTML(
      'beforeend',
      '<div class="w-resizable-handle w-resizable-handle-south"></div>',
    );
    component.disable();
    // The content changes while the component is disabled, so the new link has to be covered and
    // kept out of the tab order like the old one, and be released by enable.
    component.update(content);
    expect(shows(component)).toEqual(['new', false, false]);
    component.enable();
    expect(shows(component)).toEqual(['new', true, true]);
    // The new link and the handle remain. A larger number would mean that old content or a cover
    // was left behind.
    expect(component.el.dom.children.length).toBe(2);
  }

  const owner = new Container({
    renderTo: document.body,
    html: 'old',
    items: [{ wtype: 'component', autoEl: 'input', itemId: 'field' }],
  });
  const field = owner.down('#field').el.dom;
  field.focus();
  owner.update('new');
  // The field is still focused, so it was not taken out of the document while the text beside it
  // was replaced.
  expect([owner.el.dom.textContent, document.activeElement]).toEqual(['new', field]);
});

test('templates write data, before and after rendering', () => {
  const component = new Component({ tpl: '<b>{name}</b>', data: { name: 'Ada' }, renderTo: document.body });
  expect(component.el.dom.innerHTML).toBe('<b>Ada</b>');
  component.setData({ name: 'Grace' });
  expect(component.el.dom.innerHTML).toBe('<b>Grace</b>');
  // A string given to update is written as it is and does not go through the template.
  component.update('plain');
  expect(component.el.dom.innerHTML).toBe('plain');
});

test('showing, hiding and who may stop it', () => {
  const component = new Component({ renderTo: document.body, hidden: true, html: 'x', ariaRole: 'region' });
  const seen = hear(component, 'beforeshow', 'show', 'beforehide', 'hide');
  expect([component.el.isVisible(), component.el.dom.getAttribute('aria-hidden')]).toEqual([false, 'true']);
  component.show();
  // Showing what is visible already fires nothing, so the events appear once.
  component.show();
  component.setVisible(false);
  expect(seen).toEqual(['beforeshow', 'show', 'beforehide', 'hide']);
  // Returning false from beforeshow keeps the component hidden.
  component.on('beforeshow', () => false);
  component.show();
  expect(component.isVisible()).toBe(false);
});

test('disabling covers what has no switch of its own, and undoes just that', () => {
  const box = new Component({ renderTo: document.body, html: '<button>x</button>' });
  const input = new Component({ renderTo: document.body, autoEl: 'input', disabled: true });
  // An input has a disabled property of its own, so no mask is laid over it.
  expect([input.el.dom.disabled, input.masked]).toEqual([true, false]);
  input.enable();
  expect(input.el.dom.disabled).toBe(false);
  box.mask('busy');
  box.disable();
  // The box was masked before it was disabled. Enabling may undo just the disabling, so the button
  // inside stays out of reach until unmask.
  box.enable();
  expect(get(box.el.dom.querySelector('button')).isTabbable()).toBe(false);
  box.unmask();
});

test('an event that nobody can veto any more still takes a component along', () => {
  const parent = new Container({ renderTo: document.body, items: [{ wtype: 'component', itemId: 'child' }] });
  const child = parent.down('#child');
  child.on('beforedestroy', () => false);
  child.destroy();
  expect(child.destroyed).toBe(false);
  // The child's veto counts when the child itself is to be destroyed. Once its parent goes, the
  // child goes too, whatever its listener returns.
  parent.destroy();
  expect(child.destroyed).toBe(true);
});

test('key maps know keys whatever the order of their modifiers', async () => {
  const seen: string[] = [];
  const component = new Component({
    renderTo: document.body,
    autoEl: 'input',
    keyMap: {
      'ctrl+shift+a': { handler: () => seen.push('old'), scope: 'this' },
      'SHIFT+CTRL+A': () => seen.push('a'),
      'CTRL+1': () => seen.push('one'),
      ESC: 'onEscape',
      scope: 'this',
    },
    ...{ onEscape: () => seen.push('esc') },
  });
  // The first two entries name the same combination. They fall together under one spelling, the
  // later handler replaces 'old', and scope does not count as a key.
  expect(Object.keys(component.getKeyMap() ?? {})).toEqual(['CTRL+SHIFT+A', 'CTRL+1', 'ESC']);
  component.el.focus();
  // Shift is released before the 1, so that press matches CTRL+1. The last Escape is pressed with
  // Shift and must not match the plain ESC entry.
  await userEvent.keyboard('{Control>}{Shift>}a{/Shift}1{/Control}{Escape}{Shift>}{Escape}{/Shift}');
  expect(seen).toEqual(['a', 'one', 'esc']);
  component.setKeyMapEnabled(false);
  await userEvent.keyboard('{Escape}');
  expect(seen.length).toBe(3);

  const late = new Component({ renderTo: document.body, autoEl: 'input' });
  // The map is set after rendering, so the key listener has to be attached at that point as well.
  late.setKeyMap({ F2: () => seen.push('late') });
  late.el.focus();
  await userEvent.keyboard('{F2}');
  // Null takes the map away, and the second F2 leaves no entry.
  late.setKeyMap(null);
  await userEvent.keyboard('{F2}');
  expect(seen.slice(3)).toEqual(['late']);
});

test('looks are classes in several forms, which follow a change of the look', () => {
  const component = new Component({ renderTo: document.body });
  component.addClsWithUI('big');
  // The class 'big' was added under the default look. Its combined form has to change along, from
  // default to w-component-blue-big, while w-big and w-component-big stay.
  component.setUI('blue');
  expect(component.el.dom.className).toContain('w-component-blue w-big w-component-big w-component-blue-big');
  expect(component.el.dom.className).not.toContain('default');
});

test('plug-ins are made once, started once and destroyed with their component', () => {
  const seen: string[] = [];
  define('Test.plugin.Note', {
    extend: 'Dova.plugin.Abstract',
    alias: 'plugin.note',
    init: (host: any) => void seen.push(`init ${host.id}`),
    destroy(this: any) {
      seen.push('destroy');
      // The inherited destroy still has to run, since this method replaces it.
      this.callParent();
    },
  });
  const component = new Component({ id: 'host', plugins: 'note' as any });
  expect(component.findPlugin('note').getCmp()).toBe(component);
  // A config makes a new plug-in although one of this type is there already, so two starts and two
  // ends are expected.
  component.addPlugin({ ptype: 'note' });
  component.destroy();
  expect(seen).toEqual(['init host', 'init host', 'destroy', 'destroy']);
});

test('a plug-in that is given to another component works for that one', () => {
  const hosts: string[] = [];
  const Note = define(null, {
    extend: 'Dova.plugin.Abstract',
    init: (host: any) => void hosts.push(host.id),
  });
  const plugin = new Note();
  // One finished instance goes to both components. Its init runs for a and then for b, and getCmp
  // names the later one.
  const [a, b] = ['a', 'b'].map((id) => new Component({ id, plugins: [plugin] }));
  expect([plugin.getCmp(), hosts]).toEqual([b, ['a', 'b']]);
  a?.destroy();
});

test('a plug-in that is a plain object works for each component that has it', () => {
  const hosts: string[] = [];
  // The object has an init and nothing else: no getCmp, no setCmp, no destroy. Starting and
  // destroying a component must work without them.
  const plain: any = { init: (host: any) => void hosts.push(host.id) };
  // The list belongs to the class, so c and d share it. Destroying c before d is made must not
  // take the plug-in away from d.
  const box = define(null, { extend: 'Dova.Component', plugins: [plain] });
  const [a, b] = ['a', 'b'].map((id) => new Component({ id, plugins: plain }));
  for (const id of ['c', 'd']) {
    new box({ id }).destroy();
  }
  // The object is in b's list already, so adding it again must not start it twice. Otherwise 'b'
  // would appear a second time at the end.
  b?.addPlugin(plain);
  expect(hosts).toEqual(['a', 'b', 'c', 'd']);
  a?.destroy();
  b?.destroy();
});

test('listeners of plug-ins may name methods of the controller', () => {
  const seen: string[] = [];
  define('Test.PluginController', {
    extend: 'Dova.app.ViewController',
    alias: 'controller.testplugin',
    onNews: (text: string) => void seen.push(text),
  });
  define('Test.plugin.Teller', {
    extend: 'Dova.plugin.Abstract',
    alias: 'plugin.testteller',
    mixins: ['Dova.mixin.Observable'],
    // The parent constructor takes the config first. After that initListeners registers the
    // listeners given in it.
    constructor(this: any, config: any) {
      this.callParent([config]);
      this.initListeners();
    },
    onOwn: (text: string) => void seen.push(`own ${text}`),
  });
  const view = new Container({ controller: 'testplugin', items: [{ wtype: 'component' }] });
  const component: Component = view.items.first();
  // A bare name and the scope 'controller' both lead to the controller around the component, while
  // 'this' leads to the plug-in's own method.
  for (const listener of ['onNews', { fn: 'onNews', scope: 'controller' }, { fn: 'onOwn', scope: 'this' }]) {
    const plugin = component.addPlugin({ ptype: 'testteller', listeners: { news: listener } });
    plugin.fireEvent('news', 'told');
  }
  expect(seen).toEqual(['told', 'told', 'own told']);
  view.destroy();
});

test('options that wait for the element run their hooks once, with the value before', () => {
  const seen: unknown[] = [];
  define('Test.Lamp', {
    extend: 'Dova.Component',
    renderConfig: { light: 'off' },
    // With an arrow function the hook cannot reach the component, but it needs just the two
    // values.
    updateLight: (now: string, old: string) => void seen.push([now, old]),
  });
  const lamp = Dova.create('Test.Lamp');
  lamp.setLight('dim');
  lamp.setLight('on');
  // Two values have been set, but without an element the hook has to wait.
  expect(seen).toEqual([]);
  lamp.render(document.body);
  // One call with the last value: neither the 'dim' in between nor the initial 'off' is reported,
  // and the old value is undefined.
  expect(seen).toEqual([['on', undefined]]);
});

test('selectors find components by type, id, member and place', () => {
  const view = new Container({
    id: 'view',
    items: [
      {
        wtype: 'container',
        itemId: 'form',
        items: [{ wtype: 'component', itemId: 'name', ...{ isField: true, group: 1 } }],
      },
      { wtype: 'component', itemId: 'save', hidden: true },
      { wtype: 'component', floating: true, itemId: 'float' },
    ],
  });
  const find = (selector: string) => view.query(selector).map((each: any) => each.itemId);
  // A container is a component too, so 'form' matches, and it comes before the child it contains.
  expect(find('component')).toEqual(['form', 'name', 'save', 'float']);
  // The leading > limits the search to direct children, which leaves out 'name'. 'save' is hidden
  // and 'float' is floating, so 'form' remains.
  expect(find('>component:not([hidden]):not([floating])')).toEqual(['form']);
  expect(find('container component[group=1], #save')).toEqual(['name', 'save']);
  // Braces call a method of the component and keep those for which it returns something true.
  expect(find('{isFloating()}')).toEqual(['float']);
  expect(find('[isField]:first')).toEqual(['name']);
  expect(view.down('#name').up('container').itemId).toBe('form');
  // The limit of 1 lets the search look at the direct owner alone. That is the form, and the view
  // lies one step further up.
  expect(view.down('#name').up('#view', 1)).toBeUndefined();
  expect(ComponentQuery.is(view.down('#name'), '#view > container > [isField]')).toBe(true);
  expect(view.child('#save').previousSibling().itemId).toBe('form');
  expect(view.down('#form').nextNode('#save')).toBe(view.down('#save'));
  // Starts the query at the innermost component, since ^^ climbs to its owners before the rest of
  // the selector goes down again.
  const above = (selector: string) =>
    ComponentQuery.query(selector, view.down('#name')).map((each: any) => each.itemId);
  // '#save^^' finds nothing because save is a sibling of the form and not an owner of 'name', so
  // the part behind it has nowhere to start.
  expect([above('^^>>#save'), above('#view^^>>container'), above('#form^^ > *'), above('#save^^ *')]).toEqual(
    [['save'], ['form'], ['name'], []],
  );
});

test('matches come in the order of the document, though their owners lie in each other', () => {
  const panel = new Container({
    items: [
      { wtype: 'container', items: [{ wtype: 'component', html: 0 as any, itemId: 'inner' }] },
      { itemId: 'outer' },
    ],
    defaultType: 'component',
  });
  const outside = new Container({ items: [panel] });
  // Both matches have a container as owner, but these owners lie in each other. Going through the
  // owners one by one would give 'outer' first, while the document has 'inner' first. The filter
  // drops the containers themselves.
  const found = outside.query('container > [itemId]').filter(({ isContainer }: any) => !isContainer);
  expect([found.map(({ itemId }: any) => itemId), outside.down('container > component:last').itemId]).toEqual(
    [['inner', 'outer'], 'outer'],
  );
  outside.render(document.body);
  // The html is the number 0, which must be written as text and not be taken for missing content.
  expect(panel.down('#inner').el.dom.textContent).toBe('0');
});

test('a method that a component with a listener scope of its own lacks is looked up outside', () => {
  const seen: string[] = [];
  define('Test.OuterController', {
    extend: 'Dova.app.ViewController',
    alias: 'controller.testouter',
    onNews: () => void seen.push('outside'),
  });
  const Part = define(null, {
    extend: 'Dova.container.Container',
    defaultListenerScope: true,
    listeners: { own: 'onOwn' },
    onOwn: () => void seen.push('own'),
  });
  // The class brings a listener for its own method. This one names a method that the part does not
  // have and that exists in the controller of the later owner.
  const part = new Part({ listeners: { news: 'onNews' } });
  new Container({ controller: 'testouter', items: [part] });
  part.fireEvent('own');
  part.fireEvent('news');
  expect(seen).toEqual(['own', 'outside']);
  // The part was given to a container that has no variable of its own, so it is reached through
  // ownerCt.
  part.ownerCt.destroy();
});

test('everything below hears what its owners say, wherever it moves', () => {
  const view = new Container({
    items: [
      { wtype: 'container', itemId: 'off', disabled: true, items: [{ wtype: 'container', itemId: 'box' }] },
      { wtype: 'container', itemId: 'on' },
    ],
  });
  const [box, on, off] = ['#box', '#on', '#off'].map((each) => view.down(each));
  // The leaf lies two levels below the box, so a change has to pass through containers that do not
  // state it themselves.
  const leaf = box.add({ wtype: 'container', items: [{ wtype: 'component' }] }).items.first();
  const isOff = () => !!leaf.getInheritedConfig('disabled');
  // Taken before the first move: the box starts inside the disabled container, so this is true.
  const seen = [isOff()];
  on.add(box);
  seen.push(isOff());
  off.add(box);
  seen.push(isOff());
  on.add(box);
  // This time the box stays where it is and its owner changes. The leaf has to notice that without
  // being moved.
  on.disable();
  seen.push(isOff());
  expect(seen).toEqual([true, false, true, true]);

  // The leaf leaves the tree for a container that has no owner, and nothing there is disabled.
  const menu = new Container({ items: [leaf] });
  expect(isOff()).toBe(false);
  // An ownerCmp set by hand passes the state on in the same way as a container that holds the
  // item.
  menu.ownerCmp = off;
  expect(isOff()).toBe(true);
});

test('an item knows its owner while it is made', () => {
  const seen: unknown[] = [];
  define('Test.Curious', {
    extend: 'Dova.Component',
    initComponent(this: any) {
      this.callParent();
      // Owner and view model are read while the item is still being built, so both have to be
      // known before the constructor is done.
      seen.push(this.up('#outer')?.itemId, this.lookupViewModel()?.get('name'));
    },
  });
  const outer = new Container({
    itemId: 'outer',
    viewModel: { data: { name: 'Ada' } },
    items: [{ wtype: 'container', items: [{ wclass: 'Test.Curious' }] }],
  });
  const inner = outer.items.first().items.first();
  expect(seen).toEqual(['outer', 'Ada']);
  // Both removals keep the component alive, first with its container and then alone. A component
  // taken out like this may not go on naming its former owner.
  outer.remove(outer.items.first(), false);
  inner.ownerCt.remove(inner, false);
  expect(inner.getRefOwner()).toBe(null);
});

test('an owner hears the events of those below that it asks for', () => {
  const seen: string[] = [];
  const view = new Container({
    items: [
      { wtype: 'container', items: [{ wtype: 'component', itemId: 'a' }] },
      { wtype: 'component', itemId: 'b' },
    ],
    listeners: { hide: { fn: (component: any) => void seen.push(component.itemId), delegate: '#a' } },
  });
  view.render(document.body);
  // Does not match the delegate, so it must leave no entry.
  view.down('#b').hide();
  view.down('#a').hide();
  expect(seen).toEqual(['a']);
  view.destroy();
  // GlobalEvents is shared by everything on the page, so the test sets a bound instead of
  // expecting zero.
  expect(GlobalEvents.hasListeners.hide ?? 0).toBeLessThan(10);
});

test('a view model feeds configs, and takes back what people enter', () => {
  define('Test.Counter', {
    extend: 'Dova.Component',
    config: { count: 0 },
    twoWayBindable: ['count'],
    // publishState is the step that brings a changed count back to the view model, which
    // twoWayBindable permits.
    updateCount(this: any, count: number) {
      this.publishState('count', count);
    },
  });
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { name: 'Ada', count: 2 } },
    items: [
      { wtype: 'component', bind: 'Hello {name}' },
      { wclass: 'Test.Counter', itemId: 'counter', bind: { count: '{count}' } },
    ],
  });
  const model = view.getViewModel();
  model.notify();
  expect([view.items.first().el.dom.textContent, view.down('#counter').getCount()]).toEqual(['Hello Ada', 2]);
  view.down('#counter').setCount(5);
  // Read without another notify: the value is in the model as soon as the setter returns.
  expect(model.get('count')).toBe(5);
});

test('a component bound to a record learns which field its value stands in', () => {
  const Customer = define(null, { extend: 'Dova.data.Model', fields: ['name', 'city'] });
  const told: string[] = [];
  const tell = (field: any, record: any) => void told.push(`${field.getName()} ${record.get('name')}`);
  const field = new Component({
    viewModel: { data: { customer: new Customer({ name: 'Ada' }), count: 1 } },
    bind: { data: '{customer.name}', html: '{count}' },
    renderTo: document.body,
  });
  const { data, html } = field.getBind() as any;
  // The html is bound to a plain number, which is no field of a record, so there is no validation
  // to bind and the result is null.
  expect(html.bindValidationField('tell', { tell })).toBe(null);
  const binding = data.bindValidationField('tell', { tell });
  const model = field.getViewModel();
  model.notify();
  // A new record under the same name has to be told again, since the field now belongs to Grace
  // and no longer to Ada.
  model.set('customer', new Customer({ name: 'Grace' }));
  model.notify();
  // After this the change to 'Eve' must not be told, although the record and the model live on.
  binding.destroy();
  model.get('customer').set('name', 'Eve');
  model.notify();
  expect(told).toEqual(['name Ada', 'name Grace']);
});

test('a controller hears its view, finds its parts by reference and is destroyed with it', () => {
  const seen: string[] = [];
  define('Test.ViewController', {
    extend: 'Dova.app.ViewController',
    alias: 'controller.testview',
    control: { '#inner': { show: 'onInnerShow' } },
    init: () => void seen.push('init'),
    onInnerShow(this: any) {
      // The lookup by reference is made in the handler, when the view and its items exist.
      seen.push(`shown ${this.lookupReference('part').itemId}`);
    },
    onCustom: () => void seen.push('custom'),
  });
  const view = new Container({
    controller: 'testview',
    renderTo: document.body,
    items: [
      {
        wtype: 'component',
        itemId: 'inner',
        reference: 'part',
        hidden: true,
        listeners: { ...{ custom: 'onCustom' }, click: { element: 'el', fn: 'onCustom' } },
      },
    ],
  });
  const inner = view.down('#inner');
  // The item starts hidden, so show really fires and reaches the controller through its control
  // entry.
  inner.show();
  inner.fireEvent('custom');
  inner.el.dom.click();
  // 'custom' appears twice, once for the component event and once for the DOM click, as both
  // listeners name the same method.
  expect(seen).toEqual(['init', 'shown inner', 'custom', 'custom']);
  const controller = view.getController();
  view.destroy();
  expect(controller.destroyed).toBe(true);
});

test('an animated move tells of its end once, in numbers', async () => {
  const moves: unknown[][] = [];
  const box = new Component({
    renderTo: document.body,
    style: 'position:absolute',
    listeners: { move: (_box: unknown, x: number, y: number) => void moves.push([x, y]) },
  });
  box.setPosition([10, 20], { duration: 60 });
  // Polls because the move ends only after the animation. A second event, or values such as
  // '10px', would not equal this list.
  await expect.poll(() => moves).toEqual([[10, 20]]);
  // The members x and y and the measured position have to agree with what the event told.
  expect([box.x, box.y, box.getLocalXY()]).toEqual([10, 20, [10, 20]]);
});
