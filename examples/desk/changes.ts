import { type Button, type Toast, toast } from '../../src';
import { type Order, orders } from './stores';

interface Way {
  text: string;
  go(): void;
}

/** What was told last, and how to take it back. */
let done: Toast | undefined;
let back: (() => void) | undefined;

/** Takes back what was saved or deleted last. */
export function undo(): void {
  const call = back;
  back = undefined;
  done?.close();
  call?.();
}

function tell(icon: string, html: string, way?: Way, more = {}): Toast {
  const close = (button: Button) => button.up('toast').close();
  const go = (button: Button) => {
    close(button);
    way?.go();
  };
  return toast({
    iconCls: `w-icon-${icon}`,
    html,
    align: 'br',
    // Above the buttons of the form
    paddingX: 24,
    paddingY: 56,
    rbar: {
      vertical: false,
      items: [
        way && { text: way.text, handler: go },
        { iconCls: 'w-icon-close', ariaLabel: 'Close', handler: close },
      ],
    },
    ...more,
  });
}

/** Says what has gone wrong, until somebody does something about it. */
export const tellTrouble = (html: string, way: Way) => tell('error', html, way, { autoClose: false });

function tellDone(html: string, takeBack?: () => void): void {
  done?.close();
  back = takeBack;
  done = tell('success', html, takeBack && { text: 'Undo', go: undo }, { autoCloseDelay: 8000 });
}

/** Saves an order while people go on with others. Answers whether the server has taken it. */
export async function save(order: Order, isUndo?: boolean): Promise<boolean> {
  const isNew = order.phantom;
  const before = { ...order.data, ...order.modified };
  if (!(await order.send(isNew ? 'create' : 'update'))) {
    return false;
  }
  if (isNew || isUndo) {
    orders.reload();
  }
  // The list may have been fetched again since.
  orders.getById(order.id)?.set(order.data, { commit: true });
  if (isUndo) {
    tellDone(`Order ${order.id} is as it was.`);
  } else {
    tellDone(`Order ${order.id} is saved.`, () => {
      if (isNew) {
        remove([order]);
      } else {
        order.set(before);
        save(order, true);
      }
    });
  }
  return true;
}

const count = (list: Order[]) => (list.length > 1 ? `${list.length} orders are` : `Order ${list[0]?.id} is`);

/** Deletes orders. They come back as long as nothing else has been done since. */
export async function remove(given: Order[]): Promise<void> {
  const answers = await Promise.all(given.map((order) => order.send('destroy')));
  const gone = given.filter((_order, index) => answers[index]);
  const left = given.filter((_order, index) => !answers[index]);
  for (const order of gone) {
    order.drop();
  }
  orders.reload();
  if (gone.length) {
    tellDone(`${count(gone)} deleted.`, async () => {
      await Promise.all(gone.map((order) => order.copy(order.id).send('create')));
      orders.reload();
      tellDone(`${count(gone)} back.`);
    });
  }
  if (left.length) {
    tellTrouble(`${count(left)} not deleted.`, { text: 'Try again', go: () => remove(left) });
  }
}
