import { define } from '../../core/class/define';
import { isNumber } from '../../core/lang';
import { XTemplate } from '../../core/text/XTemplate';
import { AutoLayout } from './Auto';

/** Puts labelled fields into a table, so that their labels line up. */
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
          const { ownerId, formWrapCls, formColGroupCls, formColumnCls, formLabelColumnCls, labelWidth } =
            values;
          const style = labelWidth ? ` style="width:${labelWidth}"` : '';
          out.push(
            `<div id="${ownerId}-formWrap" data-ref="formWrap" class="${formWrapCls}">`,
            `<div class="${formColGroupCls}">`,
            `<div id="${ownerId}-labelColumn" data-ref="labelColumn"`,
            ` class="${formColumnCls} ${formLabelColumnCls}"${style}></div>`,
            `<div class="${formColumnCls}"></div></div>`,
          );
        },
      }),
      afterBodyTpl: '</div>',
    });
  }

  /** Pixels, or a CSS width; without it the widest label decides. */
  declare labelWidth?: number | string;
  declare formWrap: any;

  override getRenderData(): Record<string, any> {
    const { labelWidth, formWrapCls, formWrapAutoLabelCls, formWrapSizedLabelCls } = this;
    const { formColGroupCls, formColumnCls, formLabelColumnCls } = this;
    return {
      ...super.getRenderData(),
      formWrapCls: `${formWrapCls} ${labelWidth ? formWrapSizedLabelCls : formWrapAutoLabelCls}`,
      labelWidth: isNumber(labelWidth) ? `${labelWidth}px` : labelWidth,
      formColGroupCls,
      formColumnCls,
      formLabelColumnCls,
    };
  }

  override getRenderTarget(): any {
    return this.formWrap;
  }

  override getPositionOffset(position: number): number {
    // Behind the column group.
    return position + 1;
  }
}
