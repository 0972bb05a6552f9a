import { AjaxProxy, type DataRequest, define, type Operation, TreeStore } from '../../src';

/** For servers where each row has an address. */
export class RestProxy extends AjaxProxy {
  static {
    define(this, 'Shop.RestProxy', {
      alias: 'proxy.rest',
      config: {
        batchActions: false,
        actionMethods: { read: 'GET', create: 'POST', update: 'PATCH', destroy: 'DELETE' },
      },
    });
  }

  override buildUrl(request: DataRequest): string {
    const [row] = request.getRecords() ?? [];
    const id = row ? (row.phantom ? null : row.getSavedId()) : request.getParams().id;
    const url = super.buildUrl(request);
    // Some addresses end in a slash.
    return id == null ? url : url.replace(/\/?$/, `/${encodeURIComponent(id)}$&`);
  }

  /** What a colleague has deleted first is gone, too. */
  override processResponse(
    success: boolean,
    operation: Operation,
    request: DataRequest,
    response: any,
  ): void {
    const isGone = response.status === 404 && operation.getAction() === 'destroy';
    const answer = isGone ? { ...response, responseText: '' } : response;
    super.processResponse(success || isGone, operation, request, answer);
  }
}

declare module '../../src/data/types' {
  interface Proxies {
    rest: Proxies['ajax'];
  }
}

type Values = Record<string, unknown>;

/** Folders of a table with the columns `id`, `parent_id` and `text`. */
export const folders = new TreeStore({
  fields: ['text'],
  parentIdProperty: 'parent_id',
  root: { expanded: true },
  proxy: {
    type: 'ajax',
    url: '/test-server/folders',
    // Nothing is asked for when a folder opens.
    reader: {
      transform: (answer: Values[] | Values | null) =>
        Array.isArray(answer)
          ? answer.map((row) => ({ ...row, loaded: true }))
          : answer?.id
            ? { success: answer.success, children: { ...answer, loaded: true } }
            : answer,
    },
    writer: {
      transform: (rows: Values[]) =>
        rows.map(({ parentId, leaf: _leaf, ...row }) =>
          parentId === undefined ? row : { ...row, parent_id: parentId === 'root' ? null : parentId },
        ),
    },
  },
});
