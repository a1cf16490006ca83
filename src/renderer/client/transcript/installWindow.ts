import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import { entryKeyOf } from '../entries/entryKey.ts';
import { finishAppliedDeltas } from './appliedDeltas.ts';
import type { BaselineSource } from './entriesFeed.ts';
import { isSameEntry } from './foldDelta.ts';
import { edgeBefore, historyOf, type OlderEdge, type TranscriptHistory } from './history.ts';
import type { NewestEntries } from './newestEntries.ts';
import type { Anchor } from './stamps.ts';
import type { TranscriptTailRecord } from './tailRecord.ts';
import { heldEntriesOf, type TranscriptThread } from './thread.ts';
import type { LiveRange } from './window.ts';

export interface Baseline {
  entries: readonly TranscriptEntry[];
  edge: OlderEdge;
  stamp: Anchor | null;
  liveRange: LiveRange | null;
  source: BaselineSource;
}

/** Puts a baseline in place of the window. False when the replica is past it already. */
export function installWindow(thread: TranscriptThread, baseline: Baseline): boolean {
  const { stamp, liveRange, source } = baseline;
  const { id, shared, newest, older } = thread;
  const { seed } = newest;
  const { epoch, acceptedSequence } = newest.replica.view();
  const shown = heldEntriesOf(thread);
  const entries = keepingKnownObjects(withoutRepeats(thread, baseline.entries), shown);
  const isSameEpoch = stamp !== null && stamp.epoch === epoch;
  if (!newest.install({ isInstalled: true, liveRange, entries }, stamp)) return false;
  older.replace(historyBefore(thread, { baseline, shown, seed, isSameEpoch }));
  const isInStep = isSameEpoch && stamp.sequence === acceptedSequence;
  if (!isInStep && older.history.entries.length > 0) older.doubtBefore(entries[0]?.seq ?? null);

  const invalidated = new Set<string>();
  if (baseline.edge.cursor.kind === 'exhausted') {
    const presentIds = new Set(entries.map((entry) => entry.id));
    for (const entry of shown) if (!presentIds.has(entry.id)) invalidated.add(entry.id);
    shared.feed.tell((observer) => observer.onCompleteBaseline?.({ ...id, presentIds }));
  }
  thread.entryListeners.tell((listener) => listener.onBaseline());
  shared.feed.tell((observer) => observer.onBaseline?.({ ...id, entries, source }));
  finishAppliedDeltas(thread, invalidated);
  return true;
}

interface Replaced {
  baseline: Baseline;
  shown: readonly TranscriptEntry[];
  seed: TranscriptTailRecord | null;
  isSameEpoch: boolean;
}

/** What was shown before the new window stays, as long as nothing can be missing between the two. */
function historyBefore(
  thread: TranscriptThread,
  { baseline, shown, seed, isSameEpoch }: Replaced,
): TranscriptHistory {
  const { edge } = baseline;
  const [first] = baseline.entries;
  const { history } = thread.older;
  const overlap = first ? shown.findLastIndex((entry) => isSameEntry(entry, first)) : -1;
  if (overlap <= 0 || edge.cursor.kind !== 'more') return historyOf([], edge);
  const retained = shown.slice(0, overlap);
  if (seed && holdsUnreadLine(thread.newest, retained))
    return historyOf(retained, edgeBefore(retained[0], seed.precedingTimestampMs ?? null));
  const isRetained = isSameEpoch && history.cursor.kind !== 'unavailable';
  return isRetained ? historyOf(retained, history) : historyOf([], edge);
}

/** The view opens at the unread line, so the rows around it must not go. */
function holdsUnreadLine(
  { unreadAnchor, unreadBoundaryAt }: NewestEntries,
  entries: readonly TranscriptEntry[],
): boolean {
  const anchor = unreadAnchor?.anchor;
  if (anchor?.kind === 'at' && entries.some(({ id }) => id === anchor.entryId)) return true;
  return unreadBoundaryAt !== null && entries.some(({ timestampMs = 0 }) => timestampMs > unreadBoundaryAt);
}

/** Two rows can't have one key, so the later entry counts. */
function withoutRepeats(thread: TranscriptThread, entries: readonly TranscriptEntry[]): TranscriptEntry[] {
  const byKey = new Map(entries.map((entry) => [entryKeyOf(entry), entry]));
  if (byKey.size < entries.length)
    thread.reportHiddenRows(
      'install',
      entries.filter((entry) => byKey.get(entryKeyOf(entry)) !== entry),
    );
  return [...byKey.values()];
}

export function keepingKnownObjects(
  entries: readonly TranscriptEntry[],
  known: readonly TranscriptEntry[],
): TranscriptEntry[] {
  const byKey = new Map(known.map((entry) => [entryKeyOf(entry), entry]));
  return entries.map((entry) => {
    const held = byKey.get(entryKeyOf(entry));
    return held && areJsonValuesEqual(held, entry) ? held : entry;
  });
}
