import type { Component } from '../component/Component';
import { SizeModel } from '../layout/SizeModel';
import type { SizeModelPair } from '../layout/types';

/** Who sizes a component once the closed panels around it are open. These have put a size of their own aside. */
export function getOpenSizeModel(component: Component): SizeModelPair {
  const { ownerCt, collapsed } = component as any;
  const sizes = component.getSizeModel(ownerCt && getOpenSizeModel(ownerCt));
  const kept = (collapsed && (component as any).collapseMemento?.data) || {};
  return {
    width: kept.width ? SizeModel.configured : sizes.width,
    height: kept.height || kept.flex ? SizeModel.configured : sizes.height,
  };
}
