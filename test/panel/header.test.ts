/*
 * Checks when a panel gets a header, what stands in it and how its title and tools react to
 * changes, the mouse and the keyboard. Most tests build a panel through a shared helper, change it
 * by its own setters and then read the header's elements, since the panel passes titles, icons,
 * positions and tools on to its header. Others build a header or a tool alone to look at the order
 * of the items and at the attributes of a tool. Sizes and places are compared as the browser lays
 * them out, so the panels are rendered into the page.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Component, FieldContainer, Header, Panel, type PanelOptions, Tool, widget } from '../../src';

/**
 * Collapsing is not animated, so a test can read the state right after a click. The given options
 * come last and win over these defaults.
 */
const make = (config: Partial<PanelOptions> = {}): any =>
  new Panel({ renderTo: document.body, width: 300, height: 120, animCollapse: false, ...config });
/**
 * Needs a panel that has a header already; without one the destructured header is undefined and
 * the read throws.
 */
const toolTypes = ({ header }: any) => header.tools.map(({ type }: Tool) => type);

test.each([
  ['nothing to show', {}, false],
  ['a title', { title: 'x' }, true],
  ['an icon', { iconCls: 'w-icon-info' }, true],
  ['a tool', { tools: [{ type: 'refresh' }] }, true],
  ['a way to close it', { closable: true }, true],
  ['its collapse tool', { collapsible: true }, true],
  ['titles only that collapse it', { collapsible: true, titleCollapse: true, hideCollapseTool: true }, false],
  ['options of a header', { header: {} }, true],
  ['false for a header', { header: false, title: 'x', closable: true, collapsible: true }, false],
  ['no header wanted at first', { preventHeader: true, title: 'x' }, false],
])('a panel with %s has a header or not', (_what, config, expected) => {
  // A header that is missing and one that exists but isn't rendered both count as none.
  expect(!!make(config as Partial<PanelOptions>).header?.rendered).toBe(expected);
});

test('tools stand in their order, those of subclasses before the one that closes', () => {
  class Chart extends Panel {
    /**
     * The panel calls this hook after it has added the configured tools and before the one that
     * closes, which is why print lands between refresh and close without a call to the inherited
     * method.
     */
    override addTools() {
      this.addTool({ type: 'print' });
    }
  }
  const config = { renderTo: document.body, tools: [{ type: 'refresh' }], closable: true, collapsible: true };
  expect(toolTypes(new Chart(config))).toEqual(['collapse-top', 'refresh', 'print', 'close']);
  // Without collapseFirst the collapse tool moves from the front to the very end, even behind the
  // close tool.
  const last: any = new Chart({ ...config, collapseFirst: false });
  expect(toolTypes(last)).toEqual(['refresh', 'print', 'close', 'collapse-top']);
  // On a panel that is rendered, a list can mix plain options and finished tools, and both are put
  // at the end.
  last.addTool([{ type: 'search' }, new Tool({ type: 'help' })]);
  expect(toolTypes(last).slice(-2)).toEqual(['search', 'help']);
  // The tools are read as a list above and by their type here, so the same object serves both
  // ways.
  expect(last.header.tools.search.toolOwner).toBe(last);
});

test('a later tool or title brings the header', () => {
  const panel = make();
  panel.addTool({ type: 'refresh' });
  expect(toolTypes(panel)).toEqual(['refresh']);
  const other = make();
  other.setTitle('Late');
  expect(other.header.el.dom.textContent).toContain('Late');
  // The body has to move down to make room for the header that came late.
  expect(other.body.getY()).toBe(other.header.el.getRegion().bottom);
  const silent = make({ preventHeader: true });
  // With preventHeader the tool is kept but brings no header. The forced update then creates one,
  // and the tool that was added before stands in it.
  silent.addTool({ type: 'refresh' });
  expect(silent.header).toBeUndefined();
  silent.updateHeader(true);
  expect(toolTypes(silent)).toEqual(['refresh']);
});

