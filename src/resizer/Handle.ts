import { Component, type ComponentOptions } from '../component/Component';
import { define } from '../core/class/define';
import type { HandleName } from './resizedBox';

export interface HandleOptions extends Omit<ComponentOptions, 'region'> {
  /** The edge or corner, such as "southeast". */
  region: HandleName | '';
  handleCls: string;
  baseHandleCls: string;
}

export interface Handle extends Omit<HandleOptions, keyof ComponentOptions> {
  region: any;
}

/** What people take hold of to resize something, as a component. */
export class Handle extends Component {
  static {
    define(this, 'Dova.resizer.Handle', {
      handleCls: '',
      baseHandleCls: 'w-resizable-handle',
      region: '',
      ariaRole: 'presentation',
    });
  }

  constructor(options?: Partial<HandleOptions>) {
    super(options as Partial<ComponentOptions>);
  }

  override beforeRender(): void {
    const { baseHandleCls, region, handleCls } = this;
    super.beforeRender();
    this.protoEl.unselectable();
    this.addCls(baseHandleCls, `${baseHandleCls}-${region}`, handleCls);
  }
}
