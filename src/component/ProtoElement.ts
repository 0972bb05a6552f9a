import { registerName } from '../core/registry';
import { DomHelper } from '../dom/DomHelper';
import type { DovaElement } from '../dom/DovaElement';
import { normalize, parseStyles } from '../dom/elementStyles';

type Names = string | readonly string[] | null | undefined;
type Styles = Record<string, any>;

const none: readonly string[] = [];
const split = (names: string): readonly string[] =>
  /\s/.test(names) ? (names.match(/\S+/g) ?? none) : [names];
const namesOf = (names: Names): readonly string[] =>
  !names
    ? none
    : typeof names === 'string'
      ? split(names)
      : names.flatMap((each) => (each ? split(each) : none));

export interface ProtoElementOptions {
  cls?: string;
  style?: string | Styles | (() => Styles);
  clsProp?: string;
  styleProp?: string;
  removedProp?: string;
  styleIsText?: boolean;
}

/** Stands in for an element that isn't there yet: takes its classes and styles. */
export class ProtoElement {
  readonly isProtoEl = true;
  clsProp = 'cls';
  styleProp = 'style';
  removedProp = 'removed';
  styleIsText = false;
  classList: string[] = [];
  classMap: Record<string, true> = Object.create(null);
  style?: Styles;
  styleFn?: () => Styles;
  /** What has changed since the last flush. */
  flushClassList?: string[];
  removedClasses?: Set<string>;

  constructor({ cls, style, ...config }: ProtoElementOptions = {}) {
    Object.assign(this, config);
    this.addCls(cls);
    if (typeof style === 'function') {
      this.styleFn = style as () => Styles;
    } else if (style) {
      this.setStyle(style);
    }
  }

  addCls(names: Names): this {
    for (const name of namesOf(names)) {
      if (!this.classMap[name]) {
        this.classMap[name] = true;
        this.classList.push(name);
        this.flushClassList?.push(name);
        this.removedClasses?.delete(name);
      }
    }
    return this;
  }

  removeCls(names: Names): this {
    for (const name of namesOf(names)) {
      if (this.classMap[name]) {
        delete this.classMap[name];
        this.classList = this.classList.filter((each) => each !== name);
        if (this.flushClassList) {
          this.flushClassList = this.flushClassList.filter((each) => each !== name);
          this.removedClasses ??= new Set();
          this.removedClasses.add(name);
        }
      }
    }
    return this;
  }

  hasCls(name: string): boolean {
    return !!this.classMap[name];
  }

  setStyle(name: string | Styles, value?: any): this {
    this.style ??= {};
    if (typeof name !== 'string') {
      Object.assign(this.style, name);
    } else if (value === undefined) {
      Object.assign(this.style, parseStyles(name));
    } else {
      this.style[name] = value;
    }
    return this;
  }

  unselectable(): void {
    this.addCls('w-unselectable');
  }

  /** Starts to record: what was written isn't written again. */
  flush(): void {
    this.flushClassList = [];
    this.removedClasses = undefined;
    this.style = undefined;
  }

  writeTo<T extends Record<string, any>>(target: T): T {
    const into = target as Record<string, any>;
    into[this.clsProp] = (this.flushClassList ?? this.classList).join(' ');
    const style = this.styleFn ? { ...this.styleFn(), ...this.style } : this.style;
    if (style) {
      into[this.styleProp] = this.styleIsText ? DomHelper.generateStyles(style) : style;
    }
    if (this.removedClasses?.size) {
      into[this.removedProp] = [...this.removedClasses].join(' ');
    }
    return target;
  }

  /** Brings an element up to date with what was recorded. */
  replay(element: DovaElement): void {
    if (this.removedClasses?.size) {
      element.removeCls([...this.removedClasses]);
    }
    element.addCls(this.flushClassList ?? this.classList);
    for (const name of Object.keys(this.style ?? {})) {
      element.setStyle(normalize(name), this.style?.[name]);
    }
  }
}

registerName('Dova.util.ProtoElement', ProtoElement);
