import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { createCell, type SnapshotCell } from '../../../foundation/resources/cell.ts';
import { ClientError, type ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import type { TailPage, TailRead } from '../../../contracts/coordinator/tailPage.ts';
import { createReplica } from '../../platform/stores/replica.ts';
import { createBackoffReader } from '../reads/backoffReader.ts';
import { isRefusedFailure } from '../reads/failureKinds.ts';
import { logicalNonceOf } from './nonces.ts';
import {
  type EntrySendState,
  entrySendStatesOf,
  isEchoed,
  type OptimisticSend,
  withOptimisticSends,
} from './optimisticSends.ts';
import {
  entriesFrom,
  foldDelta,
  LIVE_RANGE,
  type TranscriptDelta,
  type TranscriptEvent,
} from './transcriptEvents.ts';
import type { ThreadId } from './transcriptKey.ts';

export interface TranscriptSnapshot {
  read: ReadState<readonly TranscriptEntry[]>;
  /** Oldest first, with what the user has just sent. */
  entries: readonly TranscriptEntry[];
  /** By entry, for the user's own sends that the box hasn't repeated yet. */
  sendStates: ReadonlyMap<string, EntrySendState>;
  loadState: 'loading' | 'ready';
}

type ReadTail = (read: TailRead) => Promise<TailPage>;

export interface Thread {
  readonly id: ThreadId;
  snapshots: SnapshotCell<TranscriptSnapshot>;
  open(read: ReadTail): Promise<void>;
  refresh(): void;
  ingest(event: TranscriptEvent): void;
  putSend(send: OptimisticSend): void;
  dropSend(logicalNonce: string): void;
  confirmSend(logicalNonce: string, isInTranscript: boolean): void;
  reconnect(): void;
  reset(): void;
  dispose(): void;
}

export interface ThreadDeps {
  id: ThreadId;
  clock: Clock;
  /** For reads that nobody asked for. */
  read: ReadTail;
  isOpened(): boolean;
  onEchoed(nonce: string): void;
}

interface HeldSend {
  send: OptimisticSend;
  /** The number of the first read that is sure to show it, if it isn't too old for that. */
  shownByRead: number;
}

const PAGE_ENTRIES = 60;
const WAITING_EVENTS = 500;
const empty: TranscriptSnapshot = {
  read: { status: 'loading' },
  entries: [],
  sendStates: new Map(),
  loadState: 'loading',
};

/** Keeps one conversation in step with its source, and the user's sends in it until the source has them. */
export function createThread(key: string, { id, clock, read, isOpened, onEchoed }: ThreadDeps): Thread {
  const newReplica = () =>
    createReplica<readonly TranscriptEntry[], TranscriptDelta>({
      replicaKey: key,
      expectedCoverageKind: LIVE_RANGE,
      initialValue: [],
      bufferLimit: WAITING_EVENTS,
      applyEvent: foldDelta,
    });
  const snapshots = createCell(empty, { name: 'transcript', onObserved: () => catchUp() });
  const sends = new Map<string, HeldSend>();
  let replica = newReplica();
  let isInstalled = false;
  let failure: ClientFailure | null = null;
  let generation = 0;
  let reads = 0;
  /** The resync requests that the newest read answers. */
  let answered = 0;
  let refreshing: 'no' | 'yes' | 'and-again' = 'no';

  const publish = () => {
    const held = replica.view().value;
    const echoed = [...sends].filter(([, { send }]) => isEchoed(send, held));
    for (const [nonce] of echoed) sends.delete(nonce);
    const own = [...sends.values()].map(({ send }) => send);
    const entries = withOptimisticSends(held, own);
    snapshots.set({
      read: readStateOf(entries),
      entries,
      sendStates: entrySendStatesOf(own),
      loadState: isInstalled ? 'ready' : 'loading',
    });
    for (const [nonce] of echoed) onEchoed(nonce);
  };
  const readStateOf = (entries: readonly TranscriptEntry[]): TranscriptSnapshot['read'] => {
    const previous = isInstalled || entries.length > 0 ? entries : undefined;
    if (failure && !(previous && isRefusedFailure(failure)))
      return previous ? { status: 'failed', failure, previous } : { status: 'failed', failure };
    if (!isInstalled) return previous ? { status: 'loading', previous } : { status: 'loading' };
    return entries.length > 0 ? { status: 'ready', value: entries } : { status: 'empty' };
  };

  const readWith = async (readTail: ReadTail) => {
    const began = generation;
    const number = ++reads;
    const before = replica.view();
    answered = before.resyncRequests;
    const { agentId, sessionId } = id;
    try {
      const page = await readTail({ id: agentId, limit: PAGE_ENTRIES, ...(sessionId && { sessionId }) });
      if (began !== generation) return;
      install(page, before);
      for (const [nonce, { shownByRead }] of sends)
        if (shownByRead <= number) {
          sends.delete(nonce);
          onEchoed(nonce);
        }
      publish();
    } catch (error) {
      if (began !== generation) return;
      if (!(error instanceof ClientError)) throw error;
      failure = error.failure;
      publish();
      throw error;
    }
  };
  const install = (page: TailPage, before: ReturnType<typeof replica.view>) => {
    const { epoch, value } = replica.view();
    // The conversation began anew while this was read.
    if (epoch !== before.epoch && page.ordered.epoch !== epoch) return replica.reconnect();
    const entries = entriesFrom(page.entries);
    const attemptId = before.currentResyncAttemptId;
    replica.ingestSnapshot({
      ...page.ordered,
      throughSequence: page.ordered.sequence,
      coverage: { kind: LIVE_RANGE },
      value:
        page.ordered.epoch === epoch && page.nextBeforeSeq !== undefined
          ? [...entriesBefore(entries, value), ...entries]
          : entries,
      ...(attemptId !== null && { attemptId }),
    });
    isInstalled = true;
    failure = null;
  };

  const refresh = () => {
    if (refreshing !== 'no') {
      refreshing = 'and-again';
      return;
    }
    refreshing = 'yes';
    void readWith(read)
      .catch((error: unknown) => {
        // It shows, and is read again.
        if (!(error instanceof ClientError)) throw error;
      })
      .finally(() => {
        const isOwed = refreshing === 'and-again';
        refreshing = 'no';
        if (isOwed) refresh();
        else catchUp();
      });
  };

  const isFollowed = () => isOpened() || snapshots.observerCount > 0 || sends.size > 0;
  const again = createBackoffReader({
    name: 'transcript-reread',
    clock,
    facts: () => ({
      isStale: isFollowed() && (failure ? failure.retry !== null : replica.view().status === 'resyncing'),
      isInFlight: refreshing !== 'no',
    }),
    isOnline: () => true,
    retry: refresh,
  });
  function catchUp() {
    const { status, resyncRequests } = replica.view();
    if (status === 'resyncing' && resyncRequests > answered && isFollowed()) refresh();
    again.evaluate();
  }
  const change = (work: () => void) => {
    work();
    publish();
    catchUp();
  };

  return {
    id,
    snapshots,
    async open(openRead) {
      try {
        await readWith(openRead);
      } catch (error) {
        if (!isInstalled) throw error;
      } finally {
        catchUp();
      }
    },
    refresh,
    ingest: (event) =>
      change(() => {
        const { ordered } = event;
        if (event.kind === 'delta') return replica.ingestEvent({ ordered, event: event.delta });
        const { coverage, entries: value } = event;
        replica.ingestSnapshot({ ...ordered, throughSequence: ordered.sequence, coverage, value });
        isInstalled ||= replica.view().epoch !== null;
      }),
    putSend: (send) =>
      change(() => void sends.set(logicalNonceOf(send.nonce), { send, shownByRead: Infinity })),
    dropSend: (nonce) => change(() => void sends.delete(nonce)),
    confirmSend(nonce, isInTranscript) {
      const held = sends.get(nonce);
      if (!held) return;
      const shownByRead = isInTranscript ? reads + 1 : held.shownByRead;
      change(() => void sends.set(nonce, { send: { ...held.send, status: 'accepted' }, shownByRead }));
      if (isInTranscript) refresh();
    },
    reconnect: () => change(() => replica.reconnect()),
    reset() {
      generation++;
      replica = newReplica();
      sends.clear();
      isInstalled = false;
      failure = null;
      answered = 0;
      publish();
      again.evaluate();
    },
    dispose() {
      generation++;
      again.dispose();
    },
  };
}

/** What was there before a newer page, as long as nothing can be missing between the two. */
function entriesBefore(
  page: readonly TranscriptEntry[],
  held: readonly TranscriptEntry[],
): readonly TranscriptEntry[] {
  const first = page[0];
  const overlap = first ? held.findIndex(({ id }) => id === first.id) : -1;
  return overlap < 0 ? [] : held.slice(0, overlap);
}
