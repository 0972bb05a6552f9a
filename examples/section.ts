/** What a file of `sections/` exports. */
export interface Section {
  title: string;
  /** One sentence that says what there is to see or to try. */
  summary: string;
  /** Heading of the menu under which the section stands. */
  group: 'Widgets' | 'Screens' | 'Data' | 'Foundation';
  /** Place within the group; sections without one follow in the order of their titles. */
  order?: number;
  /** Shows the example; what it answers runs when the reader moves on. */
  render(host: HTMLElement): (() => void) | void;
}

/** Fills an element with markup and answers the elements in it by their names. */
export function fill(host: HTMLElement, markup: string): Record<string, any> {
  host.innerHTML = markup;
  const named = [...host.querySelectorAll('[name]')];
  return Object.fromEntries(named.map((element) => [element.getAttribute('name'), element]));
}
