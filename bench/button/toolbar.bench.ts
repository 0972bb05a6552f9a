import { Toolbar } from '../../src';
import '../../theme/base/index.scss';
import { compare } from '../compare';

const names = Array.from({ length: 300 }, (_, index) => `Button ${index}`);

/** The same bar as people would write it: one markup, one listener, and sizes left to the browser. */
const makeByHand = () => {
  const bar = document.createElement('div');
  bar.className = 'w-toolbar';
  bar.setAttribute('role', 'toolbar');
  bar.style.cssText = 'display:flex;overflow:hidden';
  bar.innerHTML = names
    .map(
      (text) =>
        `<a role="button" tabindex="-1" class="w-btn w-toolbar-item w-btn-default-toolbar-small"><span class="w-btn-wrap">` +
        `<span class="w-btn-button w-btn-icon"><span class="w-btn-icon-el w-icon-add"></span><span class="w-btn-inner">${text}</span></span></span></a>`,
    )
    .join('');
  bar.addEventListener('click', () => {});
  return bar;
};

compare('a tool bar of 300 buttons: made, laid out and destroyed', {
  ours() {
    const toolbar = new Toolbar({
      renderTo: document.body,
      items: names.map((text) => ({ text, iconCls: 'w-icon-add', handler() {} })),
    });
    toolbar.el.dom.offsetHeight;
    toolbar.destroy();
  },
  reference() {
    const bar = makeByHand();
    document.body.append(bar);
    bar.offsetHeight;
    bar.remove();
  },
  rounds: 30,
});
