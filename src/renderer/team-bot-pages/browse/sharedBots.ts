import { foldText } from '../../../foundation/searchWords.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { isTeamBotSurface, shareAudienceOf } from '../../client/team/teamBotRules.ts';

const MOST_RECOMMENDED = 3;

export interface SharedBotsSection {
  id: 'recommended' | 'popular' | 'results';
  bots: AgentRow[];
}

/** A draft of the user's own is nobody else's yet. */
export const isSharedInTeam = (bot: AgentRow): boolean =>
  isTeamBotSurface(bot) && (bot.viewerIsOwner === false || shareAudienceOf(bot) === 'shared');

export const isInSidebar = (bot: AgentRow): boolean => bot.isHiddenFromSidebar !== true;

/** As the team's own list ranks them, then by name. */
const byRank = (one: AgentRow, other: AgentRow): number =>
  (one.teamRank ?? Infinity) - (other.teamRank ?? Infinity) || one.name.localeCompare(other.name);

export function teamBotMatchesQuery(
  bot: AgentRow,
  query: string,
  nameOf: (bot: AgentRow) => string,
  descriptionOf: (bot: AgentRow) => string = ({ description }) => description,
): boolean {
  const wanted = foldText(query.trim());
  return [nameOf(bot), descriptionOf(bot), bot.ownerDisplayName ?? ''].some((text) =>
    foldText(text).includes(wanted),
  );
}

/** First what somebody gave to the user, or to a group of theirs. A search has one list. */
export function sharedBotSectionsOf(options: {
  bots: readonly AgentRow[];
  matches(bot: AgentRow): boolean;
  isAdded(bot: AgentRow): boolean;
  isFiltered: boolean;
}): SharedBotsSection[] {
  const { bots, matches, isAdded, isFiltered } = options;
  const found = bots.filter(matches).toSorted(byRank);
  const reachedBy = (access: AgentRow['viewerAccess']) =>
    found.filter((bot) => bot.viewerIsOwner === false && bot.viewerAccess === access && !isAdded(bot));
  const recommended = [...reachedBy('direct'), ...reachedBy('group')].slice(0, MOST_RECOMMENDED);
  const rest = found.filter((bot) => !recommended.includes(bot));
  const sections: SharedBotsSection[] = isFiltered
    ? [{ id: 'results', bots: [...recommended, ...rest] }]
    : [
        { id: 'recommended', bots: recommended },
        { id: 'popular', bots: rest },
      ];
  return sections.filter((section) => section.bots.length > 0);
}
