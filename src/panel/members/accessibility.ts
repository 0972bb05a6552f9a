import { isUsedByOthers } from '../../component/Keyboard';
import { destroy } from '../../core/lang';
import { Format } from '../../core/text/Format';
import type { DovaEvent } from '../../event/DovaEvent';
import { KeyNav } from '../../event/KeyNav';
import { keyCodes } from '../../event/keyCodes';
import { isTextKey, isTyping } from '../../event/textKeys';
import type { Panel } from '../Panel';

interface State {
  accordionWrapOver?: boolean;
}

export type Accessibility = typeof accessibility & State;

type AccordionDirection = 'prev' | 'next' | 'first' | 'last';

/** What assistive technology calls the panel, and its keys. */
export const accessibility = {
  /** Brings the panel's accessible name and its hidden heading up to date. */
  updateLabel(this: Panel): void {
    const { header, title, ariaRole, isViewportBorderChild } = this;
    if (header?.isHeader) {
      if (this.isAccordionPanel) {
        this.setLabel('aria-labelledby', `${header.id}-title`);
      } else if (title && ariaRole !== 'tabpanel') {
        this.setLabel('aria-labelledby', `${header.id}-title-textEl`);
      }
    } else if (!this.hasLabelledBy()) {
      this.setLabel('aria-label', title ? Format.stripTags(title) : (this.ariaLabel ?? null));
    }
    // Tables stay what they are.
    if (isViewportBorderChild && ariaRole === 'presentation' && !Object.hasOwn(this, 'ariaRole')) {
      this.ariaRole = 'region';
    }
    this.updateHeading();
  },

  hasLabelledBy(this: Panel): boolean {
    return this.rendered
      ? this.ariaEl.dom.hasAttribute('aria-labelledby')
      : !!this.ariaRenderAttributes?.['aria-labelledby'];
  },

  /** Names the panel in one of two ways, and takes the other back. */
  setLabel(this: Panel, name: 'aria-label' | 'aria-labelledby', value: string | null): void {
    const other = name === 'aria-label' ? 'aria-labelledby' : 'aria-label';
    if (this.rendered && !this.ariaStaticRoles[this.ariaRole]) {
      // Attributes take plain text, markup decodes by itself.
      this.ariaEl.set({ [name]: value ? Format.htmlDecode(value) : undefined, [other]: undefined });
    } else if (!this.rendered) {
      const { [other]: _dropped, ...attributes } = this.ariaRenderAttributes ?? {};
      this.ariaRenderAttributes = { ...attributes, [name]: value ?? undefined };
    }
  },

  /** Landmarks have a heading, which people find who don't see the title. */
  updateHeading(this: Panel): void {
    const { title, headingEl, rendered, id } = this;
    const text = this.ariaRole === 'region' ? title : null;
    if (!rendered) {
      this.headingText = text;
      if (text) {
        this.setLabel('aria-labelledby', `${id}-headingEl`);
      }
    } else if (headingEl) {
      if (text) {
        headingEl.setHtml(text);
      } else {
        this.headingEl = destroy(headingEl);
        this.ariaEl.dom.removeAttribute('aria-labelledby');
      }
    } else if (text) {
      this.headingEl = this.el.insertFirst({
        id: `${id}-headingEl`,
        role: 'heading',
        'aria-level': 2,
        cls: 'w-hidden-clip',
        html: text,
      });
      this.setLabel('aria-labelledby', `${id}-headingEl`);
    }
  },

  // ---- Panels of an accordion

  /** Makes the header of an accordion panel its tab, with the keys that tabs have. */
  initAccordion(this: Panel): void {
    const { header, body, bodyAriaRole, collapsed } = this;
    const title = header.getTitle();
    this.ariaEl = title.ariaEl;
    title.ariaEl.set({ 'aria-expanded': !collapsed, 'aria-controls': body.id });
    body.set({ role: bodyAriaRole, 'aria-labelledby': title.id, 'aria-hidden': !!collapsed });
    const move = this.navigateAccordionHeader;
    const toggle = this.toggleCollapse;
    this.accordionHeaderKeyNav = new KeyNav({
      target: title.ariaEl,
      scope: this,
      left: move,
      right: move,
      up: move,
      down: move,
      home: move,
      end: move,
      space: { fn: toggle, defaultEventAction: 'stopEvent' },
      enter: { fn: toggle, defaultEventAction: 'stopEvent' },
      del: { alt: true, fn: this.maybeClose },
    });
    this.accordionBodyKeyNav = new KeyNav({
      target: body,
      scope: this,
      up: { ctrl: true, fn: this.navigateAccordionBody },
    });
  },

  /** Takes that back from a panel that goes on elsewhere. */
  endAccordion(this: Panel): void {
    const { header, body, bodyAriaRole = 'presentation' } = this;
    const taken = { 'aria-expanded': undefined, 'aria-selected': undefined, 'aria-controls': undefined };
    header.getTitle().ariaEl.set(taken);
    body.set({ role: bodyAriaRole, 'aria-labelledby': undefined, 'aria-hidden': undefined });
    this.ariaEl = this.el;
    this.accordionHeaderKeyNav = destroy(this.accordionHeaderKeyNav);
    this.accordionBodyKeyNav = destroy(this.accordionBodyKeyNav);
  },

  navigateAccordionHeader(this: Panel, event: DovaEvent): void {
    const key = event.getKey();
    const directions: Record<number, AccordionDirection> = {
      [keyCodes.UP]: 'prev',
      [keyCodes.LEFT]: 'prev',
      [keyCodes.DOWN]: 'next',
      [keyCodes.RIGHT]: 'next',
      [keyCodes.HOME]: 'first',
      [keyCodes.END]: 'last',
    };
    let sibling: Panel | null | undefined;
    if (key === keyCodes.DELETE) {
      const others = [this.findAccordionSibling('prev'), this.findAccordionSibling('next')];
      sibling = others.find((other) => other && other !== this);
      event.doNotClose = !sibling;
    } else {
      sibling = this.findAccordionSibling(directions[key] as AccordionDirection);
    }
    event.stopEvent();
    if (sibling && sibling !== this) {
      sibling.header.getTitle().focus();
    }
  },

  navigateAccordionBody(this: Panel, event: DovaEvent): void {
    event.stopEvent();
    if (event.getKey() === keyCodes.UP) {
      this.header.getTitle().focus();
    }
  },

  /** The accordion panel in a direction. Past the end there is none, or this one, unless they go round. */
  findAccordionSibling(this: Panel, direction: AccordionDirection, selfIfNone?: boolean): Panel | null {
    const siblings: Panel[] = this.ownerCt.items.items.filter(
      (item: Panel) => item.isAccordionPanel && !item.hidden,
    );
    if (direction === 'first' || direction === 'last') {
      return siblings.at(direction === 'first' ? 0 : -1) as Panel;
    }
    const index = siblings.indexOf(this) + (direction === 'next' ? 1 : -1);
    if (index >= 0 && index < siblings.length) {
      return siblings[index] as Panel;
    }
    if (this.accordionWrapOver) {
      return siblings.at(direction === 'next' ? 0 : -1) as Panel;
    }
    return selfIfNone ? this : null;
  },

  /** Closes the panel by key, once the focus has found another one. */
  maybeClose(this: Panel, event: DovaEvent): void {
    if (this.closable) {
      this.navigateAccordionHeader(event);
      if (!event.doNotClose) {
        this.close();
      }
    }
  },

  // ---- The default button

  initDefaultButton(this: Panel): void {
    const { defaultButtonTarget } = this;
    this.defaultButtonKeyNav = new KeyNav({
      target: defaultButtonTarget ? (this as any)[defaultButtonTarget] : this.body,
      scope: this,
      defaultEventAction: 'stopEvent',
      enter: this.fireDefaultButton,
    });
  },

  fireDefaultButton(this: Panel, event: DovaEvent): boolean {
    const holder = this.lookupReferenceHolder() ?? this;
    const button = holder.lookupReference(this.defaultButton);
    const isUsed = isUsedByOthers(event) || (isTyping(event) && isTextKey(event));
    if (!button?.click || isUsed || event.getTarget('a[href], button, summary')) {
      // Whatever Enter does by itself, such as a new line, or a choice in a list of others.
      return true;
    }
    // While a grid loads, its cover has the focus.
    if (!event.getTarget('.w-mask')) {
      button.click(event);
    }
    event.stopEvent();
    return false;
  },
};
