import type { Clock } from '../../../foundation/clock.ts';
import type { ReportListing } from '../registry/listingReports.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';
import type { createDiscovery, McpToolListing } from './discovery.ts';

const REFRESH_AGE_MS = 24 * 60 * 60_000;

/** One run of the discovery. Until it ends, the previous listing is served. */
interface Entry {
  key: string | null;
  promise: Promise<McpToolListing>;
  /**
   * The previous listing, served if the run fails. It is served meanwhile too, unless something is known to have
   * changed.
   */
  stale: McpToolListing | undefined;
  isAwaited: boolean;
  fulfilled?: { listing: McpToolListing; atMs: number };
}

/** Keeps the latest listing, and serves it while it is made anew. */
export function createToolListing(
  discovery: ReturnType<typeof createDiscovery>,
  { reportListing, clock }: { reportListing: ReportListing; clock: Clock },
) {
  let current: Entry | null = null;
  let isOutdated = false;

  function start(
    mcpConfigJson: string | undefined,
    key: string | null,
    { stale, isAwaited = false }: { stale?: McpToolListing | undefined; isAwaited?: boolean } = {},
  ) {
    const fulfil = (listing: McpToolListing, atMs: number) => {
      if (current === entry) entry.fulfilled = { listing, atMs };
    };
    const startedMs = clock.monotonicNow();
    const run = async () => {
      try {
        const listing = await discovery.discover(mcpConfigJson, (late) => fulfil(late, clock.now()));
        // The box's tools may have arrived just before this listing, which lacks them.
        if (!entry.fulfilled) fulfil(listing, clock.now());
        return listing;
      } catch (error) {
        reportMcpFailure('discovery', error);
        const durationMs = clock.monotonicNow() - startedMs;
        reportListing({ stage: 'discovery_failed', error, durationMs, servedStale: stale !== undefined });
        // The next read tries again, and is served the old one meanwhile.
        if (stale) {
          fulfil(stale, 0);
          return stale;
        }
        if (current === entry) current = null;
        throw error;
      }
    };
    const entry: Entry = { key, stale, isAwaited, promise: Promise.resolve().then(run) };
    current = entry;
    return entry.promise;
  }

  return {
    /** Without waiting. */
    last: (): McpToolListing | undefined => current?.fulfilled?.listing ?? current?.stale,
    /** Something has changed: the next read asks the servers again, and waits for them. */
    expire() {
      isOutdated = true;
    },
    async read(mcpConfigJson?: string): Promise<McpToolListing> {
      const key = discovery.currentKey(mcpConfigJson);
      const entry = current;
      const held = entry?.fulfilled;
      const known = held?.listing ?? entry?.stale;
      const stale = known?.resolvedKey === key ? known : undefined;
      if (isOutdated) {
        isOutdated = false;
        return start(mcpConfigJson, key, { stale, isAwaited: true });
      }
      if (entry && !held && entry.key === key)
        return entry.isAwaited ? entry.promise : (entry.stale ?? entry.promise);
      if (!held || !stale) return start(mcpConfigJson, key);
      if (clock.now() - held.atMs >= REFRESH_AGE_MS) void start(mcpConfigJson, key, { stale });
      return stale;
    },
  };
}
