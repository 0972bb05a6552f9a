import { isFunction } from '../lang';
import { isMistyped } from '../spelling';
import { Configurator } from './Configurator';
import type { AnyClass } from './types';

/**
 * Options that have no default, by which they could be known: for all components, for the layouts they are in, and the
 * most usual ones of buttons, panels, fields and grids.
 */
const withoutDefault = `
  animateTarget ariaDescribedBy ariaLabel ariaLabelledBy ariaRole autoEl autoScroll border cls collapseImmune
  constrain constrainHeader constrainTo contentEl defaultFocus defaults draggable fixed height html items itemId
  listeners loader margin maximized modal overCls overflowX overflowY padding plugins renderData renderSelectors
  renderTo resizable shadowOffset stateEvents stateId style tabGuard tabIndex tpl width
  anchor cellCls colspan columnWidth dock flex region rowspan split tdAttrs
  handler href menu toggleGroup toggleHandler
  activeTab bbar bodyStyle buttons defaultButton fbar fieldDefaults lbar rbar tbar tools
  boxLabel displayTpl fieldLabel fieldStyle labelStyle listConfig maskRe regex validator vtype
  columns dataIndex editor features filter formatter renderer selModel summaryFormatter summaryRenderer summaryType
  viewConfig
`
  .trim()
  .split(/\s+/);

interface Known {
  names: Set<string>;
  /** Names that have been looked at: each is told of once for a class. */
  checked: Set<string>;
}

const knownByClass = new WeakMap<object, Known>();

function knownTo(cls: AnyClass): Known {
  let known = knownByClass.get(cls);
  if (!known) {
    const names = new Set([...withoutDefault, ...Configurator.of(cls).names()]);
    for (const name in cls.prototype) {
      if (!isFunction(cls.prototype[name])) {
        names.add(name);
      }
    }
    known = { names, checked: new Set(names) };
    knownByClass.set(cls, known);
  }
  return known;
}

/**
 * Warns of options that look like others mistyped. Components and stores may be given members of their own, so a name that
 * nobody knows is no mistake by itself.
 */
export function checkOptions(cls: AnyClass, options: Record<string, unknown>, owner: string): void {
  const { names, checked } = knownTo(cls);
  for (const name of Object.keys(options)) {
    if (!checked.has(name)) {
      checked.add(name);
      const isMember = name in cls.prototype || isFunction(options[name]);
      const meant = isMember ? undefined : [...names].find((each) => isMistyped(name, each));
      if (meant) {
        console.warn(`${owner} has no option "${name}". Is "${meant}" what you mean?`);
      }
    }
  }
}
