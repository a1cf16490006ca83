/**
 * A thread here is a whole conversation with a Bot; `chatViews.ts` gives each of its chats their part. Its entries are
 * a history (`older`) followed by a window (`newest`), which is a replica that numbered events keep in step, and then
 * the user's own `sends`. Only these three change what they hold.
 *
 * It begins uninstalled, perhaps showing a seed from the last run. A read or a snapshot event installs a window. When
 * events may have been missed, the replica is resyncing until a read covers the gap. That read begins at once if
 * somebody follows the thread; otherwise the thread is parked: it reads nothing and only passes its events on to the
 * feed. Every change ends in `settle`, which decides this and publishes.
 */
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { TailPage, TailRead } from '../../../contracts/coordinator/tailPage.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { CallOptions } from '../../../foundation/edge/portSession.ts';
import type { Cell } from '../../../foundation/resources/cell.ts';
import type { BackoffReader } from '../reads/backoffReader.ts';
import type { SendKey, StagedSources } from '../send/outboxTranscript.ts';
import type { ActivityTracker } from './activityTracker.ts';
import type { Audience, EntriesFeedObserver, EntryListener } from './entriesFeed.ts';
import type { ReportHiddenRows } from './hiddenRows.ts';
import type { NewestEntries } from './newestEntries.ts';
import type { OlderPages } from './olderPages.ts';
import type { ResyncSpans } from './resync.ts';
import type { ShownEntries } from './shownEntries.ts';
import type { SnapshotFacts, TranscriptSnapshot } from './snapshot.ts';
import type { TailCache } from './tailCache.ts';
import type { ThreadSends } from './threadSends.ts';
import type { ThreadSorter } from './threadSorter.ts';
import type { ConversationId } from './transcriptKey.ts';
import type { TranscriptReports } from './transcriptReports.ts';

/** What all threads of a store have in common. */
export interface SharedState {
  readonly source: { getAgentTranscriptTail(read: TailRead, options?: CallOptions): Promise<TailPage> };
  readonly clock: Clock;
  readonly reports: TranscriptReports;
  readonly feed: Audience<EntriesFeedObserver>;
  readonly tails: TailCache | null;
  readonly activity: ActivityTracker;
  readonly stagedSources: StagedSources;
  /** Whether a Bot's threads can be opened. If not, its main chat shows what is said in them too. */
  offersThreads(agentId: string): boolean;
  onEchoed(key: SendKey): void;
  /** The Bot that the stream or the roster named last. */
  activeAgentId: string | null;
  openedKey: string | null;
  isDisposed: boolean;
  readSequence: number;
}

export interface TranscriptThread {
  readonly id: ConversationId;
  readonly key: string;
  readonly shared: SharedState;
  readonly entryListeners: Audience<EntryListener>;
  readonly reportHiddenRows: ReportHiddenRows;
  readonly resyncSpans: ResyncSpans;
  readonly backoff: BackoffReader;
  readonly loadOlder: TranscriptSnapshot['loadOlder'];
  readonly confirmOlder: () => void;
  /** Makes chats that nobody looks at let go of what has been thrown away. */
  readonly refreshChats: () => void;
  /** Tells readers of a new snapshot. A cell that held the snapshot itself would compare every entry each time. */
  readonly revision: Cell<number>;

  readonly sends: ThreadSends;
  /** `unloadThread` puts new ones in place of these three. */
  newest: NewestEntries;
  older: OlderPages;
  /** Aborts when the content is thrown away; no reply counts after that. */
  lifetime: AbortController;
  /** It remembers what it sorted last, so `refreshChats` puts a new one in its place. */
  sortThreads: ThreadSorter;

  /** Written by `publishThread.ts` alone. */
  shown: ShownEntries | null;
  facts: SnapshotFacts;
  snapshot: TranscriptSnapshot;
}

/** What the source has given, without the user's own sends. */
export const heldEntriesOf = (thread: TranscriptThread): readonly TranscriptEntry[] =>
  thread.newest.seed?.entries ?? thread.older.history.entries.concat(thread.newest.window.entries);

export function findHeldEntry(thread: TranscriptThread, entryId: string): TranscriptEntry | undefined {
  const isMeant = ({ id }: TranscriptEntry) => id === entryId;
  return thread.newest.entries.findLast(isMeant) ?? thread.older.history.entries.findLast(isMeant);
}

export const isFollowed = (thread: TranscriptThread): boolean =>
  thread.shared.openedKey === thread.key ||
  thread.revision.observerCount > 0 ||
  thread.sends.overlay.size > 0;

export const isInStep = ({ newest }: TranscriptThread): boolean =>
  newest.window.isInstalled && !newest.isResyncing && !newest.reads.failure;

export const isParked = (thread: TranscriptThread): boolean =>
  (thread.newest.isResyncing || !thread.newest.window.isInstalled) &&
  !isFollowed(thread) &&
  !thread.newest.reads.isReading;

export const tailRequestOf = ({ agentId, sessionId }: ConversationId, limit: number) => ({
  id: agentId,
  limit,
  ...(sessionId !== '' && { sessionId }),
});
