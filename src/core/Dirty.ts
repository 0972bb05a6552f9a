import type { CrudState, Model } from '../data/model/Model';
import { Base } from './class/Base';
import { define } from './class/define';

type Tracked = Pick<Model, 'crudState' | 'crudStateWas'>;

export interface Dirty {
  getDirty(): boolean;
  setDirty(dirty: boolean): this;
  /** Only observable hosts have it. */
  fireEvent?(event: string, ...args: unknown[]): boolean;
}

/** Knows whether any of an object's records has changes. */
export class Dirty extends Base {
  static {
    define(this, 'Dova.mixin.Dirty', {
      mixinId: 'dirty',
      config: { dirty: { $value: false, lazy: true } },
      dirty: false,
      ignoreDirty: false,
      recordStateIsDirtyState: true,
      _dirtyRecordCount: 0,
    });
  }

  declare dirty: boolean;
  /** Whether the object never counts as changed. */
  declare ignoreDirty: boolean;
  declare recordStateIsDirtyState: boolean;
  declare _dirtyRecordCount: number;
  declare _crudCounters?: Record<CrudState, number>;

  isDirty(): boolean {
    return this.getDirty();
  }

  applyDirty(dirty: boolean): boolean {
    return this.ignoreDirty ? false : dirty;
  }

  updateDirty(dirty: boolean): void {
    this.dirty = dirty;
    if (this.fireEvent && !this.ignoreDirty) {
      this.fireEvent('dirtychange', this, dirty);
    }
  }

  /** Counts a record's new state. Answers whether there are changes where there were none, or the reverse. */
  trackRecordState(record: Tracked, initial?: boolean): boolean {
    this._crudCounters ??= { C: 0, R: 0, U: 0, D: 0 };
    if (!initial && record.crudStateWas) {
      this._crudCounters[record.crudStateWas]--;
    }
    this._crudCounters[record.crudState]++;
    return this.recountDirtyRecords(this._crudCounters);
  }

  untrackRecordState(record: Tracked): boolean {
    if (!this._crudCounters) {
      return false;
    }
    this._crudCounters[record.crudState]--;
    return this.recountDirtyRecords(this._crudCounters);
  }

  clearRecordStates(): void {
    if (this._crudCounters) {
      Object.assign(this._crudCounters, { C: 0, U: 0, D: 0 });
    }
    this._dirtyRecordCount = 0;
    if (this.recordStateIsDirtyState) {
      this.setDirty(false);
    }
  }

  private recountDirtyRecords({ C, U, D }: Record<CrudState, number>): boolean {
    const was = this._dirtyRecordCount > 0;
    this._dirtyRecordCount = C + U + D;
    const changed = was !== this._dirtyRecordCount > 0;
    if (changed && this.recordStateIsDirtyState) {
      this.setDirty(!was);
    }
    return changed;
  }
}
