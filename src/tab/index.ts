export { Tab, type TabOptions } from './Tab';
export { TabBar, type TabBarOptions } from './TabBar';
export { TabPanel, type TabPanelOptions } from './TabPanel';
