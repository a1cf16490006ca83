import { isDrawingData } from '../../../foundation/images/imageType.ts';
import type { TeamMembership } from '../../../contracts/host/teams.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { dashboardClient, readingLimits } from './dashboard.ts';

export async function fetchTeamMemberships(access: BackendAccess): Promise<TeamMembership[]> {
  const { teams } = await dashboardClient(access).getTeams({}, readingLimits);
  return teams.map(({ id, name, hasBilling, seats, isDirectMember, isEnterprise, iconUrl }) => ({
    id,
    name,
    hasBilling,
    seats,
    isDirectMember,
    isEnterprise,
    iconUrl: iconUrl && !isDrawingData(iconUrl) ? iconUrl : null,
  }));
}

/**
 * The team that is meant while the user has selected none: one that pays, if there is one. Nobody works by default in
 * a team that is theirs only through their organization.
 */
export function designatedTeam<Team extends Pick<TeamMembership, 'hasBilling' | 'isDirectMember'>>(
  teams: readonly Team[],
): Team | undefined {
  const own = teams.filter(({ isDirectMember }) => isDirectMember);
  return own.find(({ hasBilling }) => hasBilling) ?? own[0];
}
