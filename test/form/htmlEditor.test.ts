/*
 * Drives the editor in a real browser, since its text lives in the document of a frame with a
 * caret, commands and focus of its own. Two ways of the value run through the tests: from the
 * component into the frame, told by `push`, and back out of it, told by `sync`. The frame gets
 * ready some time after rendering, and the tool bar follows the text with a delay. Tests therefore
 * wait for `initialized`, enter the text with a click, and poll or pause before they read. Where
 * browsers write different markup, helpers even it out or just a part is compared.
 */
import { expect, test, vi } from 'vitest';
import { server, userEvent } from 'vitest/browser';
import {
  Container,
  Dova,
  type DovaEvent,
  HtmlEditor,
  type HtmlEditorOptions,
  Menu,
  type Model,
  Panel,
  QuickTipManager,
  Store,
  TextField,
} from '../../src';
import { inChromium, inWebKit } from '../support/browser';

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/**
 * The frame loads on its own time. Before `initialized` is set there is no body to rely on, so
 * tests that touch the text wait for this first.
 */
const isReady = (editor: HtmlEditor) => expect.poll(() => editor.initialized).toBe(true);

/**
 * Wide enough by default for the whole tool bar. The options come last, so a test can narrow it to
 * make buttons move into the overflow menu.
 */
async function make(options: Partial<HtmlEditorOptions> = {}): Promise<HtmlEditor> {
  const editor = new HtmlEditor({ renderTo: document.body, fieldLabel: 'Note', width: 740, ...options });
  await isReady(editor);
  return editor;
}

let clicks = 0;

/** Puts the caret at the end of the text, as a click below it does. No two in a row are a double click. */
async function enter(editor: HtmlEditor): Promise<void> {
  // The point alternates between x = 200 and x = 250. Two quick clicks in one place would select a
  // word instead of setting the caret.
  await userEvent.click(editor.iframeEl.dom, { position: { x: 200 + (clicks++ % 2) * 50, y: 100 } });
  // The editor notes the activation after the click, and buttons such as bold are off until then.
  await expect.poll(() => editor.activated).toBe(true);
}

/** The value, without the line breaks that WebKit adds to items of lists. */
const getMarkup = (editor: HtmlEditor) => editor.getValue().replaceAll('<br></li>', '</li>');

const button = (editor: HtmlEditor, command: string): any => editor.toolbar.getComponent(command);

const press = (editor: HtmlEditor, command: string) => userEvent.click(button(editor, command).el.dom);

/**
 * Logs names only, in the order of the events. Nothing is returned, so that logging a `before…`
 * event could not stop it.
 */
function record(editor: HtmlEditor, ...events: string[]): string[] {
  const log: string[] = [];
  for (const event of events) {
    editor.on(event, () => void log.push(event));
  }
  return log;
}

// ---- The value

test('no script of the value runs, while people can write and format', async () => {
  // Would leave a mark on the topmost window, out of reach of a reload of the frame. The value
  // tries it in three ways: the error of an image, a script in an inner frame and the address of a
  // link.
  const harm = 'top.harmed=1;';
  const editor = await make({
    value: `<img src="x" onerror="${harm}"><iframe srcdoc="<script>${harm}</script>"></iframe><a href="javascript:${harm}">link</a>`,
  });
  // The image has to fail first, or its handler would have had no occasion to run.
  await wait(100);
  editor.getDoc()?.querySelector('a')?.click();
  await wait(50);
  expect((window.top as any).harmed).toBe(undefined);
  // The same editor must still take keys and commands: select everything, then bold.
  editor.setValue('lamps');
  await enter(editor);
  await userEvent.keyboard('{Control>}ab{/Control}');
  expect(editor.getValue()).toBe('<b>lamps</b>');
});

test('what is typed is the value at once, and nothing else gets into it', async () => {
  const editor = await make();
  const log: string[] = [];
  editor.on('change', (_editor: unknown, value: string) => void log.push(value));
  await enter(editor);
  // The body holds a zero-width space for the caret to stand in. It belongs to the frame, not to
  // the value, and must not make the field dirty.
  expect([editor.getEditorBody()?.textContent, editor.getValue(), editor.isDirty()]).toEqual([
    '\u200b',
    '',
    false,
  ]);
  await userEvent.keyboard('b{Home}a');
  // The text area behind the frame is the element that holds the value for a form, so it has to
  // keep up with each key.
  expect([editor.getValue(), editor.textareaEl.dom.value, editor.isDirty()]).toEqual(['ab', 'ab', true]);
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  // Deleting everything leads back to the original empty value, so the field is clean again. The
  // three changes are one for each edit, without one for the zero-width space.
  expect([editor.getValue(), editor.isDirty(), log]).toEqual(['', false, ['b', 'ab', '']]);
});

test('an untouched value stays as it was given, however the browser writes it', async () => {
  // Markup that browsers give back differently from `innerHTML`: tags in capitals, a bare `<`,
  // line breaks of Windows, a cell outside a table, an unclosed paragraph. Reading the body would
  // therefore alter each value that nobody has edited.
  const values = [
    '<P>Dear Sir</P>',
    'a < b',
    '\n one\r\ntwo',
    '<td>5</td>',
    '<br>',
    '\u200b',
    '<p align=center>x',
  ];
  const editors = await Promise.all(values.map((value) => make({ value, height: 80 })));
  const read = () => editors.map((editor) => editor.getValue());
  const changes = editors.map((editor) => record(editor, 'change'));
  // Reads the frame on request. Nothing has been edited, so even this mustn't put the browser's
  // spelling in place of the given one.
  editors[0]?.syncValue();
  expect(read()).toEqual(values);
  // Sets something else and then the original, which should count as two changes for each editor
  // and leave it clean.
  for (const [index, editor] of editors.entries()) {
    editor.setValue('other');
    editor.setValue(values[index]);
  }
  await userEvent.click(editors[0]?.iframeEl.dom);
  // Gives whatever follows a click with a delay the time to happen; it mustn't add a third change.
  await wait(150);
  expect([read(), editors.some((editor) => editor.isDirty())]).toEqual([values, false]);
  expect(changes.map(({ length }) => length)).toEqual(values.map(() => 2));
});

