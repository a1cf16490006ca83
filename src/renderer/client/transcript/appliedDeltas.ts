import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { chatKeyOf } from '../entries/entryThreads.ts';
import { isSameEntry, mergeEntry, type TranscriptDelta } from './foldDelta.ts';
import { emptyHistory } from './history.ts';
import { logicalNonceOf } from './nonces.ts';
import type { TranscriptThread } from './thread.ts';
import type { AppliedDelta } from './window.ts';

/**
 * Finishes the deltas that the replica has folded into the window: they reach the history, and are announced.
 * `invalidated` are ids that left the transcript in the same step.
 */
export function finishAppliedDeltas(thread: TranscriptThread, invalidated = new Set<string>()): void {
  for (const applied of thread.newest.takeApplied()) {
    const { delta, met } = applied;
    const clearedIds = new Set<string>();
    if (delta.type === 'cleared') {
      for (const { id } of [...thread.older.history.entries, ...met]) clearedIds.add(id);
      for (const id of clearedIds) invalidated.add(id);
      thread.older.restart(emptyHistory);
      thread.newest.noteCleared();
    } else if (delta.type === 'removed') invalidated.add(delta.id);
    else if (delta.type === 'appended' && !applied.held && met.some(({ id }) => id === delta.entry.id))
      thread.reportHiddenRows('delta', [delta.entry]);
    const held = applied.held ?? foldIntoHistory(thread, delta);
    announceToFeed(thread, delta, held, clearedIds);
    announceToListeners(thread, { ...applied, held });
  }
  if (invalidated.size > 0)
    thread.shared.feed.tell((observer) => observer.onInvalidated?.({ ...thread.id, entryIds: invalidated }));
}

/** An event may be about an entry that has left the window. */
const foldIntoHistory = ({ older }: TranscriptThread, delta: TranscriptDelta) =>
  delta.type === 'updated' || delta.type === 'removed' ? older.fold(delta) : undefined;

/** Deltas that the source has sent again, and that are no news. */
const replayed = new WeakSet<TranscriptDelta>();
export const noteReplay = (delta: TranscriptDelta) => void replayed.add(delta);

/** An entry that is appended again after it has left the window must not come in at the end. */
export function asUpdateIfInHistory(thread: TranscriptThread, delta: TranscriptDelta): TranscriptDelta {
  if (delta.type !== 'appended') return delta;
  const { entry } = delta;
  const { entries } = thread.older.history;
  const isNewer = entry.seq !== undefined && entry.seq > (entries.at(-1)?.seq ?? Infinity);
  return !isNewer && entries.some((held) => isSameEntry(held, entry)) ? { type: 'updated', entry } : delta;
}

export function announceToFeed(
  { id, shared }: TranscriptThread,
  delta: TranscriptDelta,
  before: TranscriptEntry | undefined,
  clearedIds: ReadonlySet<string> = new Set(),
): void {
  const { feed } = shared;
  if (feed.count === 0) return;
  if (delta.type === 'cleared')
    feed.tell((observer) => observer.onCleared?.(id.agentId, id.sessionId, clearedIds));
  else if (delta.type === 'appended') {
    const sessionId = chatKeyOf(id.sessionId, delta.entry);
    const appended = {
      ...id,
      sessionId,
      entry: delta.entry,
      ...(!replayed.has(delta) && { arrival: 'live' as const }),
    };
    feed.tell((observer) => observer.onAppended?.(appended));
  } else if (delta.type === 'updated') {
    const after = before ? mergeEntry(before, delta.entry) : delta.entry;
    const sessionId = chatKeyOf(id.sessionId, after);
    feed.tell((observer) => observer.onUpdated?.({ ...id, sessionId, before, after }));
  }
}

function announceToListeners(
  { entryListeners, sends }: TranscriptThread,
  { delta, held }: AppliedDelta,
): void {
  if (delta.type === 'cleared') entryListeners.tell((listener) => listener.onBaseline());
  else if (delta.type === 'removed')
    entryListeners.tell((listener) => listener.onRemoved(delta.id, held?.seq ?? delta.seq));
  else if (
    delta.type === 'appended' &&
    !held &&
    !sends.overlay.has(logicalNonceOf(delta.entry.clientNonce ?? ''))
  )
    entryListeners.tell((listener) => listener.onAppended(delta.entry));
}
