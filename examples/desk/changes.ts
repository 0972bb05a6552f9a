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

const count = (list: Order[]) => (list.length > 1 ? `${list.length} orders are` : `Order ${list[0]?.id} is`);

/** Asks the server about each order. Answers those with which it agrees, and the others. */
async function ask(list: Order[], question: (order: Order) => Promise<boolean>): Promise<[Order[], Order[]]> {
  const answers = await Promise.all(list.map(question));
  return [list.filter((_order, index) => answers[index]), list.filter((_order, index) => !answers[index])];
}

/** Saves changed orders, and says so. Answers those that the server hasn't taken. */
export async function save(list: Order[], isUndo?: boolean): Promise<Order[]> {
  const former = new Map(list.map((order) => [order, order.phantom ? null : { ...order.modified }]));
  const [saved, left] = await ask(list, (order) => order.save());
  if (isUndo && saved.length) {
    tellDone(`${count(saved)} as before.`);
  } else if (saved.length) {
    tellDone(`${count(saved)} saved.`, () => {
      // The list may have been fetched again since.
      const current = saved.map((order) => orders.getById(order.id) ?? order) as Order[];
      const isNew = (_order: Order, index: number) => !former.get(saved[index] as Order);
      current.forEach((order, index) => {
        order.set(former.get(saved[index] as Order) ?? {});
      });
      remove(current.filter(isNew));
      save(
        current.filter(({ dirty }) => dirty),
        true,
      );
    });
  }
  return left;
}

/** Deletes orders. They come back as long as nothing else has been done since. */
export async function remove(list: Order[]): Promise<void> {
  orders.remove(list);
  const known = list.filter(({ phantom }) => !phantom);
  const [gone, left] = await ask(known, (order) => order.send('destroy'));
  if (gone.length) {
    tellDone(`${count(gone)} deleted.`, () => {
      // With their former numbers, which their lines refer to.
      const again = gone.map((order) => {
        const copy: Order = order.copy(null);
        copy.set('id', order.id);
        return copy;
      });
      orders.add(again);
      save(again, true);
    });
  }
  if (left.length) {
    orders.add(left);
    tellTrouble(`${count(left)} not deleted.`, { text: 'Try again', go: () => remove(left) });
  }
}
