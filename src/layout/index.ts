import './component/Auto';
import './component/Body';
import './container/Auto';

export { Context } from './Context';
export { ContextEntry } from './ContextEntry';
export { AutoComponentLayout } from './component/Auto';
export { BodyComponentLayout } from './component/Body';
export { ComponentLayout } from './component/Component';
export { AutoLayout } from './container/Auto';
export { ContainerLayout } from './container/Container';
export { Layout } from './Layout';
export { SizeModel } from './SizeModel';
export type { Edges, InvalidateOptions, SizePolicy } from './types';
