import { Container, define, FormField, Labelable, XTemplate } from '../../src';

export interface Group extends Labelable, FormField {}

/** Items in the place of an input, as groups of boxes have them. */
export class Group extends Container {
  static {
    define(this, 'Dova.test.Group', {
      wtype: 'testgroup',
      mixins: { labelable: Labelable, field: FormField },
      componentLayout: 'fieldcontainer',
      childEls: ['containerEl'],
      shrinkWrap: true,
      invalidCls: '',
      fieldSubTpl: new XTemplate({
        fn(this: any, out: string[], values: any) {
          out.push(`<div id="${values.id}-containerEl" data-ref="containerEl" style="flex:auto">`);
          this.renderContainer(out, values);
          out.push('</div>');
        },
      }),
    });
  }

  override initComponent(): void {
    this.initLabelable();
    super.initComponent();
    this.initField();
  }

  override initRenderTpl(): any {
    return this.getTpl('labelableRenderTpl');
  }

  override initRenderData(): Record<string, any> {
    return { ...this.getLabelableRenderData(), ...super.initRenderData(), tipAnchorTarget: 'anchor' };
  }

  getSubTplMarkup(data: any): string {
    const tpl = this.getTpl('fieldSubTpl');
    if (!tpl.renderContainer) {
      this.setupRenderTpl(tpl);
    }
    return tpl.apply(data);
  }

  override getTargetEl(): any {
    return (this as Record<string, any>)['containerEl'];
  }
}
