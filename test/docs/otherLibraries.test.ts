import { expect, test, vi } from 'vitest';
import { Container, Panel } from '../../src';
import { drawn, followSize } from './otherLibraries';

test('a drawing of another library gets the room of its panel, follows it, and ends with it', () => {
  const drawing = { resize: vi.fn(), dispose: vi.fn() };
  const draw = vi.fn(({ offsetWidth, offsetHeight }: HTMLElement) => {
    expect([offsetWidth, offsetHeight]).toEqual([300, 200]);
    return drawing;
  });
  const panel = new Panel({
    renderTo: document.body,
    border: false,
    width: 300,
    height: 200,
    layout: 'fit',
    items: [drawn(draw)],
  });
  expect(draw).toHaveBeenCalledOnce();
  drawing.resize.mockClear();
  panel.setHeight(250);
  expect(drawing.resize).toHaveBeenCalledOnce();
  panel.destroy();
  expect(drawing.dispose).toHaveBeenCalledOnce();
});

test('what gets its size late has the room for it, as often as that changes', async () => {
  const box = new Container({
    renderTo: document.body,
    layout: 'vbox',
    width: 200,
    items: [
      {
        wtype: 'component',
        html: '<p style="height: 10px; margin: 0"></p>',
        listeners: { afterrender: followSize },
      },
      { wtype: 'component', html: 'Below' },
    ],
  });
  const [editor, below] = box.items.items;
  const room = () => below.getY() - editor.getY();
  editor.el.dom.firstChild.style.height = '80px';
  await expect.poll(room).toBe(80);
  editor.update('<p style="height: 30px; margin: 0"></p>');
  await expect.poll(room).toBe(30);
  editor.el.dom.firstChild.style.height = '50px';
  await expect.poll(room).toBe(50);
  box.destroy();
});
