import { useEffect } from 'react';
import { useClient } from '../useClient.tsx';

/**
 * Names follow a Bot's skills too, so their list is read in the background, which wakes no box. A view that a person
 * has opened to see them asks once more. Null asks for nothing.
 */
export function useAskForSkills(agentId: string | null): void {
  const { workflows } = useClient();
  useEffect(() => {
    if (agentId !== null) workflows.refresh(agentId);
  }, [workflows, agentId]);
}
