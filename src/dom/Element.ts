import { define } from '../core/class/define';
import { join } from '../core/class/join';
import { Observable } from '../core/Observable';
import { type ElementClasses, elementClasses } from './elementClasses';
import { type ElementContent, elementContent } from './elementContent';
import { type ElementConveniences, elementConveniences } from './elementConveniences';
import { type ElementListeners, elementListeners } from './elementListeners';
import { type ElementMask, elementMask } from './elementMask';
import { type ElementSizes, elementSizes } from './elementSizes';
import { type ElementStructure, elementStructure } from './elementStructure';
import { type ElementStyles, elementStyles } from './elementStyles';
import { type ElementTabOrder, elementTabOrder } from './elementTabOrder';
import { type ElementVisibility, elementVisibility } from './elementVisibility';

export interface DovaElement
  extends ElementClasses,
    ElementStyles,
    ElementSizes,
    ElementVisibility,
    ElementMask,
    ElementTabOrder,
    ElementStructure,
    ElementContent,
    ElementListeners,
    ElementConveniences {}

/** Wraps one document node, or the document or window, and gives it the framework's element members. */
export class DovaElement extends Observable {
  static {
    join(
      this,
      elementClasses,
      elementStyles,
      elementSizes,
      elementVisibility,
      elementMask,
      elementTabOrder,
      elementStructure,
      elementContent,
      elementListeners,
      elementConveniences,
    );
    define(this, 'Dova.dom.Element', { alternateClassName: 'Dova.Element', isElement: true, isFly: false });
  }

  /** The wrapped node; null after collection. */
  declare dom: any;
  declare id: string;
}
