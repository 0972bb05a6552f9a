/*
 * Takes the message box behind Dova.Msg through questions, prompts, progress, sizes and focus, and
 * uses separate boxes where one has to be destroyed or set up differently. Tests show the box
 * through its own methods, answer it with real clicks and keys, and then look at the callback's
 * arguments or at what read finds on the page. Many of them show the same box several times in a
 * row, since what one use sets must not leak into the next.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button, Component, Container, Dova, MessageBox, resumeLayouts, suspendLayouts } from '../../src';

const box = (): any => Dova.Msg;
/** What people see of the box. */
const read = () => {
  // An element that isn't displayed has no offsetParent, so a hidden message is reported as null
  // and not with the text it had before.
  const message = document.getElementById(`${box().id}-msg`);
  const shown = box()
    .query('button')
    .filter(({ hidden }: any) => !hidden);
  return {
    title: box().header.isVisible() && box().title,
    text: message?.offsetParent ? message.textContent : null,
    buttons: shown.map(({ text }: any) => text).join(),
    canClose: !!box().header.tools.close?.isVisible(),
  };
};
/**
 * The text has to match exactly. Without such a button, find gives undefined and the test stops
 * with a TypeError.
 */
const press = (text: string) =>
  userEvent.click(
    box()
      .query('button')
      .find((button: any) => button.text === text).el.dom,
  );

test('a question is answered by a button, by a key or by closing the box', async () => {
  const answer = vi.fn();
  const options = { title: 'Orders', message: 'Delete <b>both</b>?', buttons: 14, callback: answer };
  const ask = () => box().show(options);
  ask();
  expect([read(), box().el.dom.getAttribute('role'), box().modal]).toEqual([
    { title: 'Orders', text: 'Delete both?', buttons: 'Yes,No,Cancel', canClose: true },
    'alertdialog',
    true,
  ]);
  await press('No');
  ask();
  // The focus starts at Yes, so the two tabs go by way of No to Cancel, which Enter then presses.
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  ask();
  await userEvent.keyboard('{Escape}');
  ask();
  await userEvent.click(box().header.tools.close.el.dom);
  // In the order of the calls: the click on No, the tabs to Cancel, Escape, and the close tool.
  // The last two count as cancel too.
  expect(answer.mock.calls.map(([button]) => button)).toEqual(['no', 'cancel', 'cancel', 'cancel']);
  expect(answer.mock.lastCall).toEqual(['cancel', undefined, options]);
});

test('a question that another message takes the place of is cancelled', () => {
  const answers: string[] = [];
  // The title goes in front of the answer, so that an entry such as "firstcancel" tells which
  // question it belongs to. These questions are cancelled when replaced.
  const ask = (title: string) =>
    box().show({ title, cls: title, buttons: 6, callback: (button: string) => answers.push(title + button) });
  ask('first');
  ask('second');
  suspendLayouts();
  ask('third');
  ask('fourth');
  resumeLayouts(true);
  // The third question is cancelled although nobody saw it, as it came and went while layouts were
  // suspended. The fourth is still open and therefore has no entry.
  expect([answers, box().title]).toEqual([['firstcancel', 'secondcancel', 'thirdcancel'], 'fourth']);
  expect(box().el.dom.className).not.toMatch(/first|second|third/);
});

test('what is told anew cancels nothing, and the keyboard never leaves the box for the page', async () => {
  const answers: string[] = [];
  const save = new Button({
    renderTo: document.body,
    text: 'Save',
    handler: () => void answers.push('save'),
  });
  // Were one of these messages cancelled by the next, "onecancel" or "twocancel" would turn up
  // among the answers at the end.
  const tell = (message: string, more: object) =>
    box().show({ message, buttons: 8, fn: (button: string) => answers.push(message + button), ...more });
  save.focus();
  tell('one', { progress: true });
  box().down('[text=Cancel]').focus();
  tell('two', { progress: true });
  expect(box().down('[text=Cancel]').hasFocus).toBe(true);
  box().wait('three');
  box().confirm('four', 'Sure?', (button: string) => answers.push(button));
  // Tab moves the focus on within the fourth question. The fifth starts at its own default again,
  // which is why Enter answers yes. The bare "cancel" comes from the fourth, which the fifth
  // replaced.
  await userEvent.keyboard('{Tab}');
  box().confirm('five', 'Really?', (button: string) => answers.push(button));
  await userEvent.keyboard('{Enter}');
  expect([answers, save.hasFocus]).toEqual([['cancel', 'yes'], true]);
  save.destroy();
});

