import { useMemo, useSyncExternalStore } from 'react';
import type { OutlineRow } from '../../../contracts/coordinator/methods/transcripts.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../useClient.tsx';

const never = () => () => {};

/** What was said in a run. Without an id, nothing is read. */
export function useCloudAgentConversation(
  bcId: string | null | undefined,
): readonly OutlineRow[] | undefined {
  const { cloudAgents } = useClient();
  const cell = useMemo(() => (bcId ? cloudAgents.watchConversation(bcId) : null), [cloudAgents, bcId]);
  return useSyncExternalStore(cell?.subscribe ?? never, () => cell && shownValue(cell.get())) ?? undefined;
}