test('the value can be set and reset right after a key, and goes into the frame only when it is new', async () => {
  const editor = await make({ value: 'old' });
  await enter(editor);
  const markup = () => editor.getEditorBody()?.innerHTML;
  // Changes the body without any key event, like typing that the editor hasn't taken notice of
  // yet. The reset has to discard it all the same.
  editor.getEditorBody()?.append(' typed');
  editor.reset();
  expect([editor.getValue(), markup()]).toEqual(['old', 'old']);
  const log = record(editor, 'push');
  // The frame has this text already, so nothing is pushed. Pushing it again would cost people
  // their caret. The number and `null` are new and give one push each, the latter as an empty
  // text.
  editor.setValue('old');
  editor.setValue(5);
  editor.setValue(null);
  expect([log, editor.getValue(), markup()]).toEqual([['push', 'push'], '', '']);
});

test('the text outlives moves in the page and times out of sight', async () => {
  const view = new Container({
    renderTo: document.body,
    width: 740,
    defaults: { wtype: 'container', width: 700 },
    items: [{ items: [{ wtype: 'htmleditor', value: 'one', ariaLabel: 'Note' }] }, {}],
  } as object);
  // The two containers share their type and width through `defaults`. The editor starts in the
  // first and is moved into the second.
  const [first, second] = view.items.items;
  const editor = first.items.first() as HtmlEditor;
  await isReady(editor);
  await enter(editor);
  const log = record(editor, 'initialize');
  await userEvent.keyboard(' two');
  // No event tells of this text. It is saved only if the body is read before the move.
  editor.getEditorBody()?.append(' three');
  // Browsers load a frame anew when its element is moved in the page, which empties its document.
  // The text has to be taken out beforehand and put back when the frame is ready again.
  second.add(editor);
  expect(editor.getValue()).toBe('one two three');
  await isReady(editor);
  // The log was begun after the first start, so its one `initialize` is that of the new document,
  // which must have its design mode switched on once more.
  expect([editor.getEditorBody()?.innerHTML, editor.getDesignMode(), log]).toEqual([
    'one two three',
    'on',
    ['initialize'],
  ]);
  second.hide();
  // The value is set while the frame is out of sight, and has to be there for typing after it is
  // shown.
  editor.setValue('four');
  second.show();
  await enter(editor);
  await userEvent.keyboard('!');
  expect(editor.getValue()).toBe('four!');
  // Moves the editor and destroys it in the same breath, so the frame that is loading again finds
  // no editor left.
  view.items.first().add(editor);
  editor.destroy();
});

test('an editor that is shown late has the value that it got before', async () => {
  const editor = new HtmlEditor({ value: 'one', ariaLabel: 'Note' });
  // Three moments are tried: in the config, before rendering, and after rendering while the frame
  // isn't ready. The latest wins, and the original for `isDirty()` stays 'one'.
  editor.setValue('two');
  editor.render(document.body);
  editor.setValue('three');
  await isReady(editor);
  expect([editor.getEditorBody()?.innerHTML, editor.getValue(), editor.isDirty()]).toEqual([
    'three',
    'three',
    true,
  ]);
});

test('text that would lead the frame to another page stays where it is', async () => {
  // A refresh in the markup would replace the document of the frame, and with it the text. It has
  // to stay without effect while the value keeps it as given.
  const value = 'one<meta http-equiv="refresh" content="0;url=/examples/forms/saved.json">';
  const editor = await make({ value });
  await wait(200);
  expect([editor.getEditorBody()?.textContent, editor.getValue()]).toEqual(['one', value]);
  const log = record(editor, 'initialize');
  // Leads the frame away by force. The editor must notice the new document, start again in it and
  // put its text back, which the second `initialize` shows.
  editor.getWin()!.location.href = '/examples/forms/saved.json';
  await expect.poll(() => log).toEqual(['initialize']);
  expect([editor.getEditorBody()?.textContent, editor.getValue()]).toEqual(['one', value]);
});

test('listeners may refuse each way of the value, and ask for it', async () => {
  const editor = await make({ value: 'old' });
  const body = editor.getEditorBody() as HTMLElement;
  const seen: string[] = [];
  let isAgainst = true;
  // Returning `false` stops the way in question: `beforesync` from the frame to the value,
  // `beforepush` from the value to the frame.
  editor.on({
    beforesync: () => !isAgainst,
    beforepush: () => !isAgainst,
    // Asks for the value in the midst of reading it. That must neither start the reading again
    // without end nor give the old value.
    sync: (_editor: HtmlEditor, markup: string) => void seen.push(`${markup}=${editor.getValue()}`),
  });
  body.innerHTML = 'new';
  expect([editor.getValue(), seen]).toEqual(['old', []]);
  isAgainst = false;
  // The refused text isn't lost: it still stands in the body and is read as soon as the listeners
  // allow it.
  expect([editor.getValue(), seen[0]]).toEqual(['new', 'new=new']);
  isAgainst = true;
  editor.setValue('newer');
  // Here the refusal works the other way. The component has the new value, and the frame goes on
  // showing the former one.
  expect([editor.getValue(), body.innerHTML]).toEqual(['newer', 'new']);
});

test('a body that is aligned gives an aligned block, once', async () => {
  const editor = await make({ value: 'x' });
  // An alignment set on the body itself isn't part of its markup, so the value has to carry it in
  // a block around the text.
  (editor.getEditorBody() as HTMLElement).style.textAlign = 'center';
  const value = '<div style="text-align: center;">x</div>';
  expect(editor.getValue()).toBe(value);
  // Clears the value first, so that setting it again does reach the frame. The block is then part
  // of the text, and the body mustn't add a second one around it.
  editor.setValue('');
  editor.setValue(value);
  expect(editor.getValue()).toBe(value);
  expect(editor.cleanHtml('\u200b<b class="Apple-style-span">x</b>')).toBe('<b>x</b>');
});

