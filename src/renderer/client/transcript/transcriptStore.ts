import type { Clock } from '../../../foundation/clock.ts';
import { taskOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { chatKeyOf, chatKeyOfThread } from '../entries/entryThreads.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { unreadSinceOf } from '../roster/agentRow.ts';
import type { OutboxTranscript, SendKey } from '../send/outboxTranscript.ts';
import { type ActivityRow, createActivityTracker } from './activityTracker.ts';
import { createAudience, type EntriesFeedObserver, type EntryListener } from './entriesFeed.ts';
import { rereadEntry } from './entryReread.ts';
import { ingestDelta, ingestSnapshot } from './ingestEvent.ts';
import { placeEvent } from './placeEvent.ts';
import { publishSnapshot, publishThread, snapshotOf } from './publishThread.ts';
import { reconnectThread } from './reconnect.ts';
import { followMovedAgent } from './rosterActivity.ts';
import { seedThread } from './seed.ts';
import type { TranscriptSnapshot } from './snapshot.ts';
import { createStagedSources } from './stagedSources.ts';
import { createTailCache } from './tailCache.ts';
import { openThread, type ReadTail, refreshThread, rereadThread, retryThread, settle } from './tailReads.ts';
import { findHeldEntry, isFollowed, isInStep, type SharedState, type TranscriptThread } from './thread.ts';
import { threadHolding } from './threadSorter.ts';
import { createThreadTable } from './threadTable.ts';
import type { TranscriptReports } from './transcriptReports.ts';
import { unloadThread, trimBackgroundThreads } from './trim.ts';

/** The key of a chat: of a thread, or of the main chat of a conversation. */
interface OfSession {
  sessionId?: string;
}

export interface TranscriptStore extends OutboxTranscript {
  /** What one chat shows. A subscriber keeps its conversation loaded and up to date. */
  snapshotsFor(agentId: string, options?: OfSession): CellView<TranscriptSnapshot>;
  /** The main chat and all its threads together. */
  conversationFor(agentId: string, options?: OfSession): CellView<TranscriptSnapshot>;
  /** The key of the chat that shows the entry. */
  findEntrySessionId(agentId: string, entryId: string): string | null;
  /** Whether this is a main chat that shows what is said in threads too, since none can be opened. */
  showsThreads(agentId: string, sessionId: string): boolean;
  observeEntriesFeed(observer: EntriesFeedObserver): Stop;
  listenToEntries(agentId: string, listener: EntryListener, options?: OfSession): Stop;
  /** Every read that begins from now on has a greater number. */
  readSequence(): number;

  /**
   * Opens the conversation with the view's own read. Fails only while it has never been read. Without a boundary,
   * the unread entries are those since the roster's last view.
   */
  hydrateFromOpen(
    agentId: string,
    openRead: ReadTail,
    options?: OfSession & { unreadBoundaryAt?: number | null },
  ): Promise<void>;
  /** For "Try again": unlike the store's own reads, it wakes a sleeping box. */
  retry(agentId: string, options?: OfSession): void;
  reread(agentId: string, options?: OfSession): void;
  rereadEntry(agentId: string, entryId: string, options?: OfSession): Promise<void>;
  healFailedReads(): void;

  ingestEvent(event: Readonly<Record<string, unknown>>): void;
  noteRosterActivity(rows: readonly ActivityRow[], options?: { isRestored?: boolean }): void;
  /** Events may have been missed, of one Bot or of all. */
  noteReconnect(agentId?: string, options?: { sourceChanged?: boolean }): void;
  /** `offersThreads` may answer differently now. */
  noteThreadsOffered(): void;
  /** Number of entries that this window holds, of all conversations. */
  countLoadedEntries(): number;
  /** The Bots were deleted: what is kept of their conversations goes too. */
  forgetAgents(agentIds: readonly string[]): void;
  restore(accountSlot: string | null, options?: { selectedAgentId?: string | null }): Promise<void>;
  reset(): void;
  dispose(): void;
}

export interface TranscriptStoreDeps extends TranscriptReports {
  source: SharedState['source'];
  clock: Clock;
  /** Keeps transcripts across starts. Without it, nothing outlives the window. */
  registry?: SliceRegistry;
  /** Whether the server answers for the Bots in the box too. */
  isServerTranscriptSource?(): boolean;
  /** Without it, all Bots have threads. */
  offersThreads?(agentId: string): boolean;
}

/** The conversations that this window has touched. */
export function createTranscriptStore(deps: TranscriptStoreDeps): TranscriptStore {
  const { source, clock, registry, isServerTranscriptSource, offersThreads = () => true, ...reports } = deps;
  const echoed = createListeners<[SendKey]>();
  const shared: SharedState = {
    source,
    clock,
    reports,
    feed: createAudience(),
    tails: registry ? createTailCache({ registry, clock }) : null,
    activity: createActivityTracker(),
    stagedSources: createStagedSources(),
    offersThreads,
    onEchoed: echoed.tell,
    activeAgentId: null,
    openedKey: null,
    readSequence: 0,
    isDisposed: false,
  };
  const { activity, tails, stagedSources } = shared;
  const threads = createThreadTable(shared);
  const showsThreads = (agentId: string, sessionId: string) =>
    taskOfSession(sessionId) === null && !offersThreads(agentId);

  const threadFor = (agentId: string, sessionId?: string) =>
    shared.isDisposed || agentId === '' ? undefined : threads.ensure(agentId, sessionId);
  const knownThread = (agentId: string, sessionId?: string) =>
    shared.isDisposed ? undefined : threads.find(agentId, sessionId);
  const changeSends = (thread: TranscriptThread | undefined, change: (thread: TranscriptThread) => void) => {
    if (!thread) return;
    change(thread);
    settle(thread);
  };
  const isTemporalAgent = (agentId: string) => activity.harnessOf(agentId) === 'temporal';
  const unreadSince = (agentId: string) => unreadSinceOf(activity.rowOf(agentId));

  const reset = () => {
    shared.activeAgentId = null;
    shared.openedKey = null;
    activity.clear();
    tails?.reset();
    stagedSources.clear();
    for (const thread of threads.all()) resetThread(thread);
  };

  return {
    snapshotsFor: (agentId, { sessionId = '' } = {}) =>
      threads.ensure(agentId, sessionId).chat(taskOfSession(sessionId)),
    conversationFor: (agentId, { sessionId } = {}) => threads.ensure(agentId, sessionId).snapshots,
    findEntrySessionId(agentId, entryId) {
      for (const thread of threads.ofAgent(agentId)) {
        const entry = findHeldEntry(thread, entryId);
        if (entry) return chatKeyOfThread(thread.id.sessionId, threadHolding(thread, entry));
      }
      return null;
    },
    showsThreads,
    observeEntriesFeed: shared.feed.add,
    listenToEntries: (agentId, listener, { sessionId = '' } = {}) =>
      threads.ensure(agentId, sessionId).entryListeners.add({
        ...listener,
        onAppended(entry) {
          if (showsThreads(agentId, sessionId) || chatKeyOf(sessionId, entry) === sessionId)
            listener.onAppended(entry);
        },
      }),
    readSequence: () => shared.readSequence,

    async hydrateFromOpen(agentId, openRead, { sessionId, unreadBoundaryAt = unreadSince(agentId) } = {}) {
      const thread = threadFor(agentId, sessionId);
      if (!thread) return;
      threads.noteOpened(thread);
      thread.newest.noteUnreadSince(unreadBoundaryAt);
      const isThere = taskOfSession(sessionId ?? '') !== null && isInStep(thread);
      try {
        // A thread costs no second read of its conversation.
        if (!isThere) await openThread(thread, openRead);
      } finally {
        // By now the view has let go of the conversation that it showed before.
        trimBackgroundThreads(threads.all());
      }
    },
    refresh(agentId, { sessionId } = {}) {
      const thread = threadFor(agentId, sessionId);
      if (thread) refreshThread(thread);
    },
    retry(agentId, { sessionId } = {}) {
      const thread = threadFor(agentId, sessionId);
      if (thread) retryThread(thread);
    },
    reread(agentId, { sessionId } = {}) {
      const thread = knownThread(agentId, sessionId);
      if (thread) rereadThread(thread);
    },
    async rereadEntry(agentId, entryId, { sessionId } = {}) {
      const thread = knownThread(agentId, sessionId);
      if (thread) await rereadEntry(thread, entryId);
    },
    healFailedReads() {
      for (const thread of threads.all()) {
        const { failure, isReading } = thread.newest.reads;
        if (failure && isFollowed(thread) && !isReading) refreshThread(thread);
      }
    },

    insertOptimistic(agentId, send, { sessionId } = {}) {
      const taskId = taskOfSession(sessionId ?? '');
      const entries = taskId === null ? send.entries : send.entries.map((entry) => ({ ...entry, taskId }));
      if (send.nonce !== '')
        changeSends(threadFor(agentId, sessionId), ({ sends }) => sends.put({ ...send, entries }));
    },
    removeOptimistic: ({ agentId, sessionId, nonce }) =>
      changeSends(knownThread(agentId, sessionId), ({ sends }) => sends.drop(nonce)),
    confirmOptimistic: ({ agentId, sessionId, nonce }, { isEchoed = false } = {}) =>
      changeSends(knownThread(agentId, sessionId), ({ sends, newest }) => {
        if (sends.confirm(nonce, isEchoed).isReadOwed) newest.reads.owe();
      }),
    stagedSources,
    onEchoed: echoed.add,

    ingestEvent(payload) {
      const event = placeEvent(payload);
      if (!event) return;
      const thread =
        event.kind === 'unstamped'
          ? knownThread(event.agentId ?? shared.activeAgentId ?? '')
          : threadFor(event.id.agentId, event.id.sessionId);
      if (!thread) return;
      shared.activeAgentId = thread.id.agentId;
      if (event.kind === 'snapshot') ingestSnapshot(thread, event);
      else if (event.kind === 'delta') ingestDelta(thread, event);
      else refreshThread(thread);
    },
    noteRosterActivity(rows, { isRestored = false } = {}) {
      if (shared.isDisposed) return;
      shared.activeAgentId = rows.findLast((row) => row.isActive)?.id ?? shared.activeAgentId;
      for (const row of rows) {
        if (activity.rowOf(row.id) === row && activity.vouchFor(row.id)) continue;
        const { hasMoved, isVouchChanged } = activity.take(row, isRestored);
        if (isVouchChanged)
          for (const seeded of threads.ofAgent(row.id)) if (seeded.newest.seed) publishThread(seeded);
        const thread = hasMoved ? threads.find(row.id) : undefined;
        if (thread)
          followMovedAgent(thread, row, isTemporalAgent(row.id) || isServerTranscriptSource?.() === true);
      }
    },
    noteReconnect(agentId, { sourceChanged = false } = {}) {
      for (const thread of agentId === undefined ? threads.all() : threads.ofAgent(agentId))
        reconnectThread(thread, sourceChanged && !isTemporalAgent(thread.id.agentId));
    },
    noteThreadsOffered() {
      for (const thread of threads.all())
        if (thread.shown) publishSnapshot(thread, snapshotOf(thread.facts, thread.shown));
    },
    countLoadedEntries: () =>
      threads.all().reduce((count, { snapshots }) => count + snapshots.get().entries.length, 0),
    forgetAgents(agentIds) {
      for (const thread of agentIds.flatMap(threads.ofAgent)) resetThread(thread);
      tails?.forgetAgents(agentIds);
    },
    async restore(accountSlot, { selectedAgentId } = {}) {
      if (shared.isDisposed) return;
      tails?.restore(accountSlot);
      const thread = threadFor(selectedAgentId ?? '');
      if (!thread) return;
      threads.noteOpened(thread);
      await seedThread(thread);
    },
    reset,
    dispose() {
      shared.isDisposed = true;
      reset();
      for (const thread of threads.all()) thread.backoff.dispose();
    },
  };
}

function resetThread(thread: TranscriptThread): void {
  thread.sends.forgetAll();
  unloadThread(thread, 0);
}
