export { Ajax, Connection, type HttpRequest, type HttpResponse, type RequestOptions } from './Connection';
