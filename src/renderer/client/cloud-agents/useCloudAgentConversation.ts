import { useMemo, useSyncExternalStore } from 'react';
import type { OutlineRow } from '../../../contracts/coordinator/methods/transcripts.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { useClient } from '../useClient.tsx';

const never = () => () => {};

/** What was said in a run. Without an id, nothing is read. */
export function useCloudAgentConversation(bcId: string | null | undefined): ReadState<OutlineRow[]> | null {
  const { cloudAgents } = useClient();
  const cell = useMemo(() => (bcId ? cloudAgents.watchConversation(bcId) : null), [cloudAgents, bcId]);
  return useSyncExternalStore(cell?.subscribe ?? never, () => cell?.get() ?? null);
}
