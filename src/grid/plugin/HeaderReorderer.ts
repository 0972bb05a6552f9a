import { Plugin } from '../../component/Plugin';
import { define } from '../../core/class/define';
import { destroy } from '../../core/lang';
import type { HeaderContainer } from '../header/HeaderContainer';
import { HeaderDragZone } from '../header/HeaderDragZone';
import { HeaderDropZone } from '../header/HeaderDropZone';

/** Lets headers be dragged to other places. */
export class HeaderReorderer extends Plugin {
  static {
    define(this, 'Dova.grid.plugin.HeaderReorderer', { alias: 'plugin.gridheaderreorderer' });
  }

  declare headerCt: HeaderContainer | null;
  declare dragZone?: HeaderDragZone | null;
  declare dropZone?: HeaderDropZone | null;

  override init(headerCt: HeaderContainer): void {
    this.headerCt = headerCt;
    headerCt.on('boxready', this.onHeaderCtRender, this, { single: true });
  }

  onHeaderCtRender(): void {
    const headerCt = this.headerCt as HeaderContainer;
    this.dragZone = new HeaderDragZone(headerCt);
    this.dropZone = new HeaderDropZone(headerCt);
    if (this.disabled) {
      this.dragZone.disable();
    }
    headerCt.setTouchAction({ panX: false });
  }

  override enable(): void {
    super.enable();
    this.dragZone?.enable();
  }

  override disable(): void {
    super.disable();
    this.dragZone?.disable();
  }

  override destroy(): void {
    this.headerCt?.un('boxready', this.onHeaderCtRender, this);
    destroy(this.dragZone, this.dropZone);
    this.dragZone = null;
    this.dropZone = null;
    this.headerCt = null;
    super.destroy();
  }
}
