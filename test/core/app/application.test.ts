/*
 * Brings up applications, event domains and view models and checks in which order their parts act
 * and what they hand to each other. Most tests define classes by name, create them and compare a
 * log of calls with the expected sequence. Registered routes and the address hash outlive a test,
 * so both are reset after each one. Class names stay registered too, which is why the tests use
 * different names. View models gather changes until notify is called, so the tests call it before
 * they look at results.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  create,
  Dova,
  define,
  EventDomain,
  Factory,
  Loader,
  type Observable,
  Router,
  StoreManager,
  ViewModel,
} from '../../../src';

afterEach(() => {
  Router.clear();
  window.location.hash = '';
});

test('an application brings up its controllers and profile and routes the token that is there', () => {
  const log: string[] = [];
  define('Shop.controller.Orders', {
    extend: 'Dova.app.Controller',
    routes: { 'orders/:id': 'open' },
    init: () => log.push('controller'),
    open: (id: string) => log.push(`open ${id}`),
  });
  define('Shop.store.Orders', { extend: 'Dova.data.Store', fields: ['number'] });
  define('Shop.profile.Wide', {
    extend: 'Dova.app.Profile',
    isActive: () => true,
    mainView: 'Main',
    launch: () => log.push('profile'),
  });
  // A bare class that carries two flags and draws nothing; the profile's short name 'Main' has to
  // lead to it through the namespace 'wide'.
  define('Shop.view.wide.Main', { extend: 'Dova.Base', isComponent: true, isViewport: true });
  // Must be set before the application is created, since its start routes the token it finds. The
  // 7 becomes the argument of the controller's open.
  window.location.hash = 'orders/7';
  define('Shop.Application', {
    extend: 'Dova.app.Application',
    name: 'Shop',
    controllers: ['Orders'],
    stores: ['Orders'],
    profiles: ['Wide'],
    quickTips: false,
    // Looks the store up by its short name, which works only if the stores exist before launch
    // runs.
    launch: () => log.push(`launch with ${StoreManager.get('Orders')?.$className}`),
  });
  const application = create('Shop.Application');
  // The order is the point: controllers are initialised first, then the profile launches, then the
  // application, and the route runs last.
  expect(log).toEqual(['controller', 'profile', 'launch with Shop.store.Orders', 'open 7']);
  // The short name and the full class name must give the same instance, not two.
  expect(application.getController('Orders')).toBe(application.getController('Shop.controller.Orders'));
  expect([application.currentProfile.getName(), application.currentProfile.getNamespace()]).toEqual([
    'Wide',
    'wide',
  ]);
  const view = application.getMainView();
  expect([view.$className, application.currentProfile.getMainView()]).toEqual(['Shop.view.wide.Main', view]);
  view.destroy();
  StoreManager.get('Orders').destroy();
  application.destroy();
});

test('launch may go to an address, whose route runs once, and one main view takes the place of another', () => {
  const log: string[] = [];
  define('Desk.Controller', {
    extend: 'Dova.app.ViewController',
    alias: 'controller.desk',
    routes: { login: 'open' },
    // A method and not an arrow function, because it needs the controller as this.
    open() {
      log.push(this.getView().$className);
    },
  });
  define('Desk.view.Login', { extend: 'Dova.container.Container', controller: 'desk' });
  define('Desk.view.Late', { extend: 'Dova.container.Container', controller: 'desk' });
  define('Desk.view.Main', { extend: 'Dova.container.Container' });
  define('Desk.Application', {
    extend: 'Dova.app.Application',
    name: 'Desk',
    mainView: 'Login',
    quickTips: false,
    launch() {
      // The address changes before the late view exists, yet that view's controller must still get
      // the route. The log shows one call for the login view, made before launch, and one for the
      // late view.
      this.redirectTo('login');
      this.late = create('Desk.view.Late');
    },
  });
  const application = create('Desk.Application');
  expect(log).toEqual(['Desk.view.Login', 'Desk.view.Late']);
  const login = application.getMainView();
  application.setMainView('Main');
  const main = application.getMainView();
  // Setting the new main view destroyed the old one, and the plain container was turned into a
  // viewport: it fills the window and marks the document element.
  expect([login.destroyed, main.getWidth(), document.documentElement.className]).toEqual([
    true,
    innerWidth,
    'w-viewport',
  ]);
  main.destroy();
  application.late.destroy();
  application.destroy();
});

test('controllers hear the events of all instances of watched classes, and may veto', () => {
  const Source = define(null, { extend: 'Dova.util.Observable' });
  // The type is the key under which controllers name this domain in listen, and idProperty says
  // which property a selector such as '#a' is compared with.
  const domain = new (define(null, { extend: 'Dova.app.EventDomain', type: 'test', idProperty: 'name' }))();
  const source: Observable & { name?: string } = new Source({ name: 'a' });
  domain.monitor(Source);
  // Returning false is the veto that fireEvent passes on to its caller.
  const heard = vi.fn(() => false);
  const controller = create('Dova.app.BaseController', {
    listen: { test: { '#a': { change: heard }, '*': { other: 'missing' } } },
  });
  // The source was made before its class was watched and has no listener of its own, yet the
  // controller's listener is counted.
  expect(source.hasListeners.change).toBe(1);
  // The source named 'a' matches the selector and is vetoed; the one named 'b' does not match, so
  // its event goes through and the handler sees just the value 1.
  expect([source.fireEvent('change', 1), new Source({ name: 'b' }).fireEvent('change', 2)]).toEqual([
    false,
    true,
  ]);
  controller.destroy();
  expect([heard.mock.calls, source.hasListeners.change]).toEqual([[[1]], undefined]);
  expect(EventDomain.instances.test).toBe(domain);
});

test('controllers listen with the options of all listeners, and learn of names that lead nowhere', async () => {
  const Source = define(null, { extend: 'Dova.util.Observable' });
  const domain = new (define(null, {
    extend: 'Dova.app.EventDomain',
    type: 'options',
    idProperty: 'name',
  }))();
  domain.monitor(Source);
  const heard: unknown[] = [];
  const hear = (name: string) => (value: unknown) => void heard.push(`${name} ${value}`);
  const controller = create('Dova.app.BaseController', {
    listen: {
      options: {
        '#a': { change: { fn: hear('late'), buffer: 20 } },
        '*': {
          change: { fn: hear('first'), priority: 5 },
          press: 'missing',
          once: { fn: hear('once'), single: true },
        },
      },
    },
  });
  const source = new Source({ name: 'a' }) as Observable;
  for (const value of [1, 2]) {
    source.fireEvent('change', value);
    source.fireEvent('once', value);
  }
  // The buffered handler is still waiting here. The handler marked single ran for value 1 and was
  // gone for value 2.
  expect(heard).toEqual(['first 1', 'once 1', 'first 2']);
  // Both changes fell within the 20 ms buffer, so the late handler runs once with the last value,
  // which makes four entries in all.
  await expect.poll(() => heard.at(-1)).toBe('late 2');
  expect(heard).toHaveLength(4);
  // A method name is looked up when the event fires, not when the controller is created; the
  // failure goes to reportError instead of being thrown at whoever fired.
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  source.fireEvent('press');
  expect(String(reported.mock.calls[0])).toContain('No method "missing" to handle the event "press"');
  reported.mockRestore();
  expect(() => controller.listen({ nowhere: {} })).toThrow('listens in the domain "nowhere"');
  controller.destroy();
  expect(source.hasListeners.change).toBe(undefined);
});

test('a class that stands on outside scripts is finished when they are there', async () => {
  // A spy without its own implementation, so the script is really loaded.
  const load = vi.spyOn(Loader, 'loadScripts');
  const created = new Promise<any>((resolve) =>
    define(
      'Maps.View',
      { mixins: ['Dova.mixin.Mashup'], requiredScripts: ['/test-server/script/Parent.js'] },
      resolve,
    ),
  );
  // Until the script has arrived the class is not registered; define hands it to the callback when
  // it is finished.
  expect(Dova.ClassManager.get('Maps.View')).toBeUndefined();
  const View = await created;
  expect([Dova.ClassManager.get('Maps.View'), load.mock.calls[0]?.[0].cache]).toEqual([View, true]);
  load.mockRestore();
});

test('views share data: bindings hear of changes from anywhere, once, and write back', () => {
  const parent = new ViewModel({ data: { user: { name: 'Ann' }, count: 1 } });
  const child = new ViewModel({ parent, data: { own: 5 } });
  const calls: unknown[] = [];
  const note = (value: unknown) => calls.push(value);
  const binding = child.bind('{user.name}', note);
  child.bind('Hello {user.name}, {own:number(1)}', note);
  child.bind({ a: '{count}', b: ['{own}', '{!missing}'] }, note);
  child.bind('{later}', note);
  child.notify();
  // '{user.name}' is found in the parent, since the child has no user. The formatter turns 5 into
  // '5.0', the negated missing name gives true, and '{later}' is not called because it has no
  // value yet.
  expect(calls).toEqual(['Ann', 'Hello Ann, 5.0', { a: 1, b: [5, true] }]);

  calls.length = 0;
  parent.set('user.name', 'Bo');
  // The child has no user of its own, so this writes to the parent's. 'Bo' is replaced before
  // notify and no callback hears of it.
  child.set({ 'user.name': 'Cy' });
  parent.notify();
  expect([calls, parent.get('user.name')]).toEqual([['Cy', 'Hello Cy, 5.0'], 'Cy']);

  calls.length = 0;
  // Writing through a binding does not call that binding's own callback, so 'Di' appears only
  // inside the greeting. The 0 shows that a falsy value still counts as one.
  binding.setValue('Di');
  child.set('later', 0);
  child.notify();
  expect([calls, parent.get('user').name]).toEqual([['Hello Di, 5.0', 0], 'Di']);
  child.destroy();
  parent.set('count', 2);
  parent.notify();
  // Still the two calls from before: the destroyed child no longer hears that count changed in its
  // parent.
  expect(calls).toHaveLength(2);
});

test('once a callback knows a list, null stands for what the next record lacks; options get all of it or nothing', () => {
  define('Test.Sum', { extend: 'Dova.Component', config: { factors: null } });
  const model = new ViewModel({ data: { order: { pieces: 3 } } });
  const factors = ['{order.pieces}', '{order.price}'];
  const view = create('Test.Sum', { renderTo: document.body, viewModel: model, bind: { factors } });
  const told: unknown[] = [];
  model.bind(factors, (values: unknown) => told.push(values));
  const orders = [{ pieces: 3 }, { pieces: 3, price: 2 }, { pieces: 4 }];
  const known = orders.map((order) => {
    // Record one lacks a price, so neither side gets anything. Record two gives both [3, 2].
    // Record three lacks it again: the callback now gets [4, null], while the option falls back to
    // null as a whole.
    model.set('order', order);
    model.notify();
    return view.getFactors();
  });
  expect(told).toEqual([
    [3, 2],
    [4, null],
  ]);
  expect(known).toEqual([null, [3, 2], null]);
});

test('bindings that never come to rest are stopped', () => {
  const model = Factory.viewModel!({ data: { a: 1 } }, { type: 'default', view: 'view' });
  expect([model instanceof ViewModel, model.getView()]).toEqual([true, 'view']);
  // Each call changes the value it listens to, so notify would go on forever; the error names the
  // binding to blame.
  model.bind('{a}', (value: number) => model.set('a', value + 1));
  expect(() => model.notify()).toThrow('{a}');
});
