import type { Container } from '../../container/Container';
import { isObject, isString, tell } from '../../core/lang';
import { DomHelper } from '../../dom/DomHelper';
import { isCoveredWith } from '../../dom/elementTabOrder';
import { fly } from '../../dom/lookups';
import type { Component } from '../Component';

export type Content = typeof content;

/** Parts of templates, covers, and the handles to resize by. */
const partSelector = ':scope > [data-ref], :scope > .w-mask, :scope > .w-resizable-handle';

/** What an element holds beside the component's content: the parts above, and whatever holds the items. */
function partsOf(component: Component, { dom }: any): Node[] {
  const parts = new Set<Node>(dom.querySelectorAll(partSelector));
  for (const { el } of component.getRefItems?.() ?? []) {
    let node = el?.dom;
    while (node && node.parentNode !== dom) {
      node = node.parentNode;
    }
    if (node) {
      parts.add(node);
    }
  }
  return [...parts];
}

/** Takes new content out of the tab order as often as the covers over it will give it back. */
function coverTabStops(dom: any, kept: readonly Node[]): void {
  let covers = 0;
  for (let node = dom; node; node = node.parentNode) {
    covers += isCoveredWith(node, dom) ? (node._dovaData?.maskCount ?? 0) : 0;
  }
  if (covers) {
    for (const child of dom.children) {
      if (!kept.includes(child)) {
        for (let i = 0; i < covers; i++) {
          fly(child, '_cover').saveTabbableState();
        }
      }
    }
  }
}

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
      const { items, layout } = this as unknown as Container;
      needsLayout ||= items.length > 0;
      target = layout.getContentTarget();
    }
    const replaces = !isData || this.tplWriteMode === 'overwrite';
    const kept = replaces ? partsOf(this, target) : [...target.dom.childNodes];
    if (kept.length) {
      for (const node of [...target.dom.childNodes]) {
        if (!kept.includes(node)) {
          node.remove();
        }
      }
    }
    if (isData) {
      this.getTpl('tpl')[replaces && kept.length ? 'append' : this.tplWriteMode](target, this.data ?? {});
    } else if (kept.length && loadScripts !== true) {
      // The parts aren't even moved: frames in them would load again.
      target.dom.insertAdjacentHTML('beforeend', this.html ?? '');
      tell(callback, target);
    } else {
      target.setHtml(this.html as string, loadScripts, callback, scriptScope ?? this);
      target.dom.append(...kept);
    }
    coverTabStops(target.dom, kept);
    if (needsLayout) {
      this.updateLayout();
    }
    this.focusableContainer?.onFocusableChildUpdate(this);
  },

  setHtml(this: Component, html: any, loadScripts?: boolean, scope?: any): void {
    this.update(html, loadScripts, undefined, scope);
  },
};
