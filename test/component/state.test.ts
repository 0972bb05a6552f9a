/*
 * Saves and restores component state through a provider that writes to a plain object, so tests
 * can inspect and alter what is stored. The usual path is to create a component, change it, let it
 * save, destroy it and create it again under the same id or stateId. Destroying comes first
 * because both share that id. With a saveDelay of 0 the entry can be read at once; otherwise the
 * test has to wait.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Component, Container, Dova, define, StateManager } from '../../src';
import { drag } from '../support/mouse';

let saved: Record<string, any>;
/**
 * Holds the provider that was in place, so that it can be put back after each test.
 */
let provider: any;

beforeEach(() => {
  saved = {};
  provider = StateManager.getProvider();
  // Both functions look up the variable at each call, so a test may assign a new object to saved
  // and the provider follows.
  StateManager.setProvider({
    get: (name: string) => saved[name],
    set: (name: string, value: any) => void (saved[name] = value),
  } as any);
});
afterEach(() => {
  StateManager.setProvider(provider);
});

test('a component and its plug-ins find their state again', () => {
  define('Test.plugin.Zoom', {
    extend: 'Dova.plugin.Abstract',
    alias: 'plugin.testzoom',
    zoom: 1,
    getState(this: any) {
      return { zoom: this.zoom };
    },
    applyState(this: any, { zoom }: any) {
      this.zoom = zoom;
    },
  });
  const make = (more: object = {}): any =>
    new Component({
      stateId: 'desk',
      stateful: { title: true, width: false },
      stateEvents: 'change',
      saveDelay: 0,
      plugins: 'testzoom' as any,
      ...{ title: 'first' },
      ...more,
    });
  const first = make();
  first.title = 'second';
  first.findPlugin('testzoom').zoom = 3;
  // The title is saved and the width, marked false, is not. The plug-in's part is stored under its
  // alias, and after restoring it reaches the plug-in without becoming a property of the
  // component.
  first.fireEvent('change');
  expect(saved.desk).toEqual({ title: 'second', testzoom: { zoom: 3 } });
  first.destroy();
  const second = make();
  expect([second.title, second.findPlugin('testzoom').zoom, second.testzoom]).toEqual([
    'second',
    3,
    undefined,
  ]);
  // A listener that returns false stops the restore, so the configured title stays.
  const third = make({ listeners: { beforestaterestore: () => false } });
  expect(third.title).toBe('first');
});

test('many changes are saved once, none after the end, and none without a name', async () => {
  const seen: string[] = [];
  const make = (more: object) =>
    new Component({
      renderTo: document.body,
      stateful: { width: true },
      saveDelay: 20,
      listeners: { statesave: (each: any) => void seen.push(each.id) },
      ...more,
    });
  const box = make({ id: 'box' });
  const nameless = make({});
  const gone = make({ id: 'gone' });
  for (const each of [box, nameless, gone]) {
    // Two changes within the 20 milliseconds give one save holding the last width. The component
    // without an id stores nothing, and the destroyed one drops its pending save.
    each.setWidth(100);
    each.setWidth(150);
  }
  gone.destroy();
  await new Promise((done) => setTimeout(done, 80));
  expect([seen, saved]).toEqual([['box'], { box: { width: 150 } }]);
});

test('a stored entry brings back what is saved, and can run nothing', async () => {
  // Leaves a mark on the body if it ever runs, which the end of the test looks for.
  const run = "document.body.setAttribute('data-planted', '1')";
  const markup = `<img src="x:" onerror="${run}">`;
  // These names would change markup, methods or loading if they were applied like ordinary
  // options. The restore must take the width and ignore the rest.
  const planted = {
    autoEl: { tag: 'img', src: 'x:', onerror: run },
    baseCls: `x"${markup}`,
    contentEl: 'page',
    data: {},
    defaults: { html: markup },
    html: markup,
    items: [{ wtype: 'component', html: markup }],
    layout: { type: 'auto', renderTpl: markup },
    listeners: { click: { element: 'el', fn: 'destroy' } },
    loader: {
      url: `data:text/html,<script>${run}</script>`,
      scripts: true,
      autoLoad: true,
      renderer: 'html',
    },
    plugins: [{ wclass: 'Dova.Component', html: markup, renderTo: 'page' }],
    renderTpl: markup,
    tpl: `{[${run}]}`,
    whooks: { initStateful: null },
    constructor: null,
    show: 'broken',
  };
  document.body.insertAdjacentHTML('beforeend', '<div id="page"></div>');
  const make = (cls: any, stateful: unknown) =>
    new cls({ id: 'desk', stateful, width: 100, height: 20, renderTo: 'page', saveDelay: 0 });
  for (const cls of [Component, Container]) {
    for (const stateful of [{ width: true }, true]) {
      saved = {};
      const first = make(cls, stateful);
      // The markup before any change is the reference: after the restore it has to be identical
      // except for the width, which is why 150px is turned back into 100px for the comparison.
      const harmless = first.el.dom.outerHTML;
      first.setWidth(150);
      first.destroy();
      expect(saved.desk).toEqual({ width: 150 });
      saved.desk = JSON.parse(JSON.stringify({ ...planted, ...saved.desk }));
      const second = make(cls, stateful);
      expect([second.getWidth(), second.el.dom.outerHTML.replace('150px', '100px')]).toEqual([150, harmless]);
      second.destroy();
      // A width that is text with markup in it is tried as well; its effect would show in the mark
      // checked below.
      saved.desk = { width: `1px"${markup}` };
      make(cls, stateful).destroy();
    }
  }
  // Image errors and loaded content arrive asynchronously, so the mark is checked after a pause.
  await new Promise((done) => setTimeout(done, 50));
  expect(document.body.getAttribute('data-planted')).toBe(null);
  Dova.get('page').destroy();
});

