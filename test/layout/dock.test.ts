import { expect, test, vi } from 'vitest';
import { Container, define, ItemCollection, Panel, XTemplate } from '../../src';

/** The least that has docked items: a body, a wrap around it, and the order of the sides. */
class Box extends Container {
  static {
    define(this, 'Test.DockBox', {
      componentLayout: 'dock',
      defaultType: 'component',
      childEls: ['bodyWrap', 'body'],
      renderTpl: new XTemplate({
        fn(this: any, out: string[], values: any) {
          const { id } = values.$comp;
          out.push(
            `<div id="${id}-bodyWrap" data-ref="bodyWrap" role="presentation">`,
            `<div id="${id}-body" data-ref="body" style="position:absolute" role="presentation">`,
          );
          this.renderContainer(out, values);
          out.push('</div></div>');
        },
      }),
      dockOrder: { top: -1, left: -2, right: 2, bottom: 1 },
      defaultDockWeights: { top: 1, bottom: 3, left: 5, right: 7 },
      manageHeight: true,
      shrinkWrapDock: false,
      collapsed: false,
      collapsedCls: 'collapsed',
      animCollapse: false,
    });
  }

  declare collapsed: string | false;
  declare dockedItems: any;
  declare body: any;

  getCollapsed(): string | false {
    return this.collapsed;
  }

  collapsedVertical(): boolean {
    return true;
  }

  getCollapsedDockedItems(): any[] {
    return [this.dockedItems.first()];
  }

  override initComponent(): void {
    super.initComponent();
    const docked = new ItemCollection();
    for (const config of this.dockedItems ?? []) {
      const item = this.lookupComponent(config);
      item.ownerCt = this;
      item.ownerLayout = this.getComponentLayout();
      docked.add(item);
    }
    this.dockedItems = docked;
  }

  override getTargetEl(): any {
    return this.body;
  }

  addBodyCls(cls: string): void {
    this.body?.addCls(cls);
  }

  removeBodyCls(cls: string): void {
    this.body?.removeCls(cls);
  }

  override doDestroy(): void {
    for (const item of [...this.dockedItems.items]) {
      item.destroy();
    }
    super.doDestroy();
  }
}

const bar = (itemId: string, dock: string, more: object) => ({ wtype: 'component', itemId, dock, ...more });
const make = (config: object): any => new Box({ renderTo: document.body, layout: 'fit', ...config });

/** The docked items' boxes by their names, and the body's. */
function boxes(view: any): Record<string, number[]> {
  const boxOf = (element: any) => [...element.getOffsetsTo(view.el), element.getWidth(), element.getHeight()];
  const docked = view.dockedItems.items.map((item: any) => [item.itemId, boxOf(item.el)]);
  return { ...Object.fromEntries(docked), body: boxOf(view.body) };
}

test('docked items take the edges by their weights, the body the rest', () => {
  const view = make({
    width: 300,
    height: 200,
    items: [{ html: 'x' }],
    dockedItems: [
      bar('tools', 'top', { height: 20, weight: 2 }),
      bar('header', 'top', { height: 10, weight: 0 }),
      bar('foot', 'bottom', { height: 30 }),
      bar('left', 'left', { width: 40 }),
      bar('right', 'right', { width: 50, offsets: '5 0' }),
      bar('badge', 'right', { width: 10, overlay: true }),
      bar('short', 'top', { height: 5, width: 60, stretch: false, weight: 9 }),
    ],
  });
  expect(boxes(view)).toEqual({
    header: [0, 0, 300, 10],
    tools: [0, 10, 300, 20],
    foot: [0, 170, 300, 30],
    left: [0, 30, 40, 140],
    right: [250, 35, 50, 130],
    badge: [240, 30, 10, 140],
    short: [40, 30, 60, 5],
    body: [40, 35, 210, 135],
  });
  view.setSize(400, 250);
  expect(boxes(view)).toMatchObject({
    foot: [0, 220, 400, 30],
    right: [350, 35, 50, 180],
    body: [40, 35, 310, 185],
  });
});

test('a box that wraps its content grows for what is docked, within its limits', () => {
  const content = { html: '<div style="width:80px;height:30px"></div>' };
  const dockedItems = [
    bar('wide', 'top', { width: 150, height: 20 }),
    bar('narrow', 'top', { width: 20, height: 10 }),
    bar('left', 'left', { width: 10 }),
  ];
  const floating = { floating: true, autoShow: true, items: [content], dockedItems };
  const grown = make({ ...floating, shrinkWrapDock: 2 });
  expect([grown.getWidth(), grown.getHeight()]).toEqual([150, 60]);
  expect(boxes(grown)).toEqual({
    wide: [0, 0, 150, 20],
    narrow: [0, 20, 150, 10],
    left: [0, 30, 10, 30],
    body: [10, 30, 140, 30],
  });
  const plain = make(floating);
  expect([plain.getWidth(), plain.getHeight()]).toEqual([90, 60]);
  const limited = make({ ...floating, shrinkWrapDock: 2, maxWidth: 120 });
  expect(limited.getWidth()).toBe(120);
});

