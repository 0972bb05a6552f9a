/*
 * Rendering writes an empty div, and afterRender hands its id to swfobject, which puts the movie
 * in its place. The outcome comes back through swfCallback, which runs the onSuccess or onFailure
 * hook before it fires the event.
 */
import { Component, type ComponentOptions } from '../component/Component';
import { define } from '../core/class/define';
import { XTemplate } from '../core/text/XTemplate';

export interface FlashOptions extends ComponentOptions {
  url: string;
  flashVersion: string;
  flashVars: Record<string, any>;
  flashParams: Record<string, any>;
  flashAttributes: Record<string, any>;
  backgroundColor: string;
  wmode: string;
  swfId: string;
  swfWidth: number | string;
  swfHeight: number | string;
  /** Offers to install a newer player. */
  expressInstall: boolean;
}

export interface FlashComponent extends Omit<FlashOptions, keyof ComponentOptions | 'url' | 'swfId'> {}

/** Embeds a movie through a library that the page loads; without it, or without a player, "failure" fires. */
export class FlashComponent extends Component {
  static {
    define(this, 'Dova.flash.Component', {
      alternateClassName: 'Dova.FlashComponent',
      wtype: 'flash',
      flashVersion: '9.0.115',
      backgroundColor: '#ffffff',
      wmode: 'opaque',
      swfWidth: '100%',
      swfHeight: '100%',
      expressInstall: false,
      renderTpl: new XTemplate('<div id="{swfId:htmlEncode}" role="application"></div>'),
      statics: { EXPRESS_INSTALL_URL: 'expressInstall.swf' },
    });
  }

  declare url?: string;
  declare swfId?: string;
  /** The movie's element. */
  declare swf?: HTMLElement | null;

  override beforeRender(): void {
    // The id must be in the template's data before the markup is written, or embedSWF would find
    // no element by it.
    this.renderData.swfId = this.getSwfId();
    super.beforeRender();
  }

  override afterRender(): void {
    super.afterRender();
    const { swfobject } = window as any;
    if (!swfobject) {
      // This fires "failure" while still rendering, so a listener added afterwards misses it.
      this.swfCallback({ success: false });
      return;
    }
    const { backgroundColor, wmode, flashVars, flashParams, flashAttributes } = this;
    // Later spreads win: with flashParams of { wmode: 'transparent' }, the component's own
    // 'opaque' is replaced.
    swfobject.embedSWF(
      this.url,
      this.getSwfId(),
      this.swfWidth,
      this.swfHeight,
      this.flashVersion,
      this.expressInstall ? (this.self as any).EXPRESS_INSTALL_URL : undefined,
      { allowedDomain: location.hostname, ...flashVars },
      { allowScriptAccess: 'always', bgcolor: backgroundColor, wmode, ...flashParams },
      flashAttributes,
      this.swfCallback.bind(this),
    );
  }

  swfCallback({ success, ref }: { success: boolean; ref?: HTMLElement }): void {
    if (success) {
      this.swf = ref;
      this.onSuccess();
      this.fireEvent('success', this);
    } else {
      this.onFailure();
      this.fireEvent('failure', this);
    }
  }

  getSwfId(): string {
    // Made once and kept, since the template, embedSWF and removeSWF must name the same element. A
    // given id stays; otherwise an AUTO_ID of 41 becomes 42 and gives "dovaswf42".
    this.swfId ??= `dovaswf${++Component.AUTO_ID}`;
    return this.swfId;
  }

  onSuccess(): void {
    // With "inherit" rather than "visible", the movie stays hidden inside a hidden parent.
    (this.swf as HTMLElement).style.visibility = 'inherit';
  }

  onFailure(): void {}

  override doDestroy(): void {
    // Set only on success, so the library isn't called here when it was absent.
    if (this.swf) {
      (window as any).swfobject.removeSWF(this.getSwfId());
      this.swf = null;
    }
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    flash: { type: FlashComponent; options: FlashOptions };
  }
}
