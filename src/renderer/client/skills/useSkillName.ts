import { shownValue } from '../../../foundation/resources/readState.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

/** What a Bot's skill is called now. Empty until that is known, and for a skill that it doesn't have. */
export const useSkillName = (agentId: string, skillId: string): string =>
  useStoreSelector(
    useClient().workflows.snapshotsFor(agentId),
    (skills) => shownValue(skills)?.find(({ id }) => id === skillId)?.name ?? '',
  );
