import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { canvasIdOf } from '../../../client/entries/pageLinks.ts';
import { isSentAs } from '../../rows/entryTraits.ts';
import { lastOwnIndexOf } from '../../rows/openQuestion.ts';
import { contentRunsOf } from '../../rows/textRuns.ts';
import { streamingLengthOf } from './rowKeys.ts';
import { streamedGrowthOf } from './useSteadyEntries.ts';

type Entries = readonly TranscriptEntry[];

export interface EntryFacts {
  /**
   * Questions that the user has passed over by writing something else, and pages that a later message shows again.
   * The same object while it is equal.
   */
  staleWidgetIds: ReadonlySet<string>;
  /** The people whom entries name as their authors. */
  personIds: ReadonlySet<string>;
  /** How many characters the last entry has just gained; null when it doesn't stream. */
  streamedCharacters: number | null;
}

const none: ReadonlySet<string> = new Set();
const keptIfEqual = (old: ReadonlySet<string>, next: ReadonlySet<string>) =>
  old.size === next.size && old.isSubsetOf(next) ? old : next;

function staleWidgetIdsOf(entries: Entries): Set<string> {
  const lastOfUser = lastOwnIndexOf(entries);
  const isOpen = (entry: TranscriptEntry) =>
    entry.kind === 'send-message' && isSentAs(entry, 'widget') && entry.respondedValue == null;
  const ids = entries.filter((entry, index) => index < lastOfUser && isOpen(entry)).map(({ id }) => id);
  return new Set([...ids, ...supersededPageIds(entries)]);
}

function supersededPageIds(entries: Entries): string[] {
  const newest = new Map<string, string>();
  const superseded: string[] = [];
  for (const entry of entries)
    for (const canvasId of shownCanvasIdsOf(entry)) {
      const before = newest.get(canvasId);
      if (before !== undefined) superseded.push(before);
      newest.set(canvasId, entry.id);
    }
  return superseded;
}

function shownCanvasIdsOf(entry: TranscriptEntry): Iterable<string> {
  if (entry.kind !== 'send-message') return [];
  const linked = canvasIdOf(entry, 'link');
  if (linked !== null) return [linked];
  const runs = isSentAs(entry, 'text') ? (contentRunsOf(entry) ?? []) : [];
  return new Set(runs.flatMap((run) => (run.kind === 'page' ? run.page.locator.canvasId : [])));
}

function personIdsOf(entries: Entries): Set<string> {
  const ids = new Set<string>();
  for (const entry of entries) {
    const id =
      entry.kind === 'message' && entry.role === 'user' && (entry.author?.id ?? entry.fromUser?.authId);
    if (id) ids.add(id);
  }
  return ids;
}

/** What depends on all entries. A streamed word changes none of it, so it repeats no search. */
export function createEntryFacts(): (entries: Entries) => EntryFacts {
  let last: Entries = [];
  let facts: EntryFacts = { staleWidgetIds: none, personIds: none, streamedCharacters: null };
  return (entries) => {
    if (entries === last) return facts;
    const growth = streamedGrowthOf(last, entries);
    last = entries;
    facts =
      growth !== null
        ? { ...facts, streamedCharacters: growth }
        : {
            staleWidgetIds: keptIfEqual(facts.staleWidgetIds, staleWidgetIdsOf(entries)),
            personIds: keptIfEqual(facts.personIds, personIdsOf(entries)),
            streamedCharacters: streamingLengthOf(entries.at(-1)),
          };
    return facts;
  };
}
