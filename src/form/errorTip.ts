import { ClassManager } from '../core/class/ClassManager';
import { destroy } from '../core/lang';
import { Dova } from '../core/namespace';
import type { QuickTip, QuickTipOptions } from '../tip/QuickTip';

let tip: QuickTip | null = null;

/** The one tip of the page that shows what is wrong with the field under the pointer. Made on first use. */
export function initErrorTip(): QuickTip | null {
  if (tip && !tip.destroyed) {
    return tip;
  }
  const Tip: typeof QuickTip | undefined = ClassManager.get('Dova.tip.QuickTip');
  if (!Tip) {
    // Without quick tips in the application messages show nowhere else.
    return null;
  }
  const { phone, tablet } = Dova.platformTags;
  tip = new Tip({
    id: 'dova-form-error-tip',
    ui: 'form-invalid',
    ...(phone || tablet ? touchOptions : undefined),
  });
  tip.setTagConfig({ ...tip.tagConfig, attribute: 'errorqtip' });
  return tip;
}

const touchOptions: Partial<QuickTipOptions> = {
  dismissDelay: 0,
  showDelay: 0,
  anchor: 'top',
  showOnTap: true,
  listeners: {
    beforeshow(shown: QuickTip) {
      shown.setMinWidth(shown.activeTarget?.el?.getWidth() ?? null);
    },
  },
};

export function destroyErrorTip(): void {
  tip = destroy(tip);
}

const parser = document.createElement('template');

/** What people read of a message, for places that show no markup. */
export function toPlainText(message: unknown): string {
  const markup = String(message ?? '');
  if (!/[<&]/.test(markup)) {
    return markup;
  }
  // Lines end where the markup ends them.
  parser.innerHTML = markup.replace(/<br[^>]*>|<\/(?:p|li|div)>/gi, '\n$&');
  return (parser.content.textContent ?? '').replace(/\n+/g, '\n').trim();
}
