import type { Component } from '../component/Component';
import { type Widgets, widget } from '../component/widgets';
import { DomHelper } from '../dom/DomHelper';

/** A button that stands in the markup of a component without items, and is laid out with it. */
export const makeButton = <K extends 'button' | 'splitbutton'>(
  owner: Component,
  wtype: K,
  options: Partial<Widgets[K]['options']>,
): Widgets[K]['type'] =>
  widget(wtype, { ...options, ownerCt: owner, ownerLayout: owner.getComponentLayout() } as typeof options);

/** The markup of such a button, whose `finishRender` is due once that is in the document. */
export function toMarkup(button: Component | null | undefined): string {
  const out: string[] = [];
  DomHelper.generateMarkup(button?.getRenderTree() ?? [], out);
  return out.join('');
}