test('the source can be edited', async () => {
  const editor = await make({ value: '<i>a</i>' });
  const log = record(editor, 'editmodechange', 'blur', 'change');
  await enter(editor);
  await press(editor, 'sourceedit');
  // Editing the source hides the frame and moves the focus to the text area, so that people can
  // type at once.
  expect([editor.sourceEditMode, document.activeElement, editor.iframeEl.isVisible()]).toEqual([
    true,
    editor.textareaEl.dom,
    false,
  ]);
  expect([button(editor, 'sourceedit').pressed, button(editor, 'bold').disabled]).toEqual([true, true]);
  await userEvent.keyboard('{Control>}a{/Control}<u>b</u>');
  expect(editor.getValue()).toBe('<u>b</u>');
  // Each key adds a `change`, so the first two entries are enough. No `blur` may come between
  // them: going from the frame to the text area isn't leaving the editor. `splice` empties the log
  // for the way back.
  expect(log.splice(0).slice(0, 2)).toEqual(['editmodechange', 'change']);
  await press(editor, 'sourceedit');
  expect([editor.getEditorBody()?.innerHTML, button(editor, 'bold').disabled]).toEqual(['<u>b</u>', false]);
  // The caret goes to the end of the text inside the `<u>`, hence 'bc' in one element.
  await userEvent.keyboard('{Control>}{End}{/Control}c');
  expect([editor.getValue(), log]).toEqual(['<u>bc</u>', ['editmodechange', 'change']]);
});

test.each(['readOnly', 'disabled'] as const)('nobody writes while it is %s', async (state) => {
  const editor = new HtmlEditor({ renderTo: document.body, value: 'a', fieldLabel: 'Note', [state]: true });
  let atStart = '';
  editor.on('initialize', () => {
    // Taken at the very moment the frame is ready, so a short time in which people could write
    // would be seen.
    atStart = editor.getDesignMode();
  });
  await isReady(editor);
  // Focuses the window of the frame directly, past the component, as the browser could do it too.
  // The key must have no effect even then.
  editor.iframeEl.dom.contentWindow.focus();
  await userEvent.keyboard('b');
  expect([atStart, editor.getValue(), button(editor, 'bold').disabled]).toEqual(['off', 'a', true]);
  // The two states end by different methods, and both have to bring back writing and the buttons.
  if (state === 'readOnly') {
    editor.setReadOnly(false);
  } else {
    editor.enable();
  }
  await enter(editor);
  await userEvent.keyboard('b');
  expect([editor.getValue(), button(editor, 'bold').disabled]).toEqual(['ab', false]);
  // Disables the editor while the caret is in it. The next key mustn't arrive, and a disabled
  // field has nothing to submit.
  editor.disable();
  await userEvent.keyboard('c');
  expect([editor.getValue(), editor.getSubmitData()]).toEqual(['ab', null]);
});

// ---- Commands

test('the tool bar has its groups, and can be used once people are in the text', async () => {
  // Writes the bar as one line with '-' for separators, so that the order and the grouping are
  // compared at once.
  const names = (editor: HtmlEditor) =>
    editor.toolbar.items.items
      .map((item: any) => (item.isWType('tbseparator') ? '-' : item.itemId))
      .join(' ');
  const editor = await make();
  const isEnabled = () =>
    editor.toolbar.items.items.filter(({ disabled }: any) => !disabled && disabled !== undefined);
  expect(names(editor)).toBe(
    'fontSelect - bold italic underline - increasefontsize decreasefontsize - forecolor backcolor - ' +
      'justifyleft justifycenter justifyright - createlink - insertorderedlist insertunorderedlist - sourceedit',
  );
  // Before anybody is in the text there is no selection that a command could work on. Switching to
  // the source needs none and is therefore on from the start.
  expect(
    isEnabled()
      .filter((item: any) => item.isButton)
      .map((item: any) => item.itemId),
  ).toEqual(['sourceedit']);
  await enter(editor);
  expect(button(editor, 'fontSelect').selectEl.dom.disabled).toBe(false);
  const small = await make({
    enableFont: false,
    enableFormat: false,
    enableColors: false,
    enableLinks: false,
  });
  // A group that is switched off takes its separator along, so no two stand together. The buttons
  // for the size stay although `enableFont` is off.
  expect(names(small)).toBe(
    'increasefontsize decreasefontsize - justifyleft justifycenter justifyright - insertorderedlist insertunorderedlist - sourceedit',
  );
});

test('buttons format what is selected, and show what holds there', async () => {
  const editor = await make({ value: 'lamps' });
  await enter(editor);
  await userEvent.keyboard('{Control>}a{/Control}');
  const results: string[] = [];
  for (const command of [
    'bold',
    'increasefontsize',
    'decreasefontsize',
    'justifycenter',
    'insertorderedlist',
  ]) {
    await press(editor, command);
    // The command and the state of the buttons follow the click with a delay, and the next step
    // builds on this one.
    await wait(50);
    // Browsers write the alignment either as an attribute or as a style; this makes them alike.
    results.push(getMarkup(editor).replace('align="center"', 'style="text-align: center;"'));
  }
  // The commands add up, as the selection lasts through each click. The size goes from 2 to 3 and
  // back to 2, which stays in the markup as an explicit size.
  expect(results).toEqual([
    '<b>lamps</b>',
    '<b><font size="3">lamps</font></b>',
    '<b><font size="2">lamps</font></b>',
    '<div style="text-align: center;"><b><font size="2">lamps</font></b></div>',
    '<div style="text-align: center;"><ol><li><b><font size="2">lamps</font></b></li></ol></div>',
  ]);
  const pressed = () => editor.toolbar.query('button[pressed]').map(({ itemId }: any) => itemId);
  expect(pressed()).toEqual(['bold', 'justifycenter', 'insertorderedlist']);
  // The key is handled inside the frame, not by a button, and the bar has to notice that the text
  // is no longer bold.
  await userEvent.keyboard('{Control>}b{/Control}');
  await expect.poll(pressed).toEqual(['justifycenter', 'insertorderedlist']);
});

