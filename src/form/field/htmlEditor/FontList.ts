import { Component, type ComponentOptions } from '../../../component/Component';
import { define } from '../../../core/class/define';
import { markup } from '../../../core/text/markup';
import { XTemplate } from '../../../core/text/XTemplate';
import type { DovaElement } from '../../../dom/DovaElement';
import type { HtmlEditor } from '../HtmlEditor';

export interface FontListOptions extends ComponentOptions {
  editor: HtmlEditor;
}

export interface FontList extends Pick<FontListOptions, 'editor'> {}

/** The fonts that an editor offers. A second one stands in the menu of a tool bar that has no room for the first. */
export class FontList extends Component {
  static {
    define(this, 'Dova.form.field.htmlEditor.FontList', {
      wtype: 'htmleditorfonts',
      childEls: ['selectEl'],
      maskOnDisable: false,
      renderTpl: new XTemplate({
        fn(out: string[], { id, $comp }: any) {
          const { fontText } = $comp.editor;
          out.push(
            markup`<select id="${id}-selectEl" data-ref="selectEl" class="w-font-select" aria-label="${fontText}"></select>`,
          );
        },
      }),
    });
  }

  declare selectEl: DovaElement;

  override afterRender(): void {
    super.afterRender();
    this.selectEl.on('change', this.onFontChange, this);
    this.fill();
  }

  /** Lists the fonts; again once the editor knows its own. The same one is chosen as in the tool bar. */
  fill(): void {
    const { editor, selectEl } = this;
    const chosen: string | undefined = editor.fontSelect?.dom.value;
    const options = editor.getFonts().map((name) => {
      const family = name.toLowerCase();
      // That of the user's system has a name for style sheets only.
      const option = new Option(family === 'system-ui' ? 'System' : name, family);
      option.style.fontFamily = family;
      return option;
    });
    selectEl.dom.replaceChildren(...options);
    this.showFont(chosen || editor.defaultFont);
  }

  showFont(name: string | null): void {
    if (name && this.selectEl) {
      this.selectEl.dom.value = name.toLowerCase();
    }
  }

  private onFontChange(): void {
    this.editor.relayCmd('fontName', this.selectEl.dom.value);
  }

  override onDisable(): void {
    super.onDisable();
    this.selectEl.dom.disabled = true;
  }

  override onEnable(): void {
    super.onEnable();
    this.selectEl.dom.disabled = false;
  }
}

declare module '../../../component/widgets' {
  interface Widgets {
    htmleditorfonts: { type: FontList; options: FontListOptions };
  }
}
