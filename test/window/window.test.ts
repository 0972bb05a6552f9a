/*
 * Drives real windows in a browser and compares their boxes, focus, events and stored state with
 * values worked out beforehand. Windows come from two helpers that default to 300 × 200 at (50,
 * 40), so an expected box follows from those numbers plus whatever a test drags or resizes. What
 * animates or follows the browser is polled, while other results must hold as soon as the call
 * returns. Hooks further down give each test an empty state provider. Tests that change the
 * viewport or the fonts put them back, because the page is shared.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  Button,
  Component,
  Container,
  DovaWindow,
  Menu,
  Model,
  Panel,
  Provider,
  StateManager,
  Viewport,
  type WindowOptions,
} from '../../src';
import { makeLateStore } from '../form/lateServer';
import { inWebKit } from '../support/browser';
import { drag } from '../support/mouse';
import { finger } from '../support/pointer';

/**
 * Options are spread last, so an explicit undefined or null also replaces a default: `x:
 * undefined` gives a window without a place of its own. The window is built but not shown.
 */
const make = (options: Partial<WindowOptions> = {}): any =>
  new DovaWindow({ title: 'T', width: 300, height: 200, x: 50, y: 40, ...options });
const show = (options?: Partial<WindowOptions>): any => make(options).show();
const boxOf = (target: any) => {
  const { x, y, width, height } = target.el.getBox();
  return [x, y, width, height];
};
/**
 * Read anew at each call, since tests resize the viewport. The client sizes leave out scroll bars,
 * which innerWidth would include.
 */
const wholePage = () => [0, 0, document.documentElement.clientWidth, document.documentElement.clientHeight];
const isPageFilled = () => document.body.classList.contains('w-window-maximized-ct');
const titleOf = (window: any) => window.header.getTitle().el;

/** Writes down the events of a window as they come. */
function listen(window: any, ...events: string[]): string[] {
  // The array is live: it goes on filling after it is returned, and callers may empty it with
  // splice(0) to look at one stage at a time.
  const seen: string[] = [];
  for (const event of events) {
    window.on(event, () => void seen.push(event));
  }
  return seen;
}

test('its tools are buttons with a name, though Tab passes the cross', () => {
  const { tools } = show({ maximizable: true }).header;
  const names = ['Maximize', 'Close dialog'];
  expect(names.map((name) => page.getByRole('button', { name }).elements().length)).toEqual([1, 1]);
  // The cross keeps its button role and name for assistive technology; a tabIndex of -1 only takes
  // it out of the Tab order.
  expect(tools.close.el.dom.tabIndex).toBe(-1);
});

test('a window fills its container and comes back to where it was', async () => {
  // Starting collapsed makes maximizing do two things: expand the window and enlarge it. Restoring
  // must then give the full height of 200, not that of the header alone.
  const window = show({ maximizable: true, minimizable: true, collapsible: true, collapsed: true });
  const seen = listen(window, 'minimize', 'maximize', 'restore');
  const { minimize, maximize } = window.header.tools;
  // Minimizing only reports an event here. The window stays on the page, which is why its maximize
  // tool can be clicked next.
  await userEvent.click(minimize.el.dom);
  await userEvent.click(maximize.el.dom);
  expect([boxOf(window), maximize.type, window.collapseTool.isVisible(), isPageFilled()]).toEqual([
    wholePage(),
    'restore',
    false,
    true,
  ]);
  // There is nowhere to go for it now.
  await drag(titleOf(window), 50, 50);
  expect(boxOf(window)).toEqual(wholePage());
  // Two clicks on the title restore as the tool would. The tool is one object throughout whose
  // type switches between 'maximize' and 'restore'.
  await userEvent.dblClick(titleOf(window).dom);
  expect([boxOf(window), maximize.type, window.collapseTool.isVisible(), isPageFilled()]).toEqual([
    [50, 40, 300, 200],
    'maximize',
    true,
    false,
  ]);
  expect(seen).toEqual(['minimize', 'maximize', 'restore']);
  // Dragging was refused while the window filled the page and must work again now: 50 + 30 = 80
  // and 40 + 20 = 60.
  await drag(titleOf(window), 30, 20);
  expect(boxOf(window)).toEqual([80, 60, 300, 200]);
});

test('a window that is about to collapse fills its container all the same', () => {
  const window = show({ collapsible: true, animCollapse: 100 });
  // With animCollapse the collapse takes 100 ms, so maximize comes while it is still under way. It
  // has to win, and restore must not bring back a half-collapsed height.
  window.collapse();
  window.maximize();
  expect([window.collapsed, boxOf(window)]).toEqual([false, wholePage()]);
  expect(boxOf(window.restore())).toEqual([50, 40, 300, 200]);
});

