import { edgeBefore, historyOf } from './history.ts';
import { createNewestEntries } from './newestEntries.ts';
import { createOlderPages } from './olderPages.ts';
import { publishSnapshot } from './publishThread.ts';
import { emptySnapshot } from './snapshot.ts';
import { settle } from './tailReads.ts';
import { heldEntriesOf, isFollowed, type TranscriptThread } from './thread.ts';
import { PAGE_ENTRIES } from './window.ts';

const WIDEST_WINDOW = 200;
const NARROWED_WINDOW = 120;
/** The others are read again when they are opened, and show their cached tail until then. */
const LOADED_BACKGROUND_THREADS = 24;

/** Each event goes through the window, so its oldest entries move on to the history. Views see no difference. */
export function narrowWindow(thread: TranscriptThread): void {
  const { newest, older } = thread;
  const { entries } = newest.window;
  if (entries.length <= WIDEST_WINDOW) return;
  if (!isFollowed(thread)) return trimThread(thread);
  if (!newest.replaceEntries(entries.slice(-NARROWED_WINDOW))) return;
  const moved = entries.slice(0, -NARROWED_WINDOW);
  older.replace(historyOf(older.history.entries.concat(moved), older.history));
}

/** Takes the threads with the most recently opened last. */
export function trimBackgroundThreads(threads: Iterable<TranscriptThread>): void {
  const loaded = [...threads].filter(
    (thread) => !isFollowed(thread) && (thread.newest.seed !== null || thread.newest.window.isInstalled),
  );
  for (const thread of loaded.slice(0, -LOADED_BACKGROUND_THREADS)) unloadThread(thread);
  for (const thread of loaded.slice(-LOADED_BACKGROUND_THREADS)) trimThread(thread);
}

function trimThread(thread: TranscriptThread): void {
  const held = heldEntriesOf(thread);
  if (!thread.newest.window.isInstalled || held.length <= PAGE_ENTRIES) return;
  const entries = held.slice(-PAGE_ENTRIES);
  thread.newest.cutTo(entries);
  const precedingTimestampMs = held.at(-PAGE_ENTRIES - 1)?.timestampMs ?? null;
  thread.older.restart(historyOf([], edgeBefore(entries[0], precedingTimestampMs)));
  settle(thread);
  thread.refreshChats();
}

/** Throws away what the thread has loaded; the replies of its reads will be ignored. */
export function unloadThread(
  thread: TranscriptThread,
  installGeneration = thread.newest.installGeneration,
): void {
  const { reads, replica } = thread.newest;
  reads.abandon();
  thread.lifetime.abort();
  thread.resyncSpans.end('superseded', replica.view().epoch);
  thread.lifetime = new AbortController();
  thread.newest = createNewestEntries(thread.key, installGeneration);
  thread.older = createOlderPages();
  thread.shown = null;
  thread.backoff.evaluate();
  publishSnapshot(thread, emptySnapshot);
  thread.refreshChats();
  thread.entryListeners.tell((listener) => listener.onBaseline());
}
