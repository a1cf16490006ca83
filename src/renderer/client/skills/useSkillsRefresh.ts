import { useEffect } from 'react';
import { useClient } from '../useClient.tsx';

/**
 * Reads a Bot's skills for a view that a person has opened to see them, which may wake its box. Other views need only
 * the names, so the list is otherwise read in the background, which wakes no box. Null asks for nothing.
 */
export function useSkillsRefresh(agentId: string | null): void {
  const { workflows } = useClient();
  useEffect(() => {
    if (agentId !== null) workflows.refresh(agentId);
  }, [workflows, agentId]);
}
