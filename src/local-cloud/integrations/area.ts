import { randomUUID } from 'node:crypto';
import { AccountMethods } from '../../proto/duzaziru/v1/account_pb.js';
import { UsageBillingMethods } from '../../proto/duzaziru/v1/usage_billing_pb.js';
import { isCodeHost } from '../../foundation/model/connectors/codeHosts.ts';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { checkedCommands } from '../gateway/command.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { isInTeam } from '../sharing/grants.ts';
import { consentPage, expiredPage } from '../sign-in/consentPage.ts';
import { page } from '../sign-in/loginPage.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { usualTeamOf } from '../world/teams.ts';
import { createCodeHosts } from './codeHosts.ts';
import { disconnectPath } from './disconnectPath.ts';

const HOME_WORKSPACE = { slackTeamId: 'T0HARBOUR', displayName: 'Harbour Street' };

interface SlackLinks {
  /** Null while the workspace isn't linked. */
  linkedAtMs: number | null;
  routineIds: string[];
}

const linksOf = (account: CloudAccount) =>
  account.keep<SlackLinks>('slack-links', () => ({ linkedAtMs: null, routineIds: [] }));

const LINK_PATH = '/slack/link';

/** The user's own accounts elsewhere: one Slack workspace, and code hosts. */
export function integrationArea(parts: CloudParts): CloudArea {
  const { clock, websiteUrl } = parts;
  const codeHosts = createCodeHosts(parts);
  const asked = new Map<string, CloudAccount>();
  const link = (account: CloudAccount) => {
    const state = randomUUID();
    asked.set(state, account);
    return { url: `${websiteUrl()}${LINK_PATH}#${new URLSearchParams({ state })}` };
  };
  const linkPage = (posted: URLSearchParams | null) => {
    if (!posted)
      return consentPage({
        title: `Link ${HOME_WORKSPACE.displayName}?`,
        lead: 'Routines of your Bots could listen to its channels.',
        answers: { allow: 'Allow', refuse: 'Don’t allow' },
      });
    const account = asked.get(posted.get('state') ?? '');
    if (!account) return expiredPage();
    const isAllowed = posted.get('answer') === 'allow';
    if (isAllowed) linksOf(account).linkedAtMs = clock.now();
    return page({
      title: isAllowed ? `${HOME_WORKSPACE.displayName} is linked` : 'Nothing was linked',
      lead: 'You can close this page and go back to Orvo Bot.',
    });
  };
  const unlink = (account: CloudAccount) =>
    void Object.assign(linksOf(account), { linkedAtMs: null, routineIds: [] });
  const requireLinked = (account: CloudAccount, slackTeamId: string) => {
    if (slackTeamId !== HOME_WORKSPACE.slackTeamId || linksOf(account).linkedAtMs === null)
      throw new Refused('not-found', 'This workspace isn’t linked.');
    return account;
  };
  const requireSlack = (platform: string) => {
    if (platform !== 'slack') throw new Refused('not-found', `Routines can’t listen to ${platform} here.`);
  };
  return {
    pages: { [LINK_PATH]: linkPage, ...codeHosts.pages },
    paths: disconnectPath(parts, codeHosts),
    scripts: { 'Linked accounts': { listen: offerListener, 'code-host': offerCodeHost } },
    methods: [
      backendMethods('DashboardService', AccountMethods, {
        getSlackInstallUrl({ teamId }, context) {
          const account = callerOf(context);
          // The app is installed for a team. Only users without a team are linked on their own.
          if (usualTeamOf(account) && !isInTeam(account, teamId))
            throw new Refused('forbidden', 'This isn’t your team.');
          return link(account);
        },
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
        integrations: [
          { platform: 'slack', isConnected: linksOf(account).linkedAtMs !== null },
          ...codeHosts.list(account),
        ],
      }),
      completeGithubConnect: (answer, { conversation: { account } }) => codeHosts.complete(account, answer),
      getListenerConnectUrl({ platform }, { conversation: { account } }) {
        if (isCodeHost(platform)) return codeHosts.connectUrl(account, platform);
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

const offer =
  (says: string, message: Record<string, unknown>): Script =>
  async (turn) => {
    await turn.say(says);
    turn.transcript.append({
      kind: 'send-message',
      message,
      ...(turn.speaker.id !== turn.prompt.agentId && { author: turn.speaker }),
    });
  };

const offerListener: Script = offer('I could watch the channel for that.', {
  type: 'listener-connect',
  platform: 'slack',
  reason: 'To hear of new orders in #orders',
});

/** `code-host` leaves the choice; `code-host gitlab` names it; `code-host github harbour/secret` wants one repository. */
const offerCodeHost: Script = (turn) => {
  const [provider, repo] = turn.rest.trim().split(/\s+/);
  return offer('I can fix that myself, once I may see your code.', {
    type: 'scm-connect',
    reason: 'To open a pull request',
    ...(provider && { provider }),
    ...(repo && { repo }),
  })(turn);
};
