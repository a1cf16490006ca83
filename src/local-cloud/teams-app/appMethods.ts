import type { HandlerContext } from '@connectrpc/connect';
import { backendHeaders } from '../../contracts/host/backendWire.ts';
import { parseTeamId } from '../../foundation/model/accounts/teamId.ts';
import {
  OrvoBotTeamsBotStatusReason as Reason,
  OrvoBotTeamsInstallState as State,
  OrvoBotTeamsTeamReadiness as Readiness,
  TeamsAppMethods,
} from '../../proto/duzaziru/v1/teams_app_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { wordedRefusal } from '../backend/wordedRefusal.ts';
import type { CloudParts } from '../parts.ts';
import { requireBotFor } from '../sharing/botAccess.ts';
import { isDraft, reachOf } from '../sharing/grants.ts';
import { APP_STATES } from './connections.ts';
import { appOf, isEnabledFor, organizationNamed, type TeamsApp, teamsRecordOf } from './organizations.ts';
import type { TeamsPages } from './teamsPages.ts';

const MAKING_MS = 4000;
const POLL_MS = 2000;

/** The backend's side of a Bot's app in Microsoft Teams, and of the users' own links. */
export function appMethods({ clock }: Pick<CloudParts, 'clock'>, pages: TeamsPages) {
  const isInBox = (agentId: string, context: HandlerContext) =>
    callerOf(context).bots.require(agentId).runsOn === 'box';

  const aboutOf = (agentId: string, context: HandlerContext, need: 'use' | 'manage') => {
    const user = callerOf(context);
    const { owner, bot } = requireBotFor(user, agentId, need);
    const app = appOf({ owner, bot });
    if (app?.status === 'being-made' && clock.now() >= app.readyAtMs) {
      app.status = 'installed';
      owner.bots.edit(bot.id, {});
    }
    const canManage = user === owner || reachOf(user, owner, bot)?.canManage === true;
    return { owner, bot, user, canManage, app, record: teamsRecordOf(owner) };
  };
  type About = ReturnType<typeof aboutOf>;

  /** Only those who manage the Bot are told whose accounts connect it. */
  const connectionsOf = ({ record, user, canManage }: About) =>
    (canManage ? record.connections : []).map(({ organizationId, userId, email, atMs = 0 }) => ({
      tenantId: organizationId,
      tenantDisplayName: organizationNamed(organizationId)?.name,
      managerAuthUpdatedAtMs: BigInt(atMs),
      ownerConsent: userId === user.identity.userId,
      accountEmail: email,
    }));
  /** Users link themselves for the team that the call names. */
  const mayLink = (context: HandlerContext) =>
    isEnabledFor(callerOf(context), parseTeamId(context.requestHeader.get(backendHeaders.teamId) ?? ''));
  /** Only an admin of the team gets the page; the owner of its Bot counts as one. */
  const heldBack = (about: About) =>
    isEnabledFor(about.owner, about.bot.team?.id)
      ? {}
      : {
          teamEnablement: about.user === about.owner ? { adminPagePath: pages.enablePath(about) } : {},
          teamReadiness: Readiness.AWAITING_ADMIN,
        };

  return backendMethods('OrvoBotService', TeamsAppMethods, {
    getOrvoBotTeamsInstallState({ agentId, consentNonce }, context) {
      if (isInBox(agentId, context)) return { state: State.UNSUPPORTED_HARNESS };
      const about = aboutOf(agentId, context, 'use');
      const { app, record, bot } = about;
      const tenants = connectionsOf(about);
      const account = tenants.findLast(({ ownerConsent }) => ownerConsent);
      const facts = {
        tenants,
        teamReadiness: bot.team ? Readiness.READY : Readiness.NOT_REQUIRED,
        ...heldBack(about),
        ...(account && { connectedAccount: { tenantId: account.tenantId, username: account.accountEmail } }),
        consentResult: pages.refusalOf(consentNonce),
      };
      if (!app) {
        if (isDraft(bot)) return { ...facts, state: State.NOT_PUBLISHED };
        const rejectionNote = record.rejections[bot.id];
        if (rejectionNote !== undefined) return { ...facts, state: State.APP_CREATED, rejectionNote };
        return { ...facts, state: tenants.length > 0 ? State.CONNECTED : State.NOT_CONNECTED };
      }
      return { ...facts, ...appFacts(about, app) };
    },

    startOrvoBotTeamsConnect({ agentId }, context) {
      const about = aboutOf(agentId, context, 'manage');
      return { ...pages.startConsent(about), adminConsentUrl: pages.everybodyUrl(about) };
    },

    installOrvoBotTeamsApp({ agentId, tenantId }, context) {
      if (isInBox(agentId, context)) return { state: State.UNSUPPORTED_HARNESS };
      const about = aboutOf(agentId, context, 'manage');
      const { record, owner, bot } = about;
      if (isDraft(bot)) return { state: State.NOT_PUBLISHED };
      if (!isEnabledFor(owner, bot.team?.id)) return { state: State.NOT_CONNECTED };
      const tenants = connectionsOf(about);
      const wanted = tenantId ?? (tenants.length === 1 ? tenants[0]?.tenantId : undefined);
      if (wanted === undefined && tenants.length > 0) return { state: State.CONNECTED, tenants };
      const organization = organizationNamed(wanted);
      if (!organization || !tenants.some((tenant) => tenant.tenantId === wanted))
        return { state: State.NOT_CONNECTED };
      const current = about.app;
      if (current?.organizationId === organization.id && current.status !== 'removed-there')
        return { state: APP_STATES[current.status] };
      delete record.rejections[bot.id];
      const status = organization.asksItsAdmin ? 'pending' : 'being-made';
      record.apps[bot.id] = {
        organizationId: organization.id,
        status,
        readyAtMs: clock.now() + MAKING_MS,
        filedAtMs: clock.now(),
        teams: [],
      };
      owner.bots.edit(bot.id, {});
      return { state: APP_STATES[status] };
    },

    reinstallOrvoBotTeamsApp({ agentId }, context) {
      const { app, owner, bot } = aboutOf(agentId, context, 'manage');
      if (!app) return { state: State.NOT_CONNECTED };
      const state = APP_STATES[app.status];
      if (!app.needsUpdate) return { state, failureReason: 'same_definition' };
      if (organizationNamed(app.organizationId)?.asksItsAdmin) {
        app.isUpdateInReview = true;
        return { state, failureReason: 'awaiting_review' };
      }
      app.needsUpdate = false;
      owner.bots.edit(bot.id, {});
      return { state };
    },

    uninstallOrvoBotTeamsApp({ agentId }, context) {
      const { app, record, owner, bot } = aboutOf(agentId, context, 'manage');
      delete record.apps[bot.id];
      owner.bots.edit(bot.id, {});
      return {
        state: State.REMOVED,
        catalogRemovalPendingAdmin: organizationNamed(app?.organizationId)?.asksItsAdmin === true,
      };
    },

    disconnectOrvoBotTeamsAccount({ agentId, tenantId }, context) {
      const { record, user } = aboutOf(agentId, context, 'manage');
      const isMeant = ({ organizationId, userId }: (typeof record.connections)[number]) =>
        organizationId === tenantId && userId === user.identity.userId;
      const revoked = record.connections.some(isMeant);
      record.connections = record.connections.filter((connection) => !isMeant(connection));
      return {
        revoked,
        state: State.NOT_CONNECTED,
        stillInstalledAgentIds: Object.entries(record.apps)
          .filter(([, app]) => app.organizationId === tenantId)
          .map(([id]) => id),
      };
    },

    getMicrosoftTeamsAccountLinkStatus(_, context) {
      const user = callerOf(context);
      return {
        links: Object.entries(teamsRecordOf(user).linkedAtMs).map(([tenantId, linkedAtMs]) => ({
          tenantId,
          aadObjectId: `user-${user.identity.userId}`,
          linkedAtMs: BigInt(linkedAtMs),
        })),
        ...(!mayLink(context) && { teamEnablement: {} }),
      };
    },

    startMicrosoftTeamsAccountLink(_, context) {
      if (!mayLink(context)) throw wordedRefusal('Microsoft Teams isn’t enabled for your team.');
      return { authorizationUrl: pages.linkUrl(callerOf(context)) };
    },

    unlinkMicrosoftTeamsAccount({ tenantId }, context) {
      const { linkedAtMs } = teamsRecordOf(callerOf(context));
      const unlinked = tenantId in linkedAtMs;
      delete linkedAtMs[tenantId];
      return { unlinked };
    },
  });

  function appFacts(about: About, app: TeamsApp) {
    const isAnswering = app.status === 'installed' && !app.isHeldByPolicy;
    return {
      state: APP_STATES[app.status],
      tenantId: app.organizationId,
      tenantDisplayName: organizationNamed(app.organizationId)?.name,
      catalogAppId: `app-of-${about.bot.id}`,
      installedTeams: app.teams.map(({ id, name, addedAtMs }) => ({
        teamId: id,
        displayName: name,
        rscGranted: addedAtMs > 0,
        installedAtMs: BigInt(addedAtMs),
      })),
      ...(app.status === 'pending' && { approvalRequestFiledAtMs: BigInt(app.filedAtMs) }),
      terminal: app.status === 'removed-there',
      pollAfterMs: POLL_MS,
      ...(about.canManage && { teamsAdminCenterUrl: pages.adminUrl(about) }),
      ...(app.status === 'installed' && {
        botStatus: {
          connected: isAnswering,
          reason: isAnswering ? Reason.UNSPECIFIED : Reason.ADMIN_POLICY,
          teamsAppUrl: pages.appUrl(about),
          readyToAdd: app.teams.length === 0,
        },
        definitionUpdateNeeded: app.needsUpdate === true,
        definitionUpdateInReview: app.isUpdateInReview === true,
      }),
    };
  }
}
