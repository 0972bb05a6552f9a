export { TabBar, type TabBarOptions } from './Bar';
export { TabPanel, type TabPanelOptions } from './Panel';
export { Tab, type TabOptions } from './Tab';
