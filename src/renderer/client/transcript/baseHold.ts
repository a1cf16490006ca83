import { transcriptReplicaKeyOf } from '../../../contracts/coordinator/gatewayWire.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { Debounced, DebouncePolicy } from '../../../foundation/timing/debounce.ts';
import type { TranscriptSnapshot } from './snapshot.ts';
import type { TranscriptStore } from './transcriptStore.ts';

export interface TranscriptHold {
  snapshots: CellView<{ agentId: string | null }>;
  dispose(): void;
}

export interface TranscriptHoldDeps {
  transcript: Pick<TranscriptStore, 'snapshotsFor'>;
  selection: { readCurrentAgentId(): string | null };
  addressedSessionId(agentId: string): string;
  holds(snapshot: TranscriptSnapshot): boolean;
  /** A hold that ends within its delay is never seen. */
  policy: DebouncePolicy;
  /** The cells that the selected thread or `holds` depends on. */
  watch: readonly CellView<unknown>[];
}

/** Names the selected Bot for as long as its conversation meets `holds`. */
export function createTranscriptHold(deps: TranscriptHoldDeps): TranscriptHold {
  const { transcript, selection, addressedSessionId, holds, policy, watch } = deps;
  const held = createCell<{ agentId: string | null }>({ agentId: null }, { name: 'transcript-hold' });
  let watched: { key: string; evaluate(): void; stop(): void } | null = null;
  let timer: Debounced<[]> | null = null;

  const clear = () => {
    timer?.dispose();
    timer = null;
    held.set({ agentId: null });
  };
  const hold = (agentId: string) => {
    if (timer || held.get().agentId === agentId) return;
    timer = policy.wrap(() => {
      timer = null;
      held.set({ agentId });
    });
    timer();
  };
  const stopWatching = () => {
    watched?.stop();
    watched = null;
    clear();
  };

  const followSelection = () => {
    const agentId = selection.readCurrentAgentId();
    if (agentId === null) return stopWatching();
    const sessionId = addressedSessionId(agentId);
    const key = transcriptReplicaKeyOf({ agentId, sessionId });
    if (watched?.key !== key) {
      stopWatching();
      const snapshots = transcript.snapshotsFor(agentId, { sessionId });
      const evaluate = () => (holds(snapshots.get()) ? hold(agentId) : clear());
      watched = { key, evaluate, stop: snapshots.subscribe(evaluate) };
    }
    watched.evaluate();
  };
  const stops = watch.map((cell) => cell.subscribe(followSelection));
  followSelection();

  return {
    snapshots: held,
    dispose() {
      for (const stop of stops) stop();
      stopWatching();
    },
  };
}
