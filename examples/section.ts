/** Headings of the menu, in their order. Those of widgets stand for folders of `src/`. */
export const groups = [
  'Screens',
  'Components and layouts', // component, container, layout, resizer, dd
  'Panels and windows', // panel, window, tip, dashboard
  'Buttons and menus', // button, toolbar, menu, tab
  'Fields', // form, picker, slider
  'Grids', // grid, sparkline
  'Lists and trees', // view, list, tree, selection
  'Data',
  'Foundation',
] as const;

/** What a file of `sections/` exports. */
export interface Section {
  title: string;
  /** One sentence that says what there is to see or to try. */
  summary: string;
  /** Heading of the menu under which the section stands. */
  group: (typeof groups)[number];
  /** Place within the group; sections without one follow in the order of their titles. */
  order?: number;
  /** The code shown below the example, if that isn't the file itself. */
  source?: string;
  /** Shows the example; what it answers runs when the reader moves on. */
  render(host: HTMLElement): (() => void) | void;
}

/** Fills an element with markup and answers the elements in it by their names. */
export function fill(host: HTMLElement, markup: string): Record<string, any> {
  host.innerHTML = markup;
  const named = [...host.querySelectorAll('[name]')];
  return Object.fromEntries(named.map((element) => [element.getAttribute('name'), element]));
}
