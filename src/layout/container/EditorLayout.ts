/*
 * Gives an editor and its first child, the field, a common size. For each dimension, the owner's
 * `autoSize` names the source: the bound element, the field itself, or else the owner's own
 * property. A size from outside is written to both field and editor, while one from the field is
 * only read and reported as content size.
 */
import type { Editor } from '../../container/Editor';
import { define } from '../../core/class/define';
import type { ContainerLayoutOptions, SizePolicy } from '../types';
import { type ContainerEntry, ContainerLayout } from './ContainerLayout';

type Dimension = 'width' | 'height';

/** Sizes an editor and its field by what is edited, or by the field. */
export class EditorLayout extends ContainerLayout {
  static {
    define(this, 'Dova.layout.container.Editor', {
      alias: 'layout.editor',
      type: 'editor',
      autoSizeDefault: { width: 'field', height: 'field' },
    });
  }

  declare owner: Editor;
  declare autoSizeDefault: Partial<Record<Dimension, any>>;

  private getAutoSize(): Partial<Record<Dimension, any>> | undefined {
    const { autoSize } = this.owner;
    // `true` stands for the defaults, which leave both dimensions to the field; any falsy value
    // means no outside source at all.
    return autoSize === true ? this.autoSizeDefault : autoSize || undefined;
  }

  override getItemSizePolicy(): SizePolicy {
    const { width, height } = this.getAutoSize() ?? {};
    const [setsWidth, setsHeight] = [width === 'boundEl', height === 'boundEl'];
    return {
      readsWidth: setsWidth ? 0 : 1,
      readsHeight: setsHeight ? 0 : 1,
      setsWidth: setsWidth ? 1 : 0,
      setsHeight: setsHeight ? 1 : 0,
    };
  }

  override isItemShrinkWrap(): boolean {
    return true;
  }

  override calculate(ownerContext: ContainerEntry): void {
    const autoSize = this.getAutoSize();
    const [field] = ownerContext.childItems;
    if (!field) {
      // An editor whose field has gone is about to go, too.
      ownerContext.setContentSize(0, 0);
      return;
    }
    const sizes = { width: 0, height: 0 };
    for (const name of ['width', 'height'] as const) {
      // With a width of `boundEl` and a height of `field`, a bound element 120 wide sets 120 on
      // field and editor, and the height is read from the field. An outside size of 0 counts as
      // given.
      const given = autoSize && this.getDimension(this.owner, autoSize[name], name);
      const set = name === 'width' ? 'setWidth' : 'setHeight';
      if (given !== undefined) {
        field[set](given);
        ownerContext[set](given);
      }
      sizes[name] = given ?? field.getProp(name);
    }
    if (!ownerContext.setContentSize(sizes.width, sizes.height)) {
      this.done = false;
    }
  }

  /** A size that doesn't come from the field. */
  getDimension(owner: any, source: any, name: Dimension): number | undefined {
    if (source === 'boundEl') {
      return owner.boundEl[name === 'width' ? 'getWidth' : 'getHeight']();
    }
    // Any other source, even a missing one, falls back to the owner's property; if that is
    // undefined, the field decides.
    return source === 'field' ? undefined : owner[name];
  }
}

declare module '../types' {
  interface Layouts {
    editor: ContainerLayoutOptions;
  }
}
