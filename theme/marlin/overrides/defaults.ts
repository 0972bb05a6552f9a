import type { DovaRoot } from '../../../src/core/namespace';

declare const Dova: DovaRoot;

/** What widgets of this theme begin with. An option given to an instance wins. */
const defaults = {
  'resizer.Splitter': { size: 8 },
  'toolbar.Toolbar': { usePlainButtons: false, border: false },
  'toolbar.Paging': { defaultButtonUI: 'plain-toolbar', inputItemWidth: 40 },
  'container.ButtonGroup': { usePlainButtons: false },
  'picker.Month': { measureMaxHeight: 36 },
  'form.field.HtmlEditor': { defaultButtonUI: 'plain-toolbar' },
  'grid.RowEditor': { buttonUI: 'default-toolbar' },
  'grid.column.RowNumberer': { width: 25 },
  'menu.Menu': { showSeparator: false },
  'menu.Separator': { border: true },
};

for (const [name, members] of Object.entries(defaults)) {
  Dova.define(`Dova.theme.marlin.${name}`, { override: `Dova.${name}`, ...members });
}
