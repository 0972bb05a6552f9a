import { isString } from '../core/lang';
import type { TreeNode } from '../data/tree/types';
import { TablePanel } from '../grid/panel/TablePanel';
import type { TreePanel } from './TreePanel';

type Callback = (this: any, success: boolean, node: any, row?: HTMLElement | null) => unknown;

export interface PathOptions {
  /** The field whose values the path consists of: the id by default. */
  field: string | null;
  separator: string | null;
  /** Called once, with the last node that was reached and its row. */
  callback: Callback | null;
  scope: any;
  select: boolean;
  focus: boolean;
}

export type TreePaths = typeof treePaths;

/** Opens a node, and those above it, and calls back with whether its children can be had now. */
function open(node: TreeNode, callback: (isOpen: boolean) => void): void {
  node.expand(false, () => callback(node.isLeaf() || node.isExpanded()));
}

/** Opens all nodes that a node lies in, from the top down. */
function reveal(node: TreeNode, callback: (isShown: boolean) => void): void {
  let closed: TreeNode | null = null;
  node.parentNode?.bubble((each) => {
    closed = each.isExpanded() ? closed : each;
  });
  if (closed) {
    open(closed, (isOpen) => (isOpen ? reveal(node, callback) : callback(false)));
  } else {
    callback(true);
  }
}

/** Whether a field has the value that stands in a path. */
function hasKey(node: TreeNode, field: string, key: string | undefined): boolean {
  const value = node.get(field);
  return value != null && String(value) === key;
}

function tell(
  panel: TreePanel,
  { callback, scope }: Partial<PathOptions>,
  success: boolean,
  node: TreeNode | null,
): void {
  callback?.call(scope ?? panel, success, node, node ? panel.getTreeView().getRow(node) : null);
}

/** Finding nodes by the keys of the nodes that lead to them: "/root/bremen/hall-a". */
export const treePaths = {
  /** Opens the nodes of a path. Also takes (path, field, separator, callback, scope). */
  expandPath(
    this: TreePanel,
    path: string,
    given: Partial<PathOptions> | string | null = {},
    ...more: any[]
  ): void {
    const [separator, callback, scope] = more;
    const options: Partial<PathOptions> =
      given && !isString(given) ? given : { field: given, separator, callback, scope };
    const { store } = this;
    const field = options.field || store.model.prototype.idProperty;
    const parts = path ? path.split(options.separator || '/') : [];
    const finish = (success: boolean, node: TreeNode | null) => tell(this, options, success, node);
    const isFromRoot = parts[0] === '';
    const start: TreeNode | null = isFromRoot ? this.getRootNode() : store.findNode(field, parts[0]);
    let place = isFromRoot ? 1 : 0;
    if (!path || !start) {
      finish(false, null);
      return;
    }
    if (isFromRoot && !hasKey(start, field, parts[1])) {
      finish(false, start);
      return;
    }
    const goOn = (node: TreeNode) =>
      open(node, (isOpen) => {
        if (this.destroyed) {
          return;
        }
        place++;
        const next =
          isOpen && place < parts.length
            ? node.childNodes.find((child) => hasKey(child, field, parts[place]))
            : null;
        if (next) {
          goOn(next);
          return;
        }
        const isThere = isOpen && place === parts.length;
        if (isThere && options.select) {
          this.getSelectionModel().select(node);
        }
        if (isThere && options.focus) {
          this.getNavigationModel().setPosition(node, 0);
        }
        finish(isThere, node);
      });
    goOn(start);
  },

  /** Scrolls to a record, an index, or the node of a path or a key, for which it opens what is closed above it. */
  ensureVisible(this: TreePanel, target: any, options: any = {}): void {
    if (!isString(target)) {
      // Rows that still slide would change the height.
      this.getTreeView().finishSlides();
      TablePanel.prototype.ensureVisible.call(this, target, options);
      return;
    }
    const { store } = this;
    const field = options.field || store.model.prototype.idProperty;
    const separator = options.separator || '/';
    const parts = target.split(separator);
    const key = parts.pop();
    const show = (node: TreeNode | null | undefined, reached: TreeNode | null) => {
      if (!node) {
        tell(this, options, false, reached);
        return;
      }
      reveal(node, (isShown) => {
        if (isShown && !this.destroyed) {
          this.ensureVisible(node, options);
        } else {
          tell(this, options, false, node);
        }
      });
    };
    if (!parts.some((part) => part)) {
      show(store.findNode(field, key), null);
      return;
    }
    this.expandPath(parts.join(separator), {
      field,
      separator,
      callback: (success, parent: TreeNode | null) =>
        show(success ? parent?.findChild(field, key) : null, parent),
    });
  },

  /** Selects the node of a path and scrolls to it. */
  selectPath(
    this: TreePanel,
    path: string,
    field?: string | null,
    separator?: string | null,
    callback?: Callback,
    scope?: any,
  ): void {
    this.ensureVisible(path, { field, separator, select: true, callback, scope });
  },
};
