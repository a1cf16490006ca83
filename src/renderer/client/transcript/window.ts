import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { createReplica, type Replica } from '../../platform/stores/replica.ts';
import { foldDelta, isSameEntry, type TranscriptDelta } from './foldDelta.ts';

export const LIVE_RANGE = 'transcript-live-range';
/** How many entries a tail read and an older page hold, and a background thread keeps. */
export const PAGE_ENTRIES = 60;
export const WAITING_EVENTS = 500;

/** Sequences of the event stream, not of the entries. */
export interface LiveRange {
  fromSequence: number;
  throughSequence: number;
}

/** The newest entries of a conversation: those that events are folded into. */
export interface TranscriptWindow {
  isInstalled: boolean;
  /** Null when the window came without a stamp. */
  liveRange: LiveRange | null;
  entries: readonly TranscriptEntry[];
}

export const emptyWindow: TranscriptWindow = { isInstalled: false, liveRange: null, entries: [] };

export interface AppliedDelta {
  delta: TranscriptDelta;
  /** The window's entries just before the delta was applied. */
  met: readonly TranscriptEntry[];
  /** The one of them that the delta is about. */
  held: TranscriptEntry | undefined;
}

export type WindowReplica = Replica<TranscriptWindow, TranscriptDelta>;

/** Each delta that the replica applies, at once or after a wait, is also added to `applied`. */
export const createWindowReplica = (
  replicaKey: string,
  initialValue: TranscriptWindow,
  applied: AppliedDelta[],
): WindowReplica =>
  createReplica({
    replicaKey,
    expectedCoverageKind: LIVE_RANGE,
    initialValue,
    bufferLimit: WAITING_EVENTS,
    applyEvent(window: TranscriptWindow, delta: TranscriptDelta) {
      applied.push({ delta, met: window.entries, held: entryMeantBy(delta, window.entries) });
      const entries = foldDelta(window.entries, delta);
      return entries === window.entries ? window : { ...window, entries };
    },
  });

export function entryMeantBy(
  delta: TranscriptDelta,
  entries: readonly TranscriptEntry[],
): TranscriptEntry | undefined {
  if (delta.type === 'cleared' || delta.type === 'malformed') return undefined;
  const name = delta.type === 'removed' ? delta : delta.entry;
  return entries.findLast((entry) => isSameEntry(entry, name));
}
