import { ClassManager } from '../../core/class/ClassManager';
import { isArray, isFunction, isObject, isString } from '../../core/lang';
import type { Side } from '../../layout/component/dockAxes';
import type { PanelOptions } from '../Panel';

type Given = Pick<
  PanelOptions,
  'tbar' | 'bbar' | 'fbar' | 'buttons' | 'lbar' | 'rbar' | 'buttonAlign' | 'minButtonWidth'
>;

const packs: Record<string, string> = { left: 'start', center: 'center' };

function isButton(item: any): boolean {
  if (!isObject(item)) {
    return false;
  }
  const { wtype, isComponent } = item as any;
  return isComponent
    ? !!item.isButton
    : !wtype || !!ClassManager.getByAlias(`widget.${wtype}`)?.prototype.isButton;
}

/** A docked tool bar from a list of its items, a config or a tool bar that is there already. */
function toToolbar(given: any, dock: Side): any {
  if (given.isComponent) {
    given.dock = dock;
    return given;
  }
  return { wtype: 'toolbar', ...(isArray(given) ? { items: given } : given), dock };
}

/** The tool bar below a panel, whose buttons are equally wide. */
function toFooter(given: any, { buttonAlign, minButtonWidth }: Given): any {
  const bar = toToolbar(given, 'bottom');
  if (bar.isComponent) {
    return bar;
  }
  const { layout, defaults } = bar;
  const pack = packs[buttonAlign as string] ?? 'end';
  bar.ui = 'footer';
  bar.layout = { pack, ...(isString(layout) ? { type: layout } : layout) };
  if (minButtonWidth) {
    bar.defaults = (item: any) => {
      const own = isFunction(defaults) ? defaults(item) : defaults;
      return isButton(item) ? { minWidth: minButtonWidth, ...own } : { ...own };
    };
  }
  return bar;
}

/** The tool bars that a panel's shorthands stand for, in the order in which they are docked. */
export function getToolbars(options: Given): any[] {
  const { tbar, bbar, fbar, buttons, lbar, rbar } = options;
  const toolbars: any[] = [];
  if (tbar) {
    toolbars.push(toToolbar(tbar, 'top'));
  }
  if (bbar) {
    toolbars.push(toToolbar(bbar, 'bottom'));
  }
  if (buttons) {
    const footer = toFooter(buttons, options);
    toolbars.push(footer.isComponent ? footer : { ...footer, enableFocusableContainer: false });
  } else if (fbar) {
    toolbars.push(toFooter(fbar, options));
  }
  if (lbar) {
    toolbars.push(toToolbar(lbar, 'left'));
  }
  if (rbar) {
    toolbars.push(toToolbar(rbar, 'right'));
  }
  return toolbars;
}
