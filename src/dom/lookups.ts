import type { Component } from '../component/Component';
import type { Widget } from '../component/Widget';
import { id as makeId, makeIdSelector } from '../core/lang';
import { Dova, extendRoot } from '../core/namespace';
import type { DovaElement } from './DovaElement';
import type { Fly } from './Fly';
import { elementCache, type RecordedNode, recordOf } from './nodeRecords';

/** What an element is given as: its id, the node, its wrapper, or a component that has it. */
export type ElementLike = string | EventTarget | DovaElement | Component | Widget | null | undefined;

/** Filled in by the modules of the classes, which stand above this one. */
export const wrappers: { make?: (node: any) => DovaElement } = {};
export const flyweights: { make?: (node?: any) => Fly; byName: Record<string, Fly> } = {
  byName: Object.create(null),
};

/** The node of an id, a wrapper, a component or a node. */
export function getDom(target: ElementLike): any;
export function getDom(target: any): any {
  if (!target) {
    return null;
  }
  if (typeof target === 'string') {
    return getElementById(target);
  }
  return target.dom ?? (target.nodeType || target === target.window ? target : (target.el?.dom ?? null));
}

/**
 * The wrapper of a node, an id or a wrapper; null where there is no node. The types leave that out, here and below:
 * nearly all who ask know that there is one.
 */
export function get(target: ElementLike): DovaElement;
export function get(target: any): DovaElement {
  if (!target) {
    return null as never;
  }
  if (target.isElement && target.dom && !target.isFly) {
    return target;
  }
  const node = getDom(target);
  if (!node) {
    return null as never;
  }
  const held = elementCache[idOf(node)];
  return held?.dom === node ? held : (wrappers.make as (node: Node) => DovaElement)(node);
}

/** The id under which a node's wrapper is filed. A form's own id may be hidden by a field of that name. */
export function idOf(node: any): string {
  const { id, nodeType } = node;
  if (nodeType === 1) {
    return typeof id === 'string' ? id : (node.getAttribute('id') ?? '');
  }
  if (node === document) {
    return 'dova-document';
  }
  if (node === window) {
    return 'dova-window';
  }
  // Those of frames and of other windows have no place of their own for an id.
  return nodeType === 9 || node === node.window ? (recordOf(node).id ??= makeId()) : '';
}

/** A wrapper for one call: the node's own when it has one, else a shared one, valid until its next use. */
export function fly(target: ElementLike, name = '_global'): DovaElement {
  const node = getDom(target);
  if (
    !node ||
    !(node.nodeType === 1 || node.nodeType === 9 || node.nodeType === 11 || node === node.window)
  ) {
    return null as never;
  }
  const held = elementCache[idOf(node)];
  if (held?.dom === node) {
    return held;
  }
  flyweights.byName[name] ??= (flyweights.make as () => Fly)();
  const flyweight = flyweights.byName[name];
  flyweight.dom = node;
  return flyweight;
}

/** The node with an id, in the document or in the detached body. */
export function getElementById(id: string): any {
  return document.getElementById(id) ?? Dova.detachedBodyEl?.dom.querySelector(makeIdSelector(id)) ?? null;
}

/** An element outside the document that keeps what is to come back. */
export function getDetachedBody(): any {
  if (!Dova.detachedBodyEl) {
    const flyweight = (flyweights.make as (node: Node) => Fly)(document.createElement('div'));
    (flyweight as { isDetachedBody?: boolean }).isDetachedBody = true;
    Dova.detachedBodyEl = flyweight;
  }
  return Dova.detachedBodyEl;
}

/** Whether a node belongs neither to a document in use nor to the detached body. */
export function isGarbage(node: any): boolean {
  if (!node || node === node.window) {
    return !!node?.closed;
  }
  return node.nodeType === 9
    ? !node.defaultView
    : !node.isConnected && !Dova.detachedBodyEl?.dom.contains(node);
}

export const getBody = (): DovaElement => get(document.body);
export const getDoc = (): DovaElement => get(document);
export const getWin = (): DovaElement => get(window);
export const getHead = (): DovaElement => get(document.head);

/** Takes a node out of the document and lets its wrapper go. Focus leaves it first, since handlers may remove it. */
export function removeNode(target: ElementLike): void {
  const node = getDom(target);
  if (node?.nodeType !== 1) {
    return;
  }
  takeOut(node);
  const held = elementCache[idOf(node)];
  if (held?.dom === node) {
    held.collect();
  } else {
    (node as RecordedNode)._dovaData = null;
  }
}

/** Removes a node from its parent, if a handler of its blur hasn't done so. */
export function takeOut(node: any): void {
  const { activeElement } = document;
  if (activeElement && activeElement !== document.body && node.contains?.(activeElement)) {
    (activeElement as HTMLElement).blur();
  }
  node.parentNode?.removeChild(node);
}

const members = {
  get,
  fly,
  getDom,
  getElementById,
  getDetachedBody,
  isGarbage,
  getBody,
  getDoc,
  getWin,
  getHead,
  removeNode,
  cache: elementCache,
};
extendRoot(members);
type Members = typeof members;
declare module '../core/namespace' {
  interface DovaRoot extends Members {}
}
