import { registerName } from '../../core/registry';

export interface ResultSetOptions {
  records: any[];
  success?: boolean;
  /** How many records the server has. */
  total?: number;
  /** How many of them are here. */
  count?: number;
  message?: string | null;
}

/** What a reader has found in an answer. */
export class ResultSet {
  readonly isResultSet = true;
  readonly records: any[];
  readonly success: boolean;
  readonly total: number;
  readonly count: number;
  readonly message: string | null;

  constructor({ records, success = true, total, count, message = null }: ResultSetOptions) {
    this.records = records;
    this.success = success;
    this.count = count ?? records.length;
    this.total = total ?? this.count;
    this.message = message;
  }

  getRecords(): any[] {
    return this.records;
  }

  getSuccess(): boolean {
    return this.success;
  }

  getTotal(): number {
    return this.total;
  }

  getCount(): number {
    return this.count;
  }

  getMessage(): string | null {
    return this.message;
  }
}

registerName('Dova.data.ResultSet', ResultSet);
