export { DirectDomain } from './DirectDomain';
export { DirectEvent, ExceptionEvent, RemotingEvent } from './DirectEvent';
export { DirectManager } from './DirectManager';
export { PollingProvider } from './PollingProvider';
export { JsonProvider, Provider as DirectProvider } from './Provider';
export { RemotingMethod } from './RemotingMethod';
export { RemotingProvider } from './RemotingProvider';
export { Transaction } from './Transaction';
