import './demo.scss';
import {
  type Button,
  Container,
  Dova,
  DovaWindow,
  type Item,
  LocalStorageProvider,
  StateManager,
  toast,
  widget,
} from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Panels and windows';
export const order = 2;
export const title = 'Windows';
export const summary =
  'Drag windows by their titles and edges, or double-click a title. They are where you left them the next time.';

/** Texts begin below the first letter of the title, wherever the theme has that. */
const inset = '4 var(--w-inset) 12';

/** Windows that float in a container stay inside it. */
const desk = (): Item => ({
  wtype: 'container',
  cls: 'demo-canvas demo-bar',
  // As wide as its edge, which a maximized window leaves free
  style: { padding: '1px' },
  height: 280,
  margin: '0 0 20 0',
  items: [
    {
      wtype: 'window',
      stateful: true,
      stateId: 'demo-order',
      title: 'Order 20431',
      autoShow: true,
      constrain: true,
      closable: false,
      collapsible: true,
      maximizable: true,
      x: 16,
      y: 16,
      width: 270,
      height: 150,
      bodyPadding: inset,
      html: 'Hotel Adler<br>22 floor lamps, to be sent on 3 March',
      tbar: [
        { text: 'Edit', iconCls: 'w-icon-edit' },
        { text: 'Print', iconCls: 'w-icon-print' },
      ],
    },
    {
      wtype: 'window',
      title: 'Notes',
      autoShow: true,
      constrainHeader: true,
      closable: false,
      x: 60,
      y: 150,
      width: 230,
      bodyPadding: inset,
      html: 'Ring twice, the bell is faint.',
    },
  ],
});

/** Nothing else can be used until it is closed. It grows out of the button that has opened it. */
function split(button: Button): void {
  const dialog = new DovaWindow({
    title: 'Split the delivery',
    modal: true,
    resizable: false,
    animateTarget: button,
    defaultFocus: 'numberfield',
    width: 340,
    bodyPadding: inset,
    layout: { type: 'vbox', align: 'stretch' },
    items: [
      { wtype: 'component', html: 'Only 4 of 12 floor lamps are in stock.', margin: '0 0 8 0' },
      { wtype: 'numberfield', fieldLabel: 'Send today', value: 4, minValue: 0, maxValue: 4 },
    ],
    buttons: [
      { text: 'Wait for all', handler: () => dialog.close() },
      { text: 'Send today', ui: 'primary', handler: () => dialog.close() },
    ],
  });
  dialog.show();
}

/** One box of the page says and asks everything. */
const messages: Record<string, () => void> = {
  Alert: () => Dova.Msg.alert('Closed', 'The warehouse opens again on Monday.'),
  Confirm: () =>
    Dova.Msg.show({
      title: 'Delete the order?',
      message: 'Order 20431 and its four lines go for good.',
      icon: Dova.Msg.WARNING,
      buttons: { yes: 'Delete', no: 'Keep' },
      callback: (button) =>
        button === 'yes' && toast('Order 20431 is deleted.', null, 'br', 'w-icon-success'),
    }),
  Prompt: () =>
    Dova.Msg.prompt('New list', 'What shall it be called?', (button, text) => {
      if (button === 'ok') {
        toast({ html: Dova.String.htmlEncode(`“${text}” is ready.`), align: 'br' });
      }
    }),
  'Several lines': () => Dova.Msg.prompt('Note', 'For the driver:', undefined, null, true, 'Ring twice.'),
  Progress() {
    const box = Dova.Msg.progress('Sending', 'Ten orders are on their way.');
    let sent = 0;
    const timer = setInterval(() => {
      sent++;
      box.updateProgress(sent / 10, `${sent} of 10`);
      if (sent === 10 || !box.isVisible()) {
        clearInterval(timer);
        box.hide();
      }
    }, 200);
  },
  Wait() {
    const box = Dova.Msg.wait('The carrier is being asked.', 'One moment');
    setTimeout(() => box.hide(), 2500);
  },
};

/** Toasts go by themselves, unless the pointer rests on them. */
const toasts: Record<string, () => void> = {
  Saved: () => toast('Order 20429 is saved.', null, 'br', 'w-icon-success'),
  'No connection': () => toast('The server has not answered.', 'No connection', 'br', 'w-icon-error'),
  'With a button': () =>
    toast({
      html: 'Order 20429 is deleted.',
      align: 'br',
      autoCloseDelay: 8000,
      rbar: [{ text: 'Undo', handler: (button: Button) => button.up('toast').close() }],
    }),
  'At the top': () => toast('Stock counted.', null, 't', 'w-icon-info'),
};

const row = (name: string, actions: Record<string, (button: Button) => void>): Item => ({
  wtype: 'container',
  items: [
    { wtype: 'component', cls: 'demo-caption', html: name },
    ...Object.entries(actions).map(([text, handler]) =>
      widget('button', { text, handler, margin: '0 8 12 0' }),
    ),
  ],
});

export function render(host: HTMLElement) {
  const former = StateManager.getProvider();
  StateManager.setProvider(new LocalStorageProvider());
  const page = new Container({
    renderTo: host,
    items: [desk(), row('Dialogs', { 'Split the delivery': split, ...messages }), row('Toasts', toasts)],
  });
  const observer = new ResizeObserver(() => page.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    page.destroy();
    StateManager.setProvider(former);
  };
}
