import { define } from '../../core/class/define';
import { markup } from '../../core/text/markup';
import { XTemplate } from '../../core/text/XTemplate';
import type { DovaElement } from '../../dom/DovaElement';
import { type AutoEntry, AutoLayout, type AutoLayoutOptions } from './AutoLayout';

/**
 * Puts labelled fields into a table, so that their labels line up. Other widgets would have the column of the labels:
 * field sets and grids go around the fields, or beside them in a layout like `anchor`.
 */
export class Form extends AutoLayout {
  static {
    define(this, 'Dova.layout.container.Form', {
      alias: 'layout.form',
      alternateClassName: 'Dova.layout.FormLayout',
      type: 'form',
      formWrapCls: 'w-form-layout-wrap',
      formWrapAutoLabelCls: 'w-form-layout-auto-label',
      formWrapSizedLabelCls: 'w-form-layout-sized-label',
      formColGroupCls: 'w-form-layout-colgroup',
      formColumnCls: 'w-form-layout-column',
      formLabelColumnCls: 'w-form-layout-label-column',
      childEls: ['formWrap', 'labelColumn'],
      beforeBodyTpl: new XTemplate({
        fn(this: any, out: string[], values: any) {
          const { ownerId, formWrapCls, formColGroupCls, formColumnCls, formLabelColumnCls } = values;
          out.push(
            markup`<div id="${ownerId}-formWrap" data-ref="formWrap" class="${formWrapCls}">`,
            markup`<div class="${formColGroupCls}">`,
            markup`<div id="${ownerId}-labelColumn" data-ref="labelColumn"`,
            markup` class="${formColumnCls} ${formLabelColumnCls}"></div>`,
            markup`<div class="${formColumnCls}"></div></div>`,
          );
        },
      }),
      afterBodyTpl: '</div>',
    });
  }

  /** Pixels, or a CSS width; without it the widest label decides. */
  declare labelWidth?: number | string;
  declare formWrap: DovaElement;
  /** Whether the fields decide the container's width. */
  declare private isFree?: boolean;
  declare labelColumn: DovaElement;
  declare formWrapCls: string;
  declare formWrapAutoLabelCls: string;
  declare formWrapSizedLabelCls: string;
  declare formColGroupCls: string;
  declare formColumnCls: string;
  declare formLabelColumnCls: string;

  override getRenderData(): Record<string, any> {
    const { labelWidth, formWrapCls, formWrapAutoLabelCls, formWrapSizedLabelCls } = this;
    const { formColGroupCls, formColumnCls, formLabelColumnCls } = this;
    return {
      ...super.getRenderData(),
      formWrapCls: `${formWrapCls} ${labelWidth ? formWrapSizedLabelCls : formWrapAutoLabelCls}`,
      formColGroupCls,
      formColumnCls,
      formLabelColumnCls,
    };
  }

  override cacheElements(): void {
    super.cacheElements();
    if (this.labelWidth) {
      this.labelColumn.setWidth(this.labelWidth);
    }
  }

  override beginLayoutCycle(ownerContext: AutoEntry, firstCycle?: boolean): void {
    super.beginLayoutCycle(ownerContext, firstCycle);
    const { shrinkWrap } = ownerContext.widthModel;
    if (shrinkWrap !== this.isFree) {
      this.isFree = shrinkWrap;
      this.formWrap.toggleCls('w-form-layout-free', shrinkWrap);
    }
  }

  override getRenderTarget(): DovaElement {
    return this.formWrap;
  }

  override getPositionOffset(position: number): number {
    // Behind the column group.
    return position + 1;
  }
}

export interface FormLayoutOptions extends AutoLayoutOptions {
  /** Pixels, or a CSS width; without it the widest label decides. */
  labelWidth: number | string;
}

declare module '../types' {
  interface Layouts {
    form: FormLayoutOptions;
  }
}
