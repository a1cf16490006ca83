import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { dashboardClient, readingLimits } from '../../accounts/readings/dashboard.ts';
import type { SignedInAccount } from '../../accounts/signedInAccount.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { requireMember } from './botClient.ts';

/** The user's own links to Slack workspaces. */
export function slackLinkHandlers({ account }: { account: SignedInAccount }) {
  async function installUrl(access: BackendAccess, reconnectSlackTeamId?: string) {
    const { url } = await dashboardClient(access).getSlackInstallUrl(
      { teamId: await access.getTeamId?.(), reconnectSlackTeamId },
      readingLimits,
    );
    return { url: requireMember('GetSlackInstallUrl', 'url', url) };
  }
  return {
    isSlackLinked: () =>
      account.read(
        async (access) =>
          (await dashboardClient(access).getSlackUserSettings({}, readingLimits)).hasSlackAuth,
      ),
    getSlackLinkUrl: () => account.read((access) => installUrl(access)),
    getSlackReconnectUrl: ({ slackTeamId }) => account.read((access) => installUrl(access, slackTeamId)),
    listSlackLinkedWorkspaces: () =>
      account.read(async (access) => {
        const { workspaces } = await dashboardClient(access).listSlackLinkedWorkspaces({}, readingLimits);
        return {
          workspaces: workspaces.map((workspace) => ({
            slackTeamId: workspace.slackTeamId,
            displayName: workspace.displayName,
            linkedAt: Number(workspace.linkedAtMs),
            routineCount: workspace.tambAutomationCount,
            hasMoreRoutines: workspace.tambAutomationCountTruncated,
          })),
        };
      }),
    async unlinkSlackWorkspace(request) {
      await account.read((access) => dashboardClient(access).unlinkSlackWorkspace(request, readingLimits));
    },
    async setAutomationSlackWorkspace(request) {
      await account.read((access) =>
        dashboardClient(access).setAutomationSlackWorkspace(request, readingLimits),
      );
    },
  } satisfies Partial<MainEdgeHandlers>;
}
