import { Responsive } from '../component/Responsive';
import { define } from '../core/class/define';
import { Container, type ContainerOptions } from './Container';
import { ViewportPlugin } from './plugin/ViewportPlugin';

export interface Viewport extends Responsive {
  handleViewportResize(): void;
}

/** The container that fills the browser's window. */
export class Viewport extends Container {
  static {
    define(this, 'Dova.container.Viewport', {
      alternateClassName: 'Dova.Viewport',
      wtype: 'viewport',
      mixins: { responsive: Responsive },
      ariaRole: 'application',
    });
    ViewportPlugin.decorate(this);
  }

  override initComponent(): void {
    this.applyResponsiveChanges(this);
    super.initComponent();
  }

  updateResponsiveState(): void {
    this.handleViewportResize();
    Responsive.prototype.updateResponsiveState.call(this);
  }

  override doDestroy(): void {
    this.destroyResponsive();
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    viewport: { type: Viewport; options: ContainerOptions };
  }
}
