import type { Component } from '../component/Component';
import { Container, type ContainerOptions, type ContainerTemplate } from '../container/Container';
import { define } from '../core/class/define';
import type { Listeners } from '../core/Observable';
import { Format } from '../core/text/Format';
import { markup } from '../core/text/markup';
import { XTemplate } from '../core/text/XTemplate';
import type { DovaElement } from '../dom/DovaElement';
import type { AnyField } from './AnyField';
import { FieldAncestor, type FieldAncestorEvents, type FieldAncestorOptions } from './FieldAncestor';
import { Labelable, type LabelableOptions } from './Labelable';
import type { FrameData } from './labelFrame';

export interface FieldContainerEvents extends FieldAncestorEvents {
  errorchange: [source: any, error: string];
}

export interface FieldContainerOptions extends ContainerOptions, LabelableOptions, FieldAncestorOptions {
  listeners: Listeners<FieldContainerEvents> | null;
  /** Shows the labels of the items together, in place of each of them. */
  combineLabels: boolean;
  /** Stands between combined labels. */
  labelConnector: string;
  /** Shows what is wrong with the fields below in one place. */
  combineErrors: boolean;
  /** Classes of the element that holds the items. */
  containerElCls: string;
}

export interface FieldContainer
  extends Omit<FieldContainerOptions, keyof ContainerOptions | keyof LabelableOptions>,
    Labelable,
    FieldAncestor {}

/** Lays components out beside one label, as if they were one field. */
export class FieldContainer extends Container {
  static {
    define(this, 'Dova.form.FieldContainer', {
      wtype: 'fieldcontainer',
      mixins: { labelable: Labelable, fieldAncestor: FieldAncestor },
      componentLayout: 'fieldcontainer',
      componentCls: 'w-form-fieldcontainer',
      shrinkWrap: true,
      autoEl: { tag: 'div', role: 'presentation' },
      childEls: ['containerEl'],
      combineLabels: false,
      labelConnector: ', ',
      combineErrors: false,
      maskOnDisable: false,
      invalidCls: '',
      fieldSubTpl: new XTemplate({
        fn(this: ContainerTemplate, out: string[], values: any) {
          const { id, containerElCls, ariaAttributes } = values;
          out.push(
            markup`<div id="${id}-containerEl" data-ref="containerEl"`,
            Format.attributes(ariaAttributes ?? { role: 'presentation' }),
            containerElCls ? markup` class="${containerElCls}">` : '>',
          );
          this.renderContainer(out, values);
          out.push('</div>');
        },
      }),
    });
  }

  declare containerEl: DovaElement;
  declare fieldSubTpl: XTemplate;
  /** Adds to the data that the inner markup is written from. */
  declare subTplData?: Record<string, any>;

  constructor(options?: Partial<FieldContainerOptions>) {
    super(options as Partial<ContainerOptions>);
  }

  override initComponent(): void {
    this.initLabelable();
    this.initFieldAncestor();
    super.initComponent();
    this.initMonitor();
  }

  // ---- Rendering

  override initRenderTpl(): XTemplate {
    return Object.hasOwn(this, 'renderTpl') ? super.initRenderTpl() : this.getTpl('labelableRenderTpl');
  }

  override initRenderData(): Record<string, any> {
    const isUpright = this.labelAlign === 'top' || this.msgTarget === 'under';
    const data = { ...this.getLabelableRenderData(), ...super.initRenderData() };
    return Object.assign(data, {
      containerElCls: this.containerElCls,
      extraFieldBodyCls: `${data.extraFieldBodyCls ?? ''}${isUpright ? ' w-field-container-body-vertical' : ''}`,
      // What is wrong belongs to the items together.
      tipAnchorTarget: `${this.id}-containerEl`,
    });
  }

  getSubTplData(renderData: Record<string, any>): Record<string, any> {
    return { ...renderData, ...this.subTplData };
  }

  getSubTplMarkup(renderData: FrameData): string {
    const tpl = this.getTpl('fieldSubTpl');
    if (!tpl.renderContainer) {
      this.setupRenderTpl(tpl);
    }
    return tpl.apply(this.getSubTplData(renderData));
  }

  override applyTargetCls(cls?: string): void {
    if (cls) {
      this.containerElCls = this.containerElCls ? `${this.containerElCls} ${cls}` : cls;
    }
  }

  override getTargetEl(): DovaElement {
    return this.containerEl;
  }

  // ---- Labels

  override onAdd(item: any, index?: number): void {
    super.onAdd(item, index);
    if (item.isFieldLabelable && this.combineLabels) {
      item.oldHideLabel = item.hideLabel;
      item.setHideLabel(true);
    }
    this.updateLabel();
  }

  override onRemove(item: any, destroying?: boolean): void {
    super.onRemove(item, destroying);
    if (!destroying) {
      if (item.isFieldLabelable && this.combineLabels) {
        item.setHideLabel(item.oldHideLabel);
      }
      this.updateLabel();
    }
    // A message that has nothing to do with the item stays.
    const isOther = this.hasActiveError() && !item.isContainer && !item.hasActiveError?.();
    if (!this.destroying && !isOther) {
      this.onFieldErrorChange(item, '');
    }
  }

  getFieldLabel(): string {
    const label = this.trimLabelSeparator();
    if (label || !this.combineLabels) {
      return label;
    }
    const labels = this.query('[isFieldLabelable]').map((each) => each.getFieldLabel());
    return labels.join(this.labelConnector);
  }

  /** Shows the label that follows from the items. */
  updateLabel(): void {
    if (this.labelEl && this.combineLabels) {
      const { fieldLabel } = this;
      this.setFieldLabel(this.getFieldLabel());
      // The next one follows from the items, too.
      this.fieldLabel = fieldLabel;
    }
  }

  // ---- Messages

  onFieldErrorChange(_field: AnyField, _error: string): void {
    if (this.combineErrors) {
      const fields = this.query('[isFormField]').filter((field) => field.hasActiveError?.());
      const errors = this.getCombinedErrors(fields);
      if (errors.length) {
        this.setActiveErrors(errors);
      } else {
        this.unsetActiveError();
      }
    }
  }

  /** The messages of the fields, each with its field's label. */
  getCombinedErrors(fields: readonly (Component & Labelable)[]): string[] {
    return fields.flatMap((field) => {
      const label = field.getFieldLabel();
      return field.getActiveErrors().map((error: string) => (label ? `${label}: ${error}` : error));
    });
  }
}

declare module '../component/widgets' {
  interface Widgets {
    fieldcontainer: { type: FieldContainer; options: FieldContainerOptions };
  }
}