test('a window without sizes of its own finds them again', () => {
  const window = show({ width: null, height: null, html: 'text', x: undefined, y: undefined });
  const box = boxOf(window);
  window.maximize().restore();
  window.update('text<br>text');
  // Position and width stay, but the height must grow with the second line. Had maximizing left
  // fixed sizes behind, the height would be the same as before.
  expect(boxOf(window).slice(0, 3)).toEqual(box.slice(0, 3));
  expect(boxOf(window)[3]).toBeGreaterThan(box[3] as number);
});

test('a page counts as filled while a window that fills it shows', () => {
  const [a, b] = [show({ maximized: true }), show({ maximized: true })];
  expect([boxOf(b), isPageFilled()]).toEqual([wholePage(), true]);
  // The class on the body belongs to both windows together. Restoring one must not remove it while
  // the other still fills the page; hiding or destroying the last one must.
  a.restore();
  expect([boxOf(a), isPageFilled()]).toEqual([[50, 40, 300, 200], true]);
  b.hide();
  expect(isPageFilled()).toBe(false);
  b.show();
  expect(isPageFilled()).toBe(true);
  b.destroy();
  expect(isPageFilled()).toBe(false);
});

test('an animated window says so when it has arrived', async () => {
  const button = new Component({ renderTo: document.body, html: 'from here', width: 80 });
  const window = show({ animateTarget: button, x: 50, y: 100 });
  const seen = listen(window, 'show', 'maximize', 'restore', 'close');
  // splice(0) hands over the events so far and empties the list, so each stage is compared without
  // those before it.
  await expect.poll(() => seen.splice(0)).toEqual(['show']);
  // The second call comes while the first is animating and must not cause a second event. Until
  // the animation arrives, `maximized` stays false and nothing has been reported.
  window.maximize().maximize();
  expect([window.maximized, seen]).toEqual([false, []]);
  await expect.poll(() => seen.splice(0)).toEqual(['maximize']);
  expect(boxOf(window)).toEqual(wholePage());
  window.restore();
  await expect.poll(() => seen.splice(0)).toEqual(['restore']);
  expect(boxOf(window)).toEqual([50, 100, 300, 200]);
  window.close();
  // Closing again during the closing animation is harmless: a single 'close' is expected in the
  // end.
  window.close();
  await expect.poll(() => window.destroyed).toBe(true);
  expect(seen).toEqual(['close']);
  // What it has come from may be gone when it closes.
  const other = show({ animateTarget: button });
  const shown = listen(other, 'show');
  // Hiding and showing at once lets the animations overlap. The window must still end up visible
  // in its own box, not in one between the button and its place.
  other.hide();
  other.show();
  await expect.poll(() => shown).toEqual(['show']);
  expect([boxOf(other), other.el.isVisible()]).toEqual([[50, 40, 300, 200], true]);
  // Without its target there is nothing to shrink into, so closing has to finish at once; the
  // check that follows does not poll.
  button.destroy();
  expect(other.close().destroyed).toBe(true);
});

test('Tab goes round in a window, and closing it gives the focus back', async () => {
  const opener: any = new Component({
    renderTo: document.body,
    autoEl: 'button',
    html: 'Open',
    focusable: true,
  });
  // The focus must be on the opener before the window shows, as this is the element that gets it
  // back at the end.
  opener.el.focus();
  const window = show({
    defaultFocus: 1,
    buttons: [{ text: 'First' }, { text: 'Second' }],
    html: '<input id="field">',
  });
  const focused = () => document.activeElement?.id ?? document.activeElement?.textContent;
  const [first, second] = window.query('button').map(({ id }: any) => id);
  expect(focused()).toBe(second);
  const way: unknown[] = [];
  // From the second button Tab wraps to the field, then goes to the first and second button. Shift
  // and Tab lead back to the first button and the field.
  for (const key of ['{Tab}', '{Tab}', '{Tab}', '{Shift>}{Tab}{/Shift}', '{Shift>}{Tab}{/Shift}']) {
    await userEvent.keyboard(key);
    way.push(focused());
  }
  expect(way).toEqual(['field', first, second, first, 'field']);
  // Whoever is somewhere in the window stays there after a click on its title.
  await userEvent.click(titleOf(window).dom);
  expect(focused()).toBe('field');
  // With the focus on the window element itself, nobody is in a field that could be kept, so a
  // click on the title leads to the default focus.
  window.el.focus();
  await userEvent.click(titleOf(window).dom);
  expect(focused()).toBe(second);
  // A listener that returns false stops the closing. `destroyable` makes `on` return a handle,
  // with which the veto is lifted before the second Escape.
  const veto = window.on({ beforeclose: () => false, destroyable: true });
  await userEvent.keyboard('{Escape}');
  expect(window.isVisible()).toBe(true);
  veto.destroy();
  await userEvent.keyboard('{Escape}');
  expect([window.destroyed, focused()]).toEqual([true, opener.id]);
});

