import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { sendStatesOf } from '../send/sendStatesByEntry.ts';
import { isTeamSetupRow } from './history.ts';
import { type ShownEntries, shownEntriesOf } from './shownEntries.ts';
import type { SnapshotFacts, TranscriptSnapshot } from './snapshot.ts';
import type { TranscriptThread } from './thread.ts';

/** A send leaves the overlay in the very snapshot that brings its echo. */
export function publishThread(thread: TranscriptThread): void {
  const { newest, older, sends } = thread;
  const { entries } = newest;
  const retired = sends.retireEchoed(entries);
  const shown = shownEntriesOf(thread.shown, {
    history: older.history,
    newest: entries,
    overlay: sends.overlay,
    failure: newest.reads.failure,
    isInstalled: newest.window.isInstalled,
    isIncomplete: false,
  });
  const facts = factsOf(thread, entries);
  if (shown !== thread.shown || haveChanged(thread.snapshot, facts)) {
    thread.shown = shown;
    thread.facts = facts;
    keepTail(thread);
    publishSnapshot(thread, snapshotOf(facts, shown));
  }
  sends.tellEchoed(retired);
}

export function publishSnapshot(thread: TranscriptThread, snapshot: TranscriptSnapshot): void {
  if (thread.snapshot === snapshot) return;
  thread.snapshot = snapshot;
  thread.revision.update((revision) => revision + 1);
  thread.shared.feed.tell((observer) => observer.onPublished?.(thread.id.agentId));
}

export const unlessEqual = <T>(before: T, next: T): T => (structuralEquals(before, next) ? before : next);

/**
 * A loop, in a function of its own: the bundler inlines functions into their caller, and every closure made there keeps
 * alive whatever one of them names. The new snapshot's getters would hold on to the snapshot before it, and so to all
 * earlier ones.
 */
export function haveChanged(before: TranscriptSnapshot, facts: SnapshotFacts): boolean {
  for (const [name, fact] of Object.entries(facts)) if (Reflect.get(before, name) !== fact) return true;
  return false;
}

export const snapshotOf = (facts: SnapshotFacts, { read, list }: ShownEntries): TranscriptSnapshot => ({
  get entries() {
    return list();
  },
  read,
  ...facts,
});

function factsOf(thread: TranscriptThread, entries: readonly TranscriptEntry[]): SnapshotFacts {
  const { snapshot: before, newest, older, sends } = thread;
  const { seed, unreadAnchor } = newest;
  const { history } = older;
  const precedingTimestampMs = seed ? (seed.precedingTimestampMs ?? null) : history.precedingTimestampMs;
  return {
    hasTeamSetupRows: history.hasTeamSetupRows || entries.some(isTeamSetupRow),
    sendStates: unlessEqual(before.sendStates, sendStatesOf([...sends.overlay.values()])),
    cloudAgentPeerIds: unlessEqual(before.cloudAgentPeerIds, newest.cloudAgentPeerIds),
    cloudAgentCards: arePeersUncertain(thread) ? 'held' : 'settled',
    windowEdge: unlessEqual(before.windowEdge, {
      precedingTimestampMs,
      ...(unreadAnchor && { unreadAnchor }),
    }),
    isShowingRestoredTranscript: seed !== null,
    loadState: newest.window.isInstalled ? 'ready' : 'loading',
    hasOlder: history.cursor.kind === 'more',
    isLoadingOlder: older.loading !== null,
    isOlderPageFailed: older.hasFailed,
    landedOlderPages: older.landed,
    discardedOlderReads: older.discarded,
    isSearchPaused: false,
    installGeneration: newest.installGeneration,
    loadOlder: thread.loadOlder,
  };
}

/** A seed's peers count once the roster vouches that nothing was said since. Bots in the box have no such list. */
function arePeersUncertain({ id, newest: { seed, reads }, shared }: TranscriptThread): boolean {
  if (!seed || reads.failure) return false;
  const vouch = shared.activity.vouchFor(id.agentId);
  if (!vouch) return true;
  if (vouch.harness !== 'temporal') return false;
  return !seed.cloudAgentPeerIds || !seed.entries.some((entry) => entry.id === vouch.newestEntryId);
}

function keepTail(thread: TranscriptThread): void {
  const { newest, older } = thread;
  const { epoch, acceptedSequence, value } = newest.replica.view();
  if (!value.isInstalled || newest.isResyncing) return;
  const { cloudAgentPeerIds, unreadAnchor } = newest;
  const { history } = older;
  const precedingTimestampMs = history.entries.at(-1)?.timestampMs ?? history.precedingTimestampMs;
  thread.shared.tails?.keep(thread.id, {
    entries: value.entries,
    epochHint: epoch,
    acceptedSequenceHint: acceptedSequence,
    ...(precedingTimestampMs !== null && { precedingTimestampMs }),
    ...(cloudAgentPeerIds && { cloudAgentPeerIds }),
    ...(unreadAnchor && { unreadAnchor: unreadAnchor.anchor }),
  });
}
