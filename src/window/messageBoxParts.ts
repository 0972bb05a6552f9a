import type { Button } from '../button/Button';
import { widget } from '../component/widgets';
import type { TextField } from '../form/field/TextField';
import type { MessageBox } from './MessageBox';

export const buttonIds = ['ok', 'yes', 'no', 'cancel'] as const;
export type ButtonId = (typeof buttonIds)[number];

export type MessageBoxParts = ReturnType<typeof createParts>;

/** What a message box consists of, and uses in part each time. */
export function createParts(box: MessageBox) {
  const { id, baseIconCls, baseCls } = box;
  const buttons = Object.fromEntries(
    buttonIds.map((itemId) => [
      itemId,
      widget('button', {
        itemId,
        minWidth: 75,
        hidden: true,
        // The answer that goes on with what the application is about to do.
        ...(itemId === 'ok' || itemId === 'yes' ? { ui: 'primary' } : {}),
        handler: box.onButton,
        scope: box,
      }),
    ]),
  ) as Record<ButtonId, Button>;
  const icon = widget('component', { cls: baseIconCls, hidden: true });
  const message = widget('component', { id: `${id}-msg`, cls: `${baseCls}-text`, hidden: true });
  const prompts = widget('container', {
    flex: 1,
    layout: { type: 'vbox', align: 'stretch' },
    items: [message],
  });
  const progressBar = widget('progressbar', { id: `${id}-progressbar`, hidden: true });
  const toolbar = widget('toolbar', {
    id: `${id}-toolbar`,
    ui: 'footer',
    dock: 'bottom',
    // Each button is a stop of the Tab key.
    ...({ enableFocusableContainer: false } as object),
    ariaRole: null as never,
    layout: { type: 'hbox', pack: 'center' },
    items: buttonIds.map((itemId) => buttons[itemId]),
  });
  const content = widget('container', {
    cls: `${baseCls}-message`,
    layout: 'hbox',
    items: [icon, prompts],
  });
  return { content, icon, prompts, message, progressBar, toolbar, buttons };
}

/** The field for an answer, of one line or several; made when somebody asks for one. */
export function createPrompt(box: MessageBox, multiline: boolean): TextField {
  const options = {
    skipLabelForAttribute: true,
    ariaAttributes: { 'aria-labelledby': `${box.id}-msg` },
  };
  return multiline
    ? widget('textarea', { ...options, id: `${box.id}-textarea` })
    : widget('textfield', {
        ...options,
        id: `${box.id}-textfield`,
        enableKeyEvents: true,
        listeners: { keydown: box.onPromptKey, scope: box },
      });
}
