import {
  type BotShareDetails,
  type GrantableRole,
  principalKeyOf,
  principalOfMember,
  type ShareCandidates,
  type ShareGroup,
  type ShareMember,
  type ShareOrganization,
  type SharePerson,
  type SharePrincipal,
  type ShareTeam,
} from '../../../client/sharing/vocabulary.ts';

/** Somebody who can be given access. With a role, it is a member of the list. */
export type PickerItem =
  | { kind: 'person'; person: SharePerson }
  | ({ kind: 'group' } & ShareGroup)
  | ({ kind: 'other-team' } & ShareTeam)
  | { kind: 'organization'; organization: ShareOrganization };

export interface PeoplePaging {
  status: 'loading' | 'failed' | 'has-more';
  loadMore(): void;
}

export interface PickerCandidates extends ShareCandidates {
  /** Id of the viewer among the people of the Bot's team. */
  selfUserId?: number | null;
  /** Set while the server has more people to give. */
  peopleState?: PeoplePaging | undefined;
}

export const memberOf = (item: PickerItem, role: GrantableRole): ShareMember =>
  item.kind === 'organization' ? { ...item, role, roles: [] } : { ...item, role };

export const principalOfItem = (item: PickerItem): SharePrincipal =>
  principalOfMember(memberOf(item, 'collaborator'));

export const keyOfItem = (item: PickerItem): string => principalKeyOf(principalOfItem(item));

/** Empty when it has none. */
export function nameOfItem(item: PickerItem): string {
  if (item.kind === 'person') return item.person.name.trim() || item.person.email;
  return (item.kind === 'organization' ? item.organization.name : item.name) ?? '';
}

/** Leaves out those who have access already. */
export function availableCandidatesOf(
  candidates: PickerCandidates,
  { members, owner, viewer }: Pick<BotShareDetails, 'members' | 'owner' | 'viewer'>,
): PickerCandidates {
  const listed = new Set(members.map(keyOfItem));
  const isNew = (principal: SharePrincipal) => !listed.has(principalKeyOf(principal));
  const isOffered = ({ userId }: SharePerson) => userId !== owner.userId && isNew({ kind: 'person', userId });
  const { people, botTeam, groups, teams, organization } = candidates;
  return {
    ...candidates,
    people: people.filter((person) => isOffered(person) && person.userId !== viewer.userId),
    ...(botTeam && { botTeam: { people: botTeam.people.filter(isOffered) } }),
    groups: groups.filter(({ id }) => isNew({ kind: 'group', groupId: id })),
    teams: teams.filter(({ teamId }) => isNew({ kind: 'other-team', teamId })),
    organization: isNew({ kind: 'organization' }) ? organization : null,
  };
}