test('a tool that begins hidden can be shown, though there is no title', () => {
  const panel = make({ title: null, tools: [{ type: 'refresh', hidden: true }] });
  panel.header.tools.refresh.show();
  // A width above zero shows that the tool and the header around it are laid out, not just marked
  // as visible.
  expect(panel.el.dom.querySelector('.w-tool').offsetWidth).toBeGreaterThan(0);
});

test('titles and icons change before and after rendering, and tell so', () => {
  const told: unknown[][] = [];
  // Both the panel and its header options have a title. The panel's own one is what shows in the
  // end, while the class from the header options is kept.
  const panel: any = new Panel({ title: 'A', header: { title: 'Own', cls: 'mine' } });
  for (const name of ['titlechange', 'iconchange', 'iconclschange', 'glyphchange']) {
    panel.on(name, (_panel: any, now: unknown, old: unknown) => told.push([name, now, old]));
  }
  panel.setTitle('B');
  // Setting the same title again tells nothing: the three title events below come from B, the bold
  // C and the empty title.
  panel.setTitle('B');
  panel.render(document.body);
  const title = panel.header.getTitle();
  expect([title.textEl.dom.textContent, panel.header.hasCls('mine')]).toEqual(['B', true]);
  panel.setTitle('<b>C</b>');
  // Titles are markup, so the tags become elements and only the letter is left as text.
  expect(title.textEl.dom.textContent).toBe('C');
  panel.setTitle('');
  // An empty title turns into a no-break space instead of leaving the element without text.
  expect(title.textEl.dom.textContent).toBe('\u00a0');
  panel.setIconCls('w-icon-info');
  expect(title.iconEl.hasCls('w-icon-info')).toBe(true);
  // The quote in the name has to be escaped, or it would end the url in the style too early.
  panel.setIcon('a"b.png');
  expect(title.iconEl.dom.style.backgroundImage).toBe('url("a\\"b.png")');
  panel.setIconAlign('right');
  // The alignment changes the order of the elements: on the right, the icon's wrap comes last in
  // the title.
  expect(title.el.dom.lastChild).toBe(title.iconWrapEl.dom);
  panel.setIconCls(null);
  panel.setIcon(null);
  // The wrap hides only now that neither a class nor an image is left to show.
  expect(title.iconWrapEl.isVisible()).toBe(false);
  panel.setGlyph('x41@Icons');
  // The repeated glyph is silent, so glyphchange stands just once in the list below. The hex code
  // 41 is the letter A, and what follows the @ is not part of the text.
  panel.setGlyph('x41@Icons');
  expect(title.iconEl.dom.textContent).toBe('A');
  expect(told.map(([name]) => name)).toEqual([
    'titlechange',
    'titlechange',
    'titlechange',
    'iconclschange',
    'iconchange',
    'iconclschange',
    'iconchange',
    'glyphchange',
  ]);
  expect(told[0]).toEqual(['titlechange', 'B', 'A']);
});

test('a header at the side stands upright with its title turned, and lies down again', () => {
  const panel = make({ title: 'A long title', headerPosition: 'left', closable: true });
  const { header } = panel;
  const title = header.getTitle();
  // For an upright header all three are true, true and 1: header and title are taller than wide,
  // and the title's rotation is 1.
  const shape = () => [
    header.getWidth() < header.getHeight(),
    title.getWidth() < title.getHeight(),
    title.rotation,
  ];
  expect(shape()).toEqual([true, true, 1]);
  // The letters lie within the bar.
  const range = document.createRange();
  // A range measures the letters themselves. The title's box could lie within the bar while turned
  // text stuck out of it.
  range.selectNodeContents(title.textEl.dom);
  const { left, right, top, bottom } = range.getBoundingClientRect();
  const bar = header.el.getRegion();
  expect(left >= bar.left && right <= bar.right && top >= bar.top && bottom <= bar.bottom).toBe(true);
  expect(panel.body.getX()).toBe(bar.right);
  // The same header is used again, so sizes left over from its upright state would show in the
  // shape.
  panel.setHeaderPosition('top');
  expect(shape()).toEqual([false, false, 0]);
  expect(panel.body.getY()).toBe(header.el.getRegion().bottom);
});

