import { application, LocalStorageProvider, StateManager } from '../../src';
import { desk } from './desk';

// What people arrange is kept from one visit to the next.
StateManager.setProvider(new LocalStorageProvider({ prefix: 'desk-' }));

application({
  name: 'Desk',
  mainView: desk,
  launch: () => document.querySelector('.loading')?.remove(),
});
