export { History } from './History';
export { Route } from './Route';
export { Queue, Router } from './Router';
