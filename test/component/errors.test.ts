/*
 * Runs each scene twice, first with a hook that does nothing and then with one that throws on its
 * first call, and expects the same result from both. A scene puts the hook where an application's
 * code would run, such as a listener, a renderer or a callback, and answers with what shows
 * whether the framework finished its own work. Components of the first run are destroyed in
 * between, so that the second starts from the same state.
 */
import { expect, test, vi } from 'vitest';
import { type Button, Container, Dova, type DovaWindow, define, GridPanel, Panel } from '../../src';

/**
 * Answering undefined lets a renderer write `hook() ?? value` and still show its value.
 */
type Hook = () => undefined;

const columns = [{ dataIndex: 'a', text: 'A' }];
const settle = () => new Promise((resolve) => setTimeout(resolve, 20));

/** Each has the application's code run somewhere in the middle, and tells what became of the framework's own. */
const scenes: Record<string, (hook: Hook) => unknown> = {
  async 'a listener of an animated panel'(collapse) {
    const panel: any = new Panel({
      renderTo: document.body,
      title: 'x',
      height: 100,
      listeners: { collapse },
    });
    // The throw falls into the first collapse; the two steps after it show that the panel can
    // still open and close. A count that stays above 0 after the error would fail the poll.
    for (const step of ['collapse', 'expand', 'collapse']) {
      panel[step](null, 1);
      await expect.poll(() => panel.isCollapsingOrExpanding).toBe(0);
      await settle();
    }
    return panel.getHeight() < 100;
  },
  async 'the callback of an animation'(callback) {
    const { el } = new Container({ renderTo: document.body });
    el.animate({ to: { opacity: 0.5 }, duration: 1, callback });
    // Waits behind the first animation, so 0.25 is reached only if the queue goes on after the
    // failing callback. The poll is the check here, as the scene answers nothing.
    el.animate({ to: { opacity: 0.25 }, duration: 1 });
    await expect.poll(() => el.dom.style.opacity).toBe('0.25');
  },
  'the update hook of a bound config'(updateTone) {
    const ToneBox = define(null, { extend: 'Dova.Component', config: { tone: null }, updateTone });
    const view = new Container({
      renderTo: document.body,
      viewModel: { data: { name: 'Ada' } },
      items: [new ToneBox({ bind: { tone: '{name}' } }), { wtype: 'component', bind: '{name}' }],
    });
    view.getViewModel().notify();
    return view.el.dom.textContent;
  },
  async 'a renderer while a load arrives'(hook) {
    const grid = new GridPanel({
      renderTo: document.body,
      height: 200,
      columns: [{ dataIndex: 'name', renderer: (value: string) => hook() ?? value }],
      store: {
        autoLoad: true,
        fields: ['name'],
        proxy: { type: 'ajax', url: '/test-server/data/rows?limit=2', reader: { rootProperty: 'rows' } },
      },
    });
    const loaded = vi.fn();
    grid.getStore().on('load', loaded);
    // The rows arrive later, so the renderer fails inside the handling of the load and not in a
    // call of this test. The load event has to fire all the same.
    await expect.poll(() => loaded.mock.calls.length).toBe(1);
    // The hook throws only once, so this draws all the rows again and the text can be compared.
    // The load mask has to be gone by then as well.
    grid.getView().refresh();
    return [grid.getView().loadMask.isVisible(), grid.getView().el.dom.textContent];
  },
  'a renderer of rows that are drawn anew'(hook) {
    // Keeps the hook out of the first drawing, so that the throw falls into the refresh below,
    // where rows are already there.
    let armed = false;
    const renderer = (value: string) => (armed ? hook() : null) ?? value;
    const store = { fields: ['a'], data: [{ a: 'one' }, { a: 'two' }] };
    const grid = new GridPanel({
      renderTo: document.body,
      height: 200,
      columns: [{ dataIndex: 'a', renderer }],
      store,
    });
    armed = true;
    try {
      grid.getView().refresh();
    } catch {
      // Who asks for it hears of it.
    }
    // Draws the rows once more in the order two, one, which shows that the view recovered from the
    // refresh that broke off.
    grid.getStore().sort('a', 'DESC');
    return grid.getView().el.dom.textContent;
  },
  'the handler of a button'(toggleHandler) {
    const view = new Container({
      renderTo: document.body,
      viewModel: { data: { on: false } },
      items: [{ wtype: 'button', text: 'x', enableToggle: true, toggleHandler, bind: { pressed: '{on}' } }],
    });
    view.getViewModel().notify();
    // The press has to reach the view model through the binding even if the handler throws on the
    // way.
    (view.items.first() as Button).toggle(true);
    return view.getViewModel().get('on');
  },
  async 'a widget of a column'(onWidgetAttach) {
    const grid = new GridPanel({
      renderTo: document.body,
      height: 200,
      columns: [...columns, { wtype: 'widgetcolumn', widget: { wtype: 'button' }, onWidgetAttach } as any],
      store: { fields: ['a'], data: [{ a: 'one' }, { a: 'two' }] },
    });
    // There are two rows and the hook runs as a widget is attached, so an error at one of them
    // must not change how many buttons can be reached.
    return grid.el.dom.querySelectorAll('td .w-btn[tabindex="0"]').length;
  },
  'the end of a window'(doDestroy) {
    const Form = define(null, {
      extend: 'Dova.window.Window',
      doDestroy(this: any) {
        // Throws before `callParent`, so the parent's own part is not reached from here. The
        // window still has to count as destroyed, with the modal mask down and no component left
        // registered.
        doDestroy();
        this.callParent();
      },
    });
    const dialog: DovaWindow = new Form({ modal: true, width: 100, autoShow: true, items: [{ html: 'x' }] });
    dialog.close();
    return [dialog.destroyed, Dova.WindowManager.mask.isVisible(), Dova.ComponentManager.getCount()];
  },
  'a hook of the focus'(onFocusLeave) {
    const Box = define(null, {
      extend: 'Dova.container.Container',
      onFocusLeave(this: any, event: unknown) {
        onFocusLeave();
        this.callParent([event]);
      },
    });
    const field = () => ({ wtype: 'textfield' as const });
    const inner = new Box({ items: [field()] });
    const outer = new Container({ renderTo: document.body, items: [inner] });
    const other = new Container({ renderTo: document.body, items: [field()] });
    // The focus enters the inner box and then leaves it for the other container. An error in the
    // box must not keep its parent from learning that the focus has gone, nor the other one that
    // it has come.
    inner.items.first().focus();
    other.items.first().focus();
    return [outer.containsFocus, other.containsFocus];
  },
  'one of several who follow the frames'(hook) {
    const { AnimationQueue } = Dova as any;
    return new Promise((resolve) => {
      // Started after the hook, so it gets its turn only if the hook's error doesn't end the round
      // for those behind it. It takes both off the queue, or they would run on with later frames.
      const last = () => {
        AnimationQueue.stop(hook);
        AnimationQueue.stop(last);
        resolve(true);
      };
      AnimationQueue.start(hook);
      AnimationQueue.start(last);
    });
  },
};

test.each(Object.keys(scenes))('an error in %s changes nothing for anybody else', async (name) => {
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  const scene = scenes[name] as (hook: Hook) => unknown;
  const raise = vi.fn(() => undefined);
  const calm = await scene(raise);
  for (const component of Dova.ComponentManager.getAll()) {
    // Destroying a container takes its items along, so some of the list may be gone by the time
    // their turn comes.
    if (!component.destroyed) {
      component.destroy();
    }
  }
  // Holds for one call only; after that the hook does nothing again, so later steps of a scene run
  // undisturbed.
  raise.mockImplementationOnce(() => {
    throw new Error('of the application');
  });
  const calls = raise.mock.calls.length;
  expect(await scene(raise)).toEqual(calm);
  // Without a call in the second run nothing would have been thrown, and the equal results would
  // prove nothing.
  expect(raise.mock.calls.length).toBeGreaterThan(calls);
  reported.mockRestore();
});
