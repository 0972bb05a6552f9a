import { Ajax, type DovaWindow, type HttpResponse, type Store } from '../../src';

interface News {
  id: number;
  [field: string]: unknown;
}

/** Takes over what the server tells by itself. Fields that somebody has changed here keep their values. */
export function takeOver(store: Store, news: News[]): void {
  store.batch(() => {
    for (const values of news) {
      const record = store.getById(values.id);
      const others = Object.entries(values).filter(([name]) => !record?.isModified(name));
      record?.set(Object.fromEntries(others), { commit: true });
    }
  });
}

/** Fetches the records every half minute. */
export const keepFresh = (store: Store) =>
  setInterval(() => store.reload({ keepsChanges: true, callback: null }), 30_000);

/** Has people log in once their session has ended, and goes on where they were. */
export function watchSession(login: DovaWindow, store: Store): void {
  const ask = (_connection: unknown, { status, request }: HttpResponse) => {
    // Many servers answer with their login page.
    if (status === 401 || request.xhr.responseURL.includes('/login')) {
      login.show();
    }
  };
  Ajax.on({ requestcomplete: ask, requestexception: ask });
  login.on('hide', () => {
    store.sync();
    store.reload({ keepsChanges: true });
  });
}
