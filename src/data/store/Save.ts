import { tell } from '../../core/lang';
import type { Model, Values } from '../model/Model';
import { noteSaveDue, waitForEntry } from '../operation/lateEntries';
import type { Operation } from '../operation/Operation';
import { isOnTheWay, noteAnswered, noteOnTheWay, onceAnswered } from '../operation/onTheWay';
import { matchAnswers, noteSent, readAnswers, type SentRecord, settle } from './answers';
import type { ProxyStore } from './ProxyStore';
import { findAwaited, noteSaved, partGuest } from './recordMoves';
import type { Store } from './Store';

type SyncCallback = (operations: Operation[], successful: boolean) => void;

export interface SyncOptions {
  /** Parameters of the requests. */
  params?: Record<string, unknown>;
  /** Called once all has been answered, and at once when there is nothing to save. */
  callback?: SyncCallback;
  /** Called likewise, but only if all has been saved, or if something hasn't. */
  success?: SyncCallback;
  failure?: SyncCallback;
  scope?: any;
  /** Set by stores that save each change by themselves. Who removes a record may be about to put it elsewhere. */
  isAutomatic?: boolean;
}

export type WriteAction = 'create' | 'update' | 'destroy';

const actions: readonly WriteAction[] = ['create', 'update', 'destroy'];

/**
 * Sends the changes that a store had when it was asked to: new records, then changed ones, then removed ones. Each step
 * waits for the answer to the one before, so that the server never hears of rows that it doesn't have yet, or has no
 * longer. All of it is sent even when the store ends meanwhile.
 */
export class Save {
  private readonly calls: SyncOptions[] = [];
  /** Records with changes, and whether that is their removal. */
  private readonly changes = new Map<Model, boolean>();
  private readonly sent = new Set<Model>();
  private readonly operations: Operation[] = [];
  private steps?: Iterator<Operation[], void>;
  /** Whether it waits for what is still to be read elsewhere, so that nothing is on its way. */
  isWaiting = false;
  /** Where it saves. The store may be told to show rows of another address before all has been sent. */
  private readonly addresses?: object;
  /** The options of the load before it. */
  private readonly lastOptions: object | null;

  constructor(private readonly store: ProxyStore) {
    this.addresses = store.getProxy().getAddresses?.();
    this.lastOptions = store.lastOptions;
  }

  /** Whether the store has been told to load since. Until then its proxy knows best, such as a new token. */
  private isElsewhere(): boolean {
    return this.store.lastOptions !== this.lastOptions;
  }

  /** Whether what the store has to save now can go along. */
  isOpen(): boolean {
    return !this.steps && !this.isElsewhere();
  }

  /** Takes up what a call of `sync` stands for. */
  add(call: SyncOptions): void {
    const { store } = this;
    this.calls.push(call);
    const entered = store.getEnteredRecords();
    entered.forEach(noteSaveDue);
    this.addChanges([...store.getChangedRecords(), ...entered]);
    this.addRemovals(store.getRawRemovedRecords() ?? []);
  }

  addChanges(records: Iterable<Model>): void {
    for (const record of records) {
      this.changes.set(record, false);
    }
  }

  addRemovals(records: Iterable<Model>): void {
    for (const record of records) {
      this.changes.set(record, true);
    }
  }

  /** Another save, or another store, sees to the record. */
  leaveOut(record: Model): void {
    this.changes.delete(record);
  }

  /** Another record stands for one that has gone to another place. */
  replace(record: Model, standIn: Model): void {
    const isRemoval = this.changes.get(record);
    if (isRemoval !== undefined) {
      this.changes.delete(record);
      this.changes.set(standIn, isRemoval);
    }
    if (this.sent.delete(record)) {
      this.sent.add(standIn);
    }
  }

  includes(record: Model): boolean {
    return this.changes.has(record);
  }

  /** Whether the server has been told to remove the record. */
  isRemoving(record: Model): boolean {
    return !!this.changes.get(record) && this.sent.has(record);
  }

  isRefused(record: Model): boolean {
    return this.operations.some(({ error, records }) => error !== undefined && records?.includes(record));
  }

  /**
   * Sends what comes next, or ends. What has to come first calls this again once it has: a value that a server still has
   * to tell, what is in a folder, or the answer to another store that is saving one of the records.
   */
  goOn(): void {
    const goOn = () => this.goOn();
    const records = [...this.changes.keys()];
    if (!this.steps && waitForEntry(records, goOn)) {
      return;
    }
    this.isWaiting = this.store.waitForMore(records, goOn);
    if (this.isWaiting) {
      this.store.releaseReads();
      return;
    }
    this.steps ??= this.makeSteps();
    const sentElsewhere = [...records, ...records.flatMap((each) => findAwaited(each) ?? [])].find(
      isOnTheWay,
    );
    if (sentElsewhere) {
      onceAnswered(sentElsewhere, goOn);
      return;
    }
    const { value: operations } = this.steps.next();
    if (!operations) {
      this.store.onSaveEnd(this);
    } else if (operations.length) {
      this.send(operations);
    } else {
      queueMicrotask(goOn);
    }
  }

  /** Sends one step, and goes on once all of it has been answered. */
  private send(operations: readonly Operation[]): void {
    this.store.recallReads();
    let open = operations.length;
    for (const operation of operations) {
      operation.onceOver = () => {
        if (!--open) {
          this.goOn();
        }
      };
    }
    for (const operation of operations) {
      try {
        operation.execute();
      } catch (error) {
        // What can't even be sent has failed, and the rest goes on.
        reportError(error);
        operation.setException(error);
        operation.finish(null);
      }
    }
  }

