import type { DovaElement } from './DovaElement';
import { fly } from './lookups';
import { type NodeRecord, recordOf } from './nodeRecords';

export type ElementClasses = typeof elementClasses;

type Names = string | readonly string[] | null | undefined;

const sizeStates: [boolean | null, string][] = [
  [true, 'w-sized'],
  [false, 'w-unsized'],
  [null, 'w-stretched'],
];

function namesOf(names: Names, prefix?: string, suffix?: string): readonly string[] {
  const list = !names ? [] : typeof names === 'string' ? names.split(/\s+/) : names;
  const full = list.filter(Boolean);
  return prefix || suffix ? full.map((name) => [prefix, name, suffix].filter(Boolean).join('-')) : full;
}

const textOf = (dom: any): string => dom.getAttribute?.('class') ?? '';

/** The record of a node's classes, as they are now: other code may have changed them. */
function classesOf(element: DovaElement): Required<Pick<NodeRecord, 'classMap' | 'classList'>> {
  const record = recordOf(element.dom);
  if (record.classText !== textOf(element.dom)) {
    element.synchronize();
  }
  return record as Required<NodeRecord>;
}

function write({ dom }: DovaElement, list: string[]): void {
  const text = list.join(' ');
  recordOf(dom).classText = text;
  // SVG elements have no plain `className`.
  dom.setAttribute('class', text);
}

/** The classes of an element, written to its node only when they change. */
export const elementClasses = {
  /** Reads the class attribute anew. */
  synchronize(this: DovaElement): DovaElement {
    const record = recordOf(this.dom);
    record.classText = textOf(this.dom);
    record.classList = record.classText.split(/\s+/).filter(Boolean);
    record.classMap = Object.create(null) as Record<string, true>;
    for (const name of record.classList) {
      record.classMap[name] = true;
    }
    return this;
  },

  addCls(this: DovaElement, names: Names, prefix?: string, suffix?: string): DovaElement {
    if (names?.length && this.dom) {
      const { classMap, classList } = classesOf(this);
      const { length } = classList;
      for (const name of namesOf(names, prefix, suffix)) {
        if (!classMap[name]) {
          classMap[name] = true;
          classList.push(name);
        }
      }
      if (classList.length !== length) {
        write(this, classList);
      }
    }
    return this;
  },

  removeCls(this: DovaElement, names: Names, prefix?: string, suffix?: string): DovaElement {
    if (names?.length && this.dom) {
      const { classMap, classList } = classesOf(this);
      const { length } = classList;
      for (const name of namesOf(names, prefix, suffix)) {
        if (classMap[name]) {
          delete classMap[name];
          classList.splice(classList.indexOf(name), 1);
        }
      }
      if (classList.length !== length) {
        write(this, classList);
      }
    }
    return this;
  },

  replaceCls(
    this: DovaElement,
    oldNames: Names,
    newNames: Names,
    prefix?: string,
    suffix?: string,
  ): DovaElement {
    const [gone, added] = [namesOf(oldNames, prefix, suffix), namesOf(newNames, prefix, suffix)];
    if ((gone.length || added.length) && this.dom) {
      const { classMap } = classesOf(this);
      const before = Object.keys(classMap).join(' ');
      for (const name of gone) {
        delete classMap[name];
      }
      for (const name of added) {
        classMap[name] = true;
      }
      const list = Object.keys(classMap);
      if (list.join(' ') !== before) {
        recordOf(this.dom).classList = list;
        write(this, list);
      }
    }
    return this;
  },

  setCls(this: DovaElement, names: Names): DovaElement {
    const record = recordOf(this.dom);
    record.classList = [...namesOf(names)];
    record.classMap = Object.assign(
      Object.create(null),
      Object.fromEntries(record.classList.map((name) => [name, true as const])),
    );
    write(this, record.classList);
    return this;
  },

  hasCls(this: DovaElement, name: string): boolean {
    return !!this.dom && !!name && !!classesOf(this).classMap[name];
  },

  toggleCls(this: DovaElement, names: Names, state?: unknown): DovaElement {
    for (const name of namesOf(names)) {
      if (state === undefined ? !this.hasCls(name) : state) {
        this.addCls(name);
      } else {
        this.removeCls(name);
      }
    }
    return this;
  },

  /** Marks how the element got its size: true, false or null; anything else removes the mark. */
  setSizeState(this: DovaElement, state?: boolean | null): DovaElement {
    for (const [each, name] of sizeStates) {
      this.toggleCls(name, each === state);
    }
    return this;
  },

  selectable(this: DovaElement): DovaElement {
    return this.replaceCls('w-unselectable', 'w-selectable');
  },

  unselectable(this: DovaElement): DovaElement {
    return this.replaceCls('w-selectable', 'w-unselectable');
  },

  /** Makes the browser draw the element anew. */
  repaint(this: DovaElement): DovaElement {
    const { dom } = this;
    this.addCls('w-repaint');
    setTimeout(() => {
      if (dom.isConnected) {
        fly(dom, '_internal').removeCls('w-repaint');
      }
    }, 1);
    return this;
  },

  /** Makes the browser draw the element anew, with what styles put before and after it, before this returns. */
  syncRepaint(this: DovaElement): DovaElement {
    this.addCls('w-sync-repaint');
    void this.dom.offsetWidth;
    return this.removeCls('w-sync-repaint');
  },
};
