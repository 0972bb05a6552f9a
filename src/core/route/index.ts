export { History } from './History';
export { Route, type RouteAction } from './Route';
export { Queue, Router } from './Router';
