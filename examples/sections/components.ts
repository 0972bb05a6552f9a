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

export const group: Section['group'] = 'Widgets';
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

const button = (html: string, handler: (component: any) => void, more: object = {}) => ({
  wtype: 'component',
  autoEl: 'button',
  cls: 'demo-button',
  margin: '0 8 0 0',
  html,
  listeners: { click: { element: 'el', fn: handler, scope: 'this' } },
  ...more,
});

const dialog = () =>
  widget({
    wtype: 'container',
    floating: true,
    modal: true,
    draggable: true,
    constrain: true,
    width: 320,
    cls: 'demo-dialog',
    layout: { type: 'vbox', align: 'stretch', padding: 20 },
    defaultFocus: '[autoEl=button]',
    items: [
      {
        wtype: 'component',
        html: '<h2>Above the page</h2><p>Drag me. The page below waits, and Tab stays in here.</p>',
      },
      button(
        'Close',
        function (this: any) {
          this.up('container').destroy();
        } as never,
        { focusable: true, margin: 0 },
      ),
    ],
  });

export function render(host: HTMLElement) {
  const former = StateManager.getProvider();
  StateManager.setProvider(new LocalStorageProvider({ prefix: 'example-' }));

  const panel = new Component({
    stateful: true,
    stateId: 'resized-box',
    stateEvents: ['resize'],
    resizable: false,
    cls: 'demo-box',
    height: 90,
    width: 260,
    html: 'My width outlives a reload.',
    getState() {
      return { width: this.width };
    },
  } as any);

  const view = new Container({
    renderTo: host,
    cls: 'demo plain',
    layout: { type: 'vbox', align: 'stretch' },
    defaults: { margin: '0 0 20 0' },
    items: [
      {
        wtype: 'container',
        layout: 'hbox',
        items: [
          button('Open a dialog', () => dialog().show()),
          button('Load for two seconds', () => {
            const tiles = view.down('#tiles');
            tiles.setLoading('Fetching the tiles …');
            setTimeout(() => !tiles.destroyed && tiles.setLoading(false), 2000);
          }),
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
        items: [
          button('Wider', () => panel.setWidth(Math.min(panel.width + 60, host.offsetWidth))),
          button('Narrower', () => panel.setWidth(Math.max(panel.width - 60, 140))),
        ],
      },
      { wtype: 'container', layout: 'hbox', items: [panel] },
    ],
  });
  const observer = new ResizeObserver(() => view.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    view.destroy();
    StateManager.setProvider(former);
  };
}
