import { registerName } from '../../core/registry';
import type { DomPublisher } from './DomPublisher';

/** The publishers, by their type and by the events they publish. */
export const Publisher = {
  publishers: {} as Record<string, DomPublisher>,
  publishersByEvent: Object.create(null) as Record<string, DomPublisher>,
};

registerName('Dova.event.publisher.Publisher', Publisher);
