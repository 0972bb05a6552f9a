import '../event';
import './documentSetup';
import './elementStatics';
import './GarbageCollector';

export { CompositeElement, CompositeElementLite } from './CompositeElement';
export { StyleSheets } from './CSS';
export { DomHelper, type ElementSpec } from './DomHelper';
export { DovaElement } from './DovaElement';
export { ElementLoader } from './ElementLoader';
export { Fly } from './Fly';
export { Glyph } from './Glyph';
export { Layer } from './Layer';
export { type ElementLike, fly, get, getBody, getDoc, getDom, getHead, getWin } from './lookups';
export { type AlignOptions, Offset, Point, Region } from './Region';
export { TextMetrics } from './TextMetrics';
export { TouchAction } from './TouchAction';
