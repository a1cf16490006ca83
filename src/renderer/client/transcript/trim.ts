import { edgeBefore, historyOf } from './history.ts';
import { putWindow, replaceWindowEntries } from './installWindow.ts';
import { publishSnapshot } from './publishThread.ts';
import { endResyncSpan } from './resync.ts';
import { emptySnapshot } from './snapshot.ts';
import { abandonTailRead, settle } from './tailReads.ts';
import { emptyContent, heldEntriesOf, isFollowed, type TranscriptThread, windowOf } from './thread.ts';
import { PAGE_ENTRIES } from './window.ts';

const WIDEST_WINDOW = 200;
const NARROWED_WINDOW = 120;
/** The others are read again when they are opened, and show their cached tail until then. */
const LOADED_BACKGROUND_THREADS = 24;

/** Each event goes through the window, so its oldest entries move on to the history. Views see no difference. */
export function narrowWindow(thread: TranscriptThread): void {
  const { entries } = windowOf(thread);
  if (entries.length <= WIDEST_WINDOW) return;
  if (!isFollowed(thread)) return trimThread(thread);
  if (!replaceWindowEntries(thread, entries.slice(-NARROWED_WINDOW))) return;
  thread.history = historyOf(
    thread.history.entries.concat(entries.slice(0, -NARROWED_WINDOW)),
    thread.history,
  );
}

/** Takes the threads with the most recently opened last. */
export function trimBackgroundThreads(threads: Iterable<TranscriptThread>): void {
  const loaded = [...threads].filter(
    (thread) => !isFollowed(thread) && (thread.restoredSeed !== null || windowOf(thread).isInstalled),
  );
  for (const thread of loaded.slice(0, -LOADED_BACKGROUND_THREADS)) emptyThread(thread);
  for (const thread of loaded.slice(-LOADED_BACKGROUND_THREADS)) trimThread(thread);
}

function trimThread(thread: TranscriptThread): void {
  const window = windowOf(thread);
  const held = heldEntriesOf(thread);
  if (!window.isInstalled || held.length <= PAGE_ENTRIES) return;
  const entries = held.slice(-PAGE_ENTRIES);
  if (!replaceWindowEntries(thread, entries)) {
    putWindow(thread, { ...window, liveRange: null, entries }, null);
    thread.replica.reconnect();
  }
  thread.history = historyOf([], edgeBefore(entries[0], held.at(-PAGE_ENTRIES - 1)?.timestampMs ?? null));
  thread.olderFailure = null;
  thread.installGeneration++;
  settle(thread);
}

/** Throws away what the thread has loaded; the replies of its reads will be ignored. */
export function emptyThread(thread: TranscriptThread): void {
  abandonTailRead(thread);
  thread.lifetime.abort();
  endResyncSpan(thread, 'superseded');
  Object.assign(thread, emptyContent(thread.key));
  thread.backoff.evaluate();
  publishSnapshot(thread, emptySnapshot);
  thread.entryListeners.tell((listener) => listener.onBaseline());
}
