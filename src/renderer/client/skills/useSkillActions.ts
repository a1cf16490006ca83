import { useMemo } from 'react';
import { useClient } from '../useClient.tsx';
import { USER_LIBRARY } from './workflows.ts';

/** What pages do with the user's own skills. */
// LATER(marketplace): `install`, `runNow`, `syncPluginSkills`, and publishing a skill as a plugin.
export function useSkillActions() {
  const { workflows } = useClient();
  return useMemo(() => {
    const { latestSkills, create, update, remove, userSkills } = workflows;
    return { latestSkills, create, update, remove, warmUserSkills: () => userSkills.refresh(USER_LIBRARY) };
  }, [workflows]);
}
