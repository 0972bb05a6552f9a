import { create, define } from '../../core/class/define';
import { isString } from '../../core/lang';
import { Observable } from '../../core/Observable';
import type { Model } from '../../data/model/Model';
import type { DovaEvent } from '../../event/DovaEvent';
import type { TablePanel } from '../panel/TablePanel';
import type { TableView } from '../view/TableView';

export interface FeatureOptions {
  /** What the view's `getFeature` finds the feature by. */
  id: string;
  disabled: boolean;
  /** Half of a locked panel that gets the feature: "locked" or "normal"; by default both, each one of its own. */
  lockableScope: string;
}

export interface Feature extends Partial<Omit<FeatureOptions, 'disabled'>> {}

/** The feature that is given, or one from its config or type. */
export function makeFeature(given: any): Feature {
  return given.isFeature
    ? given
    : create(`feature.${isString(given) ? given : given.ftype}`, isString(given) ? {} : given);
}

/** Adds to what a table view draws and to the events that it fires. */
export class Feature extends Observable {
  static {
    define(this, 'Dova.grid.feature.Feature', {
      alias: 'feature.feature',
      isFeature: true,
      disabled: false,
      wrapsItem: false,
      hasFeatureEvent: true,
      eventPrefix: null,
      eventSelector: null,
      view: null,
      grid: null,
    });
  }

  declare readonly isFeature: true;
  declare ftype: string;
  declare disabled: boolean;
  /** Whether the feature draws rows into the items of records, and is asked before events there are the records'. */
  declare wrapsItem: boolean;
  /** The view fires events of the feature, named with the prefix, for what the selector finds. */
  declare hasFeatureEvent: boolean;
  declare eventPrefix: string | null;
  declare eventSelector: string | null;
  declare view: TableView;
  declare grid: TablePanel;
  /** The same feature in the other half of a locked panel. */
  declare lockingPartner?: Feature;

  constructor(options?: Partial<FeatureOptions>) {
    super(options);
  }

  override construct(config?: any): void {
    this.initialConfig = config;
    super.construct(config);
    const alias: string | undefined = this.self.$aliases?.find((each: string) => each.startsWith('feature.'));
    this.ftype ??= alias?.slice('feature.'.length) ?? '';
  }

  /** A feature as this one was when it was made. */
  clone(): Feature {
    return new this.self(this.initialConfig);
  }

  /** Called when the panel is about to get another store. */
  checkStoreChange?(store: any, formerStore: any): void;

  /** Called once, as soon as `view` and `grid` are set. */
  init(_grid: TablePanel): void {}

  getFireEventArgs(
    name: string,
    view: TableView,
    target: HTMLElement,
    event: DovaEvent,
  ): [name: string, ...args: unknown[]] {
    return [name, view, target, event];
  }

  /** False keeps an event in an item from being one of the record. */
  vetoEvent(
    _record: Model,
    _row: HTMLElement | null,
    _rowIndex: number,
    _event: DovaEvent,
  ): false | undefined {
    return undefined;
  }

  enable(): void {
    this.disabled = false;
  }

  disable(): void {
    this.disabled = true;
  }
}
