import { useMemo, useSyncExternalStore } from 'react';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { entryKeyOf } from '../../../client/entries/entryKey.ts';
import type { TranscriptStore } from '../../../client/transcript/transcriptStore.ts';
import { useClient } from '../../../client/useClient.tsx';
import { oncePerFrame } from '../../../platform/stores/oncePerFrame.ts';
import { useViewedSessionId } from '../../../client/selection/useViewedSessionId.ts';

/** The entry keys of the rows that have arrived and not yet finished their entrance. */
export interface EnteringRowTracker extends CellView<ReadonlySet<string>> {
  retire(key: string): void;
}

const none: ReadonlySet<string> = new Set();
/** More than a screen holds. The older rows of a burst have scrolled away before they are drawn. */
const MOST_ENTERING = 100;

export function createEnteringRowTracker(
  { transcript }: { transcript: Pick<TranscriptStore, 'snapshotsFor' | 'listenToEntries'> },
  agentId: string | null,
  sessionId: string,
  animatesEntrances: boolean,
): EnteringRowTracker {
  const entering = createCell(none, {
    name: 'entering-rows',
    onObserved: () => (agentId ? watch(agentId) : undefined),
  });
  const add = (keys: readonly string[]) => {
    if (!animatesEntrances || keys.length === 0) return;
    entering.update((before) => new Set([...before, ...keys].slice(-MOST_ENTERING)));
  };
  const retire = (key: string) =>
    entering.update((before) => {
      const left = before.difference(new Set([key]));
      return left.size === 0 ? none : left;
    });

  function watch(id: string) {
    const snapshots = transcript.snapshotsFor(id, { sessionId });
    let { sendStates: known } = snapshots.get();
    /** The user's own rows that this tracker let in. They have no sequence, so their ids are their keys. */
    let own: string[] = [];
    const stopFollowing = snapshots.subscribe(() => {
      const snapshot = snapshots.get();
      const { sendStates } = snapshot;
      if (sendStates === known && own.length === 0) return;
      const gone = own.filter((key) => snapshot.entries.findLast((entry) => entry.id === key) === undefined);
      const landed = [...sendStates.keys()].filter((key) => !known.has(key) && !own.includes(key));
      known = sendStates;
      own = [...own.filter((key) => !gone.includes(key)), ...landed];
      gone.forEach(retire);
      add(landed);
    });
    const stopListening = transcript.listenToEntries(
      id,
      {
        onAppended: (entry) => add([entryKeyOf(entry)]),
        onRemoved: (entryId, seq) => retire(entryKeyOf({ id: entryId, ...(seq !== undefined && { seq }) })),
        onBaseline: () => entering.set(none),
      },
      { sessionId },
    );
    return () => {
      stopFollowing();
      stopListening();
    };
  }

  return { get: entering.get, subscribe: entering.subscribe, retire };
}

export function useEnteringRowIds(
  agentId: string | null,
  animatesEntrances: boolean,
): { enteringIds: ReadonlySet<string>; onEntered: (key: string) => void } {
  const client = useClient();
  const sessionId = useViewedSessionId(agentId);
  const tracker = useMemo(
    () => createEnteringRowTracker(client, agentId, sessionId, animatesEntrances),
    [client, agentId, sessionId, animatesEntrances],
  );
  // Paced like the entries themselves, or a burst would draw the plane once for each of them after all.
  const paced = useMemo(() => oncePerFrame(tracker), [tracker]);
  return { enteringIds: useSyncExternalStore(paced.subscribe, paced.get), onEntered: tracker.retire };
}
