import { ClassManager, raiseMissing } from '../core/class/ClassManager';
import { tell } from '../core/lang';
import { Dova, extendRoot } from '../core/namespace';
import { utility } from '../core/registry';
import { getDom } from '../dom/lookups';
import { GlobalEvents } from '../event/GlobalEvents';
import { ComponentQuery } from './ComponentQuery';

const components = new Map<string, any>();
let activeComponent: any = null;
/** The components that hold the focus, innermost first. */
let focusChain: any[] = [];
let referencesDirty = false;

function chainOf(component: any): any[] {
  const chain: any[] = [];
  for (let each = component; each && !chain.includes(each); each = each.getRefOwner?.()) {
    chain.push(each);
  }
  return chain;
}

/** All components of the page, by id. */
export const ComponentManager = utility(
  'Dova.ComponentManager',
  {
    register(component: any): void {
      const { id } = component;
      if (components.has(id)) {
        console.warn(`Another component has the id "${id}" already`);
      }
      components.set(id, component);
    },

    unregister(component: any): void {
      if (components.get(component.id) === component) {
        components.delete(component.id);
      }
    },

    get: (id: string): any => components.get(id),
    getAll: (): any[] => [...components.values()],
    getCount: (): number => components.size,

    /** A component from a config; one that is a component already is answered as it is. */
    create(config: any, defaultType?: string): any {
      if (typeof config === 'string') {
        return ComponentManager.create({ wtype: config });
      }
      if (config.isComponent) {
        return config;
      }
      const cls =
        (config.wclass || config.wtype ? ClassManager.getByConfig(config) : undefined) ??
        (config.wclass || config.wtype ? undefined : ClassManager.getByAlias(`widget.${defaultType}`));
      return cls
        ? new cls(config)
        : raiseMissing(
            config.wclass ?? `widget.${config.wtype ?? defaultType}`,
            `No component has the type "${config.wclass ?? config.wtype ?? defaultType}"`,
          );
    },

    /** The component whose element a node lies in. */
    fromElement(target: any, limit?: any, selector?: string): any {
      const stop = getDom(limit);
      for (let node = getDom(target); node && node !== stop; node = node.parentNode) {
        const component =
          components.get(node.getAttribute?.('data-componentid')) ??
          components.get(node.getAttribute?.('id'));
        if (component && ComponentQuery.is(component, selector)) {
          return component;
        }
      }
      return null;
    },

    getActiveComponent: (): any => activeComponent,

    /** Tells the components that a move of the focus touches. */
    onGlobalFocus(move: { event: any; toElement: any; fromElement: any }): void {
      const { event, toElement, fromElement } = move;
      const from = ComponentManager.fromElement(fromElement);
      const to = ComponentManager.fromElement(toElement);
      const [last, left, entered] = [activeComponent, focusChain, chainOf(to)];
      // Handlers may ask who is active, and move the focus on.
      activeComponent = to;
      focusChain = entered;
      const details = {
        event,
        fromElement,
        toElement,
        fromComponent: from,
        toComponent: to,
        relatedTarget: fromElement,
      };
      const alive = (component: any) => component && !component.destroyed && !component.destroying;
      if (alive(from)) {
        tell(from.handleBlurEvent, from, [move]);
      }
      if (last !== from && last !== to && alive(last) && last.hasFocus) {
        // The focus was taken from it unheard, to be given back, which hasn't happened.
        tell(last.onBlur, last, [event.chain({ ...details, type: 'blur' })]);
      }
      for (const component of left) {
        if (!entered.includes(component) && alive(component)) {
          const leave = event.chain({ ...details, type: 'focusleave', target: fromElement });
          tell(component.onFocusLeave, component, [leave]);
        }
      }
      for (const component of entered) {
        if (!left.includes(component) && alive(component)) {
          const enter = event.chain({ ...details, type: 'focusenter', target: toElement });
          tell(component.onFocusEnter, component, [enter]);
        }
      }
      if (alive(to)) {
        tell(to.handleFocusEvent, to, [move]);
      }
    },

    markReferencesDirty(): void {
      referencesDirty = true;
    },

    /** Files the components with references with their holders, if any have come, moved or gone. */
    fixReferences(): void {
      if (referencesDirty) {
        referencesDirty = false;
        for (const component of components.values()) {
          component.clearReferences?.();
        }
        for (const component of components.values()) {
          if (component.reference && !component.destroying) {
            component.fixReference();
          }
        }
      }
    },
  },
  'Dova.ComponentMgr',
);

GlobalEvents.on('focus', ComponentManager.onGlobalFocus);

const members = { getCmp: (id: string): any => ComponentManager.get(id) };
extendRoot(members);
type Members = typeof members;
declare module '../core/namespace' {
  interface DovaRoot extends Members {}
}
void Dova;
