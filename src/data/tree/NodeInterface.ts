import { Base } from '../../core/class/Base';
import { create, define } from '../../core/class/define';
import { idOf } from '../../core/class/mixins';
import type { AnyClass } from '../../core/class/types';
import { canonicalEventName, isArray, isBoolean } from '../../core/lang';
import { Observable } from '../../core/Observable';
import type { ModelClass } from '../model/Model';
import { Schema } from '../model/Schema';
import type { ProxyStore } from '../store/ProxyStore';
import { markErasing, nodeChanges } from './nodeChanges';
import { nodeExpansion } from './nodeExpansion';
import { findMissingFields } from './nodeFields';
import { nodeQueries } from './nodeQueries';
import type { TreeNode } from './types';

/** Events that go up from a node to the root, and on to the store as "node" + name. */
const bubbledEvents = new Set([
  'idchanged',
  'append',
  'remove',
  'move',
  'insert',
  'beforeappend',
  'beforeremove',
  'beforemove',
  'beforeinsert',
  'expand',
  'collapse',
  'beforeexpand',
  'beforecollapse',
  'sort',
]);

type ClassNames = string | string[] | null | undefined;

const splitNames = (names: ClassNames): string[] =>
  isArray(names) ? names : (names ?? '').split(/\s+/).filter(Boolean);

/** Members of records that nodes replace. `callParent` reaches those of the record's own class. */
const nodeOverrides = {
  isGivenField(this: TreeNode, name: string): boolean {
    return name === this.idProperty || name === 'parentId' || name === 'leaf';
  },

  construct(this: TreeNode, ...args: any[]): void {
    this.childNodes = [];
    this.callParent(args);
  },

  copy(this: TreeNode, newId?: any, session?: any, deep?: boolean): TreeNode {
    const isDeep = isBoolean(session) ? session : deep;
    const copy: TreeNode = this.callParent(session && !isBoolean(session) ? [newId, session] : [newId]);
    for (const child of isDeep ? this.childNodes : []) {
      copy.appendChild((child as any).copy(undefined, isBoolean(session) ? undefined : session, true));
    }
    return copy;
  },

  /** Drops the record, and those below it. */
  drop(this: TreeNode): void {
    const { childNodes, parentNode } = this;
    const store = this.getTreeStore();
    this.callParent();
    if (parentNode) {
      parentNode.removeChild(this);
    } else {
      this.treeStore?.setRoot(null);
    }
    store?.beginUpdate();
    try {
      for (const child of childNodes.slice()) {
        child.clear();
        child.drop();
      }
    } finally {
      store?.endUpdate();
    }
  },

  /** Removes the node and those below it, on the server too. */
  erase(this: TreeNode, options?: object): unknown {
    const { childNodes } = this;
    if (this.parentNode && this.getTreeStore()?.isLeftUnsaved([this])) {
      this.remove();
      return undefined;
    }
    // First, or the tree's store would remember it as one more node to remove on the server.
    markErasing(this, true);
    this.remove();
    if (this.parentNode) {
      markErasing(this, false);
      return undefined;
    }
    this.clear(true);
    const operation = this.callParent([options]);
    for (const child of childNodes) {
      child.parentNode = null;
      child.erase(options);
    }
    return operation;
  },

  /** Only the root is joined to a tree store, which stands for the whole tree. */
  join(this: TreeNode, store: any): void {
    if (!store.isTreeStore) {
      this.callParent([store]);
    } else if (!this.parentNode) {
      this.treeStore = store;
      this.store = store;
    }
  },

  keepHome(this: TreeNode): void {
    this.$homeStore ??= this.getTreeStore() as ProxyStore | undefined;
    this.callParent();
  },

  isJoined(this: TreeNode): boolean {
    return !!this.getTreeStore() || this.callParent();
  },

  callJoined(this: TreeNode, method: string, args?: readonly any[]): void {
    this.callParent([method, args]);
    this.callTreeStore(method, args);
  },

  fireEventArgs(this: TreeNode, event: string, args: any[]): boolean {
    const name = canonicalEventName(event);
    const fire = Observable.prototype.fireEventArgs;
    if (!bubbledEvents.has(name)) {
      return fire.call(this, name, args);
    }
    let top: TreeNode = this;
    for (let node: TreeNode | null = this; node; node = node.parentNode) {
      if (fire.call(node, name, args) === false) {
        return false;
      }
      top = node;
    }
    return top.treeStore?.hasListeners[`node${name}`]
      ? top.treeStore.fireEventArgs(`node${name}`, args)
      : true;
  },
};

