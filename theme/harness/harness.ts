// Renders each component of a manifest in every look, and marks what a tool for pictures of them shall take. A page
// loads it after the framework and the theme's script; manifests come after it.
import type { DovaRoot } from '../../src/core/namespace';

declare const Dova: DovaRoot;

/** One component of the manifest. Shortcuts have the same keys, and win over those of the entry. */
export interface Entry {
  /** Type key or alias, such as "grid" or "widget.grid". */
  wtype?: string;
  config?: Record<string, any>;
  /** Has the entry shown once for each shortcut of its type, in whose texts "{ui}" stands for this. */
  ui?: string;
  /** Selector of the element to mark, in place of the component's own. */
  delegate?: string;
  /** Renders the component itself. */
  setup?: (component: any, container: any) => void;
  /** Shows it as under the pointer. */
  over?: boolean;
}

type Texts = Record<string, unknown>;

const patience = 10_000;

/** Gradients for one kind of browsers, which the tool can't draw. */
const prefixedGradient = /background(?:-image)?: ?-webkit-linear-gradient.*?;/g;

/** Shared with the theme's script, which has put its name there. */
Dova.theme ??= {};
const theme: typeof members = Dova.theme;

const members = {
  _manifest: [] as Entry[],
  _shortcuts: {} as Record<string, Entry[]>,
  currentWidget: null as any,
  generateStart: undefined as number | undefined,

  // ---- The manifest

  addManifest(...given: (Entry | Entry[])[]): void {
    for (const entry of given.flat()) {
      theme._manifest.push(entry);
      if (entry.wtype) {
        theme.doRequire(entry.wtype);
      }
    }
  },

  /** Adds lists of shortcuts by type key or alias. */
  addShortcuts(given: Record<string, Entry[]>): void {
    for (const [name, shortcuts] of Object.entries(given)) {
      const alias = theme.addWidget(name);
      for (const { wtype } of [{ wtype: alias }, ...shortcuts]) {
        if (wtype) {
          theme.doRequire(wtype);
        }
      }
      theme._shortcuts[alias] ??= [];
      theme._shortcuts[alias].push(...shortcuts);
    }
  },

  addPrefix(prefix: string, text: string): string {
    return !text || (text.length > prefix.length && text.startsWith(prefix)) ? text : prefix + text;
  },

  addWidget(text: string): string {
    return theme.addPrefix('widget.', text);
  },

  doRequire(type: string): void {
    Dova.require(type.startsWith('widget.') ? type : `widget.${type}`);
  },

  // ---- An entry with a shortcut

  /** Copies members, and puts texts in the place of their names in braces. */
  copyProps(target: Record<string, any> | null | undefined, source: object = {}, texts: Texts = {}): any {
    const copy: Record<string, any> = target ?? {};
    for (const [key, value] of Object.entries(source)) {
      copy[key] =
        typeof value === 'string'
          ? Object.entries(texts).reduce(
              (text, [name, replacement]) => text.replaceAll(`{${name}}`, () => String(replacement)),
              value,
            )
          : value;
    }
    return copy;
  },

  applyShortcut(entry: Entry, shortcut?: Entry): Entry {
    const { ui } = entry;
    const config = theme.copyProps(null, entry.config);
    const merged: Entry = theme.copyProps(null, entry);
    if (ui) {
      config.ui ??= ui;
    }
    if (shortcut) {
      const texts = ui ? { ui } : {};
      theme.copyProps(merged, shortcut, texts);
      theme.copyProps(config, shortcut.config, texts);
    }
    merged.wtype = theme.addWidget(merged.wtype ?? '');
    merged.config = config;
    return merged;
  },

  // ---- Rendering

  renderWidget(entry: Entry, shortcut?: Entry): void {
    const { wtype, config, delegate, setup, over } = theme.applyShortcut(entry, shortcut);
    const component = Dova.create(wtype as string, config);
    const container = Dova.getBody().createChild({ cls: 'widget-container' });
    theme.currentWidget = component;
    if (component.floating === true) {
      component.floating = { shadow: false };
    }
    if (component.floating) {
      component.focusOnToFront = false;
    }
    if (setup) {
      setup.call(component, component, container);
    } else {
      component.render(container);
      if (component.floating) {
        component.showAt(0, 0);
        container.setHeight(component.getHeight());
      }
    }
    const marked = delegate ? component.el.down(delegate) : component.el;
    if (marked) {
      marked.addCls('w-slicer-target');
    } else {
      console.warn(`Nothing in ${component.id} matches "${delegate}"`);
    }
    if (over) {
      component.addOverCls();
    }
    if (marked && config?.parentCls) {
      marked.parent().addCls(config.parentCls);
    }
    theme.currentWidget = null;
  },

  render(): void {
    console.log('rendering widgets...');
    for (const entry of theme._manifest) {
      const shortcuts = entry.ui && theme._shortcuts[theme.addWidget(entry.wtype ?? '')];
      for (const shortcut of shortcuts || [undefined]) {
        theme.renderWidget(entry, shortcut);
      }
    }
  },

  run(): void {
    const { Context } = Dova.layout;
    if (Context) {
      Dova.override(Context, {
        run(this: any) {
          const complete = this.callParent();
          if (complete === false && theme.currentWidget) {
            Dova.raise(`Layout run failed: ${theme.currentWidget.id}`);
          }
          return complete;
        },
      });
    }
    console.log('loading widget definitions...');
    theme.render();
    theme.generateSlicerManifest();
  },

  // ---- The tool for pictures

  /** Calls the function of this name that the tool puts into the page, as soon as it is there. */
  generateSlicerManifest(): void {
    const now = Date.now();
    theme.generateStart ??= now;
    const { generateSlicerManifest: handOver } = window as any;
    if (handOver) {
      handOver();
    } else if (now - theme.generateStart < patience) {
      Dova.defer(theme.generateSlicerManifest, 100);
    }
  },

  setData(element: any, data?: object | null): void {
    const text = JSON.stringify(data ?? {});
    if (text !== '{}') {
      element.set({ 'data-slicer': text });
    }
  },

  /** Puts a style sheet into the page as text. One that can't be had is reported, and the page stays as it is. */
  async loadCss(address: string, call: () => void): Promise<void> {
    const response = await fetch(address);
    if (!response.ok) {
      console.error(`No style sheet at ${address}: ${response.status}`);
      return;
    }
    const style = document.createElement('style');
    style.type = 'text/css';
    style.textContent = (await response.text()).replace(prefixedGradient, '');
    document.head.append(style);
    call();
  },
};

Dova.slicer = true;
Dova.require('Dova.layout.Context');
Object.assign(theme, members);
console.log('registering ready listener...');
Dova.onReady(theme.run, theme);
