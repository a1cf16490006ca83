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
  sources: ShownSources;
}

export interface ShownSources {
  history: TranscriptHistory;
  /** The window's entries, or the seed's. */
  newest: Entries;
  overlay: Overlay;
  failure: ClientFailure | null;
  isInstalled: boolean;
  /** Whether more is still to come by itself, however little there is so far. */
  isIncomplete: boolean;
}

const listsIn = ({ history, newest, overlay }: ShownSources) => [
  history.entries,
  newest,
  ...overlay.values(),
];

/** Gives `before` back, or at least its list, when that still holds. */
export function shownEntriesOf(before: ShownEntries | null, given: ShownSources): ShownEntries {
  const sources = { ...given, overlay: new Map(given.overlay) };
  const { failure, isInstalled, isIncomplete } = sources;
  const isSameList = before !== null && areSameObjects(listsIn(before.sources), listsIn(sources));
  if (
    isSameList &&
    before.sources.failure === failure &&
    before.sources.isInstalled === isInstalled &&
    before.sources.isIncomplete === isIncomplete
  )
    return before;
  const list = isSameList ? before.list : lazyList(sources);
  return { list, sources, read: readStateOf(list, sources) };
}

/** A function of its own, so that the closure holds on to no earlier list. */
const lazyList = ({ history, newest, overlay }: ShownSources) =>
  lazy(() => mergeEntries(history, newest, overlay));

function readStateOf(list: () => Entries, sources: ShownSources): TranscriptSnapshot['read'] {
  const { history, newest, overlay, failure, isInstalled, isIncomplete } = sources;
  const isEmpty = history.entries.length + newest.length + overlay.size === 0;
  const hasValue = isInstalled || !isEmpty;
  const previous = () => hasValue && { previous: list() };
  // A cover over the whole window explains a refusal.
  if (failure && !(hasValue && isRefusedFailure(failure)))
    return { status: 'failed', failure, ...previous() };
  if (!isInstalled || (isEmpty && isIncomplete)) return { status: 'loading', ...previous() };
  if (isEmpty) return { status: 'empty' };
  return {
    status: 'ready',
    get value() {
      return list();
    },
  };
}
