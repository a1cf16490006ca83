import { transcriptReplicaKeyOf } from '../../../contracts/coordinator/gatewayWire.ts';
import { normalizeSessionId, parentOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createBackoffReader } from '../reads/backoffReader.ts';
import { createChatView } from './chatViews.ts';
import { createAudience } from './entriesFeed.ts';
import { confirmOlder } from './confirmOlder.ts';
import { createHiddenRowsReporter } from './hiddenRows.ts';
import { createNewestEntries } from './newestEntries.ts';
import { loadOlder } from './olderHistory.ts';
import { createOlderPages } from './olderPages.ts';
import { createResyncSpans } from './resync.ts';
import { emptyFacts, emptySnapshot, type TranscriptSnapshot } from './snapshot.ts';
import { needsAnotherRead, readAgain, settle } from './tailReads.ts';
import type { SharedState, TranscriptThread } from './thread.ts';
import { createThreadSends } from './threadSends.ts';
import { createThreadSorter } from './threadSorter.ts';
import type { ConversationId } from './transcriptKey.ts';

export type ListedThread = TranscriptThread & {
  /** Of all its chats together. */
  readonly snapshots: CellView<TranscriptSnapshot>;
  /** The thread of a task, or with null the main chat. */
  chat(taskId: string | null): CellView<TranscriptSnapshot>;
};

/**
 * Threads are never removed, since views hold on to their cells. One that has loaded nothing is small. The keys of all
 * chats of a conversation lead to the same one.
 */
export interface ThreadTable {
  find(agentId: string, key?: string): ListedThread | undefined;
  ensure(agentId: string, key?: string): ListedThread;
  /** The most recently opened last. */
  all(): ListedThread[];
  ofAgent(agentId: string): ListedThread[];
  noteOpened(thread: ListedThread): void;
}

export function createThreadTable(shared: SharedState): ThreadTable {
  const threads = new Map<string, ListedThread>();
  const idOf = (agentId: string, key?: string) => ({
    agentId,
    sessionId: parentOfSession(normalizeSessionId(key)),
  });
  const find: ThreadTable['find'] = (agentId, key) => threads.get(transcriptReplicaKeyOf(idOf(agentId, key)));
  return {
    find,
    ensure(agentId, key) {
      const known = find(agentId, key);
      if (known) return known;
      const thread = createThread(idOf(agentId, key), shared);
      threads.set(thread.key, thread);
      return thread;
    },
    all: () => [...threads.values()],
    ofAgent: (agentId) => [...threads.values()].filter(({ id }) => id.agentId === agentId),
    noteOpened(thread) {
      shared.openedKey = thread.key;
      threads.delete(thread.key);
      threads.set(thread.key, thread);
    },
  };
}

function createThread(id: ConversationId, shared: SharedState): ListedThread {
  const key = transcriptReplicaKeyOf(id);
  const revision = createCell(0, { name: 'transcript', onObserved: () => wakeSoon(thread) });
  const chats = new Map<string | null, CellView<TranscriptSnapshot>>();
  const thread: ListedThread = {
    id,
    key,
    shared,
    revision,
    snapshot: emptySnapshot,
    snapshots: { get: () => thread.snapshot, subscribe: revision.subscribe },
    chat(taskId) {
      const chat = chats.get(taskId) ?? createChatView(thread, taskId);
      chats.set(taskId, chat);
      return chat;
    },
    refreshChats() {
      thread.sortThreads = createThreadSorter();
      for (const chat of chats.values()) chat.get();
    },
    shown: null,
    facts: emptyFacts,
    sortThreads: createThreadSorter(),
    lifetime: new AbortController(),
    newest: createNewestEntries(key),
    older: createOlderPages(),
    sends: createThreadSends(id, shared),
    resyncSpans: createResyncSpans(id, shared.reports),
    entryListeners: createAudience(),
    reportHiddenRows: createHiddenRowsReporter((report) =>
      shared.reports.onWindowRowsHidden?.(id.agentId, {
        ...report,
        harness: shared.activity.harnessOf(id.agentId),
      }),
    ),
    loadOlder: (trigger) => loadOlder(thread, trigger),
    confirmOlder: () => confirmOlder(thread),
    backoff: createBackoffReader({
      name: 'transcript-reread',
      clock: shared.clock,
      facts: () => ({
        isStale: needsAnotherRead(thread),
        isInFlight: thread.newest.reads.isReading || thread.older.isConfirming,
      }),
      // The box may be within reach while the browser believes that it is offline.
      isOnline: () => true,
      retry: () => readAgain(thread),
    }),
  };
  return thread;
}

/** A first reader wakes the thread, unless the view is about to open it with a read of its own. */
function wakeSoon(thread: TranscriptThread): void {
  const { signal } = thread.lifetime;
  queueMicrotask(() => {
    const { reads, window } = thread.newest;
    if (signal.aborted || thread.shared.isDisposed || thread.id.agentId === '' || reads.isReading) return;
    if (!window.isInstalled || reads.failure) reads.owe();
    settle(thread);
  });
}
