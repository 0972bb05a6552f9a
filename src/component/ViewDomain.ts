/*
 * Loading this module builds one domain that monitors Component, and its match then tells whether
 * a source fits a controller's selector.
 */
import { EventDomain } from '../core/app/EventDomain';
import { define } from '../core/class/define';
import { Component } from './Component';
import { ComponentQuery } from './ComponentQuery';

/** Offers the events of components to controllers. View controllers hear only those of their view. */
export class ViewDomain extends EventDomain {
  static {
    define(this, 'Dova.app.domain.View', { type: 'view' });
  }

  override construct(): void {
    super.construct();
    this.monitor(Component as never);
  }

  override match(source: any, selector: string, controller?: any): boolean {
    if (controller?.isViewController) {
      // Here '#' means the view itself, compared by identity and never passed to ComponentQuery.
      if (selector === '#') {
        return source === controller.getView();
      }
      // Ownership comes first, so even '*' matches nothing that the view controller doesn't own.
      return controller.owns(source) && (selector === '*' || ComponentQuery.is(source, selector));
    }
    return selector === '*' || ComponentQuery.is(source, selector);
  }
}

new ViewDomain();
