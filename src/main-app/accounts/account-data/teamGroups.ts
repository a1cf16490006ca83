import type { AccessGroup } from '../../../contracts/host/botAccess.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { accessForTeam, dashboardClient, shortTimeout } from './dashboard.ts';

export async function fetchTeamGroups(access: BackendAccess, teamId: number): Promise<AccessGroup[]> {
  const dashboard = dashboardClient(accessForTeam(access, teamId));
  const { groups } = await dashboard.getTeamGroups({ teamId }, shortTimeout);
  return groups.map(({ id, name, memberCount }) => ({ id: String(id), name, memberCount }));
}
