import './demo.scss';
import {
  Component,
  Container,
  define,
  FocusableContainer,
  LocalStorageProvider,
  StateManager,
  widget,
} from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Components and layouts';
export const order = 1;
export const title = 'Components';
export const summary =
  'What every component can do: float above the page, wait for data, keep its state and take the keyboard.';

/** A row of tiles that Tab enters once; the arrow keys go on from there. */
class Tiles extends Container {
  static {
    define(this, 'Example.Tiles', { mixins: { focusablecontainer: FocusableContainer } });
  }
}

const makeDialog = () =>
  widget({
    wtype: 'container',
    floating: true,
    modal: true,
    draggable: true,
    constrain: true,
    width: 320,
    cls: 'demo-dialog',
    layout: { type: 'vbox', align: 'stretch', padding: 16 },
    defaultFocus: 'button',
    items: [
      {
        wtype: 'component',
        html: '<h2>Above the page</h2><p>Drag me. The page below waits, and Tab stays in here.</p>',
      },
      { wtype: 'button', text: 'Close', handler: (button) => button.up('container').hide() },
    ],
  });

export function render(host: HTMLElement) {
  const former = StateManager.getProvider();
  StateManager.setProvider(new LocalStorageProvider({ prefix: 'example-' }));

  const box = new Component({
    stateId: 'resized-box',
    stateful: { width: true },
    cls: 'demo-box',
    height: 90,
    width: 260,
    html: 'My width outlives a reload.',
  });

  const dialog = makeDialog();
  const view = new Container({
    renderTo: host,
    cls: 'demo plain',
    layout: { type: 'vbox', align: 'stretch' },
    defaults: { margin: '0 0 20 0' },
    items: [
      {
        wtype: 'container',
        layout: 'hbox',
        defaults: { margin: '0 8 0 0' },
        items: [
          { wtype: 'button', text: 'Open a dialog', handler: () => dialog.show() },
          {
            wtype: 'button',
            text: 'Load for two seconds',
            handler: () => {
              const tiles = view.down('#tiles');
              tiles.setLoading('Fetching the tiles …');
              setTimeout(() => !tiles.destroyed && tiles.setLoading(false), 2000);
            },
          },
        ],
      },
      new Tiles({
        itemId: 'tiles',
        layout: { type: 'hbox', align: 'stretch' },
        height: 110,
        defaultType: 'component',
        defaults: { flex: 1, focusable: true, tabIndex: 0, cls: 'demo-tile', margin: '0 8 0 0' },
        items: ['Mon', 'Tue', 'Wed', 'Thu', 'Fri'].map((html, index) => ({
          html,
          disabled: index === 2,
        })),
      }),
      {
        wtype: 'container',
        layout: 'hbox',
        defaults: { margin: '0 8 0 0' },
        items: [
          {
            wtype: 'button',
            text: 'Wider',
            handler: () => box.setWidth(Math.min(box.getWidth() + 60, host.offsetWidth)),
          },
          {
            wtype: 'button',
            text: 'Narrower',
            handler: () => box.setWidth(Math.max(box.getWidth() - 60, 140)),
          },
        ],
      },
      { wtype: 'container', layout: 'hbox', items: [box] },
    ],
  });
  const observer = new ResizeObserver(() => view.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    dialog.destroy();
    view.destroy();
    StateManager.setProvider(former);
  };
}
