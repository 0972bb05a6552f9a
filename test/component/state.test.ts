import { afterEach, beforeEach, expect, test } from 'vitest';
import { Component, define, StateManager } from '../../src';

let saved: Record<string, any>;
let provider: any;

beforeEach(() => {
  saved = {};
  provider = StateManager.getProvider();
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
  const make = (more: object = {}) =>
    new Component({
      stateId: 'desk',
      stateful: { title: true, width: false },
      stateEvents: 'change',
      saveDelay: 0,
      plugins: 'testzoom',
      title: 'first',
      ...more,
    });
  const first = make();
  first.title = 'second';
  first.findPlugin('testzoom').zoom = 3;
  first.fireEvent('change');
  expect(saved.desk).toEqual({ title: 'second', testzoom: { zoom: 3 } });
  first.destroy();
  const second = make();
  expect([second.title, second.findPlugin('testzoom').zoom, second.testzoom]).toEqual([
    'second',
    3,
    undefined,
  ]);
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
    each.setWidth(100);
    each.setWidth(150);
  }
  gone.destroy();
  await new Promise((done) => setTimeout(done, 80));
  expect([seen, saved]).toEqual([['box'], { box: { width: 150 } }]);
});