test.each([true, false])(
  'Shift and Tab lead from a window itself to its last field (modal: %s)',
  async (modal) => {
    const items = ['first', 'last'].map((itemId) => ({ wtype: 'textfield' as const, itemId }));
    const window = show({ modal, items });
    // Without a defaultFocus the window element has the focus. Going backwards from there must
    // wrap to the end of the window and not leave it, even when no mask covers the page.
    expect(document.activeElement).toBe(window.el.dom);
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
    expect(document.activeElement).toBe(window.down('#last').inputEl.dom);
  },
);

// In both cases the title cannot be dragged: one window is maximized, the other is not draggable.
// A press on the title still must not take the focus from the field.
test.each([{ maximized: true }, { draggable: false }])(
  'who types goes on after a click on the title, and after two that change the size: %o',
  async (options) => {
    const items = ['first', 'last'].map((itemId) => ({ wtype: 'textfield' as const, itemId }));
    const window = show({ items, maximizable: true, ...options });
    const { maximized } = window;
    await userEvent.click(window.down('#last').inputEl.dom);
    await userEvent.click(titleOf(window).dom);
    await userEvent.keyboard('a');
    await userEvent.dblClick(titleOf(window).dom);
    await userEvent.keyboard('b');
    // Both letters arrive in the last field only if it kept the focus through the single click and
    // the change of size; 'ab' also shows that the text was not selected in between.
    expect([window.maximized, window.down('#last').getValue()]).toEqual([!maximized, 'ab']);
  },
);

test('people type in a field beside the title, and mark a word there', async () => {
  const window = show({
    width: 500,
    maximizable: true,
    defaultFocus: 'textarea',
    header: { itemPosition: 1, items: [{ wtype: 'textfield', value: 'old' }] },
    items: [{ wtype: 'textarea' }],
  } as Partial<WindowOptions>);
  const field = window.header.down('textfield');
  // The double click marks the word 'old', so typing replaces it. Were it taken for one on the
  // title, the window would be maximized; were the default focus applied, 'new' would land in the
  // textarea.
  await userEvent.dblClick(field.inputEl.dom);
  await userEvent.keyboard('new');
  expect([field.getValue(), window.maximized]).toEqual(['new', false]);
});

test('two clicks open a window that grows out of a button, and it has the focus', async () => {
  const button = new Button({
    renderTo: document.body,
    text: 'Open',
    // `window` is the constant declared below. That works because the handler runs only on a
    // click, after the declaration has been executed.
    handler: () => window.show(button),
  });
  const window = make({ defaultFocus: 'textfield', items: [{ wtype: 'textfield' }] });
  const shown = listen(window, 'show');
  // The second click reaches the page while the window is still growing out of the button. It must
  // not leave the focus on the button.
  await userEvent.dblClick(button.el.dom);
  await expect.poll(() => shown.length).toBe(1);
  expect(window.down('textfield').hasFocus).toBe(true);
});

test('Escape leaves a window open whose form is being saved', async () => {
  const window = show({ items: [{ wtype: 'form', items: [{ wtype: 'textfield', name: 'town' }] }] });
  const url = '/test-server/form?delay=500';
  // The promise settles through the form's success callback, so the wait lasts as long as the
  // delayed answer. Escape is pressed once before it and once after it.
  const ended = new Promise((success) =>
    window.down('form').getForm().submit({ url, waitMsg: 'Saving …', success }),
  );
  await userEvent.keyboard('{Escape}');
  expect(window.isVisible()).toBe(true);
  await ended;
  await userEvent.keyboard('{Escape}');
  expect(window.destroyed).toBe(true);
});

test('a window leaves the keys alone that a widget of others has used, and lines of a text to that', async () => {
  const send = vi.fn();
  const window = show({
    referenceHolder: true,
    defaultButton: 'send',
    items: [
      { wtype: 'component', html: '<ul tabindex="0"><li>Others</li></ul><textarea></textarea>' },
      { wtype: 'textfield' },
    ],
    buttons: [{ text: 'Send', reference: 'send', handler: send }],
  });
  const [list, text, input] = ['ul', 'textarea', 'input'].map((selector) =>
    window.el.dom.querySelector(selector),
  );
  // Preventing the default is how a widget signals that it has used a key. The list stands for
  // such a widget; the input is the one inside the library's own text field.
  for (const each of [list, input]) {
    each.addEventListener('keydown', (event: Event) => event.preventDefault());
  }
  list.focus();
  await userEvent.keyboard('{Enter}{Escape}');
  // Enter in a textarea makes a new line, so it must not press the default button: the text
  // becomes two lines and the handler has not run.
  text.focus();
  await userEvent.keyboard('a{Enter}b');
  expect([window.isVisible(), text.value, send.mock.calls.length]).toEqual([true, 'a\nb', 0]);
  // Pages keep Enter in fields from sending a form.
  input.focus();
  // The same preventDefault as on the list does not hold the window back here. In its own text
  // fields Enter still presses the default button, and Escape still closes.
  await userEvent.keyboard('{Enter}');
  expect(send).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Escape}');
  expect(window.destroyed).toBe(true);
});

