import type { HandlerContext } from '@connectrpc/connect';
import {
  OrvoBotSlackConnectOutcome as Connect,
  OrvoBotSlackInstallOutcome as Install,
  OrvoBotSlackInstallStatus as Status,
  OrvoBotSlackReinstallOutcome as Reinstall,
  OrvoBotSlackUninstallOutcome as Uninstall,
  SlackAppMethods,
} from '../../proto/duzaziru/v1/slack_app_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import { requireBotFor } from '../sharing/botAccess.ts';
import { isDraft, type OwnedBot } from '../sharing/grants.ts';
import type { SlackPages } from './slackPages.ts';
import { slackOf, WORKSPACES, workspaceNamed } from './workspaces.ts';

const BUSY_FOR_MS = 20_000;

/** The backend's side of a Bot's app in Slack. */
export function appMethods({ clock }: Pick<CloudParts, 'clock'>, pages: SlackPages) {
  const isInBox = (agentId: string, context: HandlerContext) =>
    callerOf(context).bots.require(agentId).runsOn === 'box';
  const managed = (agentId: string, context: HandlerContext) =>
    requireBotFor(callerOf(context), agentId, 'manage');
  const authorisedOf = ({ owner }: OwnedBot) =>
    WORKSPACES.flatMap(({ id, name }) => {
      const atMs = slackOf(owner).authorisedAtMs[id];
      return atMs === undefined
        ? []
        : { slackTeamId: id, slackTeamName: name, managerAuthUpdatedAtMs: BigInt(atMs) };
    });
  const tellRoster = ({ owner, bot }: OwnedBot) => owner.bots.edit(bot.id, {});

  return backendMethods('OrvoBotService', SlackAppMethods, {
    getOrvoBotSlackInstallState({ agentId }, context) {
      if (isInBox(agentId, context)) return { status: Status.UNSUPPORTED_HARNESS };
      const owned = requireBotFor(callerOf(context), agentId, 'use');
      const { apps, denials } = slackOf(owned.owner);
      const [app, denial] = [apps[owned.bot.id], denials[owned.bot.id]];
      const workspaces = authorisedOf(owned);
      const failure = pages.failureOf(owned);
      if (!app)
        return {
          status: Status.NOT_CONNECTED,
          workspaces,
          ...failure,
          ...(denial && {
            approvalDenied: {
              slackTeamId: denial.workspaceId,
              workspaceName: workspaceNamed(denial.workspaceId)?.name,
              deniedAtMs: BigInt(denial.atMs),
            },
          }),
        };
      return {
        status: app.status === 'pending' ? Status.APP_CREATED : Status.CONNECTED,
        slackTeamId: app.workspaceId,
        workspaceName: workspaceNamed(app.workspaceId)?.name,
        workspaces,
        ...failure,
        needsManifestUpdate: app.needsUpdate === true,
        removedInSlack: app.isRemovedInSlack === true,
        appUnreachable: app.isUnreachable === true,
        ...(app.status === 'pending' && pendingFacts(owned)),
      };
    },

    startOrvoBotSlackConnect({ agentId }, context) {
      if (isInBox(agentId, context)) return { outcome: Connect.UNSUPPORTED_HARNESS };
      const owned = requireBotFor(callerOf(context), agentId, 'own');
      if (isDraft(owned.bot)) return { outcome: Connect.NOT_PUBLISHED };
      return { outcome: Connect.STARTED, url: pages.authorizeUrl(owned) };
    },

    installOrvoBotSlackApp({ agentId, slackTeamId, replaceExistingApp }, context) {
      if (isInBox(agentId, context)) return { outcome: Install.UNSUPPORTED_HARNESS };
      const owned = managed(agentId, context);
      if (isDraft(owned.bot)) return { outcome: Install.NOT_PUBLISHED };
      const slack = slackOf(owned.owner);
      const current = slack.apps[owned.bot.id];
      const authorised = authorisedOf(owned);
      const wanted = slackTeamId ?? current?.workspaceId;
      // The app was denied since the last look.
      if (wanted === undefined && slack.denials[owned.bot.id])
        return {
          outcome: Install.SLACK_REJECTED,
          slackError: 'app_approval_request_denied',
          appRemoved: true,
        };
      const workspace = workspaceNamed(wanted);
      if (!workspace)
        return authorised.length > 0
          ? { outcome: Install.WORKSPACE_REQUIRED, workspaces: authorised }
          : { outcome: Install.NOT_CONNECTED };
      const place = { slackTeamId: workspace.id, workspaceName: workspace.name };
      if (slack.authorisedAtMs[workspace.id] === undefined)
        return { outcome: Install.NOT_CONNECTED, ...place };

      const isElsewhere = current !== undefined && current.workspaceId !== workspace.id;
      if (isElsewhere && current.status === 'installed' && !replaceExistingApp)
        return { outcome: Install.INSTALL_CONFLICT, ...place };
      if (!isElsewhere && current?.status === 'installed' && !current.isRemovedInSlack)
        return { outcome: Install.INSTALLED, ...place };
      if (workspace.manner === 'is-busy-at-first') {
        const untilMs = (slack.busyUntilMs[owned.bot.id] ??= clock.now() + BUSY_FOR_MS);
        if (clock.now() < untilMs)
          return {
            outcome: Install.RATELIMITED,
            ...place,
            retryAfterSeconds: Math.ceil((untilMs - clock.now()) / 1000),
          };
      }
      const asksAdmin = workspace.manner === 'asks-its-admin';
      if (!asksAdmin || isElsewhere || current?.status !== 'pending') {
        delete slack.denials[owned.bot.id];
        slack.apps[owned.bot.id] = { workspaceId: workspace.id, status: asksAdmin ? 'pending' : 'installed' };
        tellRoster(owned);
      }
      if (asksAdmin) return { outcome: Install.PENDING_ADMIN_APPROVAL, ...place, ...pendingFacts(owned) };
      return {
        outcome: Install.INSTALLED,
        ...place,
        ...(isElsewhere && {
          previousWorkspaceName: workspaceNamed(current.workspaceId)?.name,
          previousAppForgotten: current.isUnreachable === true,
        }),
      };
    },

    reinstallOrvoBotSlackApp({ agentId }, context) {
      if (isInBox(agentId, context)) return { outcome: Reinstall.UNSUPPORTED_HARNESS };
      const owned = managed(agentId, context);
      const app = slackOf(owned.owner).apps[owned.bot.id];
      if (!app || app.isUnreachable)
        return { outcome: Reinstall.NOT_CONNECTED, slackTeamId: app?.workspaceId };
      if (app.isRemovedInSlack) return { outcome: Reinstall.RECREATE_REQUIRED };
      const workspaceName = workspaceNamed(app.workspaceId)?.name;
      if (!app.needsUpdate) return { outcome: Reinstall.UP_TO_DATE, workspaceName };
      app.needsUpdate = false;
      tellRoster(owned);
      return { outcome: Reinstall.UPDATED, workspaceName };
    },

    uninstallOrvoBotSlackApp({ agentId, forgetIfUnreachable }, context) {
      if (isInBox(agentId, context)) return { outcome: Uninstall.UNSUPPORTED_HARNESS };
      const owned = managed(agentId, context);
      const { apps } = slackOf(owned.owner);
      const app = apps[owned.bot.id];
      if (app?.isUnreachable && !forgetIfUnreachable)
        return { outcome: Uninstall.NOT_CONNECTED, slackTeamId: app.workspaceId };
      delete apps[owned.bot.id];
      tellRoster(owned);
      return {
        outcome: Uninstall.REMOVED,
        ...(app?.isUnreachable && { forgotten: true, workspaceName: workspaceNamed(app.workspaceId)?.name }),
      };
    },
  });

  function pendingFacts(owned: OwnedBot) {
    const filedAtMs = slackOf(owned.owner).apps[owned.bot.id]?.requestFiledAtMs;
    return {
      oauthAuthorizeUrl: pages.requestUrl(owned),
      approvalRequestFiled: filedAtMs !== undefined,
      ...(filedAtMs !== undefined && { approvalRequestFiledAtMs: BigInt(filedAtMs) }),
    };
  }
}
