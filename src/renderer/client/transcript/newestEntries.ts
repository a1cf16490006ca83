import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { UnreadAnchor } from '../../../contracts/coordinator/tailPage.ts';
import { foldDelta, type TranscriptDelta } from './foldDelta.ts';
import { createReadLedger } from './readLedger.ts';
import { type Anchor, createStampLedger } from './stamps.ts';
import type { TranscriptTailRecord } from './tailRecord.ts';
import {
  type AppliedDelta,
  createWindowReplica,
  emptyWindow,
  LIVE_RANGE,
  type TranscriptWindow,
} from './window.ts';

interface TailFacts {
  cloudAgentPeerIds?: readonly string[] | undefined;
  unreadAnchor?: { boundaryAt: number; anchor: UnreadAnchor } | undefined;
}

export type NewestEntries = ReturnType<typeof createNewestEntries>;

/** A thread's window, the rows of the last run that stand in for it at first, and what came along with either. */
export function createNewestEntries(key: string, firstGeneration = 0) {
  const reads = createReadLedger();
  /** Deltas that the replica has applied and that nobody has been told of yet. */
  const applied: AppliedDelta[] = [];
  let replica = createWindowReplica(key, emptyWindow, applied);
  let stamps = createStampLedger();
  let seed: TranscriptTailRecord | null = null;
  let cloudAgentPeerIds: readonly string[] | null = null;
  let unreadAnchor: TailFacts['unreadAnchor'];
  let unreadBoundaryAt: number | null = null;
  let installGeneration = firstGeneration;
  let patchGeneration = 0;

  const isResyncing = () => replica.view().status === 'resyncing';
  const put = (value: TranscriptWindow, stamp: Anchor | null) => {
    if (!stamp) {
      replica = createWindowReplica(key, value, applied);
      return;
    }
    replica.ingestSnapshot({
      replicaKey: key,
      epoch: stamp.epoch,
      throughSequence: stamp.sequence,
      coverage: { kind: LIVE_RANGE },
      value,
    });
  };
  /** Keeps the window's place in the order. False while it waits for a read. */
  const replaceEntries = (entries: readonly TranscriptEntry[]): boolean => {
    if (isResyncing()) return false;
    const { epoch, acceptedSequence: sequence, value } = replica.view();
    put({ ...value, entries }, epoch === null || sequence === null ? null : { epoch, sequence });
    return true;
  };

  return {
    reads,
    get replica() {
      return replica;
    },
    get stamps() {
      return stamps;
    },
    get window() {
      return replica.view().value;
    },
    get isResyncing() {
      return isResyncing();
    },
    get seed() {
      return seed;
    },
    /** The entries that a view shows. */
    get entries() {
      return seed?.entries ?? replica.view().value.entries;
    },
    get cloudAgentPeerIds() {
      return cloudAgentPeerIds;
    },
    get unreadAnchor() {
      return unreadAnchor;
    },
    get unreadBoundaryAt() {
      return unreadBoundaryAt;
    },
    /** Rises whenever the entries were replaced and not just added to. */
    get installGeneration() {
      return installGeneration;
    },
    /** Rises when an entry is patched in place, which a read that began earlier would undo. */
    get patchGeneration() {
      return patchGeneration;
    },

    /** False when the replica is past it already. */
    install(window: TranscriptWindow, stamp: Anchor | null): boolean {
      const before = replica.view().value;
      put(window, stamp);
      if (replica.view().value === before) return false;
      seed = null;
      reads.forgetFailure();
      installGeneration++;
      return true;
    },
    replaceEntries,
    /** Makes the window begin later, with these entries. */
    cutTo(entries: readonly TranscriptEntry[]) {
      if (!replaceEntries(entries)) {
        put({ ...replica.view().value, liveRange: null, entries }, null);
        replica.reconnect();
      }
      installGeneration++;
    },
    patch(delta: TranscriptDelta): boolean {
      if (!replaceEntries(foldDelta(replica.view().value.entries, delta))) return false;
      patchGeneration++;
      return true;
    },
    takeApplied: () => applied.splice(0),

    showSeed(record: TranscriptTailRecord) {
      seed = record;
      cloudAgentPeerIds ??= record.cloudAgentPeerIds ?? null;
    },
    dropSeed() {
      seed = null;
    },
    /** What a reply or an event doesn't mention stays. */
    note(facts: TailFacts) {
      cloudAgentPeerIds = facts.cloudAgentPeerIds ?? cloudAgentPeerIds;
      unreadAnchor = facts.unreadAnchor ?? unreadAnchor;
    },
    noteUnreadSince(boundaryAt: number | null) {
      unreadBoundaryAt = boundaryAt;
    },
    noteCleared() {
      unreadAnchor = undefined;
      cloudAgentPeerIds = null;
      installGeneration++;
    },
    forgetStamps() {
      stamps = createStampLedger();
    },
  };
}
