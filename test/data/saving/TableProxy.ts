import { define } from '../../../src/core';
import { Ajax } from '../../../src/data/proxy/Ajax';
import type { Row, Table } from './Table';

/** A request on its way to the server, or its answer on the way back. */
interface Call {
  request: any;
  operation: any;
  answer?: { status: number; responseText: string };
}

/**
 * The way to a table. Nothing happens by itself: each `step` is something that may happen next, so that requests and
 * answers overtake each other. One request in ten fails, until the server `isHealthy`.
 */
export class TableProxy extends Ajax {
  static {
    define(this, 'Test.TableProxy', { url: '/rows', isHealthy: false });
  }

  declare isHealthy: boolean;
  declare readonly table: Table;
  declare private random: (below: number) => number;
  declare private calls: Call[];

  override construct({ table, random, ...config }: any): void {
    Object.assign(this, { table, random, calls: [] });
    super.construct({ reader: { rootProperty: 'rows' }, ...config });
  }

  override doRequest(operation: any): any {
    const request = this.buildRequest(operation);
    if (operation.allowWrite()) {
      this.getWriter().write(request);
    }
    this.calls.push({ request, operation });
    return request;
  }

  override abort(given: any): void {
    this.operationOf(given)?.markAborted();
  }

  isIdle(): boolean {
    return !this.calls.length;
  }

  /** Nothing fails any more, also of what has failed already and is still to be told. */
  heal(): void {
    this.isHealthy = true;
    for (const call of this.calls) {
      call.answer = call.answer?.responseText.includes('busy') ? undefined : call.answer;
    }
  }

  /** The server works on one of the requests, or one of the answers arrives. */
  step(): void {
    const call = this.calls[this.random(this.calls.length || 1)];
    if (call && !call.answer) {
      call.answer = this.work(call.request);
    } else if (call?.answer) {
      this.calls.splice(this.calls.indexOf(call), 1);
      this.processResponse(call.answer.status === 200, call.operation, call.request, call.answer);
    }
  }

  private work(request: any): { status: number; responseText: string } {
    if (!this.isHealthy && this.random(10) === 0) {
      const responseText = JSON.stringify({ success: false, message: 'busy' });
      return { status: this.random(2) ? 500 : 200, responseText };
    }
    const action: 'read' | 'create' | 'update' | 'destroy' = request.getAction();
    const answer = action === 'read' ? this.table.read(request.getParams()) : this.write(action, request);
    return { status: 200, responseText: JSON.stringify({ success: true, ...answer }) };
  }

  /** Answers new rows whole, of changed ones only some, and all in an order of its own. */
  private write(action: 'create' | 'update' | 'destroy', request: any): { rows: Row[] } {
    const given: Row[] = [JSON.parse(JSON.stringify(request.getJsonData()))].flat();
    const rows = given.map((row) => this.table[action](row));
    const answered = action === 'create' ? rows : rows.filter(() => this.random(3));
    return {
      rows: answered
        .map((row) => [this.random(100), row] as const)
        .sort(([a], [b]) => a - b)
        .map(([, row]) => row),
    };
  }
}