  private *makeSteps(): Generator<Operation[], void> {
    const isBatch = this.store.getProxy().getBatchActions();
    for (const action of actions) {
      const isAutomatic = this.calls.length > 0 && this.calls.every((call) => call.isAutomatic);
      if (isAutomatic && action === 'destroy' && this.getOpen(action).length) {
        // Only once the code that has removed the records has ended.
        yield [];
      }
      for (;;) {
        const open = this.getOpen(action);
        // New records may name each other where they bring ids of their own.
        const canMeet = isBatch && (action !== 'create' || open.every(({ self }) => self.getIdentifier()));
        const records = this.store.chooseToSend(open, action, canMeet);
        if (!records.length) {
          break;
        }
        const lists = isBatch ? [records] : records.map((record) => [record]);
        yield lists.map((list) => this.makeOperation(action, list));
      }
    }
  }

  /** Records still to be sent. Those removed since need only their removal, which the next save brings. */
  private getOpen(action: WriteAction): Model[] {
    const { store, sent } = this;
    const removed = new Set(store.getRawRemovedRecords());
    const isOpen = { create: store.filterNew, update: store.filterUpdated, destroy: store.isDue }[action];
    return [...this.changes]
      .filter(
        ([record, isRemoval]) => isRemoval === (action === 'destroy') && isRemoval === removed.has(record),
      )
      .map(([record]) => record)
      .filter((record) => !sent.has(record) && isOpen.call(store, record));
  }

  private makeOperation(action: WriteAction, records: Model[]): Operation {
    const {
      callback: _callback,
      success: _success,
      failure: _failure,
      scope: _scope,
      isAutomatic: _isAutomatic,
      ...options
    } = Object.assign({}, ...this.calls);
    if (action !== 'create' && 'getUrl' in this.store.getProxy()) {
      warnOfMadeUpIds(records);
    }
    const sent = records.map(noteSent);
    if (action === 'destroy') {
      // Whatever is put back is new.
      for (const each of sent) {
        each.data = {};
      }
    }
    const end = () => {
      noteAnswered(sent);
      // What the server refuses to remove waits for the next call.
      for (const { record } of action === 'destroy' ? [] : sent) {
        noteSaved(record);
      }
      operation.onceOver();
    };
    const operation: Operation = this.store.createOperation(action, {
      ...options,
      records,
      addresses: this.isElsewhere() ? this.addresses : undefined,
      internalCallback: () => {
        this.onAnswer(operation, sent);
        end();
      },
      onAbort: end,
    });
    for (const record of records) {
      this.sent.add(record);
    }
    noteOnTheWay(sent);
    this.operations.push(operation);
    return operation;
  }

  private onAnswer(operation: Operation, sent: readonly SentRecord[]): void {
    const { store } = this;
    const successful = operation.wasSuccessful();
    for (const { record } of sent) {
      // Ids of another place might be among those that are coming.
      record.findStore()?.settleGuests();
      if (operation.action === 'create') {
        partGuest(record);
      }
    }
    const takeOver = () => {
      if (operation.action === 'destroy') {
        const records = sent.map(({ record }) => record);
        store.onDestroyRecords(records, operation, successful);
      } else if (successful) {
        const answers = this.findAnswers(operation, sent);
        for (const each of sent) {
          tell(settle, null, [each, answers.get(each.record)]);
        }
      }
    };
    if (store.destroyed) {
      takeOver();
    } else {
      store.batch(takeOver);
    }
  }

  /** What the server says of each record. */
  private findAnswers(operation: Operation, sent: readonly SentRecord[]): Map<Model, Values> {
    const store = this.store as unknown as Store;
    const rows = readAnswers(operation.getResultSet()?.records ?? []);
    const isOther = (row: Values) => {
      const id = row[store.getModel().idProperty];
      const known = store.getById(id) ?? store.getRawRemovedRecords()?.find((record) => record.id === id);
      return !!known && !sent.some(({ record }) => record === known);
    };
    // Some servers answer a new row with all that they have.
    const isAll = operation.action === 'create' && rows.length > sent.length;
    const meant = isAll ? rows.filter((row) => !isOther(row)) : rows;
    return tell(matchAnswers, null, [sent, meant, meant.length < rows.length]) ?? new Map();
  }

  /** Tells the callers how it went. */
  report(): void {
    const { operations } = this;
    const successful = this.isWhole();
    for (const { callback, success, failure, scope } of this.calls) {
      for (const each of [callback, successful ? success : failure]) {
        tell(each, scope ?? this.store, [operations, successful]);
      }
    }
  }

  /** Whether all has been saved. */
  isWhole(): boolean {
    return (
      this.operations.every((operation) => operation.wasSuccessful()) &&
      !actions.some((action) => this.getOpen(action).length)
    );
  }
}

/** Without ids in its answers, a server can't tell which rows later changes are for. */
function warnOfMadeUpIds(records: readonly Model[]): void {
  const record = records.find((each) => each.getGiven(each.idProperty) === null);
  if (record) {
    console.warn(
      `The server doesn't know "${record.id}": its answers bring no "${record.idProperty}", by which changes are saved`,
    );
  }
}
