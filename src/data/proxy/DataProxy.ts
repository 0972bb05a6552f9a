import { ClassManager } from '../../core/class/ClassManager';
import { define } from '../../core/class/define';
import { Factoryable } from '../../core/class/Factoryable';
import { Evented } from '../../core/Evented';
import type { ModelClass } from '../model/Model';
import { Schema } from '../model/Schema';
import type { DataRequest } from '../operation/DataRequest';
import type { Operation, OperationOptions } from '../operation/Operation';
import { Reader } from '../reader/Reader';
import type { ProxyConfig, ReaderConfig, WriterConfig } from '../types';
import { Writer } from '../writer/Writer';
import '../operation/Operation';
import '../reader/JsonReader';
import '../reader/XmlReader';
import '../writer/JsonWriter';
import '../writer/XmlWriter';

export interface ProxyOptions {
  model: string | ModelClass;
  reader: ReaderConfig;
  writer: WriterConfig;
  /** Whether the new records of a save go together, and so do the changed and the removed ones; else one by one. */
  batchActions: boolean;
}

/** Loads and saves records, wherever they are. */
export class DataProxy extends Evented {
  static {
    define(this, 'Dova.data.proxy.Proxy', {
      alias: 'proxy.proxy',
      alternateClassName: 'Dova.data.DataProxy',
      mixins: { factoryable: Factoryable },
      factoryConfig: { type: 'proxy' },
      isProxy: true,
      isSynchronous: false,
      $configStrict: false,
      config: {
        model: null,
        reader: { $value: 'json', lazy: true },
        writer: { $value: 'json', lazy: true },
        batchActions: true,
      },
    });
  }

  declare static create: (config: ProxyConfig) => DataProxy;

  declare readonly isProxy: true;
  /** Whether operations have ended when `execute` returns. */
  declare isSynchronous: boolean;
  declare getModel: () => ModelClass | null;
  declare setModel: (model: string | ModelClass | null) => this;
  declare getReader: () => Reader;
  declare setReader: (reader: ReaderConfig) => this;
  declare getWriter: () => Writer;
  declare setWriter: (writer: WriterConfig) => this;
  declare getBatchActions: () => boolean;
  [option: string]: any;

  override construct(config: any = {}): void {
    const { type: _type, ...options } = config;
    super.construct(options);
  }

  applyModel(model: string | ModelClass | null): ModelClass | null {
    return Schema.lookupEntity(model) ?? null;
  }

  updateModel(model: ModelClass | null): void {
    // One that isn't there yet takes the model when it is made.
    if (this._reader) {
      this._reader.setModel(model);
    }
  }

  applyReader(given: any): Reader {
    const reader = Reader.create(given, 'json');
    if (this.getModel() && (!given?.isReader || !reader.getModel())) {
      reader.setModel(this.getModel());
    }
    return reader;
  }

  applyWriter(given: WriterConfig): Writer {
    return Writer.create(given, 'json');
  }

  createOperation(action: string, options: OperationOptions = {}): Operation {
    return ClassManager.instantiateByAlias(`data.operation.${action}`, {
      ...options,
      proxy: this,
    }) as Operation;
  }

  read(_operation: Operation): void {}
  create(_operation: Operation): void {}
  update(_operation: Operation): void {}
  erase(_operation: Operation): void {}
  /** Takes an operation or its request. */
  abort(_request?: DataRequest | Operation): void {}

  /**
   * Whether the other proxy saves to the same place, so that it changes the same records. With `isWhole` it gives the same
   * parameters as well, which choose what a list shows.
   */
  isSameAs(other: DataProxy, isWhole = false): boolean {
    if (this === other || other.self !== this.self) {
      return this === other;
    }
    return this.isAt(other.getPlace(isWhole), isWhole);
  }

  /** Whether records are saved to that place. */
  isAt(place: readonly unknown[] | null, isWhole?: boolean): boolean {
    return !!place && !!this.getPlace(isWhole)?.every((part, index) => part === place[index]);
  }

  /** What leads to the place where records are saved; null when only this very proxy does. */
  getPlace(_isWhole?: boolean): readonly unknown[] | null {
    return null;
  }

  /** Whether records that come from another place stay what they are. Else they are new ones here. */
  takesAsTheyAre(): boolean {
    return false;
  }

  /** Whether there may be more to read than what the page has already. */
  canRead(): boolean {
    return !this.takesAsTheyAre();
  }

  /** Ends an operation that has failed, once others have heard of it. */
  protected reportFailure(operation: Operation, error?: unknown, response?: unknown): void {
    operation.setException(error);
    this.fireEvent('exception', this, response, operation);
    operation.finish(null);
  }

  override destroy(): void {
    this._reader?.destroy?.();
    super.destroy();
  }
}
