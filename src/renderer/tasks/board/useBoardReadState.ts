import { useMemo } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { allOf } from '../board-rows/allOf.ts';

/** Each Bot's threads are a read of their own. */
export function useBoardReadState(botIds: readonly string[]) {
  const { agentTasks } = useClient();
  const reads = useMemo(() => allOf(botIds.map(agentTasks.snapshotsFor)), [agentTasks, botIds]);
  const { isLoading, failedIds } = useStoreSelector(reads, (states) => ({
    isLoading: states.some(({ status }) => status === 'loading'),
    failedIds: botIds.filter((_, at) => states[at]?.status === 'failed'),
  }));
  const retry = () => {
    for (const agentId of failedIds) agentTasks.retry(agentId);
  };
  return { isLoading, retry: failedIds.length > 0 ? retry : null };
}