test('a key that answers is up before anything else happens', async () => {
  const seen: string[] = [];
  const ask = (text: string, then?: () => void) =>
    box().alert(text, '', () => {
      seen.push(text);
      then?.();
    });
  ask('first', () => ask('second'));
  // One press is a keydown and a keyup. If the second message opened between the two, the keyup
  // could reach its button and answer it as well, and seen would hold both texts.
  await userEvent.keyboard('[Space]');
  expect([seen, box().isVisible()]).toEqual([['first'], true]);
});

test.each([
  ['Enter', 'confirm', 'yes'],
  ['Space', 'confirm', 'yes'],
  ['Enter', 'prompt', 'ok'],
] as const)(
  'a question that %s opens (%s) waits until the key is pressed anew',
  async (key, kind, agreed) => {
    const answer = vi.fn();
    const button = new Button({
      renderTo: document.body,
      handler: () => box()[kind]('Rows', 'Sure?', answer),
    });
    button.focus();
    // The key goes down repeatedly before it is let go, as when somebody holds it. The button
    // opens the box during this, and none of the remaining events may answer it.
    await userEvent.keyboard(`[${key}>5/]`);
    expect([answer.mock.calls.length, box().isVisible()]).toEqual([0, true]);
    await userEvent.keyboard(`[${key}]`);
    expect([answer.mock.lastCall?.[0], box().isVisible()]).toEqual([agreed, false]);
    button.destroy();
  },
);

test('people are asked for a text, which is empty the next time', async () => {
  const answer = vi.fn();
  box().prompt('Name', 'Of the list', answer);
  // Nothing is clicked first, so the text arrives only if the prompt puts the focus into its field
  // by itself.
  await userEvent.keyboard('Lamps{Enter}');
  expect([answer.mock.lastCall?.slice(0, 2), box().isVisible()]).toEqual([['ok', 'Lamps'], false]);
  box().show({ prompt: true, message: 'Again?', buttons: box().YESNO, fn: answer });
  // The field is taken from the focus and not looked up, which also proves that it has the focus.
  // "Lamps" from the first prompt must be gone from it.
  const field = document.activeElement as HTMLInputElement;
  expect([field.value, field.getAttribute('aria-labelledby')]).toEqual(['', `${box().id}-msg`]);
  await userEvent.keyboard('x{Enter}');
  expect(answer.mock.lastCall?.slice(0, 2)).toEqual(['yes', 'x']);
  box().prompt('Note', 'For the driver', answer, null, true, 'Ring twice');
  // In a field of several lines Enter adds a line and doesn't answer, so the box is still open
  // afterwards and OK has to be pressed. Control and End first put the cursor behind the given
  // text.
  await userEvent.keyboard('{Control>}{End}{/Control}{Enter}Thanks');
  expect(box().isVisible()).toBe(true);
  await press('OK');
  expect(answer.mock.lastCall?.slice(0, 2)).toEqual(['ok', 'Ring twice\nThanks']);
  expect([`${box().id}-textfield`, `${box().id}-textarea`].map((id) => !!Dova.getCmp(id))).toEqual([
    true,
    true,
  ]);
});

