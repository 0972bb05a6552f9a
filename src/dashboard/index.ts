export type { ViewRecord } from './arrangement';
export { Dashboard, type DashboardEvents, type DashboardOptions } from './Dashboard';
export { DashboardColumn, type DashboardColumnOptions } from './DashboardColumn';
export { type DashboardDragEvent, DashboardDropZone } from './DashboardDropZone';
export { DashboardPanel, type DashboardPanelOptions } from './DashboardPanel';
export { Part, type PartOptions } from './Part';
