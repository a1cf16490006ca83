import type { HandlerContext } from '@connectrpc/connect';
import {
  AgentAccessMethods,
  type OrvoBotAccessPrincipal,
  OrvoBotAccessRole as Role,
  OrvoBotAgentLinkAccess as LinkAccess,
} from '../../proto/duzaziru/v1/agent_access_pb.js';
import { AgentsMethods } from '../../proto/duzaziru/v1/agents_pb.js';
import { MeetingsMethods } from '../../proto/duzaziru/v1/meetings_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { wordedRefusal } from '../backend/wordedRefusal.ts';
import { photoUrlOf } from '../invites/photos.ts';
import { meetingsOf } from '../meetings/meetings.ts';
import type { CloudParts } from '../parts.ts';
import { Refused } from '../world/refused.ts';
import { type CloudTeam, membersOf, nameOf } from '../world/teams.ts';
import { requireBotFor } from './botAccess.ts';
import {
  changeGrant,
  type Grant,
  groupOf,
  isInTeam,
  otherTeamsOf,
  type OwnedBot,
  setGrants,
  sharingOf,
  sharingRefusal,
  teamOf,
  userOf,
} from './grants.ts';

const PEOPLE_PER_PAGE = 25;

export function accessMethods({
  accounts,
  clock,
  habits,
}: Pick<CloudParts, 'accounts' | 'clock' | 'habits'>) {
  const managed = (agentId: string, context: HandlerContext) =>
    requireBotFor(callerOf(context), agentId, 'manage');
  const requireSharingOn = () => {
    if (habits.sharing?.isDisabled) throw sharingRefusal('sharing-disabled');
  };

  return [
    backendMethods('OrvoBotService', AgentAccessMethods, {
      getOrvoBotAgentAccess({ agentId, query, peopleCursor, showsBotTeamFirst }, context) {
        const viewer = callerOf(context);
        const shared = requireBotFor(viewer, agentId, query === undefined ? 'use' : 'manage');
        const mayBrowse = query !== undefined && isInTeam(viewer, shared.bot.team?.id);
        const found = (mayBrowse ? teammatesOf(shared, context) : []).filter(({ name, email }) =>
          `${name} ${email}`.toLowerCase().includes(query?.toLowerCase() ?? ''),
        );
        const end = Number(peopleCursor) + PEOPLE_PER_PAGE;
        return {
          ...accessOf(shared, context),
          candidatePeople: found.slice(Number(peopleCursor), end),
          nextPeopleCursor: end < found.length ? String(end) : '',
          candidatesBotTeamFirst: showsBotTeamFirst,
        };
      },
      updateOrvoBotAgentAccess({ agentId, update }, context) {
        const shared = managed(agentId, context);
        const sharing = sharingOf(shared.owner, shared.bot);
        const { accessWrites } = habits.sharing ?? {};
        requireSharingOn();
        if (accessWrites === 'refused') throw wordedRefusal('This Bot’s access is locked for a review.');
        if (accessWrites === 'unsettled') throw sharingRefusal('unsettled');
        if (accessWrites === 'changed') sharing.version += 1;
        if (update?.expectedStateToken !== String(sharing.version)) throw sharingRefusal('stale-token');
        const ownerId = shared.owner.identity.userId;
        const others = update.principals.filter(
          ({ principal }) => principal.case !== 'userId' || principal.value !== ownerId,
        );
        setGrants(
          shared.owner,
          shared.bot,
          others.map((wanted) => grantOf(wanted, shared)),
        );
        if (accessWrites === 'unsettled-but-landed') throw sharingRefusal('unsettled');
        return accessOf(shared, context);
      },
      removeOrvoBotAgentAccessPrincipal({ agentId, principal }, context) {
        const userId = Number(principal?.id);
        const isLeaving = userId === callerOf(context).identity.userId;
        const { owner, bot } = requireBotFor(callerOf(context), agentId, isLeaving ? 'use' : 'manage');
        changeGrant(owner, bot, userId);
        return {};
      },
      updateOrvoBotAgentSlackSharing({ agentId }, context) {
        managed(agentId, context);
        throw sharingRefusal('sharing-disabled');
      },
      getOrvoBotAgentLinkAccess({ agentId }, context) {
        if (callerOf(context).bots.find(agentId)) return { access: LinkAccess.ALLOWED };
        const exists = accounts.all().some(({ bots }) => bots.find(agentId));
        return { access: exists ? LinkAccess.NO_ACCESS : LinkAccess.NOT_FOUND };
      },
    }),
    backendMethods('OrvoBotService', AgentsMethods, {
      listOrvoBotAgentManagers({ agentId }, context) {
        const { owner, bot } = requireBotFor(callerOf(context), agentId, 'use');
        const { grants } = sharingOf(owner, bot);
        const managers = grants.flatMap(({ to, isManager }) =>
          isManager && typeof to === 'number' ? to : [],
        );
        return { managerUserIds: [owner.identity.userId, ...managers] };
      },
      addOrvoBotAgentManager({ agentId, userId }, context) {
        const shared = managed(agentId, context);
        requireSharingOn();
        changeGrant(shared.owner, shared.bot, userId, { ...grantTo(userId, shared), isManager: true });
        return {};
      },
      removeOrvoBotAgentManager({ agentId, userId }, context) {
        const { owner, bot } = managed(agentId, context);
        const held = sharingOf(owner, bot).grants.find(({ to }) => to === userId);
        if (held) changeGrant(owner, bot, userId, { ...held, isManager: false });
        return {};
      },
    }),
    backendMethods('OrvoBotService', MeetingsMethods, {
      hasOrvoBotAgentPastMeetings({ agentId }, context) {
        managed(agentId, context);
        const hasBeenToOne = () =>
          meetingsOf(callerOf(context), agentId, clock)
            .list()
            .some(({ endedAtMs }) => endedAtMs !== undefined);
        return { hasPastMeetings: habits.sharing?.hasPastMeetings ?? hasBeenToOne() };
      },
    }),
  ];
}

