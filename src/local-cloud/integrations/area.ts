import { AccountMethods } from '../../proto/duzaziru/v1/account_pb.js';
import { UsageBillingMethods } from '../../proto/duzaziru/v1/usage_billing_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { checkedCommands } from '../gateway/command.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';

const HOME_WORKSPACE = { slackTeamId: 'T0HARBOUR', displayName: 'Harbour Street' };

interface SlackLinks {
  /** Null while the workspace isn't linked. */
  linkedAtMs: number | null;
  routineIds: string[];
}

const linksOf = (account: CloudAccount) =>
  account.keep<SlackLinks>('slack-links', () => ({ linkedAtMs: null, routineIds: [] }));

/** One Slack workspace. There is no Slack to ask, so fetching the address that links it links it. */
export function integrationArea({ clock, websiteUrl }: CloudParts): CloudArea {
  const link = (account: CloudAccount) => {
    linksOf(account).linkedAtMs = clock.now();
    return { url: websiteUrl() };
  };
  const unlink = (account: CloudAccount) =>
    void Object.assign(linksOf(account), { linkedAtMs: null, routineIds: [] });
  const requireLinked = (account: CloudAccount, slackTeamId: string) => {
    if (slackTeamId !== HOME_WORKSPACE.slackTeamId || linksOf(account).linkedAtMs === null)
      throw new Refused('not-found', 'This workspace isn’t linked.');
    return account;
  };
  const requireSlack = (platform: string) => {
    if (platform !== 'slack') throw new Refused('not-found', `Nothing listens on ${platform} here.`);
  };
  return {
    methods: [
      backendMethods('DashboardService', AccountMethods, {
        getSlackInstallUrl: (_, context) => link(callerOf(context)),
      }),
      backendMethods('DashboardService', UsageBillingMethods, {
        getSlackUserSettings: (_, context) => ({
          canShow: true,
          hasSlackAuth: linksOf(callerOf(context)).linkedAtMs !== null,
        }),
        listSlackLinkedWorkspaces(_, context) {
          const { linkedAtMs, routineIds } = linksOf(callerOf(context));
          return {
            workspaces:
              linkedAtMs === null
                ? []
                : [
                    {
                      ...HOME_WORKSPACE,
                      linkedAtMs: BigInt(linkedAtMs),
                      tambAutomationCount: routineIds.length,
                    },
                  ],
          };
        },
        unlinkSlackWorkspace({ slackTeamId }, context) {
          unlink(requireLinked(callerOf(context), slackTeamId));
          return {};
        },
        setAutomationSlackWorkspace({ slackTeamId, automationId }, context) {
          const links = linksOf(requireLinked(callerOf(context), slackTeamId));
          links.routineIds = [...new Set([...links.routineIds, automationId])];
          return {};
        },
      }),
    ],
    commands: checkedCommands({
      getListenerIntegrations: (_, { conversation: { account } }) => ({
        integrations: [{ platform: 'slack', isConnected: linksOf(account).linkedAtMs !== null }],
      }),
      getListenerConnectUrl({ platform }, { conversation: { account } }) {
        requireSlack(platform);
        return link(account);
      },
      disconnectListenerPlatform({ platform }, { conversation: { account } }) {
        requireSlack(platform);
        unlink(account);
        return null;
      },
    }),
  };
}
