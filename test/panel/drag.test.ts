/*
 * Drags panels with simulated mouse movements and checks the copy, called the ghost, that moves in
 * place of the hidden panel. `make` renders a floating panel at 100, 50, so a drag by 60, 30
 * should end at 160, 80. Ghosting is also tried without a mouse, by calling `ghost` and `unghost`
 * in pairs. The last test turns to pins, whose changes a listener can refuse.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Component, define, Panel, type PanelOptions, Pinnable } from '../../src';
import { drag } from '../support/mouse';

const make = (config: Partial<PanelOptions> = {}): any =>
  new Panel({
    floating: true,
    autoShow: true,
    title: 'T',
    width: 200,
    height: 100,
    x: 100,
    y: 50,
    draggable: true,
    simpleDrag: true,
    ...config,
  });

test('a panel is dragged by its header, a copy goes before', async () => {
  const handler = vi.fn();
  const told: string[] = [];
  const panel = make({
    tools: [
      { type: 'refresh', handler, tooltip: 'Again' },
      { type: 'pin', hidden: true },
    ],
    iconCls: 'w-icon-info',
    listeners: {
      dragstart: () => told.push(`start ${panel.el.isVisible()}`),
      dragend: () => told.push('end'),
    },
  });
  const menu: any = new Component({ floating: true, shadow: false, html: 'menu', ownerCmp: panel });
  panel.add(menu);
  menu.show();
  await drag(panel.header.getTitle().el, 60, 30);
  // The panel is already hidden when 'dragstart' is told. The menu that belongs to it must be
  // visible again after the drag.
  expect([panel.getXY(), told, menu.isVisible()]).toEqual([[160, 80], ['start false', 'end'], true]);
  const { ghostPanel: copy } = panel;
  expect([copy.id, copy.el.isVisible(), copy.header.getTitle().text, copy.header.getTitle().iconCls]).toEqual(
    [`${panel.id}-ghost`, false, 'T', 'w-icon-info'],
  );
  // The hidden pin is left out of the copy.
  expect(copy.header.tools.map(({ type }: any) => type)).toEqual(['refresh']);
  // Tools are there to be clicked.
  await drag(panel.header.tools.refresh.el, 40, 0);
  await userEvent.click(panel.header.tools.refresh.el.dom, { delay: 600 });
  // Neither the drag on the tool nor the press of 600 milliseconds moves the panel, and the
  // handler ran once in all.
  expect([panel.getXY(), handler.mock.calls.length]).toEqual([[160, 80], 1]);
});

test('a panel that floats moves, also without being told how', async () => {
  const panel = make({ simpleDrag: false });
  await drag(panel.header.getTitle().el, 60, 30);
  expect(panel.getXY()).toEqual([160, 80]);
});

test('it stays within its limits, as a whole or with its header', async () => {
  const whole = make({ constrain: true });
  await drag(whole.header.getTitle().el, -500, 5000);
  const { bottom } = whole.container.getConstrainRegion();
  // The whole panel has to stay inside, so it stops at the left edge and at the bottom.
  expect([whole.getX(), whole.el.getRegion().bottom]).toEqual([0, bottom]);
  const header = make({ constrainHeader: true });
  await drag(header.header.getTitle().el, 0, 5000);
  // Here just the header is held inside, and the body may hang out below.
  expect([header.header.el.getRegion().bottom, header.el.getRegion().bottom > bottom]).toEqual([
    bottom,
    true,
  ]);
});

test('what nobody can take hold of gets a header', () => {
  // A draggable panel without a title still gets a header as its handle, unless the config names a
  // handle of its own.
  expect(make({ title: null }).header.isHeader).toBe(true);
  const body = make({ title: null, draggable: { delegate: '.grip' }, html: '<i class="grip">x</i>' });
  expect([body.header, body.dd.delegate]).toEqual([undefined, '.grip']);
});

test('the copy ends where the caller wants', () => {
  const panel = make({ tools: [{ type: 'close', hidden: true }] });
  const copy = panel.ghost('mine');
  // The panel's one tool is hidden, so the copy carries a placeholder instead.
  expect([copy.hasCls('mine'), copy.header.tools[0].type, panel.el.isVisible()]).toEqual([
    true,
    'placeholder',
    false,
  ]);
  copy.setPagePosition(10, 20);
  panel.unghost();
  // By default the panel appears where the copy was left, and the copy is hidden.
  expect([panel.getXY(), panel.el.isVisible(), copy.isVisible()]).toEqual([[10, 20], true, false]);
  panel.setIconCls('w-icon-box');
  // The copy is reused, so it has to catch up with an icon changed since the last time, including
  // one that was removed.
  expect(panel.ghost()).toBe(copy);
  expect(copy.header.getTitle().getIconCls()).toBe('w-icon-box');
  copy.setPagePosition(0, 0);
  // The copy stands at 0, 0, but with these arguments the panel stays at 10, 20.
  panel.unghost(true, false, true);
  expect(panel.getXY()).toEqual([10, 20]);
  panel.setIconCls(null);
  panel.ghost();
  expect(copy.header.getTitle().getIconCls()).toBe(null);
  panel.unghost(false);
  expect([panel.el.isVisible(), copy.isVisible()]).toEqual([false, false]);
});

test('hiding a panel while it is dragged ends that', async () => {
  const panel = make();
  // The panel is hidden from within the drag. That must end the drag and put away the copy, or the
  // copy would stay on screen; shown again, the panel is back at 100, 50.
  panel.on('drag', () => panel.hide(), null, { single: true });
  await drag(panel.header.getTitle().el, 60, 30);
  expect([panel.el.isVisible(), panel.ghostPanel.isVisible(), panel.dd.active]).toEqual([
    false,
    false,
    false,
  ]);
  panel.show();
  expect([panel.el.isVisible(), panel.getXY()]).toEqual([true, [100, 50]]);
});

test('a pin shows what it does and asks first', async () => {
  define('Test.Note', { extend: 'Dova.panel.Panel', alias: 'widget.testnote', mixins: [Pinnable] });
  // The mixin sits on the parent class, so this also shows that a subclass inherits the pin tool.
  const panel: any = new (define('Test.Pinned', { extend: 'Test.Note' }))({
    renderTo: document.body,
    title: 'T',
    closable: true,
  });
  const told: unknown[] = [];
  panel.on('pinchange', (_panel: any, pinned: boolean) => told.push(pinned));
  const tip = () => [panel.pinTool.type, panel.pinTool.el.dom.dataset.qtip];
  expect([panel.header.tools.map(({ type }: any) => type), tip()]).toEqual([
    ['unpin', 'close'],
    ['unpin', 'Unpin this item'],
  ]);
  // The panel is pinned already, so this tells no 'pinchange'. The refused click tells none
  // either, which leaves the single false at the end.
  panel.setPinned(true);
  const veto = panel.on({ beforepinchange: () => false, destroyable: true });
  await userEvent.click(panel.pinTool.el.dom);
  expect(tip()[0]).toBe('unpin');
  veto.destroy();
  await userEvent.click(panel.pinTool.el.dom);
  expect([tip(), told]).toEqual([['pin', 'Pin this item'], [false]]);
  const plain = new Panel({ pinnable: true });
  // The option alone is not enough: without the mixin, rendering throws.
  expect(() => plain.render(document.body)).toThrow('lacks the mixin Dova.panel.Pinnable');
});
