import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { captureError } from '../../platform/errorReports.ts';

/** Null removes the entry. */
export type StoredText = string | null;

/**
 * What a page asks the host to store in its last moment may never arrive: the browser drops it together with the
 * page's socket. So the tab itself keeps what the host hasn't confirmed, for the page that takes this one's place.
 */
export interface LastWrites {
  /**
   * Settles as `store` does or, in the page's last moment, once the tab has it: what waits in a queue behind it would
   * otherwise never be written. If the tab has no room for it, the queue stays blocked: a draft must outlast its
   * prompt.
   */
  keep(key: string, text: StoredText, store: () => Promise<void>): Promise<void>;
  /** Removes and returns what the page before this one has left. */
  takeLeft(): [key: string, text: StoredText][];
}

const PREFIX = 'unconfirmed-write/';

export function openLastWrites(tab: Storage, page: EventTarget): LastWrites {
  const unconfirmed = new Set<() => void>();
  let isLeaving = false;
  page.addEventListener('pagehide', () => {
    isLeaving = true;
    for (const keepHere of unconfirmed) keepHere();
  });

  return {
    keep(key, text, store) {
      const { promise, resolve, reject } = Promise.withResolvers<void>();
      const keepHere = () => {
        try {
          tab.setItem(PREFIX + key, JSON.stringify(text));
          resolve();
        } catch (error) {
          captureError(error, { area: 'client-persistence', level: 'warning' });
        }
      };
      unconfirmed.add(keepHere);
      if (isLeaving) keepHere();
      store()
        .finally(() => unconfirmed.delete(keepHere))
        .then(resolve, reject);
      return promise;
    },
    takeLeft() {
      const names = Array.from({ length: tab.length }, (_, index) => tab.key(index) ?? '');
      return names
        .filter((name) => name.startsWith(PREFIX))
        .flatMap((name) => {
          const text = parseJsonOrUndefined(tab.getItem(name) ?? '');
          tab.removeItem(name);
          return typeof text === 'string' || text === null ? [[name.slice(PREFIX.length), text]] : [];
        });
    },
  };
}
