import { DovaWindow } from '../../src';
import { compare } from '../compare';

const page = document.createElement('div');
page.innerHTML = Array.from({ length: 500 }, (_, i) => `<label>Field ${i} <input></label>`).join('');
document.body.append(page);

const window = new DovaWindow({
  title: 'Order',
  modal: true,
  width: 340,
  closeAction: 'hide',
  html: 'Only 4 of 12 floor lamps are in stock.',
  buttons: [{ text: 'Wait for all' }, { text: 'Send today', ui: 'primary' }],
});
window.show().hide();

const dialog = document.createElement('dialog');
dialog.innerHTML =
  '<h2>Order</h2><p>Only 4 of 12 floor lamps are in stock.</p><button>Wait for all</button><button>Send today</button>';
document.body.append(dialog);

compare('a modal window over 500 fields: opened for the second time and closed', {
  ours() {
    window.show();
    window.el.dom.offsetHeight;
    window.close();
  },
  reference() {
    dialog.showModal();
    dialog.offsetHeight;
    dialog.close();
  },
  rounds: 50,
});
