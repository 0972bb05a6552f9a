import { define } from '../class/define';
import { Mixin } from '../class/Mixin';
import type { AnyClass } from '../class/types';
import { Loader } from '../Loader';

/** Holds a class back until the outside scripts it names have been loaded. */
function waitForScripts(cls: AnyClass): void {
  const members = cls.prototype;
  if (!Object.hasOwn(members, 'requiredScripts')) {
    return;
  }
  const { requiredScripts } = members;
  delete members.requiredScripts;
  const { onCreated } = cls;
  cls.onCreated = (...args: unknown[]) => {
    Loader.loadScripts({
      url: requiredScripts,
      cache: true,
      onLoad() {
        cls.onCreated = onCreated;
        onCreated.apply(cls, args);
      },
    });
  };
}

/** For classes that stand on scripts of others, listed in their `requiredScripts`. */
export class Mashup extends Mixin {
  static {
    define(this, 'Dova.mixin.Mashup', {
      mixinConfig: { id: 'mashup', extended: (_host, subclass) => waitForScripts(subclass) },
    });
  }

  static onClassMixedIn(host: AnyClass): void {
    waitForScripts(host);
  }
}
