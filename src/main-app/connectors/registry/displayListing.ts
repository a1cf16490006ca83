import type { McpListingState, McpListingUpdate } from '../../../contracts/host/connectors.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import { statusUpdatesOf } from './listingUpdates.ts';

/** Knows what the pages show, and tells them what has become known since. */
export interface DisplayListing {
  beginRead(): void;
  /**
   * The answer goes to one page, and the others hear how it differs from what they show. Null: the read has failed, and
   * all show what they had.
   */
  endRead(state: McpListingState | null): void;
  noteSettled(state: McpListingState): void;
  /** The pages show servers that are gone, or lack new ones. */
  noteRowsChanged(): void;
  /** Some page has read the listing. */
  emitsUpdates(): boolean;
}

export function createDisplayListing(emit: (updates: McpListingUpdate[]) => void): DisplayListing {
  let shown: McpListingState | null = null;
  let settledEarly: McpListingState | null = null;
  let reads = 0;

  const tellUpdates = (before: McpListingState, state: McpListingState): McpListingState => {
    const { updates, shown: after } = statusUpdatesOf(before, state);
    if (updates.length > 0) emit(updates);
    return after;
  };
  const tell = (state: McpListingState) => {
    if (!shown) return;
    shown = tellUpdates(shown, state);
    if (hasOtherRows(shown, state)) emit([]);
  };
  return {
    emitsUpdates: () => shown !== null,
    beginRead() {
      reads++;
    },
    endRead(state) {
      reads--;
      if (state) {
        const isTold = !shown || areJsonValuesEqual(tellUpdates(shown, state), state);
        shown = state;
        if (!isTold) emit([]);
      }
      // The answer to the read leaves first.
      if (settledEarly && reads === 0) setImmediate(flush);
    },
    noteRowsChanged: () => emit([]),
    noteSettled(state) {
      if (reads > 0) settledEarly = state;
      else tell(state);
    },
  };

  function flush() {
    const state = settledEarly;
    if (!state || reads > 0) return;
    settledEarly = null;
    tell(state);
  }
}

/** No update can add or remove rows, such as those of accounts, nor say that nobody knows of a server. */
function hasOtherRows(shown: McpListingState, settled: McpListingState): boolean {
  const statuses = new Map(settled.servers.map((row) => [row.serverIdentifier, row.status]));
  return (
    shown.servers.length !== settled.servers.length ||
    shown.servers.some(({ status, serverIdentifier }) => {
      const now = statuses.get(serverIdentifier);
      return now === undefined || (status === 'initializing' && now === 'disconnected');
    })
  );
}
