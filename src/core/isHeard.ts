import { canonicalEventName } from './lang';
import type { Observable } from './Observable';

/** Whether somebody would hear an event: of this object, or of one that fires it as well. */
export function isHeard(source: Observable, event: string): boolean {
  const name = canonicalEventName(event);
  const { hasListeners, events, bubbling } = source;
  if (!hasListeners[name]) {
    return false;
  }
  // Owners and controllers may listen to all objects of the class.
  const common = Object.hasOwn(source, 'hasListeners') ? Object.getPrototypeOf(hasListeners) : hasListeners;
  return (
    !!common[name] ||
    !!bubbling?.[name] ||
    !!events?.[name]?.list.some(({ fn }) => {
      const { relaysTo, relaysAs } = fn as unknown as { relaysTo?: Observable; relaysAs: string };
      return !relaysTo || isHeard(relaysTo, relaysAs);
    })
  );
}
