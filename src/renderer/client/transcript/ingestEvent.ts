import { announceToFeed, asUpdateIfInHistory, finishAppliedDeltas, noteReplay } from './appliedDeltas.ts';
import { edgeBefore, transcriptStart } from './history.ts';
import { installWindow } from './installWindow.ts';
import type { DeltaEvent, SnapshotEvent } from './placeEvent.ts';
import { settle } from './tailReads.ts';
import { isFollowed, isParked, type TranscriptThread } from './thread.ts';
import { unloadThread, narrowWindow } from './trim.ts';
import { entryMeantBy } from './window.ts';

export function ingestSnapshot(thread: TranscriptThread, event: SnapshotEvent): void {
  const { stamp, entries, liveRange, cloudAgentPeerIds } = event;
  const { newest } = thread;
  if (!stamp) {
    newest.reads.abandon();
    newest.forgetStamps();
  } else if (newest.stamps.acceptStamp(stamp) === 'stale') return;
  const edge = (liveRange?.fromSequence ?? 1) <= 1 ? transcriptStart : edgeBefore(entries[0], null);
  if (installWindow(thread, { entries, edge, stamp, liveRange, source: { kind: 'stream', stamp } }))
    newest.note({ cloudAgentPeerIds });
  narrowWindow(thread);
  settle(thread);
}

export function ingestDelta(thread: TranscriptThread, event: DeltaEvent): void {
  const { stamp } = event;
  const { newest } = thread;
  const verdict = newest.stamps.acceptStamp(stamp);
  if (verdict === 'stale') return;
  const delta = asUpdateIfInHistory(thread, event.delta);
  if (event.isReplay) noteReplay(delta);
  if (delta.type === 'cleared' && verdict === 'new') {
    newest.stamps.closeEpoch(stamp.epoch);
    thread.shared.tails?.forget(thread.id);
    newest.dropSeed();
  }
  if (verdict === 'new' && !isFollowed(thread) && !canApply(thread, event)) newest.replica.reconnect();
  if (isParked(thread)) {
    // The read that wakes the thread will know of it, so the event needn't be kept.
    if (verdict !== 'new') return;
    announceToFeed(thread, delta, entryMeantBy(delta, newest.window.entries));
    if (delta.type === 'cleared') unloadThread(thread);
    return;
  }
  thread.resyncSpans.noteEvent();
  newest.replica.ingestEvent({ ordered: stamp, event: delta });
  finishAppliedDeltas(thread);
  narrowWindow(thread);
  settle(thread);
}

const canApply = ({ newest: { replica } }: TranscriptThread, { stamp }: DeltaEvent) =>
  replica.view().epoch !== null && !replica.hasGapBefore(stamp);
