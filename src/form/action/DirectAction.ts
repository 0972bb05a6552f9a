import type { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import { Mixin } from '../../core/class/Mixin';
import { DirectManager, type Stub } from '../../core/direct/DirectManager';
import { raise } from '../../core/lang';
import type { Action } from './Action';
import { Load } from './Load';
import { Submit } from './Submit';

/** Lets an action call a method of the server in place of an address. */
export class DirectAction extends Mixin {
  static {
    define(this, 'Dova.form.action.DirectAction', { mixinId: 'directaction' });
  }

  /** The remote function for a kind of action. */
  resolveMethod(this: Action, type: 'load' | 'submit'): Stub {
    const { api } = this.form;
    const method = DirectManager.resolveApi(api ?? {}, this)[type];
    return method ?? raise(`Cannot resolve Dova Direct API method ${api?.[type]} for ${type} action`);
  }

  /** Calls it with what the action has to give. */
  callMethod(this: Action & DirectAction, type: 'load' | 'submit', given: Record<string, any>): void {
    const { form } = this;
    const method = this.resolveMethod(type);
    const timeout = this.timeout || form.timeout;
    const args = method.directCfg.method.getArgs({
      ...given,
      options: timeout == null ? undefined : { timeout: timeout * 1000 },
      metadata: this.metadata ?? form.metadata,
      callback: this.onComplete,
      scope: this,
    });
    method.apply(window, args);
  }

  /** Takes what the method has answered; nothing when the call has failed. */
  onComplete(this: Action, result?: unknown): void {
    if (result) {
      this.onSuccess(result);
    } else {
      this.onFailure();
    }
  }
}

export interface DirectLoad extends Omit<DirectAction, keyof Base> {}

/** Fetches a form's values by a remote method. */
export class DirectLoad extends Load {
  static {
    define(this, 'Dova.form.action.DirectLoad', {
      alternateClassName: 'Dova.form.Action.DirectLoad',
      alias: 'formaction.directload',
      mixins: { directaction: DirectAction },
      type: 'directload',
    });
  }

  override run(): void {
    const { paramOrder, paramsAsHash } = this.form;
    this.begin();
    this.callMethod('load', { params: this.getParams(), paramOrder, paramsAsHash });
  }

  override processResponse(result: any): any {
    this.result = result;
    return result;
  }
}

export interface DirectSubmit extends Omit<DirectAction, keyof Base> {}

/** Sends a form to a remote method. */
export class DirectSubmit extends Submit {
  static {
    define(this, 'Dova.form.action.DirectSubmit', {
      alternateClassName: 'Dova.form.Action.DirectSubmit',
      alias: 'formaction.directsubmit',
      mixins: { directaction: DirectAction },
      type: 'directsubmit',
    });
  }

  override doSubmit(): void {
    const built = this.buildForm();
    try {
      this.callMethod('submit', { params: built.formEl });
    } finally {
      this.cleanup(built);
    }
  }

  override processResponse(result: any): any {
    this.result = result;
    return result;
  }
}