test.each(['isGecko', 'isSafari'] as const)(
  'Ctrl with B, I or U formats where the browser lacks such keys: %s',
  async (flag) => {
    const editor = await make({ value: 'lamps' });
    await enter(editor);
    editor.selectText();
    // The flag belongs to the whole library, so its real value is kept and put back in `finally`,
    // even when an expectation fails. Otherwise later tests would run as if in another browser.
    const before = Dova[flag];
    Object.assign(Dova, { [flag]: true });
    try {
      for (const key of 'BIU') {
        // The browser does nothing with keys that a script makes.
        const event = new KeyboardEvent('keydown', {
          key,
          keyCode: key.charCodeAt(0),
          ctrlKey: true,
          cancelable: true,
        });
        editor.getDoc()?.dispatchEvent(event);
        // The editor has to stop the key once it has done the formatting. A browser that knows the
        // key would else format a second time and so take it back.
        expect(event.defaultPrevented).toBe(true);
      }
    } finally {
      Object.assign(Dova, { [flag]: before });
    }
    // Bold came first and lies outermost, the underline last and innermost.
    expect(editor.getValue()).toBe('<b><i><u>lamps</u></i></b>');
  },
);

test('a list leaves the caret where it was', async () => {
  const editor = await make();
  // Drops the zero-width space, and makes plain spaces of the fixed ones that browsers put next to
  // a caret.
  const text = () => getMarkup(editor).replaceAll('\u200b', '').replaceAll('&nbsp;', ' ');
  await enter(editor);
  await userEvent.keyboard('Bread');
  await press(editor, 'insertunorderedlist');
  await expect.poll(text).toBe('<ul><li>Bread</li></ul>');
  // Typing goes on without a new click. If the command had moved the caret, ' and butter' would
  // land in front of 'Bread' or outside the list.
  await userEvent.keyboard(' and butter{Enter}Milk');
  expect(text()).toBe('<ul><li>Bread and butter</li><li>Milk</li></ul>');
});

test('colours are chosen from menus, which leave the focus in the text', async () => {
  const editor = await make({ value: 'lamps' });
  await enter(editor);
  await userEvent.keyboard('{Control>}a{/Control}');
  // Opens the menu of a colour button, picks a colour and gives back the markup and whether the
  // menu is still open.
  const choose = async (command: string, color: string) => {
    // The last key or click has had its effect on the tool bar.
    await wait(250);
    await press(editor, command);
    const { menu } = button(editor, command);
    // The selection to be coloured lives in the frame, so opening the menu mustn't take the focus
    // from it.
    expect([menu.isVisible(), editor.hasFocus]).toEqual([true, true]);
    await userEvent.click(menu.el.dom.querySelector(`.color-${color}`));
    await wait(50);
    return [editor.getValue(), menu.isVisible()];
  };
  expect(await choose('forecolor', 'FF0000')).toEqual(['<font color="#ff0000">lamps</font>', false]);
  // The same colour a second time must still act as a choice and close the menu, without wrapping
  // a further element around the text.
  expect(await choose('forecolor', 'FF0000')).toEqual(['<font color="#ff0000">lamps</font>', false]);
  const [value] = await choose('backcolor', 'FFFF00');
  // Browsers put the background colour on different elements, so just the style is looked for.
  expect(value).toContain('background-color: rgb(255, 255, 0)');
  // By keys, too.
  button(editor, 'forecolor').focus();
  await wait(250);
  // The first Enter opens the menu, the arrow moves on from the colour it begins with, and the
  // second Enter chooses. The text changes although the focus was on the button.
  await userEvent.keyboard('{Enter}{ArrowDown}{Enter}');
  await expect.poll(() => editor.getValue()).toContain('#ff00ff');
});

test('links are asked for; an address must have more than a beginning', async () => {
  const editor = await make({ value: 'lamps', createLinkText: 'Where to?' });
  await enter(editor);
  await userEvent.keyboard('{Control>}a{/Control}');
  // A real prompt would stop the page until somebody answers, so the answers are given in advance,
  // one for each call.
  const ask = vi.spyOn(window, 'prompt');
  const results: string[] = [];
  // `null` is what the browser gives when people cancel. The two bare beginnings are what is left
  // when they confirm without typing an address. Just the last answer may change the text.
  for (const answer of [null, '', 'http://', 'https://', 'http://example.org/']) {
    ask.mockReturnValueOnce(answer);
    editor.createLink();
    await wait(30);
    results.push(editor.getValue());
  }
  expect(ask.mock.calls[0]).toEqual(['Where to?', 'http://']);
  expect(results).toEqual([...Array(4).fill('lamps'), '<a href="http://example.org/">lamps</a>']);
  ask.mockRestore();
});

