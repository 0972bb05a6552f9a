import { Base } from '../../../core/class/Base';
import { define } from '../../../core/class/define';
import { Factoryable } from '../../../core/class/Factoryable';
import { DomHelper } from '../../../dom/DomHelper';
import type { Box, BoxEntry } from '../Box';

/** How owners are called in class names, by the marks that tell them. */
const ownerTypes: [mark: string, word: string][] = [
  ['isToolbar', 'toolbar'],
  ['isTabBar', 'tab-bar'],
  ['isMenu', 'menu'],
  ['isBreadcrumb', 'breadcrumb'],
];

/** Stands by when a box layout's line is too long; this one only says how many items are hidden. */
export class BoxOverflow extends Base {
  static {
    define(this, 'Dova.layout.container.boxOverflow.None', {
      alternateClassName: 'Dova.layout.boxOverflow.None',
      alias: ['box.overflow.None', 'box.overflow.none'],
      mixins: { factoryable: Factoryable },
      factoryConfig: { type: 'box.overflow', defaultType: 'none' },
      $configPrefixed: false,
      $configStrict: false,
      isBoxOverflowHandler: true,
      type: 'none',
    });
  }

  declare static create: (config: any) => BoxOverflow;

  declare readonly isBoxOverflowHandler: true;
  declare type: string;
  declare layout: Box;
  declare lastHiddenCount?: number;
  declare private controls?: readonly [before?: Record<string, any>, after?: Record<string, any>];
  [option: string]: any;

  override construct(config?: any): void {
    this.initConfig(config);
  }

  /** Shows the handler's controls, and answers the room that they take. */
  handleOverflow(_ownerContext: BoxEntry): { reservedSpace: number } | undefined {
    return undefined;
  }

  /** Called at the start of a run, before the layout takes its items. */
  beforeItems(): void {}
  clearOverflow(_ownerContext: BoxEntry): void {}
  beginLayout(_ownerContext: BoxEntry): void {}
  beginLayoutCycle(_ownerContext: BoxEntry, _firstCycle?: boolean): void {}
  completeLayout(_ownerContext: BoxEntry): void {}
  onRemove(_item: any): void {}
  /** Called when somebody hides an item, or lets it be seen. */
  onAllow(_item: any, _allowed: boolean): void {}

  calculate(ownerContext: BoxEntry): void {
    if (ownerContext.state.boxPlan?.tooNarrow) {
      const { reservedSpace } = this.handleOverflow(ownerContext) ?? {};
      if (reservedSpace) {
        this.layout.publishInnerCtSize(ownerContext, reservedSpace);
      }
    } else {
      this.clearOverflow(ownerContext);
    }
  }

  finishedLayout(_ownerContext: BoxEntry): void {
    const { owner } = this.layout;
    if (owner.hasListeners.overflowchange) {
      const hidden = owner.query('>[hidden]');
      const before = this.lastHiddenCount;
      if (hidden.length !== before) {
        this.lastHiddenCount = hidden.length;
        owner.fireEvent('overflowchange', before, hidden.length, hidden);
      }
    }
  }

  /** Descriptions of controls before and after the line, if the handler has any. */
  getPrefixConfig(): Record<string, any> | undefined {
    return undefined;
  }

  getSuffixConfig(): Record<string, any> | undefined {
    return undefined;
  }

  /** The controls before and after the line, described once: a handler may make components for them. */
  getControls(): readonly [before?: Record<string, any>, after?: Record<string, any>] {
    this.controls ??= [this.getPrefixConfig(), this.getSuffixConfig()];
    return this.controls;
  }

  /** Comes to a line that is rendered already. */
  attach(): void {
    const { innerCt, direction } = this.layout;
    const [before, after] = this.getControls();
    if (before) {
      DomHelper.insertBefore(innerCt, before);
    }
    if (after) {
      DomHelper.insertAfter(innerCt, after);
    }
    innerCt.addCls(this.getOverflowCls(direction));
  }

  override destroy(): void {
    const { innerCt, direction } = this.layout;
    if (innerCt) {
      innerCt.removeCls(this.getOverflowCls(direction));
      for (const control of this.controls ?? []) {
        document.getElementById(control?.id)?.remove();
      }
    }
    super.destroy();
  }

  getItem(item: any): any {
    return this.layout.owner.getComponent(item);
  }

  getOwnerType(owner: any): string {
    return ownerTypes.find(([mark]) => owner[mark])?.[1] ?? owner.wtype;
  }

  getOverflowCls(_direction: string): string {
    return '';
  }

  /** Called when the layout has turned. */
  setVertical(): void {
    const { innerCt, direction, oppositeDirection } = this.layout;
    innerCt.removeCls(this.getOverflowCls(oppositeDirection));
    innerCt.addCls(this.getOverflowCls(direction));
  }
}
