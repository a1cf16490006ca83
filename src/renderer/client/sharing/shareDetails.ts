import type { AccessEntry, AccessPerson, AgentAccess } from '../../../contracts/host/botAccess.ts';
import { rosterPhotoUrl } from '../../../contracts/host/rosterPhotoUrl.ts';
import type { TeamMember } from '../../../contracts/host/teams.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { grantsOf, shareRoleOf, TEAM_KEY } from './accessEntries.ts';
import { text } from './messages.ts';
import { slackShareViewOf } from './slackSharing.ts';
import {
  type BotShareDetails,
  DEFAULT_SHARE_ROLE,
  type GeneralAccess,
  type GrantableRole,
  type ShareAudience,
  type ShareCandidates,
  type ShareEveryone,
  type ShareMember,
  type ShareOrganization,
  type ShareParty,
  type SharePerson,
  type ShareReach,
} from './vocabulary.ts';

/** What is known of a Bot's sharing without its access list. */
export interface ShareSetting {
  audience: ShareAudience;
  viewer: ShareParty;
  /** Null when that is the viewer. */
  owner: ShareParty | null;
  everyone: ShareEveryone;
  canShare: boolean;
  teammates: readonly SharePerson[];
}

const NO_CANDIDATES: ShareCandidates = { people: [], groups: [], organization: null, teams: [] };
const INVITED: GeneralAccess = { kind: 'invited' };

const sharePersonOf = ({ userId, name, email, avatarPhoto }: AccessPerson): SharePerson => ({
  userId,
  name,
  email,
  avatarSrc: avatarPhoto,
});

export const teammateOf = ({ userId, displayName, email, avatarPhoto }: TeamMember): SharePerson => ({
  userId,
  name: displayName,
  email,
  avatarSrc: avatarPhoto ? rosterPhotoUrl(avatarPhoto) : null,
});

function shareReachOf(facts: {
  audience: ShareAudience;
  generalAccess: GeneralAccess;
  members: readonly ShareMember[];
  teamName: string | null;
  isViewerOwner: boolean;
  viewerUserId: number | null;
}): ShareReach {
  const { members, teamName } = facts;
  if (facts.audience === 'private') return { kind: 'private' };
  const row = members.find((member) => member.kind === 'organization');
  if (row) return { kind: 'organization', organizationName: row.organization.name };
  if (facts.generalAccess.kind === 'everyone')
    return { kind: members.some(({ kind }) => kind === 'other-team') ? 'teams' : 'team', teamName };
  const others = members.filter(
    (member) => member.kind !== 'person' || member.person.userId !== facts.viewerUserId,
  );
  // The owner is on no list.
  return { kind: 'people', othersCount: others.length + (facts.isViewerOwner ? 0 : 1) };
}

export function detailsFromVisibility(setting: ShareSetting): BotShareDetails {
  const { audience, viewer, owner, everyone, canShare } = setting;
  const generalAccess: GeneralAccess =
    audience === 'shared' ? { kind: 'everyone', role: DEFAULT_SHARE_ROLE } : INVITED;
  const othersRole = canShare ? 'manager' : audience === 'shared' ? DEFAULT_SHARE_ROLE : 'viewer';
  const { teamName } = everyone;
  return {
    owner: owner ?? viewer,
    viewer,
    viewerRole: owner ? othersRole : 'owner',
    members: [],
    generalAccess,
    everyone,
    canShare,
    canInvite: false,
    hasAccessList: false,
    roles: [DEFAULT_SHARE_ROLE],
    candidates: NO_CANDIDATES,
    organization: null,
    reach: shareReachOf({
      audience,
      generalAccess,
      members: [],
      teamName,
      isViewerOwner: !owner,
      viewerUserId: null,
    }),
    isIntroShown: false,
    slack: null,
  };
}

export const organizationOf = ({ crossTier }: Pick<AgentAccess, 'crossTier'>): ShareOrganization | null =>
  crossTier?.organization
    ? { name: crossTier.organization.name, iconSrc: crossTier.organization.iconPhoto }
    : null;

/** What the viewer may share their team's Bots with, as the access list of one of them tells. */
export const offeredOrganizationOf = (access: AgentAccess | undefined): ShareOrganization | null =>
  access?.crossTier?.isEditable ? organizationOf(access) : null;

interface FirstShareOffer {
  hasAccessList: boolean;
  roles: readonly GrantableRole[];
  organization: ShareOrganization | null;
  isIntroDismissed: boolean;
}

export function detailsForPrivateBot(setting: ShareSetting, offer: FirstShareOffer): BotShareDetails {
  const { organization } = offer;
  return {
    ...detailsFromVisibility({ ...setting, audience: 'private', owner: null, canShare: true }),
    canInvite: offer.hasAccessList,
    hasAccessList: offer.hasAccessList,
    roles: offer.roles,
    candidates: {
      ...NO_CANDIDATES,
      people: othersThan([setting.viewer.userId], setting.teammates),
      organization,
    },
    organization,
    isIntroShown: !offer.isIntroDismissed,
  };
}

