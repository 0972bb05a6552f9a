/*
 * Sets panels against plain elements in two comparisons. The first makes, lays out and removes 200
 * of them, with `makeElement` and its helpers building the reference from the classes in the style
 * sheet below. The second closes and opens a single panel that stays on the page, while its twin
 * merely switches between two heights.
 */
import { Container, Panel } from '../../src';
import { compare } from '../compare';

/**
 * Calls `make` with 0 up to `count - 1` and keeps the results in that order.
 */
const times = <T>(count: number, make: (index: number) => T): T[] =>
  Array.from({ length: count }, (_, index) => make(index));

/**
 * Strings go in as text nodes, so nothing in them is parsed as markup.
 */
function makeElement(cls: string, ...content: (string | HTMLElement)[]): HTMLElement {
  const node = document.createElement('div');
  node.className = cls;
  node.append(...content);
  return node;
}

const makeTool = (cls: string, label: string) => {
  const tool = makeElement('tool', makeElement(`w-icon ${cls}`));
  tool.setAttribute('role', 'button');
  // A tool shows just an icon, so the label gives it its name. `makeButton` needs none, because
  // its text does that.
  tool.setAttribute('aria-label', label);
  tool.tabIndex = 0;
  return tool;
};
const makeButton = (cls: string, text: string) => {
  const button = makeElement('button', makeElement(`w-icon ${cls}`), text);
  button.setAttribute('role', 'button');
  button.tabIndex = 0;
  return button;
};

const style = document.createElement('style');
style.textContent = `
  .panel { display: flex; flex-direction: column; width: 300px; height: 120px; border: 1px solid #ccc }
  .bar { display: flex; align-items: center; gap: 4px; padding: 4px 4px 4px 12px }
  .title { flex: 1; overflow: hidden; font-weight: 600; text-overflow: ellipsis; white-space: nowrap }
  .tool { display: grid; place-items: center; width: 24px; height: 24px }
  .button { display: flex; gap: 6px; padding: 2px 8px }
  .body { flex: 1; border-top: 1px solid #ddd }
`;
// Has to be in place before the reference lays out its first panel, as the sizes and flex boxes
// come from here.
document.head.append(style);

compare('200 panels with two tools and a tool bar: made, laid out and destroyed', {
  ours() {
    const view = new Container({
      renderTo: document.body,
      items: times(200, (i) => ({
        title: `Panel ${i}`,
        width: 300,
        height: 120,
        tools: [
          { type: 'refresh', tooltip: 'Refresh' },
          { type: 'settings', tooltip: 'Settings' },
        ],
        tbar: [
          { text: 'Plan', iconCls: 'w-icon-calendar' },
          { text: 'Print', iconCls: 'w-icon-print' },
        ],
        html: `text ${i}`,
      })),
    });
    // Without this read the view could be gone before the browser had laid it out, and the layout
    // would be missing from the result.
    view.el.dom.offsetHeight;
    view.destroy();
  },
  reference() {
    const view = makeElement(
      'view',
      ...times(200, (i) =>
        makeElement(
          'panel',
          makeElement(
            'bar',
            makeElement('title', `Panel ${i}`),
            makeTool('w-icon-refresh', 'Refresh'),
            makeTool('w-icon-settings', 'Settings'),
          ),
          makeElement('bar', makeButton('w-icon-calendar', 'Plan'), makeButton('w-icon-print', 'Print')),
          makeElement('body', `text ${i}`),
        ),
      ),
    );
    // The 200 panels are put together outside the document and join it in one step, so they need a
    // single layout.
    document.body.append(view);
    view.offsetHeight;
    view.remove();
  },
  rounds: 25,
  aim: 4,
});

/**
 * Collapsing isn't animated, so that the heights read below belong to finished steps and not to a
 * movement under way.
 */
const panel = new Panel({
  renderTo: document.body,
  width: 300,
  height: 120,
  title: 'x',
  html: 'x',
  animCollapse: false,
});
const twin = makeElement('panel', makeElement('bar', 'x'), makeElement('body', 'x'));
document.body.append(twin);

compare('a panel: collapsed and expanded, 50 times', {
  ours() {
    for (let i = 0; i < 50; i++) {
      panel.collapse();
      // Read after each half of the change. Closing and opening cancel each other out, so with one
      // read at the end the browser might find nothing to lay out.
      panel.el.dom.offsetHeight;
      panel.expand();
      panel.el.dom.offsetHeight;
    }
  },
  reference() {
    for (let i = 0; i < 50; i++) {
      twin.style.height = '34px';
      twin.offsetHeight;
      // Back to the height that the `.panel` rule gives, so the next pass starts from the same
      // state.
      twin.style.height = '120px';
      twin.offsetHeight;
    }
  },
});
