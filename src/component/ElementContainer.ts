import { Base } from '../core/class/Base';
import { Configurator } from '../core/class/Configurator';
import { define } from '../core/class/define';
import type { AnyClass } from '../core/class/types';
import { isArray, isString, makeIdSelector } from '../core/lang';
import { get } from '../dom/lookups';
import { elementCache } from '../dom/nodeRecords';

/** How an inner element is found; by default by the owner's id and its own. */
export interface ChildElement {
  name: string;
  itemId: string;
  id?: string;
  select?: string;
  selectNode?: string;
  /** A part of a frame, which only framed components have. */
  frame?: boolean | string;
}

type ChildElements = Record<string, ChildElement>;
type Given = string | readonly any[] | Record<string, any> | null | undefined;

/** Entries from a name, a list or an object of them. */
function normalize(given: Given): ChildElements {
  const entries: ChildElements = {};
  const add = (name: string, value: any) => {
    const rest = isString(value) ? { itemId: value } : value === true ? {} : value;
    entries[name] = { itemId: name, ...rest, name };
  };
  if (isString(given)) {
    add(given, true);
  } else if (isArray(given)) {
    for (const each of given) {
      add(isString(each) ? each : each.name, isString(each) ? true : each);
    }
  } else {
    for (const name of Object.keys(given ?? {})) {
      add(name, (given as Record<string, any>)[name]);
    }
  }
  return entries;
}

/** Entries without those for parts of frames, as a list. */
const unframed = new WeakMap<ChildElements, ChildElement[]>();

function entriesFor({ frameSize }: any, entries: ChildElements): ChildElement[] {
  if (frameSize) {
    return Object.values(entries);
  }
  let list = unframed.get(entries);
  if (!list) {
    list = Object.values(entries).filter(({ frame }) => !frame);
    unframed.set(entries, list);
  }
  return list;
}

/** Entries of classes, by what the classes declare. */
const entriesByDeclaration = new WeakMap<object, ChildElements>();

/** A component, or a layout that has elements itself. */
interface Host extends ElementContainer {
  isLayout?: boolean;
  owner?: any;
}

/** Binds inner elements to members of their owner. */
export class ElementContainer extends Base {
  static {
    define(this, 'Dova.util.ElementContainer', {
      mixinId: 'elementCt',
      config: {
        childEls: {
          $value: {},
          cached: true,
          merge(value: Given, inherited: Given, _target: AnyClass, mixin?: AnyClass) {
            const [own, theirs] = [normalize(value), normalize(inherited)];
            // What a class has says more than what a mixin brings.
            return mixin ? { ...own, ...theirs } : { ...theirs, ...own };
          },
        },
      },
    });
  }

  // biome-ignore lint/plugin/declared-any: names, or descriptions in several forms
  declare childEls: any;
  declare private ownChildEls?: ChildElements;

  /** Declarations of the class; an instance may have more, from its config or later. */
  getChildEls(): ChildElements {
    if (this.ownChildEls) {
      return this.ownChildEls;
    }
    const declared: object = Object.hasOwn(this, 'childEls')
      ? this.childEls
      : Configurator.of(this.self).defaults.childEls;
    let entries = entriesByDeclaration.get(declared);
    if (!entries) {
      entries = normalize(declared as Given);
      entriesByDeclaration.set(declared, entries);
    }
    return entries;
  }

  addChildEl(entry: string | ChildElement): void {
    this.ownChildEls = { ...this.getChildEls(), ...normalize([entry]) };
  }

  /** Finds the elements below a root. Rendering has put those with a `data-ref` into the element cache. */
  attachChildEls(root: any, given?: any): void {
    const owner = given ?? this;
    for (const { name, itemId, id, select, selectNode } of entriesFor(owner, this.getChildEls())) {
      const found = select
        ? root.select(select, true)
        : selectNode
          ? root.selectNode(selectNode, false)
          : id
            ? (elementCache[id] ?? get(root.dom.querySelector(makeIdSelector(id))))
            : elementCache[`${owner.id}-${itemId}`];
      if (found && !found.isComposite) {
        found.component = owner;
      }
      (this as any)[name] = found ?? null;
    }
  }

  override destroy(this: Host): void {
    const component = this.isLayout ? this.owner : this;
    const isTakenAlong = !!component?.el && component.destroying && !component.preserveElOnDestroy;
    for (const { name } of entriesFor(this, this.getChildEls())) {
      const element = (this as any)[name];
      if (element) {
        element.component = null;
        // A component's own element takes them along.
        element.destroy(isTakenAlong);
        (this as any)[name] = null;
      }
    }
  }
}
