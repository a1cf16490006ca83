import { announceToFeed, asUpdateIfInHistory, finishAppliedDeltas } from './appliedDeltas.ts';
import { edgeBefore, transcriptStart } from './history.ts';
import { installWindow } from './installWindow.ts';
import type { DeltaEvent, SnapshotEvent } from './placeEvent.ts';
import { createStampLedger } from './stamps.ts';
import { abandonTailRead, settle } from './tailReads.ts';
import { isFollowed, isParked, type TranscriptThread, windowOf } from './thread.ts';
import { emptyThread, narrowWindow } from './trim.ts';
import { entryMeantBy } from './window.ts';

export function ingestSnapshot(thread: TranscriptThread, event: SnapshotEvent): void {
  const { stamp, entries, liveRange, cloudAgentPeerIds } = event;
  if (!stamp) {
    abandonTailRead(thread);
    thread.stamps = createStampLedger();
  } else if (thread.stamps.acceptStamp(stamp) === 'stale') return;
  const edge = (liveRange?.fromSequence ?? 1) <= 1 ? transcriptStart : edgeBefore(entries[0], null);
  if (installWindow(thread, { entries, edge, stamp, liveRange, source: { kind: 'stream', stamp } }))
    thread.cloudAgentPeerIds = cloudAgentPeerIds ?? thread.cloudAgentPeerIds;
  narrowWindow(thread);
  settle(thread);
}

export function ingestDelta(thread: TranscriptThread, event: DeltaEvent): void {
  const { stamp } = event;
  const verdict = thread.stamps.acceptStamp(stamp);
  if (verdict === 'stale') return;
  const delta = asUpdateIfInHistory(thread, event.delta);
  if (event.isReplay) thread.replayed.add(delta);
  if (delta.type === 'cleared' && verdict === 'new') {
    thread.stamps.closeEpoch(stamp.epoch);
    thread.shared.tails?.forget(thread.id);
    thread.restoredSeed = null;
  }
  if (verdict === 'new' && !isFollowed(thread) && !canApply(thread, event)) thread.replica.reconnect();
  if (isParked(thread)) {
    // The read that wakes the thread will know of it, so the event needn't be kept.
    if (verdict !== 'new') return;
    announceToFeed(thread, delta, entryMeantBy(delta, windowOf(thread).entries));
    if (delta.type === 'cleared') emptyThread(thread);
    return;
  }
  if (thread.resyncSpan) thread.resyncSpan.events++;
  thread.replica.ingestEvent({ ordered: stamp, event: delta });
  finishAppliedDeltas(thread);
  narrowWindow(thread);
  settle(thread);
}

const canApply = ({ replica }: TranscriptThread, { stamp }: DeltaEvent) =>
  replica.view().epoch !== null && !replica.hasGapBefore(stamp);
