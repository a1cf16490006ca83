import type { McpListingState } from '../../../../contracts/host/connectors.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import type { ActivitySource } from '../../../../foundation/timing/activity.ts';
import { createPollingPolicy } from '../../../../foundation/timing/polling.ts';
import type { PollingRun } from '../../../../foundation/timing/pollingRun.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { createHostResource, type HostReadDeps } from '../../reads/hostReads.ts';
import type { createRemovalLedger } from './removalLedger.ts';
import { carryAccountRows, carrySettledStatus, shareUnchangedRows } from './serverRows.ts';
import { createWatchedResource } from './watchedResource.ts';

/** How often servers that are still starting are looked at. */
const STARTING_POLL_MS = 3000;
/** Some never start. */
const MOST_STARTING_POLLS = 20;

export interface ServersRead {
  state: McpListingState;
  /** Counts the reads that were begun. */
  number: number;
  startedMs: number;
}

export interface RetainOptions {
  pollIntervalMs: number;
  /** A list that is no older than one interval will do for now. */
  reuseFreshRead?: boolean;
}

interface Deps extends HostReadDeps {
  activity: ActivitySource;
  removals: ReturnType<typeof createRemovalLedger>;
  /** Lays over the host's list what this page knows better. */
  overlay(state: McpListingState): McpListingState;
  onReadStarted(): number;
  onRead(read: ServersRead): void;
  onReadFailed(): void;
}

/**
 * The list of servers. One read runs at a time, and the answer of a command takes its place; whoever asks for
 * another read meanwhile gets it afterwards.
 */
