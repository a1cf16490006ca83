import type { TailPage } from '../../../contracts/coordinator/tailPage.ts';
import type { FetchedRead } from './entriesFeed.ts';
import { edgeOfPage } from './history.ts';
import { installWindow } from './installWindow.ts';
import type { NewestEntries } from './newestEntries.ts';
import { entriesFrom, stampOf } from './placeEvent.ts';
import type { Anchor } from './stamps.ts';
import { heldEntriesOf, type TranscriptThread } from './thread.ts';
import type { TranscriptWindow } from './window.ts';

/** How the thread stood when a read began. */
export interface Dispatch {
  readSequence: number;
  anchor: Anchor | null;
  window: TranscriptWindow;
  patchGeneration: number;
  unreadBoundaryAt: number | null;
}

export const dispatchOf = ({ shared, newest }: TranscriptThread): Dispatch => ({
  readSequence: ++shared.readSequence,
  anchor: newest.stamps.observedAnchor,
  window: newest.window,
  patchGeneration: newest.patchGeneration,
  unreadBoundaryAt: newest.unreadBoundaryAt,
});

/** False when the reply lost a race, and the thread has to be read again. */
export function installRead(thread: TranscriptThread, page: TailPage, dispatch: Dispatch): boolean {
  const ownStamp = stampOf(page.ordered);
  // A reply without a stamp knows at least what had been heard when it was asked for.
  const stamp = ownStamp ?? dispatch.anchor;
  const { newest } = thread;
  const { readSequence, unreadBoundaryAt: boundaryAt } = dispatch;
  if (isOvertaken(newest, stamp, dispatch)) return false;
  if (ownStamp) newest.stamps.acceptRead(ownStamp);
  thread.shared.activeAgentId = thread.id.agentId;
  newest.reads.forgetFailure();
  const { cloudAgentPeerIds, unreadAnchor: anchor } = page;
  newest.note({
    cloudAgentPeerIds,
    unreadAnchor: anchor && boundaryAt !== null ? { boundaryAt, anchor } : undefined,
  });

  const entries = entriesFrom(page.entries);
  const edge = edgeOfPage(page);
  const isChanged = installWindow(thread, {
    entries,
    edge,
    stamp,
    liveRange: stamp && {
      fromSequence: edge.cursor.kind === 'exhausted' ? 1 : stamp.sequence,
      throughSequence: stamp.sequence,
    },
    source: { kind: 'read', readSequence },
  });
  if (isBehindAnchor(newest)) newest.replica.reconnect();
  announceRead(thread, { kind: 'tail', readSequence, entries, isChanged });
  return !newest.isResyncing;
}

function isOvertaken(newest: NewestEntries, stamp: Anchor | null, dispatch: Dispatch): boolean {
  if (newest.patchGeneration !== dispatch.patchGeneration) return true;
  const epoch = newest.stamps.observedAnchor?.epoch;
  if (!stamp) return epoch !== undefined || newest.window !== dispatch.window;
  // Within an epoch the replica knows what is older. Across epochs, only the time of asking tells.
  return epoch !== dispatch.anchor?.epoch && epoch !== stamp.epoch;
}

/** Events were heard that neither the reply nor the replica's buffer held. */
function isBehindAnchor({ replica, stamps }: NewestEntries): boolean {
  const { status, acceptedSequence } = replica.view();
  return status === 'synced' && (stamps.observedAnchor?.sequence ?? 0) > (acceptedSequence ?? Infinity);
}

export function announceRead(thread: TranscriptThread, read: FetchedRead): void {
  const fetched = { ...thread.id, ...read, current: heldEntriesOf(thread) };
  thread.shared.feed.tell((observer) => observer.onFetched?.(fetched));
}
