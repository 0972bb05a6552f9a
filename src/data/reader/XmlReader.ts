import { define } from '../../core/class/define';
import type { Field } from '../field/Field';
import { type ExtractOptions, type Extractor, Reader } from './Reader';

/** The text at a path of elements such as "address > city", whose last step may be an attribute: "@id". */
function textAt(node: any, path: string): string | undefined {
  const steps = path.split(/\s*>\s*|\s+|\/(?!$)/).filter(Boolean);
  let element = node.documentElement ?? node;
  for (const step of steps) {
    if (step.startsWith('@')) {
      return element.getAttribute(step.slice(1)) ?? undefined;
    }
    const child = [...element.children].find(
      ({ nodeName, localName }) => nodeName === step || localName === step,
    );
    if (!child) {
      return undefined;
    }
    element = child;
  }
  return element.textContent;
}

/** Reads records from elements, whose fields are elements or attributes in them. */
export class XmlReader extends Reader {
  static {
    define(this, 'Dova.data.reader.Xml', {
      alias: 'reader.xml',
      alternateClassName: 'Dova.data.XmlReader',
      type: 'xml',
      config: {
        record: null,
        successProperty: '@success',
        totalProperty: '@total',
        messageProperty: '@message',
      },
    });
  }

  /** A selector of the elements that are records. */
  declare getRecord: () => string | null;

  override getResponseData({ responseXML, responseText }: any): Document | null {
    if (!responseXML && !responseText) {
      return null;
    }
    const document = responseXML ?? new DOMParser().parseFromString(responseText, 'text/xml');
    const fault = document.querySelector('parsererror');
    if (fault) {
      throw new Error(fault.textContent ?? 'No XML');
    }
    return document;
  }

  protected override readValue(data: any, path: any): any {
    return path && data?.nodeType ? textAt(data, path) : undefined;
  }

  override getRoot(data: any): any {
    const root = data?.documentElement ?? data;
    const path = this.getRootProperty() as string;
    return path && root && root.nodeName !== path ? (root.querySelector(path) ?? root) : root;
  }

  override getRows(root: any): any[] {
    const selector = this.getRecord();
    return Array.isArray(root) ? root : [...(selector ? root.querySelectorAll(selector) : root.children)];
  }

  protected override createExtractors(fields: readonly Field[]): Extractor[] {
    return fields.map(({ name, mapping }) => [
      name,
      typeof mapping === 'function' ? mapping : (node) => textAt(node, String(mapping ?? name)),
    ]);
  }

  override extractRecordData(node: any, options: ExtractOptions = {}): Record<string, any> {
    const data: Record<string, any> = {};
    for (const [name, read] of this.extractorsOf(this.modelOf(options))) {
      const text = read(node);
      if (text !== undefined) {
        data[name] = text;
      }
    }
    return data;
  }
}