test('texts of buttons hold for one time, others from then on', () => {
  box().show({ buttons: { yes: 'Send', no: 'Keep' } });
  expect(read().buttons).toBe('Send,Keep');
  // The 1 stands for OK alone. Cancel appears as well because buttonText names it, while "Send"
  // and "Keep" from the call before are forgotten.
  box().show({ buttons: 1, buttonText: { cancel: 'Later' }, buttonTips: { ok: 'Now' } });
  expect([read().buttons, box().down('#ok').tooltip, box().down('#cancel').tooltip]).toEqual([
    'OK,Later',
    'Now',
    null,
  ]);
  // Set on the box itself and not passed to show, these texts hold for later calls too.
  box().buttonText = { ok: 'Gut', yes: 'Ja', no: 'Nein', cancel: 'Abbrechen' };
  box().show({ buttons: 15 });
  expect(read().buttons).toBe('Gut,Ja,Nein,Abbrechen');
});

test('nobody gets out of a box that waits, until it is hidden', async () => {
  const page = new Component({ renderTo: document.body, autoEl: 'button', html: 'Send', focusable: true });
  page.el.focus();
  box().wait('Orders are sent', null, { interval: 20, increment: 4 });
  const bar = box().down('progressbar');
  // The bar moves on by a timer, so its value is polled until it has visibly advanced.
  await expect.poll(() => bar.value).toBeGreaterThan(0.4);
  await userEvent.keyboard('{Escape}');
  // Escape has changed nothing: the text is still there and the bar still runs. The title is false
  // because the header isn't visible.
  expect([read(), bar.isWaiting()]).toEqual([
    { title: false, text: 'Orders are sent', buttons: '', canClose: false },
    true,
  ]);
  box().hide();
  // Hiding does two things beyond closing: it stops the bar's timer and hands the focus back to
  // the element that had it before.
  expect([bar.isWaiting(), document.activeElement]).toEqual([false, page.el.dom]);
  box().progress('Sending', 'One', 'begins').updateProgress(0.5, 'half', 'Two');
  expect([read().title, read().text, bar.value]).toEqual(['Sending', 'Two', 0.5]);
  // Without a text of its own the bar shows its value as a percentage, 0.3 as "30%".
  box().progress('Sending', 'One').updateProgress(0.3);
  expect(bar.bar.dom.textContent).toBe('30%');
});

test('a box waits for layouts to resume, unless it is hidden before', () => {
  suspendLayouts();
  box().show({ title: 'first' });
  // Both calls are put off until layouts resume, and then the later one is what appears.
  box().show({ title: 'second' });
  expect(box().isVisible()).toBe(false);
  resumeLayouts(true);
  expect([box().isVisible(), box().title]).toEqual([true, 'second']);
  box().hide();
  suspendLayouts();
  // Hiding must also drop a show that is still pending, or the box would come up when layouts
  // resume.
  box().wait('…').hide();
  resumeLayouts(true);
  expect(box().isVisible()).toBe(false);
});

test('the box is as large as its text, within its limits', () => {
  // Shows the text and measures the result. isWhole is true if the text ends above the row of
  // buttons and doesn't reach beyond its right edge.
  const sizeFor = (message: string, options = {}) => {
    box().show({ title: 'T', message, buttons: 1, ...options });
    const text = document.getElementById(`${box().id}-msg`) as HTMLElement;
    const { right, bottom } = text.getBoundingClientRect();
    const footer = box().down('toolbar').el.dom.getBoundingClientRect();
    const { width, height } = box().getSize();
    return { width, height, isWhole: bottom <= footer.top && right <= footer.right };
  };
  expect(sizeFor('short')).toEqual({ width: 250, height: 110, isWhole: true });
  const { height, ...rest } = sizeFor('a long text '.repeat(60));
  expect([rest, height > 200]).toEqual([{ width: 600, isWhole: true }, true]);
  // These 7200 characters reach both limits, 600 wide and 500 high, so the text no longer fits.
  // The 720 characters before reached the width alone and got the height they needed.
  expect(sizeFor('a long text '.repeat(600))).toEqual({ width: 600, height: 500, isWhole: false });
  expect(sizeFor('short', { width: 400, height: 300 })).toEqual({ width: 400, height: 300, isWhole: true });
  const { x, width } = box().el.getBox();
  // The box from the last call is 400 wide, so it has to start 200 to the left of the middle of
  // the page.
  expect(x + width / 2).toBe(innerWidth / 2);
  // Nothing of it stays for the next.
  box().show({ minWidth: 380 });
  expect([box().getWidth(), box().alert('T', 'short').getWidth(), sizeFor('short').width]).toEqual([
    380, 380, 250,
  ]);
});

