import type { AccessPerson, AgentAccess } from '../../../../contracts/host/botAccess.ts';
import type { BotShareDetails, SharePerson } from '../../../client/sharing/vocabulary.ts';
import { useTeamGroupList } from '../../../client/team/useTeamMemberList.ts';
import { availableCandidatesOf, type PickerCandidates } from './candidates.ts';
import { useAccessSearch } from './useAccessSearch.ts';

/** A Bot whose access list lies on the server, where it can be searched. */
export interface SearchedBot {
  serverId: string;
  teamId: number | null;
  access: AgentAccess;
}

const personOf = ({ avatarPhoto, ...person }: AccessPerson): SharePerson => ({
  ...person,
  avatarSrc: avatarPhoto,
});

const distinct = <Item>(items: readonly Item[], idOf: (item: Item) => number | string) => [
  ...new Map(items.map((item) => [idOf(item), item])).values(),
];

/** The candidates for access: those in the details, the groups of the Bot's team, and those that the server finds. */
export function useShareCandidates(
  details: BotShareDetails,
  bot: SearchedBot | null,
  query: string,
): PickerCandidates {
  const { pages, paging } = useAccessSearch(bot?.serverId ?? null, query.trim());
  const takesGroups = bot?.access.groupsEnabled === true;
  const teamGroups = useTeamGroupList(takesGroups ? bot.teamId : null) ?? [];
  const known = details.candidates;

  const teammates = distinct(
    [
      ...(known.botTeam?.people ?? []),
      ...pages.flatMap(({ botTeam }) => botTeam?.people.map(personOf) ?? []),
    ],
    ({ userId }) => userId,
  );
  const people = distinct(
    [...known.people, ...pages.flatMap((page) => page.people.map(personOf))],
    ({ userId }) => userId,
  ).filter(({ userId }) => !teammates.some((teammate) => teammate.userId === userId));
  const foundGroups = takesGroups ? pages.flatMap(({ groups }) => groups) : [];
  const foundTeams = (bot?.access.crossTier?.isEditable ? pages : []).flatMap(({ teams }) =>
    teams.map(({ teamId, name, iconPhoto }) => ({ teamId, name, iconSrc: iconPhoto })),
  );
  return availableCandidatesOf(
    {
      people,
      ...(teammates.length > 0 && { botTeam: { people: teammates } }),
      groups: distinct([...known.groups, ...teamGroups, ...foundGroups], ({ id }) => id),
      teams: distinct([...known.teams, ...foundTeams], ({ teamId }) => teamId),
      organization: known.organization,
      selfUserId: details.viewer.userId,
      peopleState: paging,
    },
    details,
  );
}
