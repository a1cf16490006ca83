import type { TeamMember } from '../../../contracts/host/teams.ts';
import type { PhotoReference } from '../../bot-services/clients/agentFacts.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { accessForTeam, dashboardClient, shortTimeout } from './dashboard.ts';

export async function fetchTeamMembers(
  access: BackendAccess,
  teamId: number,
  photoOf: PhotoReference,
): Promise<TeamMember[]> {
  const dashboard = dashboardClient(accessForTeam(access, teamId));
  const { teamMembers, userId: viewerId } = await dashboard.getTeamMembers({ teamId }, shortTimeout);
  return teamMembers.map(({ userId, name, email, profilePictureUrl }) => ({
    userId,
    displayName: name.trim() || email,
    email,
    avatarPhoto: photoOf(profilePictureUrl),
    isViewer: userId === viewerId,
  }));
}
