import type { Clock } from '../../../foundation/clock.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';
import type { createDiscovery, McpToolListing } from './discovery.ts';

const REFRESH_AGE_MS = 24 * 60 * 60_000;

/** One run of the discovery, which serves the listing before it until it ends. */
interface Entry {
  key: string | null;
  promise: Promise<McpToolListing>;
  stale: McpToolListing | undefined;
  fulfilled?: { listing: McpToolListing; atMs: number };
}

/** Keeps the latest listing, and serves it while it is made anew. */
export function createToolListing(discovery: ReturnType<typeof createDiscovery>, clock: Clock) {
  let current: Entry | null = null;

  function start(mcpConfigJson: string | undefined, key: string | null, stale?: McpToolListing) {
    const fulfil = (listing: McpToolListing, atMs: number) => {
      if (current === entry) entry.fulfilled = { listing, atMs };
    };
    const run = async () => {
      try {
        const listing = await discovery.discover(mcpConfigJson, (late) => fulfil(late, clock.now()));
        // The box may have been quicker than the deadline's own end.
        if (!entry.fulfilled) fulfil(listing, clock.now());
        return listing;
      } catch (error) {
        reportMcpFailure('discovery', error);
        // The next read tries again, and is served the old one meanwhile.
        if (stale) fulfil(stale, 0);
        else if (current === entry) current = null;
        throw error;
      }
    };
    const entry: Entry = { key, stale, promise: Promise.resolve().then(run) };
    current = entry;
    return entry.promise;
  }

  return {
    /** Without waiting. */
    last: (): McpToolListing | undefined => current?.fulfilled?.listing ?? current?.stale,
    /** The next read asks the servers again. */
    expire() {
      if (current?.fulfilled) current.fulfilled.atMs = 0;
    },
    async read(mcpConfigJson?: string): Promise<McpToolListing> {
      const key = discovery.currentKey(mcpConfigJson);
      const entry = current;
      if (entry && !entry.fulfilled && entry.key === key) return entry.stale ?? entry.promise;
      const held = entry?.fulfilled;
      if (!held || key === null || held.listing.resolvedKey !== key) return start(mcpConfigJson, key);
      if (clock.now() - held.atMs >= REFRESH_AGE_MS) start(mcpConfigJson, key, held.listing).catch(() => {});
      return held.listing;
    },
  };
}
