import { useEffect } from 'react';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

/** What has become of a routine that a conversation names. A group chat keeps none, and isn't asked. */
export function useRoutinePresence(agentId: string, automationId: string) {
  const { roster, automations } = useClient();
  const keepsRoutines = useStoreSelector(roster.snapshots, ({ agentsById }) => {
    const agent = agentsById.get(agentId);
    return agent !== undefined && !agent.isGroup;
  });
  useEffect(() => {
    if (keepsRoutines) automations.verifyAbsent(agentId, [automationId]);
  }, [automations, agentId, automationId, keepsRoutines]);
  return useStoreSelector(automations.presenceOf(agentId), ({ names, deleted }) => ({
    name: names.get(automationId),
    isDeleted: deleted.has(automationId),
  }));
}
