import { useMemo } from 'react';
import { useClient } from '../useClient.tsx';

/** What pages do with the user's own skills. */
export function useSkillActions() {
  const { own, latestSkills, refreshUserSkillLibrary: warmUserSkills } = useClient().workflows;
  return useMemo(() => ({ ...own, latestSkills, warmUserSkills }), [own, latestSkills, warmUserSkills]);
}
