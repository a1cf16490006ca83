import type { McpListingState, McpListingUpdate } from '../../../contracts/host/connectors.ts';
import { statusUpdatesOf } from './listingUpdates.ts';

/** Knows what the pages show, and tells them what has become known since. */
export interface DisplayListing {
  beginRead(): void;
  /** Null: the read has failed, and the pages show what they had. */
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

  const tell = (state: McpListingState) => {
    if (!shown) return;
    const next = statusUpdatesOf(shown, state);
    shown = next.shown;
    if (next.updates.length > 0) emit(next.updates);
    if (hasGivenUp(shown, state)) emit([]);
  };
  return {
    emitsUpdates: () => shown !== null,
    beginRead() {
      reads++;
    },
    endRead(state) {
      reads--;
      if (state) shown = state;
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

/** No update can say that nobody knows of a server, so the pages would wait for it for ever. */
const hasGivenUp = (shown: McpListingState, settled: McpListingState): boolean =>
  settled.servers.some(
    ({ status, serverIdentifier }) =>
      status === 'disconnected' &&
      shown.servers.some((row) => row.serverIdentifier === serverIdentifier && row.status === 'initializing'),
  );
