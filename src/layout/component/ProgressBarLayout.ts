import type { ProgressBar } from '../../container/ProgressBar';
import { define } from '../../core/class/define';
import type { ContextEntry } from '../ContextEntry';
import { AutoComponentLayout } from './AutoComponentLayout';

/** What the layout notes of its owner. */
interface ProgressBarEntry extends ContextEntry {
  textEls: ContextEntry[];
}

/** Keeps the texts of a progress bar as wide as the bar, so that the one inside it lies over the one behind. */
export class ProgressBarLayout extends AutoComponentLayout {
  static {
    define(this, 'Dova.layout.component.ProgressBar', { alias: 'layout.progressbar', type: 'progressbar' });
  }
  declare owner: ProgressBar;

  override beginLayout(ownerContext: ProgressBarEntry): void {
    super.beginLayout(ownerContext);
    const { textEl } = this.owner;
    const elements: any[] = textEl?.isComposite ? [...textEl.elements] : textEl ? [textEl] : [];
    ownerContext.textEls = elements.map((element) => ownerContext.getEl(element)!);
  }

  override calculate(ownerContext: ProgressBarEntry): void {
    super.calculate(ownerContext);
    const width = ownerContext.getProp('width');
    if (width === undefined) {
      this.done = false;
      return;
    }
    const inner = width - ownerContext.getBorderInfo().width;
    for (const entry of ownerContext.textEls) {
      entry.setWidth(inner);
    }
  }
}
