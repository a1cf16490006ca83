import type { Handle } from '../clock.ts';

/** Follows a Bot's workers during its call, as they come and go. */
export function watchVoiceCallWorkers<Item>(deps: {
  workers(): readonly { agentId: string }[];
  watchWorker(agentId: string, onItems: (items: Item[]) => void, onNote: (note: string) => void): Handle;
  onItems(items: Item[], agentId: string): void;
  onNote(note: string, agentId: string): void;
  subscribeWorkers?(listener: () => void): () => void;
}): Handle {
  const watches = new Map<string, Handle>();
  const sync = () => {
    const current = new Set(deps.workers().map(({ agentId }) => agentId));
    for (const [agentId, watch] of watches)
      if (!current.has(agentId)) {
        watches.delete(agentId);
        watch.dispose();
      }
    for (const agentId of current)
      if (!watches.has(agentId))
        watches.set(
          agentId,
          deps.watchWorker(
            agentId,
            (items) => deps.onItems(items, agentId),
            (note) => deps.onNote(note, agentId),
          ),
        );
  };
  const unsubscribe = deps.subscribeWorkers?.(sync);
  sync();
  return {
    dispose() {
      unsubscribe?.();
      for (const watch of watches.values()) watch.dispose();
      watches.clear();
    },
  };
}
