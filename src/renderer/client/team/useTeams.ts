import { shownValue } from '../../../foundation/resources/readState.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

export const useSelectedTeamId = (): number | null =>
  shownValue(useStore(useClient().team.snapshots))?.selectedTeamId ?? null;

export const usePreviousTeamId = (): number | null => useStore(useClient().team.previousTeamId);

/** Null for a team that has no name, or that the user is no member of. */
export function useTeamName(teamId: number | null): string | null {
  const teams = shownValue(useStore(useClient().teamMemberships.snapshots));
  return teams?.find(({ id }) => id === teamId)?.name.trim() || null;
}

/** The team that the backend acts for: the selected one, else the user's first. */
export function useWorkingTeamId(): number | null {
  const teams = shownValue(useStore(useClient().teamMemberships.snapshots));
  return useSelectedTeamId() ?? teams?.[0]?.id ?? null;
}
