/**
 * A thread is one session of one Bot. Its entries are a history followed by a window; the window is a replica that
 * numbered events keep in step.
 *
 * It begins uninstalled, perhaps showing a seed from the last run. A read or a snapshot event installs a window. When
 * events may have been missed, the replica is resyncing until a read covers the gap. That read begins at once if
 * somebody follows the thread; otherwise the thread is parked: it reads nothing and only passes its events on to the
 * feed. Every change ends in `settle`, which decides this and publishes.
 */
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { Cell } from '../../../foundation/resources/cell.ts';
import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import type { BackoffReader } from '../reads/backoffReader.ts';
import type { SendKey, StagedSources } from '../send/outboxTranscript.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import type { ActivityTracker } from './activityTracker.ts';
import type { Audience, EntriesFeedObserver, EntryListener } from './entriesFeed.ts';
import type { TranscriptDelta } from './foldDelta.ts';
import type { ReportHiddenRows } from './hiddenRows.ts';
import { emptyHistory, type TranscriptHistory } from './history.ts';
import type { OptimisticSend } from './optimisticSends.ts';
import type { ShownEntries } from './shownEntries.ts';
import type { TranscriptSnapshot, WindowEdge } from './snapshot.ts';
import { createStampLedger, type StampLedger } from './stamps.ts';
import type { TailCache } from './tailCache.ts';
import type { TranscriptTailRecord } from './tailRecord.ts';
import type { ThreadId } from './transcriptKey.ts';
import type { TranscriptReports } from './transcriptReports.ts';
import {
  type AppliedDelta,
  createWindowReplica,
  emptyWindow,
  type TranscriptWindow,
  type WindowReplica,
} from './window.ts';

/** What all threads of a store have in common. */
export interface SharedState {
  readonly source: Pick<CoordinatorSource, 'getAgentTranscriptTail'>;
  readonly clock: Clock;
  readonly reports: TranscriptReports;
  readonly feed: Audience<EntriesFeedObserver>;
  readonly tails: TailCache | null;
  readonly activity: ActivityTracker;
  readonly stagedSources: StagedSources;
  onEchoed(key: SendKey): void;
  /** The Bot that the stream or the roster named last. */
  activeAgentId: string | null;
  openedKey: string | null;
  isDisposed: boolean;
  readSequence: number;
}

/** All that a thread has loaded or is loading. */
export interface ThreadContent {
  /** Aborts when the content is thrown away; no reply counts after that. */
  lifetime: AbortController;
  replica: WindowReplica;
  /** Deltas that the replica has applied and that nobody has been told of yet. */
  applied: AppliedDelta[];
  replayed: WeakSet<TranscriptDelta>;
  stamps: StampLedger;
  history: TranscriptHistory;
  restoredSeed: TranscriptTailRecord | null;
  shown: ShownEntries | null;
  cloudAgentPeerIds: readonly string[] | null;
  unreadBoundaryAt: number | null;
  unreadAnchor: WindowEdge['unreadAnchor'];

  tailRead: { abort: AbortController; startedAtMs: number; isFromReread: boolean } | null;
  /** Reads that views brought along to open the thread. */
  foregroundLoads: number;
  /** Another read has to follow the ones in flight. */
  isActivityRefreshQueued: boolean;
  /** Reads in a row that came back and left the thread behind. */
  fruitlessReads: number;
  lastFailure: ClientFailure | null;
  resyncSpan: { epoch: string | null; attempts: number; events: number } | null;
  /** Rises when an entry is patched in place, which a read that began earlier would undo. */
  patchGeneration: number;

  /** With the changes that arrived meanwhile for entries that only the page can hold. */
  olderInFlight: { done: Promise<void>; missed: TranscriptDelta[] } | null;
  olderFailure: ClientFailure | null;
  landedOlderPages: number;
  discardedOlderReads: number;
}

export interface TranscriptThread extends ThreadContent {
  readonly id: ThreadId;
  readonly key: string;
  readonly shared: SharedState;
  readonly entryListeners: Audience<EntryListener>;
  readonly reportHiddenRows: ReportHiddenRows;
  readonly backoff: BackoffReader;
  readonly loadOlder: TranscriptSnapshot['loadOlder'];
  /** Tells readers of a new snapshot. A cell that held the snapshot itself would compare every entry each time. */
  readonly revision: Cell<number>;
  snapshot: TranscriptSnapshot;
  installGeneration: number;

  readonly overlay: Map<string, OptimisticSend>;
  /** Sends that stand in the transcript, perhaps too far back for any read to show, by the read that retires them. */
  readonly retiringSends: Map<string, number>;
  readonly retiredSendNonces: Set<string>;
}

export function emptyContent(key: string): ThreadContent {
  const applied: AppliedDelta[] = [];
  return {
    lifetime: new AbortController(),
    replica: createWindowReplica(key, emptyWindow, applied),
    applied,
    replayed: new WeakSet(),
    stamps: createStampLedger(),
    history: emptyHistory,
    restoredSeed: null,
    shown: null,
    cloudAgentPeerIds: null,
    unreadBoundaryAt: null,
    unreadAnchor: undefined,
    tailRead: null,
    foregroundLoads: 0,
    isActivityRefreshQueued: false,
    fruitlessReads: 0,
    lastFailure: null,
    resyncSpan: null,
    patchGeneration: 0,
    olderInFlight: null,
    olderFailure: null,
    landedOlderPages: 0,
    discardedOlderReads: 0,
  };
}

export const windowOf = (thread: TranscriptThread): TranscriptWindow => thread.replica.view().value;

/** What the source has given, without the user's own sends. */
export const heldEntriesOf = (thread: TranscriptThread): readonly TranscriptEntry[] =>
  thread.restoredSeed?.entries ?? thread.history.entries.concat(windowOf(thread).entries);

export function findHeldEntry(thread: TranscriptThread, entryId: string): TranscriptEntry | undefined {
  const isMeant = ({ id }: TranscriptEntry) => id === entryId;
  return (
    (thread.restoredSeed ?? windowOf(thread)).entries.findLast(isMeant) ??
    thread.history.entries.findLast(isMeant)
  );
}

export const isResyncing = (thread: TranscriptThread): boolean =>
  thread.replica.view().status === 'resyncing';

export const isReading = (thread: TranscriptThread): boolean =>
  thread.tailRead !== null || thread.foregroundLoads > 0;

export const isFollowed = (thread: TranscriptThread): boolean =>
  thread.shared.openedKey === thread.key || thread.revision.observerCount > 0 || thread.overlay.size > 0;

export const isParked = (thread: TranscriptThread): boolean =>
  (isResyncing(thread) || !windowOf(thread).isInstalled) && !isFollowed(thread) && !isReading(thread);

export const tailRequestOf = ({ agentId, sessionId }: ThreadId, limit: number) => ({
  id: agentId,
  limit,
  ...(sessionId !== '' && { sessionId }),
});