export function createServerList(deps: Deps) {
  const { desktop, clock, activity, removals, overlay } = deps;
  /** As the host listed them. */
  let listed: McpListingState | undefined;
  /** What was last seen of a server no longer says how it stands, as after a sign-in. */
  let isStale = false;
  /** The servers that the host says are starting. They may be shown as they were before. */
  let starting = { servers: '', reads: 0 };
  let reading: object | null = null;
  let isRefreshQueued = false;
  let lastRead: ServersRead | null = null;
  /** When the host last told how all of them stand. */
  let listedMs = Number.NEGATIVE_INFINITY;
  /** A new watcher takes the list as it is. */
  let isReusing = false;

  const polling = (name: string, intervalMs: number) =>
    createPollingPolicy({ name, intervalMs, hiddenIntervalMs: null, leading: false, activity, clock });
  const servers = createWatchedResource<McpListingState>({
    resource: () =>
      createHostResource(deps, {
        domain: 'connectors',
        operation: 'getMcpState',
        quietRevalidation: { isSameValue: Object.is },
        read,
      }),
    poll: {
      policy: polling('mcp-starting-servers', STARTING_POLL_MS),
      shouldPoll: () => starting.servers !== '' && starting.reads <= MOST_STARTING_POLLS,
    },
    // Other devices add and remove servers too, and nobody tells of that.
    revalidateOnFirstWatcher: () => !isReusing,
  });
  const current = () => shownValue(servers.known.get());
  const shownRows = (state: McpListingState) => shareUnchangedRows(current(), overlay(state));
  const takeListed = (next: McpListingState) => {
    const stillStarting = next.servers
      .filter(({ status }) => status === 'initializing')
      .map((row) => row.serverIdentifier)
      .join('\n');
    starting = {
      servers: stillStarting,
      reads: stillStarting === starting.servers ? starting.reads + 1 : 0,
    };
    const settled = carryAccountRows(listed, isStale ? next : carrySettledStatus(listed, next));
    listed = shareUnchangedRows(listed, settled);
    isStale = false;
    return shownRows(listed);
  };
  const showAnew = () => {
    const shown = current();
    // A list that was dropped as out of date is read again by whoever looks next.
    if (!listed || !shown) return;
    const next = shownRows(listed);
    if (next === shown) return;
    // A read under way is dropped by this, with all that it would have brought.
    const isRead = takeQueuedRefresh() || reading !== null;
    reading = null;
    servers.install(next);
    if (isRead) refresh();
  };

  async function read(): Promise<McpListingState> {
    const own = (reading = {});
    const number = deps.onReadStarted();
    const mark = removals.begin();
    const startedMs = clock.monotonicNow();
    try {
      const state = removals.readServers(await desktop.getMcpState(), mark);
      // Something newer has taken its place, so nobody will see it.
      if (reading !== own) return state;
      lastRead = { number, startedMs, state: takeListed(state) };
      listedMs = startedMs;
      return lastRead.state;
    } catch (error) {
      if (reading === own) deps.onReadFailed();
      throw error;
    } finally {
      if (reading === own) reading = null;
    }
  }

  const refresh = () => {
    if (reading) isRefreshQueued = true;
    else reportOutcome('mcp-servers', servers.refresh());
  };
  const takeQueuedRefresh = () => {
    const wasQueued = isRefreshQueued;
    isRefreshQueued = false;
    return wasQueued;
  };
  const stopInstalling = servers.onSettle((state) => {
    const installed = lastRead;
    lastRead = null;
    if (installed && state.status === 'ready' && state.value === installed.state) deps.onRead(installed);
    if (!reading && takeQueuedRefresh()) refresh();
  });

  const holds = new Map<object, number>();
  let retained: { everyMs: number; run: PollingRun } | null = null;
  const settleRetained = () => {
    const everyMs = Math.min(...holds.values());
    if (retained?.everyMs === everyMs) return;
    retained?.run.dispose();
    retained =
      holds.size === 0
        ? null
        : { everyMs, run: polling('mcp-servers', everyMs).start(async () => refresh()) };
  };

  return {
    snapshots: servers.snapshots,
    /** The same, but following it causes no read. */
    known: servers.known,
    current,
    refresh,
    async reread() {
      if (reading) refresh();
      else await servers.refresh();
    },
    load: servers.load,
    retain({ pollIntervalMs, reuseFreshRead = false }: RetainOptions): () => void {
      const hold = {};
      const isSooner = pollIntervalMs < Math.min(...holds.values());
      holds.set(hold, pollIntervalMs);
      isReusing = reuseFreshRead && clock.monotonicNow() - listedMs < pollIntervalMs;
      const isDue = isSooner && !isReusing;
      const stopWatching = servers.snapshots.subscribe(() => {});
      isReusing = false;
      // The list may have been followed for long without a read, and so lack changes that nobody announces.
      if (isDue && !reading && current()) refresh();
      settleRetained();
      return () => {
        if (!holds.delete(hold)) return;
        stopWatching();
        settleRetained();
      };
    },
    showAnew,
    /** Changes what the host listed, by what has become known since. */
    amend(change: (state: McpListingState) => McpListingState) {
      if (!listed) return;
      listed = change(listed);
      showAnew();
    },
    /** Takes the list that a command leaves behind. `mark` is the removal ledger's, from its beginning. */
    adopt(state: McpListingState, mark: number) {
      reading = null;
      const wasQueued = takeQueuedRefresh();
      servers.install(takeListed(removals.readServers(state, mark)));
      if (wasQueued) refresh();
    },
    markStale() {
      isStale = true;
      listedMs = Number.NEGATIVE_INFINITY;
    },
    connect: servers.connect,
    noteReconnect: servers.noteReconnect,
    noteWindowFocus: servers.noteWindowFocus,
    reset() {
      listed = undefined;
      reading = null;
      lastRead = null;
      listedMs = Number.NEGATIVE_INFINITY;
      starting = { servers: '', reads: 0 };
      isStale = false;
      isRefreshQueued = false;
      servers.reset();
    },
    dispose() {
      holds.clear();
      settleRetained();
      stopInstalling();
      servers.dispose();
    },
  };
}
