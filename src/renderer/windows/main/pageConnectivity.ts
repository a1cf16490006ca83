import type { CellView } from '../../../foundation/resources/cell.ts';

/** Whether the system has a network. */
export const pageConnectivity: CellView<boolean> = {
  get: () => navigator.onLine,
  subscribe(fn) {
    const listening = new AbortController();
    for (const type of ['online', 'offline'])
      addEventListener(type, () => fn(), { signal: listening.signal });
    return () => listening.abort();
  },
};