test.each([
  ['Escape', 'Ulm', () => userEvent.keyboard('{Escape}')],
  ['the cross', 'Ulm', (window: any) => userEvent.click(window.down('tool[type=close]').el.dom)],
  ['a program', undefined, async (window: any) => window.close()],
])(
  'what waits for a pause in the typing is told when people close, not when programs do: %s',
  async (_way, town, close) => {
    const record = new Model({ town: undefined });
    const window = show({
      items: [
        {
          wtype: 'textfield',
          listeners: { change: { buffer: 60_000, fn: (_field, value) => record.set('town', value) } },
        },
      ],
    });
    await userEvent.click(window.down('textfield').inputEl.dom);
    await userEvent.keyboard('Ulm');
    expect(record.get('town')).toBe(undefined);
    // Escape and the cross deliver the pending change before the window goes. A call of close()
    // from code drops it, and the record keeps undefined.
    await close(window);
    expect([window.destroyed, record.get('town')]).toEqual([true, town]);
  },
);

test('a choice is told as it was when people close before they have typed another one', async () => {
  const told: unknown[] = [];
  const window = show({
    items: [
      {
        wtype: 'combobox',
        forceSelection: true,
        store: ['Bern', 'Ulm'],
        value: 'Ulm',
        listeners: { change: { buffer: 60_000, fn: (_field, value) => void told.push(value) } },
      },
    ],
  });
  await userEvent.click(window.down('combobox').inputEl.dom);
  // 'Be' is only the start of 'Bern' and thus no choice under forceSelection. The pending change
  // is delivered with the last valid value, 'Ulm', and not with the typed text.
  await userEvent.keyboard('{Control>}a{/Control}Be');
  await userEvent.click(window.down('tool[type=close]').el.dom);
  expect([window.destroyed, told]).toEqual([true, ['Ulm']]);
});

test('whoever decides against closing goes on typing where they were', async () => {
  const window = show({
    items: [{ wtype: 'numberfield' }],
    listeners: { beforeclose: () => false },
  });
  const { dom } = window.down('numberfield').inputEl;
  await userEvent.click(dom);
  // The refused Escape must not tidy up the field. If '12.0' were rewritten as 12, the 5 typed
  // next would give '125' rather than '12.05'.
  await userEvent.keyboard('12.0{Escape}5');
  expect([window.destroyed, dom.value]).toEqual([false, '12.05']);
});

test('people close a window before a server has said whom half a name means: that is no choice', async () => {
  const { store } = makeLateStore();
  const told: unknown[] = [];
  const window = show({
    items: [
      {
        wtype: 'combobox',
        forceSelection: true,
        store,
        value: 7,
        listeners: { change: { buffer: 60_000, fn: (_field, value) => void told.push(value) } },
      },
    ],
  });
  await userEvent.click(window.down('combobox').inputEl.dom);
  await userEvent.keyboard('{Control>}a{/Control}Ka');
  await userEvent.click(window.down('tool[type=close]').el.dom);
  // In contrast to the combo box with local data, the typed 'Ka' cannot be matched yet. Nothing
  // may be told, neither the text nor a value made up from it, and closing must not wait for the
  // server.
  expect([window.destroyed, told]).toEqual([true, []]);
});

test.each([{}, { forceSelection: true }])(
  'a window closes while an application’s own kind of field has the focus: %s',
  async (more) => {
    const window = show({
      items: [{ wtype: 'component', html: '<input>', isFormField: true, ...more } as object],
    });
    await userEvent.click(window.el.dom.querySelector('input'));
    await userEvent.click(window.down('tool[type=close]').el.dom);
    expect(window.destroyed).toBe(true);
  },
);

test('a finger opens a window that then has the focus', async () => {
  const window = make({ modal: true, defaultFocus: 'button', items: [{ wtype: 'button', text: 'B' }] });
  const opener: any = new Button({ renderTo: document.body, text: 'A', handler: () => window.show() });
  await finger.tap(opener.el);
  await expect.poll(() => window.isVisible()).toBe(true);
  // Leaves time for whatever the browser still sends after a tap. The focus is checked afterwards,
  // since such late events could put it back on the opener.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(document.activeElement).toBe(window.down('button').el.dom);
});

test('a window with nothing to reach keeps the focus itself', async () => {
  // Without the cross, and with no items, Tab has no target inside, yet it must not lead out into
  // the page.
  const window = show({ closable: false });
  expect(document.activeElement).toBe(window.el.dom);
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(window.el.dom);
});

test.each([
  ['destroy', true, false],
  ['hide', false, false],
  ['mine', false, true],
])('after closing, "%s" is called', (closeAction, isDestroyed, isMineCalled) => {
  // closeAction is the name of a method on the window. 'mine' is assigned only after the window
  // shows, so the name has to be looked up when it closes.
  const window = show({ closeAction });
  let calls = 0;
  window.mine = () => calls++;
  const seen = listen(window, 'hide', 'close');
  window.close();
  expect([seen, window.destroyed, calls]).toEqual([
    ['hide', 'close'],
    isDestroyed ? true : window.destroyed,
    Number(isMineCalled),
  ]);
  expect(!!window.destroyed).toBe(isDestroyed);
});