test('the list of fonts has the one of the text, whoever has chosen it', async () => {
  const list = ({ fontSelect }: HtmlEditor) => {
    // Shows the names of the list as people read them, and the chosen value, which is in small
    // letters.
    const { options, value } = fontSelect.dom;
    return [[...options].map(({ text }: HTMLOptionElement) => text).join(), value];
  };
  const standard = 'Arial,Courier New,Tahoma,Times New Roman,Verdana';
  // A font that is in the list already is chosen, not added again. Of several families the first
  // counts.
  expect(list(await make({ defaultFont: 'tahoma, sans-serif' }))).toEqual([standard, 'tahoma']);
  const [names] = list(await make({ defaultFont: 'system-ui' }));
  // 'System' stands for `system-ui` and is sorted in between the others, not put at the end.
  expect(names).toBe('Arial,Courier New,System,Tahoma,Times New Roman,Verdana');
  // The quotes of the family are no part of its name. A default missing in `fontFamilies` is added
  // to that list, so that the text's own font can be shown.
  const editor = await make({ defaultFont: '"Open Sans"', fontFamilies: ['Verdana', 'Arial'], value: 'x' });
  expect(list(editor)).toEqual(['Arial,Open Sans,Verdana', 'open sans']);
  await enter(editor);
  await userEvent.keyboard('{Control>}a{/Control}');
  await userEvent.selectOptions(editor.fontSelect.dom, 'verdana');
  await expect.poll(() => editor.getValue()).toBe('<font face="verdana">x</font>');
  editor.getDoc()?.execCommand('undo');
  // The undo was made by a script. A key that writes nothing is enough to let the tool bar look at
  // the text again.
  await userEvent.keyboard('{Control}');
  await expect.poll(() => editor.fontSelect.dom.value).toBe('open sans');
});

test('the text can have the typefaces that the page brings along', async () => {
  const style = document.createElement('style');
  // The document of the frame doesn't inherit typefaces from the page, so such rules have to be
  // carried over into it.
  style.textContent = '@font-face { font-family: "House"; src: url("house.woff2"); }';
  document.head.append(style);
  const editor = await make({ defaultFont: 'House' });
  // Taken out once the editor is ready: what is found below is the frame's own copy.
  style.remove();
  // Some browsers give the family with its quotes.
  const families = [...(editor.getDoc()?.fonts ?? [])].map(({ family }) => family.replaceAll('"', ''));
  expect(families).toContain('House');
});

test('markup goes where the caret is, which then stands behind it; Ctrl+Z takes it back', async () => {
  const editor = await make({ value: 'ad' });
  await enter(editor);
  // From behind the 'd' to between the two letters, so an insertion at the end or at the start
  // would show.
  await userEvent.keyboard('{ArrowLeft}');
  editor.insertAtCursor('<b>b</b>');
  expect(editor.getValue()).toBe('a<b>b</b>d');
  await userEvent.keyboard('c');
  // The text alone is compared, since 'c' may fall inside or behind the bold element depending on
  // the browser.
  expect(editor.getEditorBody()?.textContent).toBe('abcd');
  if (inWebKit) {
    // In its small browser the key does nothing.
    editor.getDoc()?.execCommand('undo');
    editor.getDoc()?.execCommand('undo');
  }
  // Two steps back: the typed letter, then the insertion. The markup must therefore have gone in
  // as an edit that the browser records; changing the body directly would leave nothing to undo.
  await userEvent.keyboard('{Control>}zz{/Control}');
  expect(editor.getValue()).toBe('ad');
  // The source has a caret of its own, in the text area, and the same method has to use that one
  // now.
  await press(editor, 'sourceedit');
  await userEvent.keyboard('{Control>}{End}{/Control}e');
  editor.insertAtCursor('<i>f</i>');
  expect(editor.getValue()).toBe('ade<i>f</i>');
});

test('ready-made texts go to the end where nobody has been yet, and paragraphs stay what they are', async () => {
  const early = new HtmlEditor({ renderTo: document.body, value: 'a', ariaLabel: 'Note' });
  // Called before the frame is ready, when there is no caret to insert at. The markup is added to
  // the end of the value.
  early.insertAtCursor('b');
  expect(early.getValue()).toBe('ab');
  const editor = await make({ value: '<p>Yours</p>' });
  // The text ends inside a paragraph. Inserted there as it is, the new ones would be nested or
  // torn apart, so they have to go behind it.
  editor.insertAtCursor('<p>Ann</p><p>Adler</p>');
  expect(editor.getValue()).toBe('<p>Yours</p><p>Ann</p><p>Adler</p>');
  const empty = await make();
  empty.insertAtCursor('<p>Dear Ann,</p>');
  // Typing needs no click beforehand, so inserting has brought the focus and the caret along.
  // Enter then starts the second paragraph.
  await userEvent.keyboard('{Enter}hello');
  // The caret stands in the paragraph 'hello', which can't hold a block. The signature therefore
  // follows it as a sibling.
  empty.insertAtCursor('<div class="sign">--<br>Lenz</div>');
  expect(empty.getValue()).toBe('<p>Dear Ann,</p><p>hello</p><div class="sign">--<br>Lenz</div>');
});

// WebKit drops the attribute.
test.skipIf(inWebKit)('people go on behind what can’t be changed', async () => {
  // In an empty text, Firefox has the caret before it.
  const start = server.browser === 'firefox' ? 'Dear' : '';
  const letter = await make({ value: start });
  const placeholder = '<span contenteditable="false">Name</span>';
  letter.insertAtCursor(placeholder);
  // The caret has to find a place behind the fixed part. Inside it the key would have no effect.
  await userEvent.keyboard('!');
  expect(letter.getValue()).toBe(`${start}${placeholder}!`);
});