test('the box is no larger than a small page', async () => {
  const { innerWidth: width, innerHeight: height } = window;
  await page.viewport(320, 240);
  try {
    box().alert('T', 'a long text '.repeat(200));
    expect(box().el.getBox()).toMatchObject({ x: 0, y: 0, width: 320, height: 240 });
  } finally {
    // The size of the page outlives the test, so it is put back even when the expectation fails.
    await page.viewport(width, height);
  }
});

test('what one use asks for ends with it', () => {
  const target = new Component({ renderTo: document.body, html: 'x' });
  box().show({ cls: 'mine', modal: false, closable: false, icon: box().ERROR, iconCls: 'w-icon-lock' });
  expect([box().hasCls('mine'), box().modal, box().iconCls]).toEqual([true, false, 'w-icon-lock']);
  expect(box().el.down('.w-dlg-icon').hasCls('w-message-box-error')).toBe(true);
  box().hide();
  box().show({ title: '' });
  expect([box().hasCls('mine'), box().modal, box().title, box().el.down('.w-dlg-icon')]).toEqual([
    false,
    true,
    '&#160;',
    null,
  ]);
  target.destroy();
  const own: any = new MessageBox();
  own.wait('…').hide();
  // Waiting takes the close tool away. A plain show afterwards must bring it back.
  expect(own.show().header.tools.close.isVisible()).toBe(true);
});

test('applications can have boxes of their own', () => {
  const own: any = new MessageBox({ defaultMinWidth: 300, closeAction: 'destroy' });
  own.alert('T', 'text');
  expect(own.getWidth()).toBe(300);
  own.close();
  // With this closeAction, closing destroys the box. The shared one isn't touched by it.
  expect([own.destroyed, !!box().destroyed]).toEqual([true, false]);
});

test('buttons that are too wide for one line stand below each other', () => {
  const lines = (text: string) => {
    box().show({ maxWidth: 300, buttons: { yes: text, no: text, cancel: text } });
    const buttons = box()
      .query('button')
      .filter(({ hidden }: any) => !hidden);
    expect(buttons.every(({ el }: any) => el.getRight() < box().el.getRight())).toBe(true);
    // Buttons in one line share their upper edge, so the number of different edges is the number
    // of lines. The second "Go" shows that the box returns to one line after it had three.
    return new Set(buttons.map(({ el }: any) => el.getY())).size;
  };
  expect(['Go', 'Go on with something else', 'Go'].map(lines)).toEqual([1, 3, 1]);
});

test('a text that is being typed answers no question that comes up meanwhile', async () => {
  const answer = vi.fn();
  const view = new Container({
    renderTo: document.body,
    items: [
      { wtype: 'textfield', listeners: { blur: () => box().confirm('Price', 'Change all?', answer) } },
      { wtype: 'textfield' },
    ],
  });
  view.down('textfield').focus();
  // Tab leaves the first field, whose blur opens the question, and typing goes on without a pause.
  // Both the space in "see offer" and Enter would press a button if the box took them at once.
  await userEvent.keyboard('5{Tab}see offer{Enter}');
  expect([answer.mock.calls.length, box().isVisible()]).toEqual([0, true]);
  // After this pause without typing, a key counts as an answer again, and the space presses Yes.
  await new Promise((resolve) => setTimeout(resolve, 550));
  await userEvent.keyboard(' ');
  expect(answer.mock.lastCall?.[0]).toBe('yes');
});

test('a long word goes on in the next line', () => {
  box().alert('Error', `https://example.com/${'orders'.repeat(30)}`);
  const text = document.getElementById(`${box().id}-msg`) as HTMLElement;
  // The address has a run of 180 letters without a place to break. If it weren't broken,
  // scrollWidth would exceed clientWidth.
  expect(text.scrollWidth).toBeLessThanOrEqual(text.clientWidth);
  expect(text.clientHeight).toBeGreaterThan(30);
});
