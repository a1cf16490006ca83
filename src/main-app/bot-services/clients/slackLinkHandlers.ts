import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { ignoreNotFound } from '../../accounts/backend/connectErrors.ts';
import { postJson } from '../../accounts/backend/jsonCall.ts';
import { dashboardClient, shortTimeout } from '../../accounts/account-data/dashboard.ts';
import { workingTeamIdOf } from '../../accounts/account-data/teams.ts';
import type { SignedInAccount } from '../../accounts/signedInAccount.ts';
import { SlackLinkedWorkspace_Status as Status } from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { namesOf, requireField } from './botClient.ts';
import { type Dashboard, enablementOf } from './teamsDashboard.ts';

const SCM_DISCONNECT_PATH = '/scmapi.v0.ScmService/DisconnectConnection';
const disconnectDeadline = createDeadlinePolicy({ name: 'scm-disconnect', ...shortTimeout });

class ScmDisconnectError extends TambDomainError {
  override name = 'ScmDisconnectError';
}

/** A backend that gives no status lists only connected links. */
const STATUSES = new Map<number, string>([...namesOf(Status), [Status.UNSPECIFIED, 'connected']]);

/** The user's own links to Slack workspaces and code hosts. */
export function slackLinkHandlers({ account, websiteUrl }: { account: SignedInAccount } & Dashboard) {
  async function installUrl(access: BackendAccess, reconnectSlackTeamId?: string) {
    const { url } = await dashboardClient(access).getSlackInstallUrl(
      { teamId: await workingTeamIdOf(access), reconnectSlackTeamId },
      shortTimeout,
    );
    return { url: requireField('GetSlackInstallUrl', 'url', url) };
  }
  return {
    isSlackLinked: () =>
      account.read(
        async (access) => (await dashboardClient(access).getSlackUserSettings({}, shortTimeout)).hasSlackAuth,
      ),
    getSlackLinkUrl: () => account.read((access) => installUrl(access)),
    getSlackReconnectUrl: ({ slackTeamId }) => account.read((access) => installUrl(access, slackTeamId)),
    listSlackLinkedWorkspaces: () =>
      account.read(async (access) => {
        const { workspaces, teamEnablement } = await dashboardClient(access).listSlackLinkedWorkspaces(
          {},
          shortTimeout,
        );
        return {
          teamEnablement: teamEnablement ? enablementOf(teamEnablement, { websiteUrl }) : null,
          workspaces: workspaces.map((workspace) => ({
            slackTeamId: workspace.slackTeamId,
            displayName: workspace.displayName,
            status: STATUSES.get(workspace.status) ?? String(workspace.status),
            linkedAt: Number(workspace.linkedAtMs),
            routineCount: workspace.tambAutomationCount,
            hasMoreRoutines: workspace.tambAutomationCountTruncated,
          })),
        };
      }),
    async unlinkSlackWorkspace(request) {
      await ignoreNotFound(
        account.read((access) => dashboardClient(access).unlinkSlackWorkspace(request, shortTimeout)),
      );
    },
    async setAutomationSlackWorkspace(request) {
      await account.read((access) =>
        dashboardClient(access).setAutomationSlackWorkspace(request, shortTimeout),
      );
    },
    async disconnectScmConnection({ platform }) {
      const { ok, status } = await account.read((access) =>
        disconnectDeadline.run((signal) => postJson(access, SCM_DISCONNECT_PATH, { platform }, signal)),
      );
      if (!ok) throw new ScmDisconnectError(`Disconnecting ${platform} failed with status ${status}.`);
    },
  } satisfies Partial<MainEdgeHandlers>;
}
