import { registerName } from '../core/registry';
import type { SizeModelPair } from './types';

interface Names {
  width: 'width' | 'minWidth' | 'maxWidth' | 'dockConstrainedWidth';
  height: 'height' | 'minHeight' | 'maxHeight' | 'dockConstrainedHeight';
}

/** Who decides a component's width, or its height. */
export class SizeModel {
  static readonly sizeModels: Record<string, SizeModel> = {};
  static readonly sizeModelsArray: SizeModel[] = [];

  /** The owner's layout sets the size. */
  declare static calculated: SizeModel;
  /** The component's own config. */
  declare static configured: SizeModel;
  /** The element itself, as the document lays it out. */
  declare static natural: SizeModel;
  /** The content. */
  declare static shrinkWrap: SizeModel;
  /** The owner's layout, which reads the configured size first; the next two likewise. */
  declare static calculatedFromConfigured: SizeModel;
  declare static calculatedFromNatural: SizeModel;
  declare static calculatedFromShrinkWrap: SizeModel;
  /** The content, were it not for the component's limits. */
  declare static constrainedMax: SizeModel;
  declare static constrainedMin: SizeModel;
  /** The content, widened for docked items. */
  declare static constrainedDock: SizeModel;

  readonly ordinal: number;
  /** The component's configs that hold the size. */
  readonly names: Names | null;
  readonly calculated: boolean = false;
  readonly configured: boolean = false;
  readonly natural: boolean = false;
  readonly shrinkWrap: boolean = false;
  readonly constrainedMax: boolean = false;
  readonly constrainedMin: boolean = false;
  readonly calculatedFromConfigured: boolean = false;
  readonly calculatedFromNatural: boolean = false;
  readonly calculatedFromShrinkWrap: boolean = false;
  declare readonly constrainedDock?: boolean;
  declare readonly constrained?: boolean;
  declare readonly constrainedByMin?: boolean;
  declare readonly calculatedFrom?: boolean;
  /** Whether document or content decide. */
  readonly auto: boolean;
  readonly fixed: boolean;
  /** This width model with each height model. */
  pairsByHeightOrdinal: SizeModelPair[] = [];

  constructor(
    readonly name: string,
    flags: string[] = [],
    names: Names | null = null,
  ) {
    for (const flag of [name, ...flags]) {
      (this as any)[flag] = true;
    }
    this.names = names;
    this.auto = this.natural || this.shrinkWrap;
    this.fixed = !this.auto;
    this.ordinal = SizeModel.sizeModelsArray.push(this) - 1;
    SizeModel.sizeModels[name] = this;
    (SizeModel as any)[name] = this;
  }
}

const own: Names = { width: 'width', height: 'height' };

new SizeModel('calculated');
new SizeModel('configured', [], own);
new SizeModel('natural');
new SizeModel('shrinkWrap');
new SizeModel('calculatedFromConfigured', ['configured', 'calculatedFrom'], own);
new SizeModel('calculatedFromNatural', ['natural', 'calculatedFrom']);
new SizeModel('calculatedFromShrinkWrap', ['shrinkWrap', 'calculatedFrom']);
new SizeModel('constrainedMax', ['configured', 'constrained'], { width: 'maxWidth', height: 'maxHeight' });
new SizeModel('constrainedMin', ['configured', 'constrained'], { width: 'minWidth', height: 'minHeight' });
new SizeModel('constrainedDock', ['configured', 'constrained', 'constrainedByMin'], {
  width: 'dockConstrainedWidth',
  height: 'dockConstrainedHeight',
});

const { sizeModelsArray } = SizeModel;
for (const width of sizeModelsArray) {
  width.pairsByHeightOrdinal = sizeModelsArray.map((height) => Object.freeze({ width, height }));
}

registerName('Dova.layout.SizeModel', SizeModel);