const nodeRecord = {
  /** A node from data; a record is used as it is. */
  createNode(this: TreeNode, given: any): TreeNode {
    const node: TreeNode = given.isModel ? given : new (childClassOf(this, given))(given);
    node.childNodes ??= [];
    return node;
  },

  /** The data of the node and of those below it, as a writer gives them. */
  serialize(this: TreeNode, given?: any): Record<string, any> {
    const writer = given ?? create('Dova.data.writer.Json', { writeAllFields: true });
    const data = writer.getRecordData(this);
    if (this.childNodes.length) {
      data.children = this.childNodes.map((child) => child.serialize(writer));
    }
    return data;
  },

  /** Makes views draw the node anew. */
  triggerUIUpdate(this: TreeNode): void {
    this.callJoined('afterEdit', []);
  },

  // ---- Class names of the row

  addCls(this: TreeNode, names: ClassNames): void {
    this.replaceCls(null, names);
  },

  removeCls(this: TreeNode, names: ClassNames): void {
    this.replaceCls(names, null);
  },

  replaceCls(this: TreeNode, old: ClassNames, names: ClassNames): void {
    const dropped = splitNames(old);
    const kept = splitNames(this.data.cls).filter((name) => !dropped.includes(name));
    const added = splitNames(names);
    this.set('cls', (added.length ? [...new Set([...kept, ...added])] : kept).join(' '));
  },

  /** Adds or removes names; without a state each is turned round. */
  toggleCls(this: TreeNode, names: ClassNames, state?: boolean): void {
    const given = splitNames(names);
    const held = splitNames(this.data.cls);
    const isOn = (name: string) => state === false || (state === undefined && held.includes(name));
    this.replaceCls(
      given.filter(isOn),
      given.filter((name) => !isOn(name)),
    );
  },
};

export type NodeRecord = typeof nodeRecord;

/** The class of a node's new child: the one that its class names, the one that the data names, else its own. */
function childClassOf(parent: TreeNode, data: object): ModelClass {
  const model = parent.self as ModelClass;
  const { schema } = model;
  if (parent.childType) {
    return schema.getEntity(parent.childType) as ModelClass;
  }
  const own = parent.getProxy()?.getReader();
  const shared = parent.getTreeStore()?.getProxy()?.getReader();
  const reader = !shared || own?.initialConfig?.typeProperty ? own : shared;
  const typeProperty = reader?.getTypeProperty();
  return (typeProperty && reader?.getChildType(schema, data, typeProperty)) || model;
}

/** Turns record classes into classes of tree nodes. */
export class NodeInterface extends Base {
  static {
    define(this, 'Dova.data.NodeInterface', {});
  }

  static decorate(given: string | ModelClass): void {
    const model = Schema.lookupEntity(given) as ModelClass & AnyClass;
    const members = model.prototype;
    if (!members.isObservable) {
      model.mixin(idOf(Observable as unknown as AnyClass), Observable as unknown as AnyClass);
    }
    const missing = findMissingFields(model);
    if (!members.isNode) {
      model.override(NodeInterface.getPrototypeBody());
      model.addFields(missing);
      return;
    }
    // A subclass may have fields of its own in the places of these. What is true of all nodes is still true then.
    const own = missing.filter(({ defaultValue }) => defaultValue === true);
    if (own.length) {
      model.addFields(own);
    }
  }

  /** The members of nodes. */
  static getPrototypeBody(): Record<string, any> {
    return {
      isNode: true,
      parentNode: null,
      firstChild: null,
      lastChild: null,
      previousSibling: null,
      nextSibling: null,
      ...nodeQueries,
      ...nodeChanges,
      ...nodeExpansion,
      ...nodeRecord,
      ...nodeOverrides,
    };
  }
}