test('a window that nobody has seen closes, too', () => {
  const window = make();
  const seen = listen(window, 'hide', 'close');
  window.close();
  // It was never visible, so there is no 'hide' event, but 'close' is still reported and the
  // window destroyed.
  expect([seen, window.destroyed]).toEqual([['close'], true]);
});

test('windows follow the size of the page, as long as they show', async () => {
  // No local window is declared in this test, so this reads the browser's own. The sizes are kept
  // so that the viewport can be put back even if the poll fails.
  const { innerWidth: width, innerHeight: height } = window;
  const [full, inside, free] = [
    show({ maximized: true }),
    show({ constrain: true, x: 500 }),
    show({ x: 500 }),
  ];
  await page.viewport(600, 400);
  try {
    // In a page 600 wide the constrained window moves to 600 - 300 = 300, the maximized one takes
    // the new size, and the free one stays at 500.
    await expect.poll(() => [boxOf(full), inside.getX(), free.getX()]).toEqual([[0, 0, 600, 400], 300, 500]);
  } finally {
    await page.viewport(width, height);
  }
});

test('a window with a share of the page is laid out anew with it', async () => {
  const { innerWidth: width, innerHeight: height } = window;
  const half = show({ width: '50%', height: '50%', layout: 'fit', items: [{ wtype: 'component' }] });
  // The difference is what the frame takes up beside the item. If it is unchanged at the new width
  // of 300, the content was laid out again and not just the outer box.
  const widths = () => half.getWidth() - half.items.first().getWidth();
  const before = widths();
  await page.viewport(600, 400);
  try {
    await expect.poll(() => [half.getWidth(), widths()]).toEqual([300, before]);
  } finally {
    await page.viewport(width, height);
  }
});

test('a window is resized by the line that people see around it', () => {
  const [x, y, width, height] = boxOf(show()) as [number, number, number, number];
  const handleAt = (left: number, top: number) =>
    document.elementFromPoint(left, top)?.className.match(/handle-(\w+)/)?.[1];
  // Points on the outermost pixels must hit a resize handle, whose direction is read from its
  // class. The offset of 90 keeps clear of the corners, which have handles of their own.
  expect([
    handleAt(x + 90, y),
    handleAt(x + width - 1, y + 90),
    handleAt(x + width - 1, y + height - 1),
    handleAt(x, y + 90),
  ]).toEqual(['north', 'east', 'southeast', 'west']);
});

test('Escape takes a drag back, not the window', async () => {
  const window = show();
  // The callback presses Escape while the drag is under way. The key has to be used up by the
  // drag: box and ghost go back, and the window stays open.
  await drag(titleOf(window), 60, 60, () => userEvent.keyboard('{Escape}'));
  expect([boxOf(window), window.isVisible(), window.ghostPanel.el.isVisible()]).toEqual([
    [50, 40, 300, 200],
    true,
    false,
  ]);
});

test('a window that is maximized while it is dragged fills its container', async () => {
  const window = show();
  await drag(titleOf(window), 60, 60, async () => window.maximize());
  expect(boxOf(window)).toEqual([0, 0, innerWidth, innerHeight]);
  // Letting go of the mouse must not place the window either. Its stored box is still the one from
  // before the drag, not one moved by 60.
  window.restore();
  expect(boxOf(window)).toEqual([50, 40, 300, 200]);
});

test('a window is dragged aside while somebody types in one of its cells', async () => {
  const items = [
    {
      wtype: 'grid',
      store: { fields: ['price'], data: [{ price: 200 }] },
      columns: [{ dataIndex: 'price', editor: 'numberfield' }],
      plugins: 'cellediting',
    },
  ] as const;
  const window = show({ items, layout: 'fit' });
  await userEvent.dblClick(window.el.dom.querySelector('td'));
  await userEvent.keyboard('{Control>}a{/Control}1');
  // The drag falls between typing 1 and 50. Only if the editor stays open and keeps its focus do
  // the parts join to 150.
  await drag(titleOf(window), 60, 60);
  await userEvent.keyboard('50{Enter}');
  expect(window.down('grid').getStore().getAt(0).get('price')).toBe(150);
});

test('a window that is dragged out of the page comes back by its title', async () => {
  const window = show();
  await drag(titleOf(window), 20, -200);
  // The vertical move would lead to 40 - 200 = -160 and is held at 0, so the title can still be
  // grasped. Sideways the full 20 count.
  expect(boxOf(window)).toEqual([70, 0, 300, 200]);
});

test('the title of a window stays in the page when people pull at the upper edge', async () => {
  const window = show({ y: 60 });
  await drag(window.resizer.north, 0, -200);
  const [, y, , height] = boxOf(window);
  // The lower edge must stay at 60 + 200 = 260 while the upper one is stopped at the page's edge;
  // up to one pixel of tolerance is allowed there.
  expect([y >= 0 && y <= 1, y + height]).toEqual([true, 260]);
});

