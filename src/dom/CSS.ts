import { utility } from '../core/registry';

/** By their ids. */
const ownSheets = new Map<string, CSSStyleSheet>();

/** Style sheets made at run time. No element holds them: the page's policy may forbid styles in markup. */
export const StyleSheets = utility('Dova.util.CSS', {
  /** Adds a style sheet to the page; one with the same id makes way. */
  createStyleSheet(text: string, id?: string): CSSStyleSheet {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(text);
    if (id) {
      StyleSheets.removeStyleSheet(id);
      ownSheets.set(id, sheet);
    }
    document.adoptedStyleSheets.push(sheet);
    return sheet;
  },

  removeStyleSheet(id: string): void {
    const sheet = ownSheets.get(id);
    ownSheets.delete(id);
    document.adoptedStyleSheets = document.adoptedStyleSheets.filter((each) => each !== sheet);
  },

  createRule(sheet: CSSStyleSheet, selector: string, declarations: string): CSSRule {
    const index = sheet.insertRule(`${selector}{${declarations}}`, sheet.cssRules.length);
    return sheet.cssRules[index] as CSSRule;
  },

  /** Removes the rules with a selector from the page's own style sheets. */
  deleteRule(selector: string): void {
    for (const sheet of [...document.styleSheets, ...document.adoptedStyleSheets]) {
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
