import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';

/** A value for each of the elements that are animated together. */
export type ValueList = [element: any, value: any][];

export interface Update {
  attrs: Record<string, ValueList>;
}

/** What each kind of target does in its own way. */
export interface Target {
  getId(): string;
  getAttr(name: string, value?: any): ValueList;
  setAttr(updates: readonly Update[]): void;
}

/** Reads and writes what an animation changes. */
export class Target extends Base {
  static {
    define(this, 'Dova.fx.target.Target', { isAnimTarget: true, isComposite: false });
  }

  declare readonly isAnimTarget: true;
  declare readonly isComposite: boolean;
  /** A component, an element or a list of elements, as each kind of target knows it. */
  // biome-ignore lint/plugin/declared-any: subclasses have others
  declare target: any;
  declare id: string;

  override construct(target: any): void {
    this.target = target;
    this.id = this.getId();
  }

  /** What a length in other units, such as "200%", comes to in pixels. */
  resolve(_element: any, _name: string, value: any): any {
    return value;
  }

  remove(): void {
    this.target.destroy();
  }
}
