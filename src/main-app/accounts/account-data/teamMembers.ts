import type { TeamMember } from '../../../contracts/host/teams.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { accessForTeam, dashboardClient, readingLimits } from './dashboard.ts';

export async function fetchTeamMembers(access: BackendAccess, teamId: number): Promise<TeamMember[]> {
  const dashboard = dashboardClient(accessForTeam(access, teamId));
  const { teamMembers, userId: viewerId } = await dashboard.getTeamMembers({ teamId }, readingLimits);
  return teamMembers.map(({ userId, name, email }) => ({
    userId,
    displayName: name.trim() || email,
    email,
    isViewer: userId === viewerId,
  }));
}
