import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { endsToolCalls, threadOfEntry, threadsOfEntries, threadsOfSends } from '../entries/entryThreads.ts';
import { areSameObjects } from './foldDelta.ts';
import { emptyHistory, historyOf, isInThread, transcriptStart } from './history.ts';
import type { OptimisticSend } from './optimisticSends.ts';
import type { ShownSources } from './shownEntries.ts';
import type { TranscriptThread } from './thread.ts';

type Entries = readonly TranscriptEntry[];

/** The thread of each entry of a conversation, by the entry's index; null for the main chat. */
interface Sorted {
  history: readonly (string | null)[];
  newest: readonly (string | null)[];
}

/** Null for a conversation without threads. */
export type ThreadSorter = (sources: ShownSources) => Sorted | null;

const noEntries: Entries = [];
const noThreads: Sorted['history'] = [];

const threadOfSend = ({ entries: [first] }: OptimisticSend) => (first ? threadOfEntry(first) : null);

/** An event costs a look at the newest entries. The history is sorted anew only when that may change something. */
export function createThreadSorter(): ThreadSorter {
  let last: { sources: ShownSources; sorted: Sorted | null } | null = null;
  let sendsOfHistory = threadsOfSends([]);
  let sendsOfNewest = sendsOfHistory;
  let ofHistory: { entries: Entries; next?: TranscriptEntry | undefined; threads: Sorted['history'] } = {
    entries: noEntries,
    threads: noThreads,
  };

  function sort({ history, newest, overlay }: ShownSources): Sorted | null {
    if (!history.hasThreads && !newest.some(isInThread) && !overlay.values().some(threadOfSend)) return null;
    const next = newest.find(endsToolCalls);
    const isSameHistory = ofHistory.entries === history.entries;
    if (!isSameHistory) sendsOfHistory = threadsOfSends(history.entries);
    const sends = threadsOfSends(newest);
    const hasSameSends = structuralEquals(sends, sendsOfNewest);
    if (!hasSameSends) sendsOfNewest = sends;
    const allSends = [sendsOfNewest, sendsOfHistory];
    if (!isSameHistory || !hasSameSends || ofHistory.next !== next) {
      const threads = threadsOfEntries(history.entries, { sends: allSends, next });
      ofHistory = { entries: history.entries, next, threads };
    }
    return {
      history: ofHistory.threads,
      newest: threadsOfEntries(newest, { sends: allSends, next: undefined }),
    };
  }

  return (sources) => {
    if (last?.sources !== sources) last = { sources, sorted: sort(sources) };
    return last.sorted;
  };
}

export function threadHolding(
  { id, shared, shown, sortThreads }: Pick<TranscriptThread, 'id' | 'shared' | 'shown' | 'sortThreads'>,
  entry: TranscriptEntry,
): string | null {
  const sorted = shown && sortThreads(shown.sources);
  if (!sorted || !shared.offersThreads(id.agentId)) return null;
  const { history, newest } = shown.sources;
  return sorted.newest[newest.indexOf(entry)] ?? sorted.history[history.entries.indexOf(entry)] ?? null;
}

interface Picked {
  sources: ShownSources;
  /** How many entries of other chats are held from before its first one. */
  othersBefore: number;
}

/** Picks what belongs to one chat. A list in which nothing has changed stays the same one. */
export function createChatPicker(
  taskId: string | null,
): (all: ShownSources, sorted: Sorted | null) => Picked {
  const older = { from: noEntries, threads: noThreads, history: emptyHistory, othersBefore: 0 };
  let newest = noEntries;
  const own = (entries: Entries, threads: Sorted['newest'], known: Entries) => {
    const chosen = entries.filter((_, at) => threads[at] === taskId);
    return areSameObjects(chosen, known) ? known : chosen;
  };
  return (all, sorted) => {
    const from = all.history.entries;
    const threads = sorted?.history ?? noThreads;
    if (from !== older.from || threads !== older.threads) {
      const entries = own(from, threads, older.history.entries);
      if (entries !== older.history.entries) older.history = historyOf(entries, transcriptStart);
      const first = threads.indexOf(taskId);
      Object.assign(older, { from, threads, othersBefore: first < 0 ? from.length : first });
    }
    newest = sorted ? own(all.newest, sorted.newest, newest) : noEntries;
    const overlay = new Map([...all.overlay].filter(([, send]) => threadOfSend(send) === taskId));
    const sources = { ...all, history: older.history, newest, overlay };
    return { sources, othersBefore: older.othersBefore };
  };
}
