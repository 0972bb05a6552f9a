import { create, define, Evented, Format } from '../../src';
import { fill, type Section } from '../section';

export const group: Section['group'] = 'Foundation';
export const order = 1;
export const title = 'Classes';
export const summary =
  'Every config has a getter, a setter and hooks, and applications extend native classes with plain ones.';

class Order extends Evented {
  static {
    define(this, 'Shop.Order', { config: { quantity: 1, price: 0 } });
  }

  declare getQuantity: () => number;
  declare setQuantity: (quantity: unknown) => this;
  declare getPrice: () => number;
  declare setPrice: (price: number) => this;

  // Apply hooks put a value in order before it is stored …
  applyQuantity(quantity: unknown) {
    return Math.max(1, Math.round(Number(quantity)) || 1);
  }

  // … and update hooks act once it has changed.
  updateQuantity(quantity: number, old?: number) {
    this.fireEvent('change', `quantity: ${old} → ${quantity}`);
  }

  updatePrice(price: number, old?: number) {
    this.fireEvent('change', `price: ${old} → ${price}`);
  }

  getTotal(): number {
    return this.getQuantity() * this.getPrice();
  }
}

define('Shop.ExportOrder', {
  extend: 'Shop.Order',
  config: { duty: 0.12 },
  getTotal() {
    return this.callParent() * (1 + this.getDuty());
  },
});

export function render(host: HTMLElement) {
  const { kind, quantity, price, total, log } = fill(
    host,
    `<div class="plain plain-columns">
      <div class="plain-stack">
        <label>Class
          <select name="kind"><option>Shop.Order</option><option>Shop.ExportOrder</option></select>
        </label>
        <div class="plain-fields">
          <label>Quantity <input name="quantity" type="number" value="12"></label>
          <label>Price <input name="price" type="number" step="0.5" value="39.5"></label>
        </div>
      </div>
      <div class="plain-output">
        Total <div class="plain-figure" name="total" role="status"></div>
        <ol class="plain-log" name="log"></ol>
      </div>
    </div>`,
  );
  let order: Order;

  const showTotal = () => {
    total.textContent = Format.currency(order.getTotal());
  };
  const make = () => {
    order?.destroy();
    order = create(kind.value, { quantity: quantity.value, price: Number(price.value) });
    order.on('change', (text: string) => {
      log.insertAdjacentHTML('afterbegin', `<li>${text}</li>`);
      log.children[4]?.remove();
      showTotal();
    });
    log.replaceChildren();
    showTotal();
  };
  kind.onchange = make;
  quantity.oninput = () => order.setQuantity(quantity.value);
  price.oninput = () => order.setPrice(Number(price.value));
  make();
  return () => order.destroy();
}
