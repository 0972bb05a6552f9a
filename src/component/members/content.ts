import { isObject, isString } from '../../core/lang';
import { DomHelper } from '../../dom/DomHelper';
import type { Component } from '../Component';

export type Content = typeof content;

/** What the component shows that isn't made of components. */
export const content = {
  applyData(this: Component, data: any): any {
    // The template comes later than the options; rendering applies it.
    if (!this.isConfiguring) {
      this.update(data);
    }
    return data ?? null;
  },

  /** Replaces the content: by markup, by a description of it, or by the template's output for data. */
  update(this: Component, given: any, loadScripts?: boolean, callback?: any, scriptScope?: any): void {
    const isData = !!this.tpl && !isString(given);
    if (isData) {
      this.data = given?.isEntity ? given.getData(true) : given;
    } else {
      this.html = isObject(given) ? DomHelper.markup(given) : given;
    }
    if (!this.rendered) {
      return;
    }
    const { width, height } = this.getSizeModel();
    let needsLayout = width.shrinkWrap || height.shrinkWrap;
    let target = this.getTargetEl();
    if (this.isContainer) {
      needsLayout ||= this.items.length > 0;
      target = this.layout.getContentTarget();
    }
    if (isData) {
      this.getTpl('tpl')[this.tplWriteMode](target, this.data ?? {});
    } else {
      target.setHtml(this.html, loadScripts, callback, scriptScope ?? this);
    }
    if (needsLayout) {
      this.updateLayout();
    }
    this.focusableContainer?.onFocusableChildUpdate(this);
  },

  setHtml(this: Component, html: any, loadScripts?: boolean, scope?: any): void {
    this.update(html, loadScripts, undefined, scope);
  },
};
