export { Application, application } from './Application';
export { BaseController } from './BaseController';
export { type BindDescriptor, Binding, type BindOptions } from './Binding';
export { Controller } from './Controller';
export { EventDomain } from './EventDomain';
export { Mashup } from './Mashup';
export { Profile } from './Profile';
export { ViewController } from './ViewController';
export { ViewModel } from './ViewModel';
