import { isSvgDataUrl } from '../../../foundation/images/imageType.ts';
import type { TeamMembership } from '../../../contracts/host/teams.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { dashboardClient, shortTimeout } from './dashboard.ts';

/**
 * The backend lists the teams in any order. Here, the first is the one to use while the user has selected none: teams
 * that are theirs only through their organization come last, and otherwise those that pay come first.
 */
export async function fetchTeamMemberships(access: BackendAccess): Promise<TeamMembership[]> {
  const { teams } = await dashboardClient(access).getTeams({}, shortTimeout);
  return teams
    .map(({ id, name, hasBilling, seats, isDirectMember, isEnterprise, iconUrl }) => ({
      id,
      name,
      hasBilling,
      seats,
      isDirectMember,
      isEnterprise,
      iconUrl: iconUrl && !isSvgDataUrl(iconUrl) ? iconUrl : null,
    }))
    .toSorted((a, b) => standingOf(b) - standingOf(a));
}

const standingOf = ({ isDirectMember, hasBilling }: TeamMembership) =>
  Number(isDirectMember) * 2 + Number(hasBilling);

/** Takes the teams as `fetchTeamMemberships` orders them. Nobody works by default in a team that isn't their own. */
export const designatedTeam = <Team extends Pick<TeamMembership, 'isDirectMember'>>(
  teams: readonly Team[],
): Team | undefined => teams.find(({ isDirectMember }) => isDirectMember);

/** The team in which the user works, whether or not they have selected it. */
export const workingTeamIdOf = async (access: BackendAccess): Promise<number | undefined> =>
  (await access.getTeamId()) ?? designatedTeam(await fetchTeamMemberships(access))?.id;
