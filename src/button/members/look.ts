/*
 * Supplies a button's text, icon, scale and look as methods that run with the button as `this`.
 * Elements are touched only once they exist; before that, the changes just update properties and
 * fire their events. Image, icon class and glyph all end in `showIcon`, which redraws the element
 * and brings the state classes into line. A change of scale goes through `setUI`, and the look's
 * classes are then put on the inner elements as well as on the component. The inherited versions
 * are called through `Component.prototype`, because a plain object has no `super` that leads
 * there.
 */
import { Component } from '../../component/Component';
import { drawIcon, toGlyph } from '../../component/icon';
import { raise } from '../../core/lang';
import { markup } from '../../core/text/markup';
import type { DovaElement } from '../../dom/DovaElement';
import type { Glyph } from '../../dom/Glyph';
import type { Side } from '../../layout/component/dockAxes';
import type { Button } from '../Button';

/** What the component has as well isn't told again. */
export type Look = Omit<typeof look, 'setUI' | 'addUIToElement' | 'removeUIFromElement' | 'getTdCls'>;

const isBeforeText = (side: Side) => side === 'left' || side === 'top';

/** What a button shows, and in which look. */
export const look = {
  // ---- Text

  applyText(_text?: unknown): string {
    // Only null and undefined become empty; the number 0 is shown as "0".
    return _text == null ? '' : String(_text);
  },

  updateText(this: Button, text: string, old?: string | null): void {
    if (this.rendered) {
      // A non-breaking space keeps the line's height when there is no text.
      this.btnInnerEl.setHtml(text || '&#160;');
      this.btnEl.replaceCls([this._textCls, this._noTextCls], text ? this._textCls : this._noTextCls);
      this.syncLabel();
      this.updateLayout();
    }
    // Fires before rendering too, with an empty string for a missing old text.
    this.fireEvent('textchange', this, old ?? '', text);
  },

  updateTextAlign(this: Button, align: string, old?: string): void {
    if (this.rendered) {
      this.btnEl.replaceCls(`${this._btnCls}-${old}`, `${this._btnCls}-${align}`);
    }
  },

  // ---- Icon: an image, a class or a glyph, the last one set

  setIcon(this: Button, icon?: string | null): Button {
    return changeIcon(this, 'icon', icon);
  },

  setIconCls(this: Button, cls?: string | null): Button {
    return changeIcon(this, 'iconCls', cls);
  },

  applyGlyph(glyph?: Glyph | string | number | null, old?: Glyph | null): Glyph | null {
    return toGlyph(glyph, old);
  },

  updateGlyph(this: Button, glyph: Glyph | null, old?: Glyph | null): void {
    if (glyph) {
      // A glyph replaces an image. A null glyph leaves `icon` alone, which `changeIcon` relies on
      // when it clears the glyph.
      this.icon = '';
    }
    showIcon(this);
    this.fireEvent('glyphchange', this, glyph?.glyphConfig ?? null, old?.glyphConfig ?? null);
  },

  updateIconAlign(this: Button, side: Side, old?: Side): void {
    if (this.rendered) {
      const { btnEl, btnIconEl, _hasIconCls } = this;
      // Without an icon there are no alignment classes to swap, but the element still moves, ready
      // for a later icon.
      if (hasIcon(this)) {
        btnEl.replaceCls(`${_hasIconCls}-${old}`, `${_hasIconCls}-${side}`);
      }
      if (isBeforeText(side)) {
        // Inserting an element that is already in the document moves it, so "left" and "top" put
        // it first and "right" and "bottom" last.
        btnEl.insertFirst(btnIconEl);
      } else {
        btnEl.appendChild(btnIconEl);
      }
      this.updateLayout();
    }
  },

  /** The classes of the inner button element that come with an icon. */
  getIconStateCls(this: Button): string[] {
    const { _hasIconCls, iconAlign } = this;
    // With `_hasIconCls` being "icon" and the side "left", the result is "icon" and "icon-left".
    return hasIcon(this) ? [_hasIconCls, `${_hasIconCls}-${iconAlign}`] : [];
  },

  /** The markup of the icon's element. An image, or the font of a glyph, follows once it is there. */
  renderIcon({ id, ui, baseIconCls, iconCls, glyph, glyphCls, childElCls }: Record<string, any>): string {
    return (
      markup`<span id="${id}-btnIconEl" data-ref="btnIconEl" role="presentation" unselectable="on"` +
      markup` class="${baseIconCls} ${baseIconCls}-${ui} ${iconCls} ${glyph && glyphCls}${childElCls}">${glyph}</span>`
    );
  },

  // ---- Scale and look

  setScale(this: Button, scale: string): Button {
    const { allowedScales, ui } = this;
    if (!allowedScales.includes(scale)) {
      raise(`#setScale: scale must be an allowed scale (${allowedScales.join(', ')})`);
    }
    // Takes the old scale off before the new one is stored, as `setUI` reads `this.scale`. From
    // "default-small", the scale "medium" leads to "default" and then to "default-medium".
    const bare = ui.replace(`-${this.scale}`, '');
    this.scale = scale;
    this.setUI(bare);
    return this;
  },

  /** Looks come in all scales: the button adds its own to the name. */
  setUI(this: Button, ui: string): void {
    const { scale } = this;
    // A name that contains the scale anywhere is taken as complete: for "small", "default" becomes
    // "default-small" and "default-small" stays as it is.
    Component.prototype.setUI.call(this, scale && !ui.includes(scale) ? `${ui}-${scale}` : ui);
  },

  addUIToElement(this: Button): void {
    Component.prototype.addUIToElement.call(this);
    eachPart(this, (element, cls) => element.addCls(cls));
  },

  removeUIFromElement(this: Button): void {
    Component.prototype.removeUIFromElement.call(this);
    // The class names are built from the current `ui`, so this must run while the button still has
    // the look that is to go.
    eachPart(this, (element, cls) => element.removeCls(cls));
  },

  getTdCls(this: Button): string {
    return `w-button-${this.ui}-${this.scale}-cell`;
  },
};