function accessOf(shared: OwnedBot, context: HandlerContext) {
  const viewer = callerOf(context);
  const { owner, bot } = shared;
  const { grants, version } = sharingOf(owner, bot);
  const teammates = teammatesOf(shared, context);
  const listed = [owner.identity.userId, ...grants.flatMap(({ to }) => (typeof to === 'number' ? to : []))];
  const people = listed.flatMap((userId) => {
    const user = userOf(owner, userId);
    if (user) return { userId, name: nameOf(user), email: user.identity.email };
    return teammates.find((person) => person.userId === userId) ?? [];
  });
  const team = teamOf(shared);
  return {
    state: {
      // The owner is always listed too, whatever callers write.
      principals: [{ to: owner.identity.userId, isManager: true }, ...grants].map(principalOf),
      teamRowOn: grants.some(({ to }) => to === 'team'),
      teamRowOffAllowed: true,
      groupsEnabled: Boolean(team?.groups?.length),
      crossTeamSharingEnabled: team?.organization !== undefined,
      callerMayEditCrossTeamRows: true,
      availableRoles: [Role.USER, Role.MANAGER],
      expectedStateToken: String(version),
    },
    creatorUserId: owner.identity.userId,
    viewerUserId: viewer.identity.userId,
    ...(bot.team ? { listedPeople: people } : { personalBotPeople: people }),
    listedGroups: grants.flatMap(({ to }) => groupOf(to, shared) ?? []).map(groupEntryOf),
    ...(team?.organization && {
      crossTierDirectory: {
        organizationName: team.organization.name,
        organizationTeamCount: team.organization.teams.length,
        teams: otherTeamsOf(shared).map(({ id: teamId, name }) => ({ teamId, name })),
      },
    }),
    // Only members of the team can list its people.
    ...(team && {
      botTeamDirectory: {
        team: { teamId: team.id, name: team.name },
        people: isInTeam(viewer, team.id) ? teammates : [],
        groups: (team.groups ?? []).map(groupEntryOf),
      },
    }),
    slackSharing: { enabled: false },
  };
}

const groupEntryOf = ({ id, name, userIds }: NonNullable<CloudTeam['groups']>[number]) => ({
  groupId: BigInt(id),
  name,
  memberCount: userIds.length,
});

function teammatesOf(shared: OwnedBot, context?: HandlerContext) {
  const team = teamOf(shared);
  return (team ? membersOf(shared.owner, team) : [])
    .filter(({ isViewer }) => !isViewer)
    .map(({ userId, displayName: name, email }) => ({
      userId,
      name,
      email,
      inBotTeam: true,
      ...(context && { avatarUrl: photoUrlOf(userId, context) }),
    }));
}

const principalOf = ({ to, isManager, invitedAsEmail }: Grant) => ({
  principal: granteeOf(to),
  role: isManager ? Role.MANAGER : Role.USER,
  invitedAsEmail,
});

function granteeOf(to: Grant['to']) {
  if (to === 'team' || to === 'organization') return { case: to, value: {} } as const;
  if (typeof to === 'number') return { case: 'userId', value: to } as const;
  if (to.startsWith('team:'))
    return { case: 'otherTeamId', value: Number(to.slice('team:'.length)) } as const;
  return { case: 'groupId', value: BigInt(to.slice('group:'.length)) } as const;
}

function grantOf({ principal, role }: OrvoBotAccessPrincipal, shared: OwnedBot): Grant {
  const isManager = role === Role.MANAGER;
  if (principal.case === 'team') return { to: 'team', isManager };
  if (principal.case === 'userId') return { ...grantTo(principal.value, shared), isManager };
  const group = principal.case === 'groupId' && groupOf(`group:${Number(principal.value)}`, shared);
  if (group) return { to: `group:${group.id}`, isManager };
  if (principal.case === 'organization' && teamOf(shared)?.organization)
    return { to: 'organization', isManager };
  if (principal.case === 'otherTeamId' && otherTeamsOf(shared).some(({ id }) => id === principal.value))
    return { to: `team:${principal.value}`, isManager };
  throw wordedRefusal('This Bot can’t be shared outside its organization.');
}

/** The grant that a person has, or a new one for a teammate. Anybody else gets in by an invite only. */
function grantTo(userId: number, shared: OwnedBot): Grant {
  const held = sharingOf(shared.owner, shared.bot).grants.find(({ to }) => to === userId);
  if (held) return held;
  if (teammatesOf(shared).some((person) => person.userId === userId)) return { to: userId, isManager: false };
  throw new Refused('not-found', `The Bot’s team has no user ${userId}.`);
}
