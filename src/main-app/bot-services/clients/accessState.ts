import type {
  AccessCandidates,
  AccessGroup,
  AccessPerson,
  AccessTeam,
  AgentAccess,
  SlackChannel,
  SlackSharing,
} from '../../../contracts/host/botAccess.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type {
  GetOrvoBotAgentAccessResponse,
  OrvoBotAccessBotTeamDirectory,
  OrvoBotAccessGroupDirectoryEntry,
  OrvoBotAccessPersonDirectoryEntry,
  OrvoBotAccessTeamDirectoryEntry,
  OrvoBotAgentSlackSharing,
  OrvoBotSlackChannel,
  UpdateOrvoBotAgentAccessResponse,
} from '../../../proto/duzaziru/v1/agent_access_pb.js';
import { entryOf, isDirectoryId, roleOf } from './accessPrincipals.ts';
import type { PhotoReference } from './agentFacts.ts';
import { BotProtocolError, requireField } from './botClient.ts';

export function readAccessState(
  procedure: string,
  reply: GetOrvoBotAgentAccessResponse | UpdateOrvoBotAgentAccessResponse,
  photoOf: PhotoReference,
): AgentAccess {
  const state = requireField(procedure, 'state', reply.state);
  const entries = state.principals.map((wire) => {
    const entry = entryOf(wire);
    if (entry) return entry;
    throw new BotProtocolError(
      `${procedure} returned an access entry this app cannot read; an update would drop it`,
    );
  });
  const groupIds = new Set(
    entries.flatMap(({ principal }) => (principal.kind === 'group' ? principal.groupId : [])),
  );
  const directory = reply.crossTierDirectory;
  const crossTier = {
    isEditable: state.callerMayEditCrossTeamRows,
    organization: directory
      ? {
          name: directory.organizationName,
          iconPhoto: photoOf(directory.organizationIconUrl),
          ...(directory.organizationTeamCount > 0 && { teamCount: directory.organizationTeamCount }),
        }
      : null,
    teams: teamsOf(directory?.teams ?? [], photoOf),
  };
  return {
    entries,
    teamRowOn: state.teamRowOn,
    groupsEnabled: state.groupsEnabled,
    expectedStateToken: state.expectedStateToken,
    availableRoles: state.availableRoles.flatMap((role) => roleOf(role) ?? []),
    creatorUserId: reply.creatorUserId > 0 ? reply.creatorUserId : null,
    viewerUserId: reply.viewerUserId > 0 ? reply.viewerUserId : null,
    deletedGroupIds: reply.deletedGroupIds.map(String).filter((id) => groupIds.has(id)),
    ...withoutAbsent({
      crossTier: state.crossTeamSharingEnabled ? crossTier : undefined,
      botTeam: botTeamOf(reply.botTeamDirectory, photoOf),
      personalBotPeople: unlessEmpty(peopleOf(reply.personalBotPeople, photoOf)),
      listedPeople: unlessEmpty(peopleOf(reply.listedPeople, photoOf)),
      listedGroups: unlessEmpty(reply.listedGroups.map(groupOf)),
      slackSharing: reply.slackSharing && slackSharingOf(reply.slackSharing),
    }),
  };
}

export function readAccessCandidates(
  reply: GetOrvoBotAgentAccessResponse,
  photoOf: PhotoReference,
): AccessCandidates {
  const { first = [], others = [] } = Object.groupBy(reply.candidatePeople, ({ inBotTeam }) =>
    inBotTeam && reply.candidatesBotTeamFirst ? 'first' : 'others',
  );
  return {
    people: peopleOf(others, photoOf),
    nextPeopleCursor: reply.nextPeopleCursor,
    groups: reply.candidateGroups.map(groupOf),
    teams: teamsOf(reply.candidateTeams, photoOf),
    ...(reply.candidatesBotTeamFirst && { botTeam: { people: peopleOf(first, photoOf) } }),
    ...withoutAbsent({ slackChannels: unlessEmpty(reply.candidateSlackChannels.map(channelOf)) }),
  };
}

export function slackSharingOf(wire: OrvoBotAgentSlackSharing): SlackSharing {
  const { enabled, slackTeamId, slackWorkspaceName, workspaceShared, workspaceReach } = wire;
  return {
    enabled,
    slackTeamId,
    slackWorkspaceName,
    workspaceShared,
    workspaceReach,
    channels: wire.channels.map(channelOf),
  };
}

function botTeamOf(directory: OrvoBotAccessBotTeamDirectory | undefined, photoOf: PhotoReference) {
  const [team] = teamsOf(directory?.team ? [directory.team] : [], photoOf);
  if (!directory || !team) return undefined;
  // The viewer may be from outside that team, so its email addresses are left out.
  const people = peopleOf(directory.people, photoOf).map((person) => ({ ...person, email: '' }));
  return { team, people, groups: directory.groups.map(groupOf) };
}

const peopleOf = (people: OrvoBotAccessPersonDirectoryEntry[], photoOf: PhotoReference): AccessPerson[] =>
  people
    .filter(({ userId }) => isDirectoryId(userId))
    .map(({ userId, name, email = '', avatarUrl }) => ({
      userId,
      name,
      email,
      avatarPhoto: photoOf(avatarUrl),
    }));

const teamsOf = (teams: OrvoBotAccessTeamDirectoryEntry[], photoOf: PhotoReference): AccessTeam[] =>
  teams
    .filter(({ teamId }) => isDirectoryId(teamId))
    .map(({ teamId, name, iconUrl }) => ({ teamId, name, iconPhoto: photoOf(iconUrl) }));

const groupOf = ({ groupId, name, memberCount }: OrvoBotAccessGroupDirectoryEntry): AccessGroup => ({
  id: String(groupId),
  name,
  memberCount,
});

const channelOf = ({ channelId, name, isPrivate, botIsMember }: OrvoBotSlackChannel): SlackChannel => ({
  channelId,
  name,
  isPrivate,
  botIsMember,
});

const unlessEmpty = <Item>(items: Item[]) => (items.length > 0 ? items : undefined);
