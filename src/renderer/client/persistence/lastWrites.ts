import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { captureError } from '../../platform/errorReports.ts';

/** Null removes the entry. */
export type StoredText = string | null;

/**
 * What a page asks the host to store in its last moment may never arrive: the browser drops it together with the
 * page's socket. So the tab itself keeps what the host hasn't confirmed, for the page that takes this one's place.
 */
export interface LastWrites {
  /** To be called at once, while the page is still there. Call the answer when the host has it. */
  note(key: string, text: StoredText): () => void;
  /** What the page before this one has left, which is then nobody else's. */
  takeLeft(): [key: string, text: StoredText][];
}

const PREFIX = 'unconfirmed-write/';

export function openLastWrites(tab: Storage, page: EventTarget): LastWrites {
  const unconfirmed = new Map<string, { text: StoredText }>();
  let isLeaving = false;
  const leave = (key: string, text: StoredText) => {
    try {
      tab.setItem(PREFIX + key, JSON.stringify(text));
    } catch (error) {
      captureError(error, { area: 'client-persistence', level: 'warning' });
    }
  };
  page.addEventListener('pagehide', () => {
    isLeaving = true;
    for (const [key, { text }] of unconfirmed) leave(key, text);
  });

  return {
    note(key, text) {
      const write = { text };
      unconfirmed.set(key, write);
      if (isLeaving) leave(key, text);
      return () => {
        if (unconfirmed.get(key) === write) unconfirmed.delete(key);
      };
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
