import type { Component } from '../../component/Component';
import { define } from '../class/define';
import { BaseController } from './BaseController';
import type { ViewModel } from './ViewModel';

/** The logic of one view, which it belongs to and is destroyed with. */
export class ViewController extends BaseController {
  static {
    define(this, 'Dova.app.ViewController', {
      alias: 'controller.controller',
      factoryConfig: { type: 'controller' },
      isViewController: true,
      config: { view: null },
    });
  }

  declare readonly isViewController: true;
  declare getView: () => any;
  declare setView: (view: Component | null) => this;
  /** Called when the rendering of the view begins. */
  beforeRender?(view: Component): void;
  afterRender?(view: Component): void;
  boxReady?(view: Component, width: number, height: number): void;

  /** Called once, while the view is constructed. */
  init(_view: Component): void {}

  /** Whether a component belongs to the view, or to one that the controller was lent to. */
  owns(component: Component): boolean {
    const view = this.getView();
    return component === view || !!view?.isAncestor?.(component) || component.lookupController() === this;
  }

  lookupReference(name: string): any {
    return this.getView()?.lookupReference(name) ?? null;
  }

  lookup(name: string): any {
    return this.lookupReference(name);
  }

  getReferences(): Record<string, Component | null> {
    return this.getView()?.getReferences?.() ?? {};
  }

  getViewModel(): ViewModel {
    return this.getView()?.lookupViewModel();
  }

  /** Fires an event of the view. */
  fireViewEvent(event: string, ...args: any[]): boolean {
    const view = this.getView();
    return view ? view.fireEvent(event, ...(args[0] === view ? args : [view, ...args])) : true;
  }

  override destroy(): void {
    this.setView(null);
    super.destroy();
  }
}