test.each(['top', 'left'] as const)(
  'a title that turns in a header at the %s looks as if it had begun so',
  (headerPosition) => {
    // The title's place is taken relative to its panel, because the two panels that are compared
    // stand at different places in the page.
    const look = (panel: any) => {
      const { header, el } = panel;
      const title = header.getTitle().el;
      return [
        header.getWidth(),
        header.getHeight(),
        ...title.getOffsetsTo(el),
        title.getWidth(),
        title.getHeight(),
      ];
    };
    for (const [from, to] of [
      [0, 1],
      [1, 0],
    ] as const) {
      // For each direction one panel is turned after rendering and one is built with the final
      // rotation; any stale size or offset makes the two lists differ.
      const options = { title: 'T', headerPosition, height: 200 };
      const turned = make({ ...options, titleRotation: from });
      turned.setTitleRotation(to);
      expect(look(turned)).toEqual(look(make({ ...options, titleRotation: to })));
    }
  },
);

test('the title stands among the tools where it is told to', () => {
  const header: any = new Header({
    renderTo: document.body,
    width: 200,
    title: 'T',
    titlePosition: 9,
    tools: [{ type: 'a' }, { type: 'b' }],
  });
  // Tools have a type and the title has none, so the title is the one named by the fallback.
  const order = () => header.items.items.map((item: any) => item.type ?? 'title');
  const sides = () => header.tools.map((tool: any) => tool.hasCls('w-tool-before-title'));
  // Position 9 lies far beyond the two tools, so the title simply goes last, at index 2.
  expect([order(), sides()]).toEqual([
    ['a', 'b', 'title'],
    [true, true],
  ]);
  header.setTitlePosition(0);
  expect([order(), sides()]).toEqual([
    ['title', 'a', 'b'],
    [false, false],
  ]);
  // Moving the title has to swap the classes on the tools: each loses the one for before and gets
  // the one for after.
  expect(header.tools.every((tool: any) => tool.hasCls('w-tool-after-title'))).toBe(true);
});

test('a tool is used by mouse and by keyboard', async () => {
  const calls: unknown[][] = [];
  const clicks: string[] = [];
  const panel = make({
    title: 'T',
    tools: [
      {
        type: 'refresh',
        // A handler gets the event, the tool's inner element, the header as the owner and the
        // tool. A callback gets the panel and the tool instead, as the entry for search shows.
        handler: (event: any, element: Element, owner: any, tool: any) =>
          calls.push([event.type, element.className.split(' ')[0], owner.isHeader, tool.type]),
      },
      { type: 'search', callback: (owner: any, tool: any) => calls.push([owner === panel, tool.type]) },
      { type: 'pin', disabled: true, handler: () => calls.push(['never']) },
    ],
  });
  const [refresh, search, pin] = panel.header.tools;
  panel.header.on('click', () => clicks.push('header'));
  refresh.on('click', (_tool: any, _event: any, owner: any) => clicks.push(`tool of ${owner.wtype}`));
  await userEvent.click(refresh.el.dom);
  // The click is forced, since the browser driver would otherwise wait for the disabled tool to
  // become enabled.
  await userEvent.click(pin.el.dom, { force: true });
  await userEvent.click(panel.header.getTitle().el.dom);
  // The header's click comes from the title alone. Clicks on the tools, whether used or disabled,
  // don't count as clicks on the header.
  expect(clicks).toEqual(['tool of panel', 'header']);
  // One tab stop, from which the arrow keys go on.
  expect(panel.header.tools.map((tool: any) => tool.el.dom.tabIndex)).toEqual([0, -1, -1]);
  refresh.focus();
  // Enter uses refresh, the arrow moves the focus on to search, and the space at the end uses that
  // one.
  await userEvent.keyboard('{Enter}{ArrowRight} ');
  expect(search.hasFocus).toBe(true);
  expect(calls).toEqual([
    ['click', 'w-tool-tool-el', true, 'refresh'],
    ['keydown', 'w-tool-tool-el', true, 'refresh'],
    [true, 'search'],
  ]);
});

