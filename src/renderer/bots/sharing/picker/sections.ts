import { foldText, searchWords } from '../../../../foundation/searchWords.ts';
import type { SharePerson } from '../../../client/sharing/vocabulary.ts';
import { peopleSearch } from '../../../platform/search/people.ts';
import { nameOfItem, type PeoplePaging, type PickerCandidates, type PickerItem } from './candidates.ts';

export interface PickerSection {
  value: 'bot-team-people' | 'people' | 'groups' | 'teams' | 'organization';
  items: readonly PickerItem[];
  size: number;
  /** The viewer counts, but can't be picked. */
  self?: SharePerson;
  server?: PeoplePaging;
}

const sectionOf = (value: PickerSection['value'], items: PickerItem[]): PickerSection => ({
  value,
  items,
  size: items.length,
});
const personItem = (person: SharePerson): PickerItem => ({ kind: 'person', person });
const groupItems = ({ groups }: PickerCandidates) =>
  groups.map((group): PickerItem => ({ kind: 'group', ...group }));
const teamItems = ({ teams }: PickerCandidates) =>
  teams.filter(({ name }) => name).map((team): PickerItem => ({ kind: 'other-team', ...team }));

/** What is offered before anything is typed. */
export function pickerSectionsOf(candidates: PickerCandidates, isBotTeamFirst: boolean): PickerSection[] {
  const { botTeam, selfUserId, peopleState } = candidates;
  const peopleOf = (value: PickerSection['value'], all: readonly SharePerson[]): PickerSection => {
    const self = all.find(({ userId }) => userId === selfUserId);
    const items = all.filter((person) => person !== self).map(personItem);
    return { value, items, size: all.length, ...(self && { self }) };
  };
  const people = peopleOf('people', candidates.people);
  const everybody = botTeam ? [peopleOf('bot-team-people', botTeam.people), people] : [people];
  const groups = sectionOf('groups', groupItems(candidates));
  const teams = sectionOf('teams', teamItems(candidates));

  const paged = everybody.findLast(({ items }) => items.length > 0) ?? people;
  if (peopleState) paged.server = peopleState;
  const ordered = botTeam && isBotTeamFirst ? [teams, groups, ...everybody] : [...everybody, groups, teams];
  return ordered.filter(({ items, server }) => items.length > 0 || server);
}

/** Tells whether all that was typed is in an item's own name. */
function nameTestOf(query: string, locale: string) {
  const words = searchWords(query, locale);
  return (item: PickerItem) => words.every((word) => foldText(nameOfItem(item), locale).includes(word));
}

export function pickerSearchSectionsOf(
  candidates: PickerCandidates,
  query: string,
  locale: string,
): PickerSection[] {
  const matching = (items: PickerItem[]) => items.filter(nameTestOf(query, locale));
  const { organization: whole, botTeam, selfUserId } = candidates;
  const everybody = [...(botTeam?.people ?? []), ...candidates.people].filter(
    ({ userId }) => userId !== selfUserId,
  );

  const found = peopleSearch(everybody, query, locale, (person) => person);
  const people = sectionOf('people', found.map(personItem));
  const groups = sectionOf('groups', matching(groupItems(candidates)));
  const teams = sectionOf('teams', matching(teamItems(candidates)));
  const organization = sectionOf(
    'organization',
    matching(whole?.name ? [{ kind: 'organization', organization: whole }] : []),
  );
  const ordered = query.trim()
    ? [organization, people, groups, teams]
    : [organization, teams, people, groups];
  return ordered.filter(({ items }) => items.length > 0);
}
