import { useMemo, useSyncExternalStore } from 'react';
import type { CloudAgentInfo } from '../../../contracts/coordinator/cloudAgents.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../useClient.tsx';

const never = () => () => {};

/** How a run stands, kept up to date. Without an id, nothing is read. */
export function useCloudAgentInfo(bcId: string | null | undefined): CloudAgentInfo | undefined {
  const { cloudAgents } = useClient();
  const cell = useMemo(() => (bcId ? cloudAgents.watchInfo(bcId) : null), [cloudAgents, bcId]);
  return useSyncExternalStore(cell?.subscribe ?? never, () => cell && shownValue(cell.get())) ?? undefined;
}

/** A run's own name, which it gives itself while it begins. */
export function useCloudAgentName(bcId: string | null | undefined): string | undefined {
  const { cloudAgents } = useClient();
  const cell = useMemo(() => (bcId ? cloudAgents.watchName(bcId) : null), [cloudAgents, bcId]);
  return useSyncExternalStore(cell?.subscribe ?? never, () => cell?.get())?.trim() || undefined;
}
