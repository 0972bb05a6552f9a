/*
 * Turns `TablePanel`, which supplies all the behaviour, into a concrete grid by registering class
 * names and defaults, among them the `viewType` that the base leaves null.
 */
import { define } from '../../core/class/define';
import { TablePanel, type TablePanelOptions } from './TablePanel';

export interface GridPanelOptions extends TablePanelOptions {}

/** A table of records. */
export class GridPanel extends TablePanel {
  static {
    define(this, 'Dova.grid.Panel', {
      alternateClassName: ['Dova.list.ListView', 'Dova.ListView', 'Dova.grid.GridPanel'],
      wtype: ['gridpanel', 'grid'],
      viewType: 'tableview',
      ariaRole: 'grid',
      lockable: false,
      rowLines: true,
    });
  }

  constructor(options?: Partial<GridPanelOptions>) {
    super(options);
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    grid: { type: GridPanel; options: GridPanelOptions };
    /**
     * Refers to the `grid` entry so that both `wtype` names keep the same types.
     */
    gridpanel: Widgets['grid'];
  }
}