test('what is written belongs to its record, whose news wait only as long as somebody writes', async () => {
  const store = new Store({
    fields: ['text'],
    data: [
      { id: 1, text: 'one' },
      { id: 2, text: 'two' },
    ],
  });
  const [first, second] = store.getRange() as [Model, Model];
  const panel = new Container({
    renderTo: document.body,
    viewModel: { data: { letter: first } },
    items: [{ wtype: 'htmleditor', bind: '{letter.text}', width: 740, ariaLabel: 'Letter' }],
  });
  const editor = panel.down('htmleditor') as HtmlEditor;
  const model = panel.getViewModel();
  // `notify()` carries out waiting bindings at once, so the three values are read in a settled
  // state: the editor, the first record, the second.
  const read = () => {
    model.notify();
    return [editor.getValue(), first.get('text'), second.get('text')];
  };
  await isReady(editor);
  await enter(editor);
  await userEvent.keyboard('{Control>}a{/Control}{Delete}one!');
  // The record gets news while somebody is writing. Neither side may overwrite the other yet: the
  // editor keeps 'one!' and the record has 'news'.
  first.set('text', 'news');
  expect(read()).toEqual(['one!', 'news', 'two']);
  // Changing the record ends the writing. What was typed goes to the first record, to which it
  // belongs, and mustn't end up in the second.
  model.set('letter', second);
  expect(read()).toEqual(['two', 'one!', 'two']);
  // The focus is still in the text, but nothing has been typed since the second record came.
  // Having the focus alone doesn't hold news back.
  for (const text of ['three', 'four']) {
    second.set('text', text);
    expect(read()).toEqual([text, 'one!', text]);
  }
  await userEvent.keyboard('{Control>}{End}{/Control}!');
  // Without news from elsewhere the typed text is written to the record as usual.
  expect(read()).toEqual(['four!', 'one!', 'four!']);
  // The typed text has reached the record already, so taking it back there counts as news and is
  // shown at once.
  second.reject();
  expect(read()).toEqual(['two', 'one!', 'two']);
  // Nothing of another text comes back.
  await userEvent.keyboard('{Control>}zzz{/Control}');
  expect(read()).toEqual(['two', 'one!', 'two']);
  await userEvent.keyboard('{Control>}{End}{/Control}?');
  second.commit();
  // The caret stays where it is.
  second.set('text', 'five');
  expect(read()).toEqual(['two?', 'one!', 'five']);
  // Leaving the text ends the wait: the editor takes 'five' from the record and gives up its own
  // 'two?', instead of writing that over it.
  editor.blur();
  await expect.poll(read).toEqual(['five', 'one!', 'five']);
});

test('under a cover a key runs nothing again', async () => {
  const send = vi.fn();
  const panel = new Panel({
    renderTo: document.body,
    keyMap: { 'CTRL+ENTER': send },
    items: [{ wtype: 'htmleditor', width: 740, ariaLabel: 'Letter' }],
  });
  const editor = panel.down('htmleditor') as HtmlEditor;
  await isReady(editor);
  await enter(editor);
  // The first call covers the panel, as a form does while it sends. The frame keeps the focus
  // under the cover and still gets keys.
  send.mockImplementation(() => void panel.setLoading(true));
  // Control stays down while Enter is pressed twice. The second press comes under the cover and
  // mustn't reach the key map.
  await userEvent.keyboard('{Control>}{Enter}{Enter}{/Control}');
  expect([send.mock.calls.length, editor.hasFocus]).toEqual([1, true]);
  panel.setLoading(false);
  // No new click is needed after the cover has gone; the same text takes the key again.
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  expect(send).toHaveBeenCalledTimes(2);
});

test('tips are those of the language pack at work, and names for whom sees no icons', async () => {
  const { buttonTips } = HtmlEditor.prototype;
  const bold = { title: 'Fett &amp; mehr', text: 'Macht fett.', cls: 'w-html-editor-tip' };
  const read = (editor: HtmlEditor) => {
    const { tooltip, overflowText, el } = button(editor, 'bold');
    return [tooltip, overflowText, el.dom.getAttribute('aria-label')];
  };
  // Puts a new object on the prototype, as a language pack would, and leaves the original one
  // unchanged so that it can be put back. Tips must be looked up when an editor is made, not
  // copied earlier.
  HtmlEditor.prototype.buttonTips = { ...buttonTips, bold };
  try {
    // As long as the quick tips aren't started the button has no tooltip. Its name for screen
    // readers is there regardless, with the entity turned into a character.
    expect(read(await make())).toEqual([null, bold.title, 'Fett & mehr']);
    QuickTipManager.init();
    expect(read(await make())).toEqual([bold, bold.title, 'Fett & mehr']);
  } finally {
    HtmlEditor.prototype.buttonTips = buttonTips;
  }
});

test('a tool bar without enough room has the rest in a menu', async () => {
  const editor = await make({ value: 'lamps', width: 400 });
  await enter(editor);
  await userEvent.keyboard('{Control>}a{/Control}');
  await wait(150);
  // At a width of 400 the button for lists no longer fits and stands in the menu behind this
  // trigger, under the title of its tip.
  const { menuTrigger, menu } = editor.toolbar.layout.overflowHandler;
  await userEvent.click(menuTrigger.el.dom);
  await userEvent.click(menu.down('[text=Bullet List]').el.dom);
  await expect.poll(() => getMarkup(editor)).toBe('<ul><li>lamps</li></ul>');
  // The click on the entry both runs the command on the selection in the frame and closes the
  // menu.
  expect(menu.isVisible()).toBe(false);
});

// ---- Focus and pointer

test('Shift+Tab passes an editor that is disabled from the start', async () => {
  const view = new Container({
    renderTo: document.body,
    items: [
      { wtype: 'textfield', ariaLabel: 'Before' },
      { wtype: 'htmleditor', ariaLabel: 'Note', width: 740, disabled: true },
      { wtype: 'textfield', ariaLabel: 'After' },
      { wtype: 'textfield', ariaLabel: 'Last' },
    ],
  });
  const [before, editor, after] = view.items.items as [TextField, HtmlEditor, TextField];
  await isReady(editor);
  after.focus();
  // The frame of a disabled editor mustn't be a stop for the key. It could take the focus without
  // the page having a field to show for it.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(before.hasFocus).toBe(true);
});

