import { utility } from '../core/registry';

/** Style sheets made at run time. */
export const StyleSheets = utility('Dova.util.CSS', {
  /** Adds a style sheet to the page; one with the same id makes way. */
  createStyleSheet(text: string, id?: string): CSSStyleSheet {
    const style = document.createElement('style');
    if (id) {
      StyleSheets.removeStyleSheet(id);
      style.id = id;
    }
    style.textContent = text;
    document.head.append(style);
    return style.sheet as CSSStyleSheet;
  },

  removeStyleSheet(id: string): void {
    document.getElementById(id)?.remove();
  },

  createRule(sheet: CSSStyleSheet, selector: string, declarations: string): CSSRule {
    const index = sheet.insertRule(`${selector}{${declarations}}`, sheet.cssRules.length);
    return sheet.cssRules[index] as CSSRule;
  },

  /** Removes the rules with a selector from the page's own style sheets. */
  deleteRule(selector: string): void {
    for (const sheet of Array.from(document.styleSheets)) {
      for (let i = rulesOf(sheet).length - 1; i >= 0; i--) {
        if ((rulesOf(sheet)[i] as CSSStyleRule).selectorText === selector) {
          sheet.deleteRule(i);
        }
      }
    }
  },
});

function rulesOf(sheet: CSSStyleSheet): ArrayLike<CSSRule> {
  try {
    return sheet.cssRules;
  } catch {
    // Style sheets of other origins can't be read.
    return [];
  }
}
