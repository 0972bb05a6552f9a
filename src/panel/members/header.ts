import { widget } from '../../component/widgets';
import { isObject, merge, raise } from '../../core/lang';
import type { DovaEvent } from '../../event/DovaEvent';
import { isBeside, type Side } from '../../layout/component/dockAxes';
import type { Header, HeaderOptions } from '../Header';
import type { Panel } from '../Panel';
import type { Rotation, TextAlign } from '../Title';
import type { Tool, ToolOptions } from '../Tool';
import { flushChanges } from './flushChanges';
import { noHandles } from './ghost';

export type HeaderMembers = typeof headerMembers;

type ToolGiven = Tool | Partial<ToolOptions>;

/** The header: when there is one, what it says, and its tools. */
export const headerMembers = {
  getHeader(this: Panel): Header | Partial<HeaderOptions> | false | undefined {
    return this.header;
  },

  /** Adds a tool to the header, or several; the header is made when there is none. */
  addTool(this: Panel, given: ToolGiven | ToolGiven[]): void {
    const { header } = this;
    if (this.destroyed) {
      return;
    }
    const tools = [given].flat().map((tool) => this.ownTool(tool as ToolGiven));
    if (header?.isHeader) {
      for (const tool of tools) {
        header.addTool(tool);
      }
    } else {
      this.tools = [...(this.tools ?? []), ...tools];
    }
    if (this.afterHeaderInit) {
      this.updateHeader();
    }
  },

  ownTool(this: Panel, tool: ToolGiven): ToolGiven {
    if ((tool as Tool).isComponent) {
      tool.toolOwner = this;
      return tool;
    }
    return { ...tool, toolOwner: this };
  },

  /** Called while the tools are made; subclasses add theirs here. */
  addTools(this: Panel): void {},

  /** Puts the tools together that the header will have, in their order. */
  initTools(this: Panel): void {
    const { tools, collapseFirst, header, preventHeader } = this;
    const hasCollapseTool = this.collapsible && !this.hideCollapseTool && header !== false && !preventHeader;
    this.tools = [];
    if (hasCollapseTool) {
      this.updateCollapseTool();
    }
    const collapseTool = hasCollapseTool ? this.collapseTool : undefined;
    if (collapseTool && collapseFirst) {
      this.addTool(collapseTool);
    }
    this.addTool([tools ?? []].flat());
    this.addTools();
    if (this.pinnable) {
      if (!this.initPinnable) {
        raise(`${this.id} can't be pinnable: ${this.$className} lacks the mixin Dova.panel.Pinnable`);
      }
      this.initPinnable();
    }
    if (this.closable) {
      this.addClsWithUI('closable');
      this.addTool({
        type: 'close',
        scope: this,
        handler: closeByHand,
        tooltip: this.closeToolText,
        ...(this.disableCloseToolFocus && { focusable: false }),
        ...(this.isAccordionPanel && { focusable: false, ariaRole: 'presentation' }),
      });
    }
    if (collapseTool && !collapseFirst) {
      this.addTool(collapseTool);
    }
  },

  /** Makes the header if the panel needs one, or shows it again; with `force` in any case. */
  updateHeader(this: Panel, force?: boolean): void {
    const { header } = this;
    if (force || !this.preventHeader) {
      if (header?.isHeader) {
        header.dockToEl = true;
        if (header.ownerCt !== this) {
          // The header was given ready made.
          header.dock = this.headerPosition;
          for (const tool of this.tools ?? []) {
            header.addTool(tool);
          }
          this.tools = header.tools;
          this.addDocked(header, 0);
        }
        header.show();
      } else if (header || (header !== false && (force || this.needsHeader()))) {
        this.header = widget('header', this.getHeaderConfig() as any) as Header;
        this.header.on('click', this.toggleByHeader, this);
        this.tools = this.header.tools;
        this.addDocked(this.header, 0);
      }
    }
    this.updateLabel();
  },

  /** Takes a header away that nothing asks for any more. */
  dropHeader(this: Panel): void {
    if (!this.needsHeader() && !this.initialConfig.header) {
      this.removeDocked(this.header, true);
      this.header = this.collapseTool = this.expandTool = undefined;
      this.tools = [];
      this.updateLabel();
    }
  },

  needsHeader(this: Panel): boolean {
    const { title, glyph, icon, iconCls, tools, collapseTool, collapsible, titleCollapse } = this;
    // A tool of the application's own may show later.
    const hasTool = tools?.some((tool: any) => tool !== collapseTool || !tool.hidden);
    return !!(title || glyph || icon || iconCls || hasTool || (collapsible && !titleCollapse));
  },

  /** What can be used in the header keeps its clicks to itself. */
  toggleByHeader(this: Panel, _header: Header, event: DovaEvent): void {
    if (this.collapsible && this.titleCollapse && !event.getTarget(noHandles, this.el)) {
      this.toggleCollapse();
    }
  },

  getHeaderConfig(this: Panel): Record<string, any> {
    const { headerPosition, frame, header } = this;
    const config: Record<string, any> = {
      title: this.title,
      titleAlign: this.titleAlign,
      vertical: isBeside(headerPosition),
      dock: headerPosition,
      dockToEl: true,
      titleRotation: this.titleRotation,
      iconCls: this.iconCls,
      iconAlign: this.iconAlign,
      icon: this.icon,
      glyph: this.glyph,
      baseCls: `${this.baseCls}-header`,
      tools: this.tools,
      ui: this.ui,
      id: `${this.id}_header`,
      overCls: this.headerOverCls,
      indicateDrag: this.draggable,
      frame: (frame || this.alwaysFramed) && this.frameHeader,
      ignoreParentFrame: frame || this.overlapHeader,
      ignoreBorderManagement: frame || this.ignoreHeaderBorderManagement,
      isAccordionHeader: this.isAccordionPanel,
      owner: this,
      synthetic: true,
    };
    return header ? merge(config, header) : config;
  },

  // ---- What the header says

  updateTitle(this: Panel, title: string | null, old: string | null): void {
    if (!this.isConfiguring) {
      this.changeHeader('title', title);
      this.reExpander?.setTitle(title);
      this.placeholder?.setTitle?.(title);
      this.fireEvent('titlechange', this, title, old);
    }
  },

  updateIcon(this: Panel, icon: string | null, old: string | null): void {
    this.changeIcon('icon', icon, old);
  },

  updateIconCls(this: Panel, iconCls: string | null, old: string | null): void {
    this.changeIcon('iconCls', iconCls, old);
  },

  updateGlyph(this: Panel, glyph: unknown, old: unknown): void {
    this.changeIcon('glyph', glyph, old);
  },

  changeIcon(this: Panel, name: 'icon' | 'iconCls' | 'glyph', value: unknown, old: unknown): void {
    if (!this.isConfiguring) {
      this.changeHeader(name, value);
      this.placeholder?.setConfig?.(name, value);
      this.fireEvent(`${name.toLowerCase()}change`, this, value, old);
    }
  },

  /** Hands an option on to the header, be it made already or still a config. */
  changeHeader(this: Panel, name: string, value: unknown): void {
    const { header } = this;
    if (header?.isHeader) {
      header.setConfig(name, value);
      this.updateLabel();
    } else if (header) {
      const own = (header as Record<string, unknown>)[name];
      const isTitleConfig = name === 'title' && isObject(own);
      this.header = { ...header, [name]: isTitleConfig ? { ...own, text: value as string } : value };
    } else if (this.afterHeaderInit && !this.destroyed) {
      this.updateHeader();
    }
  },

  updateHeaderPosition(this: Panel, position: Side): void {
    this.withHeader((header) => header.setDock(position));
  },

  updateIconAlign(this: Panel, align: Side): void {
    this.withHeader((header) => header.setIconAlign(align));
  },

  updateTitleAlign(this: Panel, align: TextAlign): void {
    this.withHeader((header) => header.setTitleAlign(align));
  },

  updateTitleRotation(this: Panel, rotation: Rotation | 'default'): void {
    this.withHeader((header) => header.setTitleRotation(rotation));
  },

  withHeader(this: Panel, call: (header: Header) => void): void {
    const { header } = this;
    if (header?.isHeader) {
      call(header as Header);
    }
  },
};

function closeByHand(this: Panel): void {
  flushChanges(this);
  this.close();
}
