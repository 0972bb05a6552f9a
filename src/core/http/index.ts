export { Ajax, Connection } from './Connection';
