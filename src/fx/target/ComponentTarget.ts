/*
 * Lets an animation read and move a component through the component's own methods, so that its
 * layout follows. Geometry is read by the table of readers and written in pairs, while other names
 * are treated as styles of the component's element.
 */
import { define } from '../../core/class/define';
import { Target, type Update, type ValueList } from './Target';

const readers: Record<string, (component: any) => number> = {
  x: (component) => component.getX(),
  y: (component) => component.getY(),
  left: (component) => component.getLocalX(),
  top: (component) => component.getLocalY(),
  width: (component) => component.getWidth(),
  height: (component) => component.getHeight(),
};

/** A component as the target of an animation: it is laid out at each step, unless only its element is stretched. */
export class ComponentTarget extends Target {
  static {
    define(this, 'Dova.fx.target.Component', { type: 'component' });
  }

  override getId(): string {
    return this.target.id;
  }

  override getAttr(name: string, value?: any): ValueList {
    const { target } = this;
    // A given value wins, even 0; then comes the reader, then the element's style.
    return [[target, value ?? readers[name]?.(target) ?? target.el.getStyle(name)]];
  }

  override setAttr(updates: readonly Update[]): void {
    const { target } = this;
    for (const { attrs } of updates) {
      // Values come as pairs of target and value, and a component has one pair per name.
      const value = (name: string) => attrs[name]?.[0]?.[1];
      if (attrs.width || attrs.height) {
        (target.stretching ? target.el : target).setSize(value('width'), value('height'));
      }
      if (attrs.x || attrs.y) {
        // An axis that is not animated keeps its present position: x 40 alone gives 40 and the
        // current y.
        target.setPagePosition(value('x') ?? target.getX(), value('y') ?? target.getY());
      }
      if (attrs.left || attrs.top) {
        // Who animates these tells of the move when it is over.
        const pixels = (name: string) => (attrs[name] ? Number.parseFloat(value(name)) : undefined);
        target.el.setLocalXY(pixels('left'), pixels('top'));
        target.el.syncUnderlays();
      }
      for (const name of Object.keys(attrs)) {
        // Names with a reader were handled above and must not be written again as styles.
        if (!readers[name]) {
          target.el.setStyle(name, value(name));
        }
      }
    }
  }
}