test('an open window that lies out of sight comes back when it is asked for again', () => {
  const window = show();
  // Leaves 10 of the 300 pixels in view. Calling show on a window that is already visible must
  // then bring it back completely.
  window.setPagePosition(-290, 40);
  window.show();
  const { left, right } = window.el.getRegion();
  expect([left >= 0, right <= wholePage()[2]!]).toEqual([true, true]);
});

test('windows in a container stay in it, or their titles do', async () => {
  const desk: any = new Container({ renderTo: document.body, width: 400, height: 300 });
  const [whole, header] = [make({ constrain: true }), make({ constrainHeader: true })];
  desk.add([whole, header]);
  whole.show();
  await drag(titleOf(whole), 500, 500);
  // The farthest place inside the container is 400 - 300 = 100 and 300 - 200 = 100.
  expect(boxOf(whole)).toEqual([100, 100, 300, 200]);
  header.show();
  await drag(titleOf(header), 500, 500);
  const { bottom } = header.header.el.getRegion();
  // Here only the header is held: its lower edge stops at 300, the container's end, while the body
  // of the window hangs out below.
  expect([boxOf(header)[0], bottom]).toEqual([100, 300]);
  whole.maximize();
  expect(boxOf(whole)).toEqual([0, 0, 400, 300]);
  desk.setSize(350, 250);
  expect(boxOf(whole)).toEqual([0, 0, 350, 250]);
});

test('what is below is covered by a modal window, and a click there does what it is told to', async () => {
  const window = show({ modal: true, maskClickAction: 'close', closeAction: 'hide' });
  // This point lies left of and above the window at (50, 40), so the click reaches the mask.
  const outside = { position: { x: 10, y: 10 } };
  const { mask } = window.zIndexManager;
  expect(window.ariaEl.dom.getAttribute('aria-modal')).toBe('true');
  const veto = window.on({ maskclick: () => false, destroyable: true });
  await userEvent.click(mask.dom, outside);
  expect(window.isVisible()).toBe(true);
  veto.destroy();
  await userEvent.click(mask.dom, outside);
  // The click closes the window, and closeAction 'hide' keeps it alive. The mask must disappear
  // with it, or the page would stay covered.
  expect([window.isVisible(), mask.isVisible()]).toEqual([false, false]);
});

test('a window that comes to the front by one of its tools has the focus', async () => {
  const items = [{ wtype: 'textfield' as const }];
  const behind = show({ x: 0, maximizable: true, items });
  // At 320 it begins to the right of the first window, which ends at 300, so the tool of the one
  // behind can be clicked.
  const front = show({ x: 320, items });
  front.down('textfield').focus();
  await userEvent.click(behind.maximizeTool.el.dom);
  expect([behind.maximized, behind.containsFocus]).toEqual([true, true]);
  // With the focus already in the window, a click on its tool must leave the focus in the field
  // rather than draw it to the tool or the window.
  behind.down('textfield').focus();
  await userEvent.click(behind.maximizeTool.el.dom);
  expect([behind.maximized, behind.down('textfield').hasFocus]).toEqual([false, true]);
});

test('in a page that is scrolled a window is where people look', () => {
  document.body.insertAdjacentHTML('beforeend', '<div id="tall" style="height:3000px"></div>');
  scrollTo(0, 1000);
  const window = show({ x: undefined, y: undefined });
  const { top, bottom } = window.el.dom.getBoundingClientRect();
  // Equal gaps above and below mean that top + bottom is the viewport's height. The rectangle is
  // relative to the viewport, so this holds although the page is scrolled by 1000.
  expect(Math.round(top + bottom)).toBe(innerHeight);
  window.maximize();
  expect(window.el.dom.getBoundingClientRect().top).toBe(0);
  document.querySelector('#tall')?.remove();
});

test('a window that was closed opens again where people look by then', () => {
  document.body.insertAdjacentHTML('beforeend', '<div id="tall" style="height:3000px"></div>');
  scrollTo(0, 0);
  const window = show({ closeAction: 'hide' });
  const top = () => window.el.dom.getBoundingClientRect().top;
  // Plain hiding keeps the place, whereas closing gives it up. After close the window is centred
  // in what is in view, rather than at 40 in a page scrolled by 1500.
  window.hide().show();
  expect(top()).toBe(40);
  window.close();
  scrollTo(0, 1500);
  window.show();
  expect([scrollY, top()]).toEqual([1500, Math.round((innerHeight - 200) / 2)]);
  scrollTo(0, 0);
  document.querySelector('#tall')?.remove();
});

test('of a window that is larger than the page, people see the title', () => {
  const window = show({ width: innerWidth + 100, height: innerHeight + 100, x: undefined, y: undefined });
  const place = () => {
    const { left, top } = window.el.dom.getBoundingClientRect();
    return [left, top];
  };
  // Centring alone would give (innerWidth - innerWidth - 100) / 2 = -50 and cut off the title.
  // Both coordinates are held at 0 instead, when opening and when centring later.
  expect(place()).toEqual([0, 0]);
  window.setPosition(30, 30).center();
  expect(place()).toEqual([0, 0]);
});

