import '../../marlin/overrides';
import type { DovaRoot } from '../../../src/core/namespace';

declare const Dova: DovaRoot;

Dova.theme.is.Osprey = true;
Dova.theme.name = 'Osprey';

const defaults = {
  'resizer.Splitter': { size: 10 },
  'toolbar.Paging': { inputItemWidth: 50 },
  'grid.column.RowNumberer': { width: 32 },
  'grid.plugin.RowExpander': { headerWidth: 32 },
  'selection.CheckboxModel': { headerWidth: 32 },
  'grid.selection.SpreadsheetModel': { checkboxHeaderWidth: 32 },
  'picker.Date': { footerButtonUI: 'default-toolbar' },
  'picker.Month': {
    footerButtonUI: 'default-toolbar',
    /** The style sheet leaves the names of months room enough. */
    calculateMonthMargin() {},
  },
};

for (const [name, members] of Object.entries(defaults)) {
  Dova.define(`Dova.theme.osprey.${name}`, { override: `Dova.${name}`, ...members });
}
