import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { lazy } from '../../../foundation/lazy.ts';
import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { isRefusedFailure } from '../reads/failureKinds.ts';
import { areSameObjects } from './foldDelta.ts';
import type { TranscriptHistory } from './history.ts';
import { mergeEntries } from './mergeEntries.ts';
import type { Overlay } from './optimisticSends.ts';
import type { TranscriptSnapshot } from './snapshot.ts';

type Entries = readonly TranscriptEntry[];

/**
 * The flat list is the one thing whose cost grows with a conversation. So it is made when a view asks for it, once
 * for all events since the last paint, and not for each event.
 */
export interface ShownEntries {
  list(): Entries;
  read: TranscriptSnapshot['read'];
  listedFrom: readonly unknown[];
  readFrom: readonly unknown[];
}

export interface ShownSources {
  history: TranscriptHistory;
  /** The window's entries, or the seed's. */
  newest: Entries;
  overlay: Overlay;
  failure: ClientFailure | null;
  isInstalled: boolean;
}

/** Gives `before` back, or at least its list, when that still holds. */
export function shownEntriesOf(before: ShownEntries | null, sources: ShownSources): ShownEntries {
  const { history, newest, failure, isInstalled } = sources;
  const overlay = new Map(sources.overlay);
  const listedFrom = [history.entries, newest, ...overlay.values()];
  const list =
    before && areSameObjects(before.listedFrom, listedFrom)
      ? before.list
      : lazyList(history, newest, overlay);
  const readFrom = [list, failure, isInstalled];
  if (before && areSameObjects(before.readFrom, readFrom)) return before;
  return { list, listedFrom, readFrom, read: readStateOf(list, sources) };
}

/** Apart, so that the closure holds on to no earlier list. */
const lazyList = (history: TranscriptHistory, newest: Entries, overlay: Overlay) =>
  lazy(() => mergeEntries(history, newest, overlay));

function readStateOf(list: () => Entries, sources: ShownSources): TranscriptSnapshot['read'] {
  const { history, newest, overlay, failure, isInstalled } = sources;
  const isEmpty = history.entries.length + newest.length + overlay.size === 0;
  const hasValue = isInstalled || !isEmpty;
  const previous = () => hasValue && { previous: list() };
  // A cover over the whole window explains a refusal.
  if (failure && !(hasValue && isRefusedFailure(failure)))
    return { status: 'failed', failure, ...previous() };
  if (!isInstalled) return { status: 'loading', ...previous() };
  if (isEmpty) return { status: 'empty' };
  return {
    status: 'ready',
    get value() {
      return list();
    },
  };
}
