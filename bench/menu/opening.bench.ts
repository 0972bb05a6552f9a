/*
 * Sets opening and closing the menu of a `Button` against showing and hiding static markup with 30
 * links. The plain menu is made once, before the comparison, and its reference places it below the
 * same button by hand.
 */
import { Button } from '../../src';
import '../../theme/base/index.scss';
import { compare } from '../compare';

const names = Array.from({ length: 30 }, (_, index) => `Item ${index}`);

const button = new Button({
  renderTo: document.body,
  text: 'Menu',
  menu: names.map((text) => ({ text, iconCls: 'w-icon-add' })),
});
const menu = button.getMenu();

/** The same menu as people would write it, which the browser sizes. */
const plain = document.createElement('div');
plain.className = 'w-menu w-layer';
plain.setAttribute('role', 'menu');
plain.innerHTML = names
  .map(
    (text) =>
      `<a role="menuitem" tabindex="-1" class="w-menu-item-link"><span class="w-menu-item-text">${text}</span><div class="w-menu-item-icon w-icon-add"></div></a>`,
  )
  .join('');
document.body.append(plain);

compare('a menu of 30 items: opened again and closed', {
  ours() {
    button.showMenu();
    menu.el.dom.offsetHeight;
    menu.hide();
  },
  reference() {
    const { left, bottom } = button.el.dom.getBoundingClientRect();
    // Hiding by visibility keeps the box in layout, so its size can be read before it is placed.
    plain.style.visibility = '';
    const { width, height } = plain.getBoundingClientRect();
    // Keeps the menu inside the window: 200px wide in a window of 1000, it starts at 800 at most.
    plain.style.left = `${Math.min(left, window.innerWidth - width)}px`;
    plain.style.top = `${Math.min(bottom, window.innerHeight - height)}px`;
    plain.offsetHeight;
    plain.style.visibility = 'hidden';
  },
  prepare() {
    menu.lastHide = 0;
  },
  rounds: 50,
});
