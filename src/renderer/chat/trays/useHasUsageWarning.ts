import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useChatTrays } from './useChatTrays.ts';

/** Whether to warn in this conversation. Where a turn has failed at the limit, its tray says more. */
export function useHasUsageWarning(agentId: string, sessionId: string): boolean {
  const isDue = useStoreSelector(useClient().usageWarning.snapshots, ({ isVisible }) => isVisible);
  const trays = useChatTrays(agentId, sessionId);
  return isDue && !trays.some(({ errorKind }) => errorKind === 'usage_limit');
}
