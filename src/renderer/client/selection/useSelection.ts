import { useMemo } from 'react';
import { useClient } from '../useClient.tsx';
import type { SelectionOutcome } from './opener.ts';
import type { SelectionStore } from './selection.ts';

export type SelectResult = { ok: true } | { ok: false; reason: Exclude<SelectionOutcome, 'ready'> };

export interface SelectionActions extends Pick<SelectionStore, 'select' | 'readCurrentAgentId'> {
  /** Never rejects. */
  selectAndWait(agentId: string): Promise<SelectResult>;
}

/** A component that takes these doesn't render when the selection changes. */
// LATER(tasks): open a chat by `selectAndWait`, and then a thread in it.
export function useSelection(): SelectionActions {
  const { selection } = useClient();
  return useMemo(
    () => ({
      select: selection.select,
      readCurrentAgentId: selection.readCurrentAgentId,
      async selectAndWait(agentId) {
        selection.select(agentId);
        const outcome = await selection.waitForReady(agentId);
        return outcome === 'ready' ? { ok: true } : { ok: false, reason: outcome };
      },
    }),
    [selection],
  );
}