const hasIcon = ({ icon, iconCls, glyph }: Button) => !!(icon || iconCls || glyph);

function changeIcon(button: Button, name: 'icon' | 'iconCls', given?: string | null): Button {
  const value = given || '';
  // The old values are read first, since the steps below clear them. With `iconCls` "a",
  // `setIcon('x.png')` leaves only the image, reports a change from "" to "x.png" and passes "a"
  // on so that the class can be removed.
  const old = button[name] || '';
  const oldCls = button.iconCls;
  // Before rendering, an empty value leaves the glyph in place.
  if (button.glyph && (value || button.rendered)) {
    button.setGlyph(null);
  }
  // An equal value causes neither a redraw nor an event.
  if (value !== old) {
    button.icon = '';
    button.iconCls = '';
    button[name] = value;
    showIcon(button, oldCls);
    button.fireEvent('iconchange', button, old, value);
  }
  return button;
}

function showIcon(button: Button, oldCls?: string | null): void {
  const { btnEl, btnIconEl, _hasIconCls, _glyphCls, iconAlign } = button;
  if (btnIconEl) {
    // Read from the element before redrawing, because the button's properties already hold the new
    // state.
    const hadIcon = btnEl.hasCls(_hasIconCls);
    drawIcon(btnIconEl, button, oldCls);
    btnIconEl.toggleCls(_glyphCls, !!button.glyph);
    btnEl.replaceCls([_hasIconCls, `${_hasIconCls}-${iconAlign}`], button.getIconStateCls());
    // Swapping one icon for another needs no layout; only its appearing or vanishing does.
    if (hadIcon !== hasIcon(button)) {
      button.updateLayout();
    }
  }
}

/** Inner elements have a class of their own for each look. */
function eachPart(button: Button, call: (element: DovaElement, cls: string) => void): void {
  if (button.rendered) {
    const { elClsMap, ui } = button;
    for (const name of Object.keys(elClsMap) as (keyof typeof elClsMap)[]) {
      // `elClsMap` leads from the property that holds an element to the one that holds its base
      // class, to which the look is added.
      call(button[name], `${button[elClsMap[name]]}-${ui}`);
    }
  }
}
