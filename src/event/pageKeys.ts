/** True keeps the key from the rules behind this one, and from the page. */
type Rule = (event: KeyboardEvent) => unknown;

const unset: Rule = () => false;

/** Who may take a key before anything in the page gets it, in this order. The module that a rule belongs to sets it. */
export const keyRules = {
  /** What is covered may be under way already: no key runs it again. Escape leads out of it. */
  covered: unset,
  /** Who types in a form that is disabled for a moment means its next field, and no button behind it. */
  disabled: unset,
  /** A text that is being typed answers no question that comes up meanwhile. */
  question: unset,
};

/** Who may take Tab when nothing in the page has, in this order, before the browser does. */
export const tabRules = {
  /** What follows from the entry, such as that the next field can be used, comes before anybody looks for that field. */
  entry: unset,
  /** Who goes on typing below a cover gets to the next field there, not past all of them to what lies behind. */
  covered: unset,
};

function ask(rules: readonly Rule[], event: KeyboardEvent): void {
  if (rules.some((rule) => rule(event))) {
    event.stopPropagation();
  }
}

window.addEventListener('keydown', (event) => ask(Object.values(keyRules), event), true);
// Enter comes as a character, too.
window.addEventListener('keypress', (event) => ask([keyRules.covered], event), true);
window.addEventListener('keydown', (event) => {
  if (event.key === 'Tab' && !event.defaultPrevented) {
    ask(Object.values(tabRules), event);
  }
});
