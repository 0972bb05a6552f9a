export { Tab, type TabEvents, type TabOptions } from './Tab';
export { TabBar, type TabBarEvents, type TabBarOptions } from './TabBar';
export { TabPanel, type TabPanelEvents, type TabPanelOptions } from './TabPanel';
