import { Component, type ComponentOptions } from '../component/Component';
import { define } from '../core/class/define';

/** Part of a tool bar that people only look at: it is neither disabled nor focused. */
export class ToolbarItem extends Component {
  static {
    define(this, 'Dova.toolbar.Item', { alternateClassName: 'Dova.Toolbar.Item', wtype: 'tbitem' });
  }

  override enable(): this {
    return this;
  }

  override disable(): this {
    return this;
  }

  override focus(): this {
    return this;
  }
}

export interface ToolbarTextOptions extends ComponentOptions {
  /** Markup. */
  text: string;
}

export interface ToolbarText extends Pick<ToolbarTextOptions, 'text'> {}

export class ToolbarText extends ToolbarItem {
  static {
    define(this, 'Dova.toolbar.TextItem', {
      alternateClassName: 'Dova.Toolbar.TextItem',
      wtype: 'tbtext',
      text: '',
      baseCls: 'w-toolbar-text',
      ariaRole: null,
    });
  }

  override beforeRender(): void {
    super.beforeRender();
    if (this.text) {
      this.html = this.text;
    }
  }

  setText(text: string): void {
    this.text = text;
    this.update(text);
  }
}

/** A line between groups of items. */
export class ToolbarSeparator extends ToolbarItem {
  static {
    define(this, 'Dova.toolbar.Separator', {
      alternateClassName: 'Dova.Toolbar.Separator',
      wtype: 'tbseparator',
      baseCls: 'w-toolbar-separator',
      ariaRole: 'separator',
    });
  }
}

/** Takes all free space, and so pushes the items after it to the far end. */
export class ToolbarFill extends Component {
  static {
    define(this, 'Dova.toolbar.Fill', {
      alternateClassName: 'Dova.Toolbar.Fill',
      wtype: 'tbfill',
      ariaRole: 'presentation',
      isFill: true,
      flex: 1,
    });
  }
}

/** A small gap. */
export class ToolbarSpacer extends Component {
  static {
    define(this, 'Dova.toolbar.Spacer', {
      alternateClassName: 'Dova.Toolbar.Spacer',
      wtype: 'tbspacer',
      baseCls: 'w-toolbar-spacer',
      ariaRole: 'presentation',
    });
  }
}

declare module '../component/widgets' {
  interface Widgets {
    tbitem: { type: ToolbarItem; options: ComponentOptions };
    tbtext: { type: ToolbarText; options: ToolbarTextOptions };
    tbseparator: { type: ToolbarSeparator; options: ComponentOptions };
    tbfill: { type: ToolbarFill; options: ComponentOptions };
    tbspacer: { type: ToolbarSpacer; options: ComponentOptions };
  }
}
