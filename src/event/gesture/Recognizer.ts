import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import type { DovaEvent } from '../DovaEvent';

type OnRecognized = (name: string, event: DovaEvent, info?: Record<string, unknown>) => void;

export type RecognizerStep =
  'onStart' | 'onTouchStart' | 'onTouchMove' | 'onTouchEnd' | 'onTouchCancel' | 'onEnd';

/** Watches pointers for one kind of gesture. A step that answers false ends the watch until all pointers are up. */
export class Recognizer extends Base {
  static {
    define(this, 'Dova.event.gesture.Recognizer', {
      $configPrefixed: false,
      priority: 0,
      handledEvents: [],
      isActive: false,
    });
  }

  /** Lower ones see each step first. */
  declare priority: number;
  declare handledEvents: readonly string[];
  declare isActive: boolean;
  declare private onRecognized: OnRecognized;
  declare private callbackScope: unknown;

  setOnRecognized(onRecognized: OnRecognized): void {
    this.onRecognized = onRecognized;
  }

  setCallbackScope(scope: unknown): void {
    this.callbackScope = scope;
  }

  fire(name: string, event: DovaEvent, info?: Record<string, unknown>): void {
    this.onRecognized.call(this.callbackScope, name, event, info);
  }

  /** Gives the sequence up; the reason is for those who debug. */
  fail(_reason: string): false {
    return false;
  }

  /** Forgets what was seen. */
  reset(): void {}

  onStart(_event: DovaEvent): unknown {
    return undefined;
  }

  onTouchStart(_event: DovaEvent): unknown {
    return undefined;
  }

  onTouchMove(_event: DovaEvent): unknown {
    return undefined;
  }

  onTouchEnd(_event: DovaEvent): unknown {
    return undefined;
  }

  onTouchCancel(_event: DovaEvent): unknown {
    this.reset();
    return false;
  }

  onEnd(_event: DovaEvent): unknown {
    return undefined;
  }
}