test('the page hears when the text gets the focus and loses it, and Tab leads through', async () => {
  const view = new Container({
    renderTo: document.body,
    items: [
      { wtype: 'textfield', ariaLabel: 'Before' },
      { wtype: 'htmleditor', ariaLabel: 'Note', value: 'a', width: 740 },
      { wtype: 'textfield', ariaLabel: 'After' },
    ],
  });
  const [before, editor, after] = view.items.items as [TextField, HtmlEditor, TextField];
  await isReady(editor);
  // `focus` and `blur` tell of the text, `focusenter` and `focusleave` of the editor as a whole
  // with its tool bar. The order matters: enter before focus, blur before leave.
  const log = record(editor, 'focusenter', 'focus', 'blur', 'focusleave');
  const inside = ['focusenter', 'focus'];
  const outside = ['blur', 'focusleave'];
  before.focus();
  await userEvent.keyboard('{Tab}');
  expect([log.splice(0), editor.hasFocus, before.hasFocus]).toEqual([inside, true, false]);
  // The caret was at the start, hence 'ba'. Tab must leave the text and not be written into it.
  await userEvent.keyboard('b{Tab}');
  expect([log.splice(0), after.hasFocus, editor.getValue()]).toEqual([outside, true, 'ba']);
  // Coming back finds the caret where it was left, behind the 'b', so the result is 'bca'.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}c');
  expect([log.splice(0), editor.getValue()]).toEqual([inside, 'bca']);
  // The tool bar wakes up with a delay. While its buttons are off it has nothing to focus, and
  // Shift+Tab would go past it.
  await expect.poll(() => button(editor, 'bold').disabled).toBe(false);
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(editor.toolbar.containsFocus).toBe(true);
  await userEvent.keyboard('{Tab}');
  expect([log.splice(0).at(-1), editor.hasFocus]).toEqual(['focus', true]);
  await userEvent.click(after.inputEl.dom);
  expect(log.splice(0)).toEqual(outside);
  // With `true` the whole text is selected, so the next key replaces it.
  editor.focus(true);
  await userEvent.keyboard('d');
  expect([log.splice(0), editor.getValue()]).toEqual([inside, 'd']);
  // The editor's own tool bar is part of it.
  await wait(150);
  button(editor, 'bold').focus();
  await wait(20);
  // The focus has gone from the text to a button of the same editor: `blur` is told, `focusleave`
  // isn't.
  expect([log.splice(0), editor.containsFocus]).toEqual([['blur'], true]);
  editor.focus();
  // Destroyed while it has the focus. The container must not go on believing that the focus is
  // inside it, so its flag is compared with the page itself.
  editor.destroy();
  expect(view.containsFocus).toBe(view.el.dom.contains(document.activeElement));
});

test('people can write in a text that they come to from a field which goes with that', async () => {
  // The field destroys itself when it loses the focus, which is while the editor is just getting
  // it. The change of focus has to survive that the former holder vanishes midway.
  const leave = vi.fn((field: TextField) => field.destroy());
  const view = new Container({
    renderTo: document.body,
    items: [
      { wtype: 'textfield', listeners: { blur: leave } },
      { wtype: 'htmleditor', width: 740 },
    ],
  });
  const [field, editor] = view.items.items as [TextField, HtmlEditor];
  await isReady(editor);
  field.focus();
  editor.focus();
  expect(leave).toHaveBeenCalledOnce();
  // Long enough for any delayed handling of the focus, which mustn't take it out of the text
  // again.
  await wait(100);
  await userEvent.keyboard('a');
  expect([editor.getValue(), editor.hasFocus]).toEqual(['a', true]);
});

test('only the editor that has the focus gives it away when code asks for it', async () => {
  const [editor, other] = [await make(), await make()];
  editor.focus();
  // This editor doesn't have the focus. Its `blur()` has to do nothing, or the key below would
  // miss the other one.
  other.blur();
  await userEvent.keyboard('a');
  expect([editor.getValue(), editor.hasFocus]).toEqual(['a', true]);
  editor.blur();
  await expect.poll(() => editor.hasFocus).toBe(false);
});

test('who comes by the Tab key to a text that was set since can write at once', async () => {
  const before = new TextField({ renderTo: document.body });
  const editor = await make();
  // Set after the frame was ready, which replaces the contents of the body, and with them any
  // place the caret had. Tab alone must give it a new one, at the start of the text.
  editor.setValue('b');
  before.focus();
  await userEvent.keyboard('{Tab}a');
  expect(editor.getValue()).toBe('ab');
  before.destroy();
});

test('keys that mean nothing to the text reach the key maps of the page, which may keep them from the browser', async () => {
  const heard: string[] = [];
  // Makes a handler that also stops the event, as key maps do to keep a browser from saving the
  // page.
  const hear = (name: string) => (event: DovaEvent) => {
    event.preventDefault();
    heard.push(name);
  };
  const panel = new Container({
    renderTo: document.body,
    keyMap: {
      'CTRL+S': hear('save'),
      F9: hear('next'),
      INSERT: hear('insert'),
      ENTER: hear('enter'),
      'CTRL+B': hear('bold'),
      'CTRL+DELETE': hear('remove'),
      'CTRL+Z': hear('undo'),
    },
    items: [{ wtype: 'htmleditor', width: 740 }],
  });
  const editor = panel.down('htmleditor') as HtmlEditor;
  await isReady(editor);
  await enter(editor);
  const stopped: boolean[] = [];
  // Added last, so it sees each key after the editor has dealt with it. Ten come: Control, S, F9,
  // Insert, Enter, Control, U, Control, Delete and Z. `true` means that the browser is kept from
  // acting on the key.
  editor.getDoc()?.addEventListener('keydown', (event) => void stopped.push(event.defaultPrevented));
  await userEvent.keyboard('{Control>}s{/Control}{F9}{Insert}{Enter}{Control>}u{/Control}');
  await userEvent.keyboard('{Control>}{Delete}z{/Control}');
  // Enter, Ctrl+Delete and Ctrl+Z mean something to the text. They stay with it although the page
  // has handlers for them.
  expect(heard).toEqual(['save', 'next', 'insert']);
  // Those of Control itself among them. Other browsers than Chromium leave the letter U to the editor.
  expect(stopped).toEqual([false, true, true, true, false, false, !inChromium, false, false, false]);
});

