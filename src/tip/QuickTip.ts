import { define } from '../core/class/define';
import { resumeLayouts, suspendLayouts } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { Format } from '../core/text/Format';
import { fly, getDoc, getDom, idOf } from '../dom/lookups';
import type { Region } from '../dom/Region';
import type { DovaEvent } from '../event/DovaEvent';
import {
  defaultTagConfig,
  type QuickTipRegistration,
  type QuickTipTarget,
  Registrations,
  readAttributes,
  type TagConfig,
  textAttributeOf,
} from './quickTipTargets';
import { ToolTip, type ToolTipEvents, type ToolTipOptions } from './ToolTip';

export interface QuickTipOptions extends ToolTipOptions {
  listeners: Listeners<ToolTipEvents> | null;
  /** Shows the browser's own titles as tips, too. */
  interceptTitles: boolean;
  tagConfig: TagConfig;
  /** What the arrow of each tip points at, if not its element. */
  anchorTarget: any;
}

export interface QuickTip extends Omit<QuickTipOptions, keyof ToolTipOptions> {}

/** One tip for all elements that say in their attributes what it should say, or that are registered with it. */
export class QuickTip extends ToolTip {
  static {
    define(this, 'Dova.tip.QuickTip', {
      alternateClassName: 'Dova.QuickTip',
      wtype: 'quicktip',
      isQuickTip: true,
      // The header is there from the start, and shows for targets with a title.
      config: { title: '&#160;' },
      shrinkWrapDock: true,
      interceptTitles: false,
      tagConfig: defaultTagConfig,
      delegate(this: QuickTip, node: Element) {
        return this.hasTip(node);
      },
    });
  }

  declare readonly isQuickTip: true;
  declare targets: Registrations;
  /** What is said of the element under the pointer. */
  declare activeTarget?: QuickTipTarget | null;
  declare private targetCls?: string | null;

  constructor(options?: Partial<QuickTipOptions>) {
    super(options);
  }

  override initComponent(): void {
    this.targets = new Registrations();
    this.target ??= getDoc();
    super.initComponent();
  }

  setTagConfig(tags: TagConfig): void {
    this.tagConfig = { ...tags, attr: undefined };
  }

  register(...configs: (QuickTipRegistration | QuickTipRegistration[])[]): void {
    this.targets.register(...configs);
  }

  unregister(element: any): void {
    this.targets.unregister(element);
  }

  /** Hides the tip of an element, or keeps it from showing. */
  cancelShow(element: any): void {
    const { dom } = this.currentTarget;
    if (dom && dom === getDom(element)) {
      this.hide();
    }
  }

  // ---- Targets

  private hasTip(node: Element): boolean {
    return (
      node.nodeType === 1 &&
      (this.targets.has(idOf(node)) ||
        !!node.getAttribute(textAttributeOf(this.tagConfig)) ||
        (this.interceptTitles && !!node.getAttribute('title')))
    );
  }

  /** The markup that an element's attributes have for the tip. A title that people would see twice moves there. */
  getTipText(given: any): string | null {
    const node: Element = getDom(given);
    const name = textAttributeOf(this.tagConfig);
    const title = this.interceptTitles && node.getAttribute('title');
    if (title) {
      node.setAttribute(name, Format.htmlEncode(title));
      node.removeAttribute('title');
    }
    return node.getAttribute(name);
  }

  private readTarget(node: Element): QuickTipTarget {
    const registered = this.targets.get(idOf(node));
    if (registered) {
      return registered;
    }
    const target = readAttributes(node, this.tagConfig);
    return { ...target, anchor: super.getSetting('anchor') ?? target.anchor, text: this.getTipText(node) };
  }

  override onTargetOver(event: DovaEvent): void {
    const { target } = event;
    if (target?.nodeType === 1 && target !== document.body && target !== document.documentElement) {
      super.onTargetOver(event);
    }
  }

  override activateTarget(): void {
    this.activeTarget = this.readTarget(this.currentTarget.dom);
    if (this.isVisible()) {
      this.showFromDelay();
    } else {
      this.delayShow();
    }
  }

  /** Whether the current target has lost its tip. */
  targetTextEmpty(): boolean {
    const { dom } = this.currentTarget;
    return !dom || !this.hasTip(dom);
  }

  override showFromDelay(): void {
    const { currentTarget } = this;
    if (this.targetTextEmpty()) {
      this.hide();
      return;
    }
    // What it says may have changed meanwhile.
    this.activeTarget = this.readTarget(currentTarget.dom);
    this.activeTarget.el = currentTarget;
    if (this.isVisible()) {
      this.updateContent();
    }
    super.showFromDelay();
  }

  protected override dropTarget(): void {
    super.dropTarget();
    this.activeTarget = null;
  }

  protected override getSetting<K extends keyof ToolTipOptions>(name: K): ToolTipOptions[K] {
    const own = this.activeTarget?.[name as keyof QuickTipTarget];
    const value = name.endsWith('Delay') ? Number.parseInt(own as string, 10) : own;
    return value == null || Number.isNaN(value) ? super.getSetting(name) : (value as ToolTipOptions[K]);
  }

  // ---- Content

  override beforeShow(): void {
    super.beforeShow();
    this.updateContent();
  }

  /** Says what the active target has to say. */
  updateContent(): void {
    const { activeTarget, header, targetCls } = this;
    if (!activeTarget) {
      return;
    }
    const { text, title, width, cls } = activeTarget;
    suspendLayouts();
    try {
      this.setTitle(title || '&#160;');
      header?.setHidden(!title);
      this.update(text ?? '');
      this.removeCls(targetCls);
      this.addCls(cls);
      this.targetCls = cls;
      this.setWidth(width || null);
    } finally {
      resumeLayouts(true);
    }
  }

  // ---- Its place

  override getAnchorAlign(): string {
    return this.activeTarget?.align || super.getAnchorAlign();
  }

  protected override isAligned(): boolean {
    return !this.trackMouse && !!(this.activeTarget?.align || this.getSetting('anchor'));
  }

  protected override getTargetRegion(): Region {
    const { activeTarget, anchorTarget, currentTarget } = this;
    const pointedAt = this.getSetting('anchor') && (anchorTarget ?? activeTarget?.alignTarget);
    return fly(getDom(pointedAt) ?? currentTarget.dom).getRegion();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    quicktip: { type: QuickTip; options: QuickTipOptions };
  }
}
