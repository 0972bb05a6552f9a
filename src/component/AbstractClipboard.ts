import { define } from '../core/class/define';
import { isString } from '../core/lang';
import type { ListenerHandle } from '../core/Observable';
import { getActiveElement } from '../dom/elementTabOrder';
import { fly, getDoc } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import type { Component } from './Component';
import { Plugin } from './Plugin';

/** The names of the methods that read and write a format. Without `put` it can't be pasted. */
export interface ClipboardFormat {
  /** Gets the format's name and whether to erase what it reads; answers the data. */
  get: string;
  /** Gets the data and the format's name. */
  put?: string;
}

export interface ClipboardOptions {
  formats: Record<string, ClipboardFormat>;
  /** Formats that the page itself remembers, in which its components can exchange more than text. */
  memory: string | readonly string[] | null;
  /** What is pasted: the first of these formats that the page remembers, or what "system" stands for. */
  source: string | readonly string[];
  /** The format of the text that other programs get and give; null keeps out of their clipboard. */
  system: string | null;
}

export interface AbstractClipboard {
  getFormats(): Record<string, ClipboardFormat>;
  getMemory(): readonly string[] | null;
  setMemory(memory: string | readonly string[] | null): this;
  getSource(): readonly string[] | null;
  setSource(source: string | readonly string[]): this;
  getSystem(): string | null;
  setSystem(system: string | null): this;
}

const toNames = (given: string | readonly string[] | null): readonly string[] | null => {
  const names = [given ?? []].flat() as string[];
  return names.length ? names : null;
};

const withoutReturns = (text: string) => text.replace(/\r\n?/g, '\n');

/** Lets the data of a component be copied, cut and pasted while it has the focus. Subclasses read and write them. */
export class AbstractClipboard extends Plugin {
  static {
    define(this, 'Dova.plugin.AbstractClipboard', {
      cachedConfig: { formats: { text: { get: 'getTextData', put: 'putTextData' } } },
      config: { memory: null, source: 'system', system: 'text' },
      shared: { data: null, text: null, values: null },
    });
  }

  /** What the page remembers: data by their formats, the text that other programs were given, and what it tells of. */
  declare readonly shared: { data: Record<string, unknown> | null; text: string | null; values: unknown };
  declare private clipboardListeners?: ListenerHandle;

  applyMemory(given: string | readonly string[] | null) {
    return toNames(given);
  }

  applySource(given: string | readonly string[] | null) {
    return toNames(given);
  }

  override init(_host: Component): void {
    // Browsers tell the place of the marked text, which needn't be where the focus is.
    this.clipboardListeners = getDoc().on({
      copy: this.onCopy,
      cut: this.onCut,
      paste: this.onPaste,
      scope: this,
      destroyable: true,
    });
  }

  // ---- For subclasses

  /** The element that has to hold the focus. */
  getTarget(host: any): any {
    return host.el;
  }

  /** False leaves the event to others. */
  validateAction(_event: DovaEvent): unknown {
    return true;
  }

  /** What the text of a copy tells of. A component that gets the same text back takes this instead. */
  getValues(): unknown {
    return null;
  }

  /** What a text tells of that a component of the page has copied. */
  getCopiedValues(text: string): unknown {
    return this.shared.text !== null && this.isCurrent(text) ? this.shared.values : null;
  }

  /** The data of one format, or of several as an object: by default of all. Erasing comes last. */
  getData(erase?: boolean, formats: string | Record<string, unknown> = this.getFormats()): any {
    if (isString(formats)) {
      return this.callFormat('get', formats, formats, !!erase);
    }
    const names = Object.keys(formats);
    const data: Record<string, unknown> = {};
    for (const name of names.toReversed()) {
      data[name] = this.getData(erase && name === names[0], name);
    }
    return data;
  }

  private callFormat(way: 'get' | 'put', format: string, ...args: unknown[]): unknown {
    const method = this.getFormats()[format]?.[way];
    return method ? (this as any)[method](...args) : undefined;
  }

  // ---- The events

  private isMeant(event: DovaEvent): boolean {
    const { cmp, disabled } = this;
    const { clipboardData, defaultPrevented } = event.browserEvent;
    const focused = getActiveElement();
    return (
      !!clipboardData &&
      !defaultPrevented &&
      !disabled &&
      cmp.rendered &&
      !!this.getTarget(cmp)?.contains(focused) &&
      !fly(focused, '_clipboard').isInputField() &&
      this.validateAction(event) !== false
    );
  }

  private onCopy(event: DovaEvent): void {
    this.doCutCopy(event, false);
  }

  private onCut(event: DovaEvent): void {
    this.doCutCopy(event, true);
  }

  private doCutCopy(event: DovaEvent, erase: boolean): void {
    const system = this.getSystem();
    const memory = this.getMemory();
    const names = [...new Set([system, ...(memory?.toReversed() ?? [])])].filter((name) => name !== null);
    if (!names.length || !this.isMeant(event)) {
      return;
    }
    const data = this.getData(false, Object.fromEntries(names.map((name) => [name, true])));
    const text = system === null ? null : String(data[system] ?? '');
    this.shared.data = memory && Object.fromEntries(memory.map((name) => [name, data[name]]));
    this.shared.text = text;
    this.shared.values = this.getValues();
    if (text !== null) {
      event.browserEvent.clipboardData.setData('text/plain', text);
      event.preventDefault();
    }
    if (erase) {
      // Only now is everything safe.
      this.getData(true, names[0]);
    }
  }

  private onPaste(event: DovaEvent): void {
    if (!this.isMeant(event)) {
      return;
    }
    const text: string = event.browserEvent.clipboardData.getData('text/plain');
    const remembered = this.getRemembered(text);
    for (const name of this.getSource() ?? []) {
      const format = name === 'system' ? this.getSystem() : name;
      const isKnown = name === 'system' || Object.hasOwn(remembered, name);
      if (format && isKnown && this.getFormats()[format]?.put) {
        event.preventDefault();
        this.callFormat('put', format, name === 'system' ? text : remembered[name], format);
        return;
      }
    }
  }

  /** What the page remembers, unless another program has copied something since. */
  private getRemembered(systemText: string): Record<string, unknown> {
    return (this.isCurrent(systemText) && this.shared.data) || {};
  }

  private isCurrent(systemText: string): boolean {
    const { text } = this.shared;
    return text === null || withoutReturns(text) === withoutReturns(systemText);
  }

  override destroy(): void {
    this.clipboardListeners?.destroy();
    super.destroy();
  }
}
