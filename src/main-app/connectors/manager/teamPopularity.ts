import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { PluginsMethods } from '../../../proto/duzaziru/v1/plugins_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { createTambMivrenBackendClient } from '../../accounts/backend/backendClient.ts';
import { dashboardClient, shortTimeout } from '../../accounts/account-data/dashboard.ts';

const PluginsService = serviceOf('duzaziru.v1.DashboardService', PluginsMethods);

/** How many of the user's team have each plugin. It only sorts a list, so it never fails. */
export async function readTeamPluginPopularity(access: BackendAccess): Promise<Record<string, number>> {
  try {
    const selected = await access.getTeamId();
    const { teamId } = await dashboardClient(access).getMe({ teamId: selected }, shortTimeout);
    if (!teamId) return {};
    const { counts } = await createTambMivrenBackendClient(PluginsService, access).getTeamPluginPopularity(
      { teamId },
      shortTimeout,
    );
    return Object.fromEntries(
      counts.map(({ pluginId, memberInstallCount }) => [String(pluginId), memberInstallCount]),
    );
  } catch (error) {
    reportDesktopEdgeFailure('mcp-manager', 'team-popularity', error);
    return {};
  }
}