test('a tool that destroys its panel says no more', async () => {
  const panel = make({ title: 'T', closable: true });
  const tool = panel.header.tools.close;
  // The tool's own action closes and destroys the panel first, so the click event that would
  // follow must not reach this listener.
  tool.on('click', () => expect.unreachable());
  await userEvent.click(tool.el.dom);
  expect([panel.destroyed, tool.destroyed]).toEqual([true, true]);
});

test('a tool shows one kind of picture and says what it does', () => {
  const tool: any = widget({
    wtype: 'tool',
    renderTo: document.body,
    type: 'pin',
    tooltip: 'a &lt; <b>b</b>',
  });
  const picture = () => [tool.toolEl.dom.className, tool.toolEl.dom.textContent];
  // The tip keeps its markup, while the label for screen readers is plain text with tags removed
  // and entities decoded.
  expect([tool.el.dom.getAttribute('aria-label'), tool.el.dom.dataset.qtip]).toEqual([
    'a < b',
    'a &lt; <b>b</b>',
  ]);
  expect(picture()).toEqual(['w-tool-tool-el w-tool-img w-tool-pin', '']);
  // Type, glyph and icon class exclude each other. Setting one clears the rest, which is why the
  // type is null here and the letter is gone after the next change.
  tool.setGlyph('x41@Icons');
  expect([tool.type, picture()[1]]).toEqual([null, 'A']);
  tool.setIconCls('mine');
  expect(picture()).toEqual(['w-tool-tool-el mine', '']);
  tool.setType('unpin');
  expect(picture()).toEqual(['w-tool-tool-el w-tool-img w-tool-unpin', '']);
  // The second argument chooses the attribute that holds the tip, and the one used before is
  // removed so that two tips can't show at once.
  tool.setTooltip('A & B', 'title');
  const names = ['title', 'data-qtip', 'aria-label'].map((name) => tool.el.dom.getAttribute(name));
  expect(names).toEqual(['A & B', null, 'A & B']);
});

test('a header is a tool bar while one of its tools takes the focus', () => {
  const mute = { type: 'a', focusable: false };
  const panel = make({ title: 'T', tools: [mute] });
  const role = (header: any) => header.el.dom.getAttribute('role');
  expect(role(panel.header)).toBe('presentation');
  // The first tool that can take the focus turns the header into a tool bar and becomes its tab
  // stop.
  panel.addTool({ type: 'b' });
  expect([role(panel.header), panel.header.tools.b.el.dom.tabIndex]).toEqual(['toolbar', 0]);
  // The close tool could take the focus, but the header is told not to manage it, so the role
  // stays as it was.
  const never = make({ title: 'T', header: { enableFocusableContainer: false }, closable: true });
  expect(role(never.header)).toBe('presentation');
});

test('a header that is there already is taken as it is', () => {
  // The header already has an item of its own when the panel gets it; the panel docks this very
  // object and adds its close tool to it.
  const header = new Header({ title: 'Own', items: [new Component({ html: 'x' })] });
  const panel = make({ header, closable: true });
  expect(panel.header).toBe(header);
  expect([panel.dockedItems.first() === header, toolTypes(panel)]).toEqual([true, ['close']]);
});

test('a click on what can be used in a header collapses nothing', async () => {
  const field = new FieldContainer({ renderTo: document.body, fieldLabel: 'Rights' });
  const panel = make({
    title: 'Orders',
    collapsible: true,
    titleCollapse: true,
    header: {
      items: [
        { wtype: 'button', text: 'New' },
        { wtype: 'textfield', width: 60 },
      ],
    },
  });
  field.add(panel);
  const seen: boolean[] = [];
  // The title comes last because its click is the one that collapses, after which the states of
  // the others could no longer be told apart.
  for (const selector of ['button', 'textfield', 'title']) {
    await userEvent.click(panel.header.down(selector).el.dom);
    seen.push(!!panel.collapsed);
  }
  expect(seen).toEqual([false, false, true]);
});
