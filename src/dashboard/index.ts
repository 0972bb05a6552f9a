export type { ViewRecord } from './arrangement';
export { DashboardColumn, type DashboardColumnOptions } from './Column';
export { Dashboard, type DashboardEvents, type DashboardOptions } from './Dashboard';
export { DashboardPanel, type DashboardPanelOptions } from './DashboardPanel';
export { type DashboardDragEvent, DashboardDropZone } from './DropZone';
export { Part, type PartOptions } from './Part';
