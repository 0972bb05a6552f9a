import { ComponentDragger } from '../../component/ComponentDragger';
import { widget } from '../../component/widgets';
import { create } from '../../core/class/define';
import { isObject, resumeLayouts, suspendLayouts } from '../../core/lang';
import { registeredNames } from '../../core/registry';
import { DovaElement } from '../../dom/DovaElement';
import type { DovaEvent } from '../../event/DovaEvent';
import type { Header } from '../Header';
import type { Panel, PanelOptions } from '../Panel';
import type { Tool, ToolOptions } from '../Tool';

interface State {
  /** How the element is hidden while the copy isn't shown. */
  elVisMode: number;
}

export type Ghost = typeof ghost & State;

/** What takes presses for itself, so that none of them starts a drag. */
export const noHandles = '.w-tool,.w-btn,.w-tab,.w-form-item,input,textarea,select';

/** Dragging a panel, and the copy that moves in its place. */
export const ghost = {
  initDraggable(this: Panel): void {
    // What floats has no place among others that it could be dropped into.
    if (!this.simpleDrag && !this.floating && registeredNames.has('Dova.panel.DD')) {
      this.dd = create('Dova.panel.DD', this, isObject(this.draggable) ? this.draggable : undefined);
    } else {
      this.initSimpleDraggable();
    }
  },

  /** Lets people move the panel by its header. */
  initSimpleDraggable(this: Panel): void {
    const options: Record<string, any> = isObject(this.draggable) ? (this.draggable as object) : {};
    if (!this.header && !options.delegate) {
      this.updateHeader(true);
    }
    const { header, constrain, constrainHeader } = this;
    if (!header && !options.delegate) {
      return;
    }
    this.dd = new ComponentDragger(this, {
      el: this.el,
      delegate: header?.el,
      onBeforeStart: (event: DovaEvent) => !event.getTarget(noHandles),
      ...options,
      ...(constrain || constrainHeader
        ? {
            constrain,
            constrainDelegate: constrainHeader,
            constrainTo: this.constrainTo ?? this.container,
          }
        : {}),
    });
    this.relayEvents(this.dd, ['dragstart', 'drag', 'dragend']);
  },

  /** Hides what floats for the panel while it moves: menus, pickers, tips. */
  beginDrag(this: Panel): void {
    this.floatingDescendants?.hide();
  },

  endDrag(this: Panel): void {
    this.floatingDescendants?.show();
  },

  /** Options of the copy. */
  createGhost(this: Panel, cls?: string): Partial<PanelOptions> & Record<string, any> {
    const { frame, alwaysFramed, header, ui, baseCls } = this;
    const isFramed = !!frame && !alwaysFramed;
    return {
      wtype: 'panel',
      hidden: false,
      header: header ? { titleAlign: header.titleAlign } : false,
      ui: isFramed ? ui.replace(/-framed$/, '') : ui,
      id: `${this.id}-ghost`,
      renderTo: document.body,
      resizable: false,
      draggable: false,
      closable: false,
      focusable: false,
      floating: true,
      alignOnScroll: false,
      shadow: false,
      frame: isFramed,
      shim: this.shim,
      alwaysFramed,
      overlapHeader: this.overlapHeader,
      headerPosition: this.headerPosition,
      titleRotation: this.titleRotation,
      baseCls,
      getRefOwner: () => this.getRefOwner(),
      cls: [`${baseCls}-ghost`, cls].filter(Boolean).join(' '),
    };
  },

  /** Shows a light copy of the panel in its place, and answers it. */
  ghost(this: Panel, cls?: string): Panel {
    let copy = this.ghostPanel;
    if (copy) {
      copy.el.show();
    } else {
      copy = widget(this.createGhost(cls) as { wtype: string }) as Panel;
      this.ghostPanel = copy;
      copy.el.dom.removeAttribute('tabindex');
      // People click twice on what makes the panel grow: that mustn't take the focus out of it.
      copy.el.on('mousedown', (event: DovaEvent) => event.preventDefault());
    }
    copy.setHiddenState(false);
    copy.floatParent = this.floatParent;
    if (this.header && !this.preventHeader) {
      this.copyHeader(copy.header);
    }
    copy.setPagePosition(this.getXY());
    copy.setSize(this.getWidth(), this.getHeight());
    const { el } = this;
    this.elVisMode = el.getVisibilityMode();
    el.setVisibilityMode(DovaElement.CLIP);
    el.hide();
    return copy;
  },

  copyHeader(this: Panel, copy: Header): void {
    const { header } = this;
    const { icon, iconCls, glyph } = header.getTitle();
    suspendLayouts();
    try {
      for (const tool of copy.getTools()) {
        copy.remove(tool);
      }
      copy.setTitlePosition(0);
      for (const tool of this.ghostTools()) {
        copy.addTool(tool);
      }
      copy.setTitle(this.title ?? '');
      copy.setTitlePosition(header.titlePosition);
      copy.setConfig({ icon, iconCls, glyph });
      copy.addCls('w-header-ghost');
    } finally {
      resumeLayouts(true);
    }
  },

  ghostTools(this: Panel): Partial<ToolOptions>[] {
    const tools: Partial<ToolOptions>[] = this.header
      .getTools()
      .filter(({ hidden }: Tool) => !hidden)
      .map(({ type, iconCls, glyph, tooltip }: Tool) => ({ type, iconCls, glyph, tooltip }));
    return tools.length ? tools : [{ type: 'placeholder' }];
  },

  /** Ends what `ghost` has begun: the panel comes back where its copy stands, unless told otherwise. */
  unghost(this: Panel, show?: boolean, matchPosition?: boolean, focus?: boolean): void {
    const { ghostPanel, el } = this;
    if (!ghostPanel) {
      return;
    }
    el.show();
    el.setVisibilityMode(this.elVisMode);
    if (show === false) {
      el.hide();
    } else if (matchPosition !== false) {
      this.setPagePosition(ghostPanel.getXY());
    }
    ghostPanel.el.hide();
    ghostPanel.setHiddenState(true);
    if (focus) {
      this.focus();
    }
  },
};
