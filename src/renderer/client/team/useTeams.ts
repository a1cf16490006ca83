import type { SelectedTeam, TeamMembership } from '../../../contracts/host/teams.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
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

export function useTeamSelection<Selected>(
  select: (teams: {
    selectedTeam: ReadState<SelectedTeam>;
    memberships: ReadState<TeamMembership[]>;
  }) => Selected,
): Selected {
  const { team, teamMemberships } = useClient();
  return select({ selectedTeam: useStore(team.snapshots), memberships: useStore(teamMemberships.snapshots) });
}

/** With `coldFailure`, a user whose teams were never read counts as having some. */
export const useHasTeamMemberships = ({ coldFailure }: { coldFailure?: 'include' } = {}): boolean =>
  useTeamSelection(({ memberships }) => {
    const teams = shownValue(memberships);
    return teams ? teams.length > 0 : memberships.status === 'failed' && coldFailure === 'include';
  });