test('a window fits its text in a font that comes after the first layout', async () => {
  const address = new URL('../../theme/osprey/resources/open-sans-600.woff2', import.meta.url);
  const font = new FontFace('Late', `url(${address})`);
  // Added but not loaded: the browser fetches the font once text uses it, so the first layout
  // measures the monospace fallback.
  document.fonts.add(font);
  const window = show({
    width: null,
    height: null,
    layout: 'hbox',
    items: ['Minimum money window', 'x'].map((html) => ({
      wtype: 'component',
      html,
      style: 'font-family: Late, monospace',
    })),
  });
  const [text, next] = window.items.items;
  const distance = () => next.getX() - text.getX();
  const before = distance();
  // The second item moves only when the layout runs again with the real font. Its distance must
  // then be the text's width rounded up, so that the text neither wraps nor overlaps.
  await expect.poll(distance).not.toBe(before);
  expect(distance()).toBe(Math.ceil(text.el.dom.getBoundingClientRect().width));
  document.fonts.delete(font);
});

test.runIf(inWebKit)('people can work while a font keeps the page waiting for seconds', async () => {
  const font = new FontFace('Slow', 'url(/test-server/echo?delay=4000)');
  document.fonts.add(font);
  // Swallows the rejection that the failed load brings, which would otherwise count as an
  // unhandled error.
  font.load().catch(() => {});
  await expect.poll(() => font.status, { timeout: 3900 }).toBe('error');
  // The font itself has failed by now, but the page's font set still reports loading. The window
  // is shown in exactly this state.
  expect(document.fonts.status).toBe('loading');
  show();
  await expect.poll(() => document.fonts.status, { timeout: 3000 }).toBe('loaded');
  document.fonts.delete(font);
});

// ---- State

const provider = StateManager.getProvider();
// Though they stand here, these hooks apply to all tests in the file. A fresh provider keeps the
// state stored under 'w' in one test from reaching the next.
beforeEach(() => StateManager.setProvider(new Provider()));
afterEach(() => StateManager.setProvider(provider));

/** What the next visit of the page shows. */
const visitAgain = (window: any, options?: Partial<WindowOptions>): any => {
  // The old window has to go first, as both would use the same stateId. With saveDelay 0 its
  // changes are not held back by a longer delay. A first visit passes an unshown window that is
  // not stateful and so has nothing to store.
  window.destroy();
  return show({ stateful: true, stateId: 'w', saveDelay: 0, ...options });
};

test('a window is found where it was left', async () => {
  const first = visitAgain(make());
  await drag(titleOf(first), 30, 20);
  await drag(first.resizer.east, 50, 0);
  const second = visitAgain(first, { collapsible: true, animCollapse: false });
  // 50 + 30 and 40 + 20 come from the drag, 300 + 50 from the pull at the right edge.
  expect(boxOf(second)).toEqual([80, 60, 350, 200]);
  // A collapsed window comes back with the height that it had before.
  second.collapse();
  const third = visitAgain(second);
  expect(boxOf(third)).toEqual([80, 60, 350, 200]);
  third.maximize();
  const seen: string[] = [];
  const fourth = visitAgain(third, { listeners: { maximize: () => void seen.push('maximize') } });
  // A window that starts out maximized from its state reports no 'maximize', since nobody has just
  // done it. The next restore shows that the normal box was stored along with it.
  expect([boxOf(fourth), fourth.maximized, seen]).toEqual([wholePage(), true, []]);
  fourth.restore();
  expect(boxOf(fourth)).toEqual([80, 60, 350, 200]);
});

test('a window without a height still follows its content where it was left', async () => {
  const options = { height: undefined, items: [{ wtype: 'textfield' as const }] };
  const first = visitAgain(make(), options);
  await drag(titleOf(first), 30, 20);
  const second = visitAgain(first, options);
  const height = second.getHeight();
  second.add({ wtype: 'textfield' });
  // Only the place may be stored. Had the measured height been saved too, the second window would
  // be fixed at it and not grow with the added field.
  expect([second.getXY(), second.getHeight() > height]).toEqual([[80, 60], true]);
});

test('a window that shows with its container is found where it was left, too', () => {
  const open = (): any =>
    new Container({
      renderTo: document.body,
      width: 600,
      height: 280,
      items: [
        {
          wtype: 'window',
          stateful: true,
          stateId: 'w',
          autoShow: true,
          constrain: true,
          x: 20,
          y: 16,
          width: 200,
          height: 100,
        },
      ],
    });
  const [former] = open().floatingItems.items;
  former.setPosition(150, 90);
  // Moving by code is followed by an explicit save, so the test does not depend on what triggers
  // one. The container is destroyed before a second one opens with the same stateId.
  former.saveState();
  former.floatParent.destroy();
  expect(open().floatingItems.items[0].getPosition(true)).toEqual([150, 90]);
});