test('texts have the height that they need within the greatest width, beside whatever is docked', () => {
  const heights = [true, false].map((shrinkWrapDock) => {
    const panel = new Panel({
      floating: true,
      maxWidth: 150,
      html: 'A text that is wider than the panel, so that it wraps',
      dockedItems: [{ wtype: 'toolbar', dock: 'left', items: [{ text: 'a' }] }],
      shrinkWrapDock,
    });
    panel.show();
    expect(panel.body.dom.scrollHeight).toBeLessThanOrEqual(panel.body.getHeight());
    return panel.getHeight();
  });
  expect(heights[0]).toBe(heights[1]);
});

test('a box as wide as its content stretches a header, whoever places the content', () => {
  const view = make({
    floating: true,
    autoShow: true,
    layout: 'auto',
    items: [{ width: 80, height: 30 }],
    dockedItems: [bar('header', 'top', { height: 20 })],
  });
  expect(boxes(view)).toEqual({ header: [0, 0, 80, 20], body: [0, 20, 80, 30] });
});

test('items that come later get their border classes at once', () => {
  const view = make({ width: 100, height: 50, dockedItems: [bar('header', 'top', { height: 20 })] });
  const header = view.dockedItems.first();
  expect(header.hasCls('w-docked-noborder-top')).toBe(true);
  const late = view.lookupComponent(bar('late', 'bottom', { height: 5 }));
  late.ownerCt = view;
  late.ownerLayout = view.getComponentLayout();
  view.dockedItems.add(late);
  view.updateLayout();
  expect(late.hasCls('w-docked-noborder-bottom')).toBe(true);
});

test.each([false, 50])(
  'a collapsed box is as high as what stays docked, and says when it is done: animated %s',
  async (animCollapse) => {
    const told: string[] = [];
    const warn = vi.spyOn(console, 'warn');
    const line = new Container({
      renderTo: document.body,
      width: 300,
      height: 100,
      layout: { type: 'hbox', align: 'stretch' },
      items: [
        new Box({
          flex: 1,
          layout: 'fit',
          animCollapse,
          items: [{ html: 'text' }],
          dockedItems: [bar('header', 'top', { height: 20 }), bar('foot', 'bottom', { height: 30 })],
          afterCollapse: (animated: boolean) => void told.push(`collapsed ${animated}`),
          afterExpand: (animated: boolean) => void told.push(`expanded ${animated}`),
        } as object),
        { wtype: 'component', width: 100 },
      ],
    });
    const view: any = line.items.first();
    const collapse = async (collapsed: string | false) => {
      view.collapsed = collapsed;
      // Panels note the size that they return to.
      view.lastBox.height = 100;
      view.updateLayout({ isRoot: false });
      const atFirst = view.getHeight();
      await expect.poll(() => told).toHaveLength(1);
      return [told.pop(), atFirst, view.getWidth(), view.getHeight()];
    };
    const isAnimated = !!animCollapse;
    expect(await collapse('top')).toEqual([`collapsed ${isAnimated}`, isAnimated ? 100 : 20, 200, 20]);
    expect(await collapse(false)).toEqual([`expanded ${isAnimated}`, isAnimated ? 20 : 100, 200, 100]);
    expect(boxes(view).foot).toEqual([0, 70, 200, 30]);
    expect(warn).not.toHaveBeenCalled();
  },
);

test('a panel that grows for its bars shows them and its text whole', () => {
  const text = 'A text that has to go on in further lines, since the panel may not get any wider';
  const tall: any = new Panel({
    renderTo: document.body,
    maxWidth: 200,
    shrinkWrapDock: true,
    html: text,
    lbar: [{ text: 'One' }, { text: 'Two' }],
  });
  const { scrollHeight, clientHeight } = tall.body.dom;
  expect([tall.getWidth(), scrollHeight]).toEqual([200, clientHeight]);

  const tbar = [{ text: 'One and a half' }, { text: 'Two' }];
  const wide: any = new Panel({ renderTo: document.body, shrinkWrap: 3, shrinkWrapDock: true, tbar });
  const bar = wide.down('toolbar');
  const padding = bar.items.first().el.getX() - bar.el.getX();
  expect(bar.el.getRight() - bar.items.last().el.getRight()).toBeGreaterThanOrEqual(padding - 1);
});

test('text docked at the right stays as wide as it was', () => {
  const panel: any = new Panel({ renderTo: document.body, floating: true, html: 'Some text' });
  panel.show();
  panel.addDocked({ wtype: 'component', dock: 'right', html: 'Docked words' });
  const width = panel.getWidth();
  panel.updateLayout();
  expect(panel.getWidth()).toBe(width);
});

test.each(['left', 'right'] as const)(
  'a header at the %s has the whole side, however the panel grows',
  (headerPosition) => {
    const places = [false, true].map((shrinkWrapDock) => {
      const row = new Container({
        renderTo: document.body,
        width: 500,
        layout: 'hbox',
        items: [
          {
            wtype: 'panel',
            headerPosition,
            shrinkWrapDock,
            frame: true,
            title: 'T',
            html: 'words',
            tbar: [{ text: 'x' }],
          },
        ],
      });
      const panel = row.items.first();
      return [panel, panel.header, panel.down('toolbar')].map(({ el }) => [
        ...el.getOffsetsTo(row.el),
        el.getWidth(),
        el.getHeight(),
      ]);
    });
    expect(places[1]).toEqual(places[0]);
  },
);