test('what is saved of an option is what its getter answers', () => {
  define('Test.Dial', {
    extend: 'Dova.Component',
    config: { angle: 0 },
    getAngle(this: any) {
      return this.angle % 360;
    },
  });
  const dial = Dova.create('Test.Dial', { id: 'dial', stateful: { angle: true } });
  // The option holds 450 and the getter answers 450 modulo 360, so 90 is stored.
  dial.setAngle(450);
  dial.saveState();
  expect(saved.dial).toEqual({ angle: 90 });
});

test('a class of its own finds all that its state holds, changed or not', () => {
  define('Test.Map', {
    extend: 'Dova.Component',
    stateful: true,
    saveDelay: 0,
    zoom: 1,
    place: 'home',
    getState(this: any) {
      const state = this.addPropertyToState(this.callParent(), 'zoom');
      // Starts from an empty object when neither the parent nor zoom contributed anything.
      return this.savePropsToState(['place'], state ?? {});
    },
  });
  const make = () => Dova.create('Test.Map', { id: 'map', width: 100 });
  const first = make();
  expect(first.getState()).toEqual({});
  first.zoom = 3;
  first.place = 'north';
  // The width equals the configured 100 and is left out of the entry, while the new height is
  // saved.
  first.setSize(100, 40);
  first.saveState();
  expect(saved.map).toEqual({ zoom: 3, place: 'north', height: 40 });
  first.destroy();
  const { zoom, place, width, height } = make();
  expect([zoom, place, width, height]).toEqual([3, 'north', 100, 40]);
});

test('a region comes back to the side that it was moved to, with its size', () => {
  const make = () =>
    new Container({
      renderTo: document.body,
      width: 300,
      height: 200,
      layout: 'border',
      defaultType: 'component',
      items: [
        { region: 'center' },
        { region: 'west', id: 'side', stateful: true, saveDelay: 0, width: 80, height: 40 },
      ],
    });
  const first = make();
  const side: any = first.down('#side');
  side.setRegion('north');
  side.setHeight(60);
  expect(saved.side).toMatchObject({ region: 'north', height: 60 });
  first.destroy();
  // The configuration still says west with 80 by 40. The saved region wins, so the side spans the
  // full 300 across the top with its height of 60.
  expect(make().down('#side').getSize()).toEqual({ width: 300, height: 60 });
});

test.each(['hbox', 'border'])(
  'what shares the room by flex comes back as a splitter has left it: %s',
  async (type) => {
    // The border layout gets its splitter from the split option, while the hbox needs one as an
    // item. Both neighbours are stateful because dragging changes the room of each.
    const make = (): any =>
      new Container({
        renderTo: document.body,
        width: 605,
        height: 200,
        layout: { type, align: 'stretch' } as any,
        defaultType: 'component',
        items: [
          { region: 'west', id: 'side', stateful: true, saveDelay: 0, flex: 1, split: type === 'border' },
          ...(type === 'border' ? [] : [{ wtype: 'splitter' as const }]),
          { region: 'center', id: 'rest', stateful: true, saveDelay: 0, flex: 2 },
        ],
      });
    const first = make();
    const width = first.down('#side').getWidth();
    await drag(first.down('splitter').el, 100, 0);
    first.destroy();
    // Dragging 100 to the right widens the side by that much, and the new container must start
    // from there instead of the configured flex of 1 to 2.
    expect(make().down('#side').getWidth()).toBe(width + 100);
  },
);
