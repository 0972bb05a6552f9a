import { define } from '../../core/class/define';
import type { DataRequest } from '../operation/DataRequest';
import { Writer } from './Writer';

const references: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
const escapeText = (value: unknown) => String(value).replace(/[&<>]/g, (each) => references[each] as string);
const escapeAttribute = (value: unknown) =>
  String(value).replace(/[&<>"]/g, (each) => references[each] as string);

/** The names in a path such as "items > item". */
const tokensOf = (path: string): string[] => path.match(/[^>\s]+/g) ?? [];

/** Sends records as one XML document. */
export class XmlWriter extends Writer {
  static {
    define(this, 'Dova.data.writer.Xml', {
      alias: 'writer.xml',
      alternateClassName: 'Dova.data.XmlWriter',
      type: 'xml',
      config: { documentRoot: 'xmlData', defaultDocumentRoot: 'xmlData', header: '', record: 'record' },
    });
  }

  /** The element around everything, if there is to be one. */
  declare getDocumentRoot: () => string | null;
  /** The one that is there anyway when there would be more than one outermost element, or none. */
  declare getDefaultDocumentRoot: () => string;
  declare getHeader: () => string;
  /** Names of the elements around each record, and of the record's own. */
  declare getRecord: () => string;

  override writeRecords(request: DataRequest, given: any[]): DataRequest {
    const records = this.transformData(given, request);
    const wrappers = tokensOf(this.getRecord());
    const name = wrappers.pop() as string;
    const needsRoot = records.length !== 1 && !wrappers.length;
    const root = this.getDocumentRoot() || (needsRoot ? this.getDefaultDocumentRoot() : null);
    const outer = root ? [root, ...wrappers] : wrappers;
    const out = [this.getHeader() || '', ...outer.map((each) => `<${each}>`)];
    for (const data of records) {
      this.objectToElement(name, data, out);
    }
    out.push(...outer.reverse().map((each) => `</${each}>`));
    return request.setXmlData(out.join(''));
  }

  /**
   * Appends an element for a data object. Keys that start with "@" become attributes, those that are paths elements
   * inside others, and lists one element for each entry.
   */
  objectToElement(name: string, data: Record<string, any> | null, out: string[] = []): string[] {
    const attributes: string[] = [];
    const children: string[] = [];
    const paths: Record<string, any> = Object.create(null);
    const addChild = (key: string, value: any) => {
      if (Array.isArray(value)) {
        for (const each of value) {
          addChild(key, each);
        }
      } else if (typeof value === 'object') {
        this.objectToElement(key, value, children);
      } else {
        children.push(`<${key}>${escapeText(value)}</${key}>`);
      }
    };
    for (const key of Object.keys(data ?? {})) {
      const value = (data as Record<string, any>)[key];
      const tokens = tokensOf(key);
      if (key.startsWith('@')) {
        attributes.push(` ${key.slice(1)}="${escapeAttribute(value)}"`);
      } else if (tokens.length > 1) {
        const last = tokens.pop() as string;
        const inner = tokens.reduce((target, token) => {
          target[token] ??= Object.create(null);
          return target[token];
        }, paths);
        inner[last] = value;
      } else {
        addChild(key, value);
      }
    }
    for (const key of Object.keys(paths)) {
      this.objectToElement(key, paths[key], children);
    }
    out.push(`<${name}${attributes.join('')}>`, ...children, `</${name}>`);
    return out;
  }
}
