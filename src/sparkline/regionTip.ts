import type { DovaEvent } from '../event/DovaEvent';
import { ToolTip } from '../tip/ToolTip';
import type { Sparkline } from './Sparkline';

let tip: ToolTip | undefined;
let text = '';

/** The one tip of all charts, made when the first needs it. */
export function getTip(): ToolTip {
  if (!tip || tip.destroyed) {
    tip = new ToolTip({ id: 'sparklines-tooltip', showDelay: 0, dismissDelay: 0, hideDelay: 400 });
  }
  return tip;
}

const isShownBy = (chart: Sparkline) => !!tip && !tip.destroyed && tip.target === chart.element;

export function showTip(chart: Sparkline, html: string, event: DovaEvent): void {
  const shown = getTip();
  if (html === text && isShownBy(chart) && shown.isVisible()) {
    return;
  }
  text = html;
  shown.target = chart.element;
  shown.triggerEvent = event;
  shown.setHtml(html);
  shown.onTargetOver(event);
}

/** Hides the tip if it is this chart's. */
export function hideTip(chart: Sparkline): void {
  if (tip && isShownBy(chart)) {
    tip.target = null;
    tip.hide();
  }
}
