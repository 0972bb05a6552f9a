import { define } from '../core/class/define';
import { Dova } from '../core/namespace';
import { htmlEncode } from '../core/StringUtil';
import { Format } from '../core/text/Format';
import { markup } from '../core/text/markup';
import { safeAddress } from '../core/text/safeAddress';
import { type TemplateSource, XTemplate } from '../core/text/XTemplate';
import type { Model } from '../data/model/Model';
import type { TreeNode } from '../data/tree/types';
import { Glyph } from '../dom/Glyph';
import { type CellRenderer, Column, type ColumnOptions } from '../grid/column/Column';
import type { CellValues } from '../grid/view/cellValues';
import type { CheckValue } from './nodeChecks';
import type { TreeView } from './TreeView';

/** What the template of a tree's cells gets. */
export interface TreeCellData {
  record: TreeNode;
  baseIconCls: string;
  customIconCls: string;
  glyph: string;
  glyphFontFamily?: string;
  iconCls: string;
  icon: string;
  checkboxCls: string;
  elbowCls: string;
  expanderCls: string;
  textCls: string;
  /** Nothing for nodes without a box. */
  checked: CheckValue;
  /** The same in a word, as the name of the box. The cell has the focus, and tells it with its text. */
  checkText: string;
  leaf: boolean;
  expanded: boolean;
  expandable: boolean;
  isLast: boolean;
  blankUrl: string;
  href: string;
  hrefTarget: string;
  /** For each level above: 1 where its line goes on. */
  lines: readonly (0 | 1)[];
  metaData: Partial<CellValues>;
  childCls: string;
  /** Markup. */
  value: unknown;
}

export interface TreeColumnOptions extends ColumnOptions {
  /** Keeps clicks on check boxes from selecting rows. */
  stopSelection: boolean;
}

type RendererArgs = Parameters<CellRenderer>;

/** Where the children of a node stand, which is the same for all of them. */
interface Branch {
  lines: readonly (0 | 1)[];
  last: TreeNode | null;
}

const noBranch: Branch = { lines: [], last: null };

const { attributes } = Format;

/** An address as a style's value. */
const cssUrl = (address: string) => `url("${address.replace(/["\\\n\r\f]/g, encodeURIComponent)}")`;

const cellTpl = new XTemplate({
  fn(out: string[], data: TreeCellData) {
    const { childCls, elbowCls, expandable, isLast, checked, value, textCls } = data;
    const div = (cls: string, role = 'presentation', more = '') =>
      out.push(markup`<div class="${childCls + cls}" role="${role}"${more}></div>`);
    for (const line of data.lines) {
      div(`${elbowCls}-img ${elbowCls}-${line ? 'line' : 'empty'}`);
    }
    const elbow = `${elbowCls}${isLast ? '-end' : ''}${expandable ? '-plus' : ''}`;
    div(`${elbowCls}-img ${elbow}${expandable ? ` ${data.expanderCls}` : ''}`);
    if (checked != null) {
      const { checkboxCls } = data;
      const state = {
        'aria-pressed': checked === 1 ? 'mixed' : !!checked,
        'aria-label': data.checkText,
      };
      div(checked ? `${checkboxCls} ${checkboxCls}-checked` : checkboxCls, 'button', attributes(state));
    }
    writeIcon(out, data);
    const href = data.href ? safeAddress(data.href) : '';
    if (href) {
      const link = {
        href,
        role: 'link',
        target: data.hrefTarget,
        class: childCls + textCls,
      };
      out.push(`<a${attributes(link)}>${value}</a>`);
    } else {
      out.push(markup`<span class="${childCls + textCls}">${value}</span>`);
    }
  },
});

function writeIcon(out: string[], data: TreeCellData): void {
  const { childCls, baseIconCls, glyph, glyphFontFamily, icon, leaf, expanded } = data;
  if (glyph) {
    const font = glyphFontFamily ? { style: `font-family:${glyphFontFamily}` } : {};
    out.push(`<span${attributes({ class: childCls + baseIconCls, ...font })}>${htmlEncode(glyph)}</span>`);
    return;
  }
  const state = leaf ? 'leaf' : expanded ? 'parent-expanded' : 'parent';
  const cls = [baseIconCls, data.customIconCls, `${baseIconCls}-${state}`, data.iconCls].filter(Boolean);
  const common = { role: 'presentation', class: childCls + cls.join(' ') };
  out.push(
    icon
      ? `<img${attributes({ src: data.blankUrl, ...common, style: `background-image:${cssUrl(safeAddress(icon))}` })}>`
      : `<div${attributes(common)}></div>`,
  );
}

/** Shows where a node stands in the tree, with its check box, its icon and its text. */
export class TreeColumn extends Column {
  static {
    define(this, 'Dova.tree.Column', {
      wtype: 'treecolumn',
      isTreeColumn: true,
      tdCls: 'w-grid-cell-treecolumn',
      innerCls: 'w-grid-cell-inner-treecolumn',
      autoLock: true,
      lockable: false,
      draggable: false,
      hideable: false,
      iconCls: 'w-tree-icon',
      customIconCls: 'w-tree-icon-custom',
      checkboxCls: 'w-tree-checkbox',
      elbowCls: 'w-tree-elbow',
      expanderCls: 'w-tree-expander',
      textCls: 'w-tree-node-text',
      cellTpl,
      uiFields: ['checked', 'icon', 'iconCls', 'glyph', 'href', 'hrefTarget'],
      rowFields: ['expanded', 'loaded', 'expandable', 'leaf', 'loading', 'qtip', 'qtitle', 'cls'],
    });
  }