test('a window waits for a container that is still to be rendered', () => {
  const panel = new Panel({ width: 300, height: 200 });
  const window = panel.add({ wtype: 'window', title: 'T' }).show();
  // The call is remembered rather than lost: without an element to live in the window stays
  // invisible, and rendering the panel shows it without a second call.
  expect(window.isVisible()).toBe(false);
  panel.render(document.body);
  expect(window.isVisible()).toBe(true);
});

test('what somebody types in stays in sight when a keyboard takes a part of the page', async () => {
  // The constant `window` below hides the global one in the whole block, so reading it here by its
  // plain name would throw before its declaration.
  const { innerWidth, innerHeight } = globalThis.window;
  const window = show({ y: innerHeight - 120, height: 100, items: [{ wtype: 'textfield' }] });
  const { dom } = window.down('textfield').inputEl;
  dom.focus();
  // The window ends 20 pixels above the old lower edge. With 100 pixels gone the field would be
  // out of sight unless something moves.
  await page.viewport(innerWidth, innerHeight - 100);
  await expect.poll(() => dom.getBoundingClientRect().bottom).toBeLessThan(innerHeight - 100);
  await page.viewport(innerWidth, innerHeight);
});

test('a place that a smaller page lacks is moved into reach, and what else is stored counts for nothing', () => {
  // Stored state comes from outside the program, so each part is judged by itself: the width of
  // 320 is taken, the unusable height gives way to 200, and unknown keys such as `close` must not
  // overwrite members of the window.
  StateManager.set('w', { pos: [5000, -300], size: { width: 320, height: '<b>' }, html: '<img>', close: 1 });
  const window = visitAgain(make());
  const [pageWidth] = wholePage().slice(2) as [number];
  expect(boxOf(window)).toEqual([pageWidth - 320, 0, 320, 200]);
  expect([window.html, typeof window.close]).toEqual([undefined, 'function']);
});

test('people can get hold of a window, and see no scroll bar for a closed menu, in a page that gets narrower', async () => {
  const [, , width, height] = wholePage() as [number, number, number, number];
  const window = show({ x: width - 300 });
  const menu: any = new Menu({ items: [{ text: 'a' }] });
  menu.showAt(width - 130, 50);
  const place = menu.getXY();
  menu.hide();
  menu.show();
  // Opening again without coordinates uses the former place, so the menu has a position near the
  // right edge when it is hidden.
  expect(menu.getXY()).toEqual(place);
  menu.hide();
  await page.viewport(width - 280, height);
  try {
    // Safari scrolls to what has the focus.
    await expect.poll(() => boxOf(window)[0] - scrollX).toBeLessThanOrEqual(innerWidth - 300);
    window.hide();
    // Once the window is gone, only the hidden menu could still reach beyond the edge, and it must
    // not make the page scrollable.
    expect(document.documentElement.scrollWidth).toBeLessThanOrEqual(innerWidth);
  } finally {
    await page.viewport(width, height);
  }
});

test('a window without a width has room for its title and buttons, and its title bar lies on its edges', () => {
  const buttons = [{ text: 'Save the order' }, { text: 'Cancel' }];
  const field = { wtype: 'textfield' as const, fieldLabel: 'Name' };
  for (const content of [{ html: 'Hi' }, { items: [field] }]) {
    const opened = new DovaWindow({ title: 'Minimum order', buttons, ...content }).show() as any;
    const [whole, header] = [opened.el, opened.header.el].map(({ dom }) => dom.getBoundingClientRect());
    expect([header.left, header.right]).toEqual([whole.left, whole.right]);
    const title = opened.header.el.dom.querySelector('.w-title-text');
    // Equal widths mean that the title is not cut off. With content as short as 'Hi', the title
    // and buttons must determine the width.
    expect(title.scrollWidth).toBe(title.clientWidth);
    const [first] = opened.query('toolbar button');
    expect(first.el.dom.getBoundingClientRect().left).toBeGreaterThan(whole.left);
  }
});

test('a window that opens beside a page that does not scroll comes into it, and the page stays where it is', () => {
  const view = new Viewport({ layout: 'fit', items: [{ wtype: 'component' }] });
  const [width, height] = wholePage().slice(2) as [number, number];
  const opened = show({ x: width + 50, y: height + 50, buttons: [{ text: 'OK' }], defaultFocus: 'button' });
  expect(boxOf(opened)).toEqual([width - 300, height - 200, 300, 200]);
  // Places the window mostly outside the page on purpose. Browsers scroll a focused element into
  // view, even in a body without scroll bars, and that would shift the whole viewport.
  opened.setPosition(width - 60, height - 30).focus();
  opened.down('button').focus();
  expect([document.body.scrollLeft, document.body.scrollTop, view.el.getX()]).toEqual([0, 0, 0]);
});
