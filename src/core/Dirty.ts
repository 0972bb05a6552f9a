import { Base } from './class/Base';
import { define } from './class/define';

type State = 'C' | 'R' | 'U' | 'D';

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

  isDirty(this: any): boolean {
    return this.getDirty();
  }

  applyDirty(this: any, dirty: boolean): boolean {
    return this.ignoreDirty ? false : dirty;
  }

  updateDirty(this: any, dirty: boolean): void {
    this.dirty = dirty;
    if (this.fireEvent && !this.ignoreDirty) {
      this.fireEvent('dirtychange', this, dirty);
    }
  }

  /** Counts a record's new state. Answers whether there are changes where there were none, or the reverse. */
  trackRecordState(
    this: any,
    record: { crudState: State; crudStateWas: State | null },
    initial?: boolean,
  ): boolean {
    this._crudCounters ??= { C: 0, R: 0, U: 0, D: 0 };
    if (!initial && record.crudStateWas) {
      this._crudCounters[record.crudStateWas]--;
    }
    this._crudCounters[record.crudState]++;
    return this.recountDirtyRecords();
  }

  untrackRecordState(this: any, record: { crudState: State }): boolean {
    if (!this._crudCounters) {
      return false;
    }
    this._crudCounters[record.crudState]--;
    return this.recountDirtyRecords();
  }

  clearRecordStates(this: any): void {
    if (this._crudCounters) {
      Object.assign(this._crudCounters, { C: 0, U: 0, D: 0 });
    }
    this._dirtyRecordCount = 0;
    if (this.recordStateIsDirtyState) {
      this.setDirty(false);
    }
  }

  private recountDirtyRecords(this: any): boolean {
    const { C, U, D } = this._crudCounters;
    const was = this._dirtyRecordCount > 0;
    this._dirtyRecordCount = C + U + D;
    const changed = was !== this._dirtyRecordCount > 0;
    if (changed && this.recordStateIsDirtyState) {
      this.setDirty(!was);
    }
    return changed;
  }
}