export function detailsFromAccess(setting: ShareSetting, access: AgentAccess, texts: Texts): BotShareDetails {
  const { audience, canShare } = setting;
  const { crossTier, botTeam, creatorUserId, viewerUserId } = access;
  const roles = access.availableRoles.map(shareRoleOf);
  const organization = organizationOf(access);
  const listed = [access.listedPeople, access.personalBotPeople, botTeam?.people].flatMap(
    (some = []) => some,
  );
  const people = [...listed.map(sharePersonOf), ...setting.teammates];
  const personOf = (userId: number | null) => people.find((person) => person.userId === userId);

  const grants = grantsOf({ ...access, teamRowOn: access.teamRowOn && audience === 'shared' });
  const teamRow = grants.get(TEAM_KEY);
  const generalAccess: GeneralAccess = teamRow
    ? { kind: 'everyone', role: shareRoleOf(teamRow.role) }
    : INVITED;
  const members = access.entries
    .filter(({ principal }) => principal.kind !== 'user' || principal.userId !== creatorUserId)
    // Like the team's row, the organization's counts as off until the Bot is published: adding somebody drops both.
    .filter(({ principal }) => principal.kind !== 'organization' || audience === 'shared')
    .flatMap((entry) => memberOf(entry, { access, texts, personOf, organization, roles }) ?? []);

  const everyone = botTeam
    ? { teamName: botTeam.team.name, label: botTeam.team.name, iconSrc: botTeam.team.iconPhoto }
    : setting.everyone;
  const viewer = personOf(viewerUserId) ?? { ...setting.viewer, userId: viewerUserId };
  const isViewerOwner = setting.owner === null;
  const mayCrossTeams = canShare && crossTier?.isEditable === true;
  return {
    owner: setting.owner ? (personOf(creatorUserId) ?? { ...setting.owner, userId: creatorUserId }) : viewer,
    viewer,
    viewerRole: isViewerOwner ? 'owner' : canShare ? 'manager' : DEFAULT_SHARE_ROLE,
    members,
    generalAccess,
    everyone,
    canShare,
    canInvite: canShare,
    hasAccessList: true,
    roles,
    candidates: {
      people: othersThan([creatorUserId, viewerUserId], setting.teammates),
      groups: access.groupsEnabled ? (botTeam?.groups ?? []) : [],
      organization: mayCrossTeams ? organization : null,
      teams: mayCrossTeams
        ? crossTier.teams.map(({ teamId, name, iconPhoto }) => ({ teamId, name, iconSrc: iconPhoto }))
        : [],
      ...(botTeam && {
        botTeam: { people: othersThan([creatorUserId, viewerUserId], botTeam.people.map(sharePersonOf)) },
      }),
    },
    organization,
    reach: shareReachOf({
      audience,
      generalAccess,
      members,
      teamName: everyone.teamName,
      isViewerOwner,
      viewerUserId,
    }),
    isIntroShown: false,
    slack: slackShareViewOf(access.slackSharing, { isEditable: canShare, locale: texts.locale }),
  };
}

const othersThan = (userIds: readonly (number | null)[], people: readonly SharePerson[]) =>
  people.filter(({ userId }) => !userIds.includes(userId));

interface Directory {
  access: AgentAccess;
  texts: Texts;
  personOf(userId: number): SharePerson | undefined;
  organization: ShareOrganization | null;
  roles: readonly GrantableRole[];
}

/** A grant whose holder no directory names is still shown, so that it can be removed. */
function memberOf(entry: AccessEntry, directory: Directory): ShareMember | null {
  const { principal, invitedAsEmail: email = '' } = entry;
  const { access, texts } = directory;
  const role = shareRoleOf(entry.role);
  switch (principal.kind) {
    case 'team':
      return null;
    case 'user': {
      const { userId } = principal;
      const unknown = { userId, name: email || texts.say(text.unnamedPerson), email, avatarSrc: null };
      return { kind: 'person', role, person: directory.personOf(userId) ?? unknown };
    }
    case 'group': {
      const id = principal.groupId;
      const group = [...(access.listedGroups ?? []), ...(access.botTeam?.groups ?? [])].find(
        (one) => one.id === id,
      );
      const name = texts.say(access.deletedGroupIds.includes(id) ? text.deletedGroup : text.unnamedGroup);
      return { kind: 'group', role, ...(group ?? { id, name }) };
    }
    case 'other_team': {
      const { teamId } = principal;
      const team = access.crossTier?.teams.find((one) => one.teamId === teamId);
      const name = team?.name ?? texts.say(text.unnamedTeam);
      return { kind: 'other-team', role, teamId, name, iconSrc: team?.iconPhoto ?? null };
    }
    case 'organization':
      return {
        kind: 'organization',
        role,
        organization: directory.organization ?? { name: null, iconSrc: null },
        roles: access.crossTier?.isEditable ? directory.roles : [],
      };
  }
}