test('the page sees the pointer in the text: menus close, and positions are those of the page', async () => {
  // Moves the editor down, so that a position in the frame and one in the page can't be the same
  // by chance.
  document.body.style.paddingTop = '60px';
  const editor = await make({ value: '<div style="height:900px">tall</div>' });
  // The text is scrolled by 300. That must not get into the position told to the page: a click 20
  // below the upper edge of the frame is `top + 20`.
  editor.getWin()?.scrollTo(0, 300);
  const menu = new Menu({ items: [{ text: 'Copy' }] });
  menu.showAt(700, 300);
  const seen: unknown[] = [];
  // Events in a frame don't rise into the page around it. What arrives here has been passed on,
  // with the frame's element as its target.
  editor.inputCmp.el.on('click', (event: any) => void seen.push([event.pageX, event.pageY, event.target]));
  const { left, top } = editor.iframeEl.dom.getBoundingClientRect();
  await userEvent.click(editor.iframeEl.dom, { position: { x: 30, y: 20 } });
  expect(menu.isVisible()).toBe(false);
  expect(seen).toEqual([[left + 30, top + 20, editor.iframeEl.dom]]);
  expect(editor.getWin()?.scrollY).toBe(300);
  // The body is shared by the tests, so its padding goes back.
  document.body.style.paddingTop = '';
});

// ---- The rest

test('its size is that of the layout, or a natural one', () => {
  const sizes = (options: object) => {
    const editor = new HtmlEditor({ renderTo: document.body, value: 'kept', ...options });
    const { bodyEl, iframeEl, toolbar, textareaEl } = editor;
    // Read at once, without waiting for the frame: the layout is done with the rendering, and the
    // text area has the value already.
    return [bodyEl.getWidth(), iframeEl.getHeight(), toolbar.getHeight() > 20, textareaEl.dom.value];
  };
  // 300 by 150 is the size that browsers give to a frame by default. With a height of 231 the
  // frame gets 198, which leaves 33 for the tool bar and the edges.
  expect([{}, { width: 500 }, { width: 500, height: 231 }].map(sizes)).toEqual([
    [300, 150, true, 'kept'],
    [500, 150, true, 'kept'],
    [500, 198, true, 'kept'],
  ]);
});

test('the text fills the editor, wherever the height comes from', () => {
  const editor = new HtmlEditor({ renderTo: document.body, width: 500, minHeight: 300 });
  // What neither the tool bar nor the frame takes up. It has to stay at 2 pixels, whether the
  // height comes from a minimum or is set later.
  const rest = () => editor.getHeight() - editor.toolbar.getHeight() - editor.iframeEl.getHeight();
  expect([editor.getHeight(), rest()]).toEqual([300, 2]);
  editor.setHeight(400);
  expect([editor.getHeight(), rest()]).toEqual([400, 2]);
  // The natural 150 of the frame is more than the 120 allowed for the whole editor, so the frame
  // has to shrink below what the tool bar leaves.
  const low = new HtmlEditor({ renderTo: document.body, width: 500, maxHeight: 120 });
  expect(low.iframeEl.getHeight()).toBeLessThan(120 - low.toolbar.getHeight());
  const line = new Container({
    renderTo: document.body,
    width: 700,
    layout: { type: 'hbox', align: 'stretch' },
    items: [
      { wtype: 'htmleditor', flex: 1 },
      { wtype: 'component', width: 50, height: 350 },
    ],
  });
  // No height is given here. It comes from stretching to the neighbour's 350, and the frame has to
  // receive it.
  expect(line.down('htmleditor').iframeEl.getHeight()).toBeGreaterThan(300);
});

test('what is still to come finds a destroyed editor as it is', async () => {
  // Destroyed before its frame could get ready, so the start that is still under way has to notice
  // that.
  new HtmlEditor({ renderTo: document.body }).destroy();
  const editor = await make({ value: 'a' });
  await enter(editor);
  // These calls and the key event set off work that may come later, and the editor is destroyed
  // before it is due.
  editor.relayCmd('bold');
  editor.updateToolbar();
  editor.deferFocus();
  editor.iframeEl.dom.contentDocument.body.dispatchEvent(new KeyboardEvent('keyup', { bubbles: true }));
  editor.destroy();
  // There is no expectation, as the wait itself is the check: an error thrown by a late callback
  // is uncaught, and Vitest fails the run for it.
  await wait(150);
});

test('a form loads, sends and resets it like any field', async () => {
  const { FormPanel } = await import('../../src');
  const panel = new FormPanel({
    renderTo: document.body,
    items: [{ wtype: 'htmleditor', name: 'note', ariaLabel: 'Note', value: 'a' }],
  });
  const form = panel.getForm();
  const editor = panel.items.first() as HtmlEditor;
  await isReady(editor);
  form.setValues({ note: '<B>b</B>' });
  // The tag in capitals comes back unchanged, as the form reads the given value and not the
  // browser's spelling of it.
  expect([form.getValues(), form.isDirty(), form.isValid()]).toEqual([{ note: '<B>b</B>' }, true, true]);
  form.reset();
  // The reset has to reach the frame too, not just the value. The text area bears the name of the
  // field.
  expect([editor.getEditorBody()?.innerHTML, form.isDirty(), editor.textareaEl.dom.name]).toEqual([
    'a',
    false,
    'note',
  ]);
});

test('messages stand at the editor until the text changes', async () => {
  const editor = await make({ msgTarget: 'under', value: 'short' });
  editor.markInvalid('Too short');
  // Checks both what people see at the editor and the state of the field, which have to appear and
  // vanish together.
  const message = () => [editor.el.dom.textContent?.includes('Too short'), editor.hasActiveError()];
  expect(message()).toEqual([true, true]);
  await enter(editor);
  // The keys go into the frame, so the message disappears only when the edit has been taken over
  // as a change of the value.
  await userEvent.keyboard('er');
  await expect.poll(message).toEqual([false, false]);
});
