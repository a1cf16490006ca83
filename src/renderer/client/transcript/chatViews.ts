import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { sendStatesOf } from '../send/sendStatesByEntry.ts';
import { haveChanged, snapshotOf, unlessEqual } from './publishThread.ts';
import { type ShownEntries, type ShownSources, shownEntriesOf } from './shownEntries.ts';
import { emptySnapshot, type SnapshotFacts, type TranscriptSnapshot } from './snapshot.ts';
import type { TranscriptThread } from './thread.ts';
import { createChatPicker } from './threadSorter.ts';

/**
 * How many entries of other chats are searched for an older one of this chat; more, if it is empty or the reader asks.
 */
const SEARCHED_ENTRIES = { unasked: 300, wanted: 3_000 };

/**
 * What one chat shows of a conversation: a thread, or the main chat with everything that is in no thread. It reads and
 * watches nothing by itself, and stays the same object while only other chats of the conversation change.
 */
export function createChatView(
  conversation: TranscriptThread,
  taskId: string | null,
): CellView<TranscriptSnapshot> {
  let whole = emptySnapshot;
  let snapshot = emptySnapshot;
  let told = emptySnapshot;
  let shown: ShownEntries | null = null;
  let pick = createChatPicker(taskId);
  let othersBefore = 0;
  /** How many had been searched when the reader asked to go on. */
  let searchedBefore = 0;

  const loadOlder: TranscriptSnapshot['loadOlder'] = (trigger) => {
    if (snapshot.isSearchPaused) searchedBefore = othersBefore;
    return conversation.loadOlder(trigger);
  };
  const factsOf = (
    facts: SnapshotFacts,
    { overlay }: ShownSources,
    isSearchPaused: boolean,
  ): SnapshotFacts => ({
    ...facts,
    hasTeamSetupRows: taskId === null && facts.hasTeamSetupRows,
    sendStates: unlessEqual(snapshot.sendStates, sendStatesOf([...overlay.values()])),
    windowEdge: unlessEqual(snapshot.windowEdge, withoutCount(facts.windowEdge)),
    isSearchPaused,
    loadOlder,
  });

  const get = () => {
    if (conversation.snapshot === whole) return snapshot;
    whole = conversation.snapshot;
    const { shown: all, facts, sortThreads } = conversation;
    const sorted = all && sortThreads(all.sources);
    const isApart = sorted && conversation.shared.offersThreads(conversation.id.agentId);
    if (!all || (!isApart && taskId === null)) {
      if (shown) pick = createChatPicker(taskId);
      shown = null;
      snapshot = whole;
      return snapshot;
    }
    const { sources, ...picked } = pick(all.sources, sorted);
    ({ othersBefore } = picked);
    if (othersBefore < searchedBefore) searchedBefore = 0;
    const hasRows = sources.history.entries.length + sources.newest.length > 0;
    const mostSearched = SEARCHED_ENTRIES[hasRows && searchedBefore === 0 ? 'unasked' : 'wanted'];
    const isSearchPaused = facts.hasOlder && othersBefore - searchedBefore >= mostSearched;
    const isIncomplete = facts.hasOlder && !isSearchPaused;
    const next = shownEntriesOf(shown, { ...sources, isIncomplete });
    const own = factsOf(facts, sources, isSearchPaused);
    if (next !== shown || haveChanged(snapshot, own)) snapshot = snapshotOf(own, next);
    shown = next;
    return snapshot;
  };
  const tell = () => {
    if (get() === told) return;
    told = snapshot;
    revision.update((count) => count + 1);
  };
  const revision = createCell(0, {
    name: 'chat-view',
    onObserved() {
      told = get();
      const stop = conversation.revision.subscribe(tell);
      return () => {
        stop();
        told = emptySnapshot;
      };
    },
  });
  return { get, subscribe: revision.subscribe };
}

/** The service counts the rows of all chats of the conversation. */
function withoutCount(edge: TranscriptSnapshot['windowEdge']): TranscriptSnapshot['windowEdge'] {
  const { unreadAnchor } = edge;
  if (unreadAnchor?.anchor.kind !== 'at') return edge;
  return { ...edge, unreadAnchor: { ...unreadAnchor, anchor: { ...unreadAnchor.anchor, newerRows: null } } };
}