  declare readonly isTreeColumn: true;
  declare iconCls: string;
  declare customIconCls: string;
  declare checkboxCls: string;
  declare elbowCls: string;
  declare expanderCls: string;
  declare textCls: string;
  declare cellTpl: TemplateSource;
  /** Fields whose change concerns the cell alone, and those that concern the row. */
  declare uiFields: readonly string[];
  declare rowFields: readonly string[];
  declare stopSelection?: boolean;
  /** What was configured to render the text. */
  declare innerRenderer: CellRenderer | null;
  /** Classes for all elements in the cells. */
  getChildCls?(): string;
  /** Branches of the rows that are being drawn. */
  declare private branches: WeakMap<TreeNode, Branch>;
  declare private branchesPass: unknown;

  constructor(options?: Partial<TreeColumnOptions>) {
    super(options as Partial<ColumnOptions>);
  }

  override initComponent(): void {
    this.rendererScope ??= this.scope;
    this.setupRenderer();
    const { renderer, hasCustomRenderer } = this;
    this.innerRenderer = renderer || null;
    this.renderer = this.treeRenderer;
    super.initComponent();
    this.scope = this;
    this.hasCustomRenderer = !!hasCustomRenderer;
  }

  treeRenderer(...args: RendererArgs): string {
    const [, metaData, record] = args;
    const { cls } = record.data;
    if (cls && metaData) {
      metaData.tdCls += ` ${cls}`;
    }
    return this.lookupTpl('cellTpl').apply(this.initTemplateRendererData(...args));
  }

  initTemplateRendererData(...args: RendererArgs): TreeCellData {
    const [value, given, record, , , , view] = args;
    const metaData: Partial<CellValues> = given ?? {};
    const { data } = record;
    const { innerRenderer } = this;
    metaData.iconCls = metaData.icon = metaData.glyph = null;
    const scope = this.rendererScope ?? view.ownerCt;
    const text = innerRenderer
      ? innerRenderer.apply(scope, [
          value,
          metaData as CellValues,
          ...args.slice(2),
        ] as unknown as RendererArgs)
      : htmlEncode(value ?? '');
    const glyph = metaData.glyph || data.glyph;
    const { character = '', fontFamily } = glyph ? Glyph.fly(glyph) : {};
    const { lines, last } = this.getBranch(record.parentNode, view);
    const childCls = this.getChildCls?.();
    return {
      record,
      baseIconCls: this.iconCls,
      customIconCls: data.icon || data.iconCls ? this.customIconCls : '',
      glyph: character,
      glyphFontFamily: fontFamily,
      iconCls: metaData.iconCls || data.iconCls,
      icon: metaData.icon || data.icon,
      checkboxCls: this.checkboxCls,
      elbowCls: this.elbowCls,
      expanderCls: this.expanderCls,
      textCls: this.textCls,
      checked: data.checked,
      checkText: this.getCheckText(data.checked),
      leaf: record.isLeaf(),
      expanded: record.isExpanded(),
      expandable: record.isExpandable(),
      isLast: !record.parentNode || record === last,
      blankUrl: Dova.BLANK_IMAGE_URL,
      href: data.href,
      hrefTarget: data.hrefTarget,
      lines,
      metaData,
      childCls: childCls ? `${childCls} ` : '',
      value: text ?? '',
    };
  }

  private getCheckText(checked: CheckValue): string {
    return checked === 1 ? this.partlyCheckedText : checked ? this.checkedText : this.uncheckedText;
  }

  /** Found out once for all children that are drawn together. */
  private getBranch(parent: TreeNode | null, view: TreeView): Branch {
    if (!parent) {
      return noBranch;
    }
    const { pass } = view;
    if (!pass || pass !== this.branchesPass) {
      this.branches = new WeakMap();
      this.branchesPass = pass;
    }
    const { branches } = this;
    let branch = branches.get(parent);
    if (!branch) {
      branch = this.findBranch(parent, view);
      branches.set(parent, branch);
    }
    return branch;
  }

  private findBranch(parent: TreeNode, view: TreeView): Branch {
    const { parentNode } = parent;
    const above = this.getBranch(parentNode, view);
    const hasRow = !!parentNode || view.rootVisible !== false;
    let last = parent.lastChild;
    while (last?.previousSibling && !last.data.visible) {
      last = last.previousSibling;
    }
    return { lines: hasRow ? [...above.lines, parentNode && parent !== above.last ? 1 : 0] : [], last };
  }

  override shouldUpdateCell(record: Model, names?: readonly string[] | null): 1 | 2 | undefined {
    if (this.hasCustomRenderer) {
      return 1;
    }
    const { rowFields, uiFields } = this;
    const name = names?.find((each) => rowFields.includes(each) || uiFields.includes(each));
    return name ? (rowFields.includes(name) ? 1 : 2) : super.shouldUpdateCell(record, names);
  }
}

declare module '../component/widgets' {
  interface Widgets {
    treecolumn: { type: TreeColumn; options: TreeColumnOptions };
  }
}
