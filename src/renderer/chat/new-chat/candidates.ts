import type { TeamMember } from '../../../contracts/host/teams.ts';
import { type AgentRow, isServerHosted } from '../../client/roster/agentRow.ts';
import {
  normalizeQuery,
  type PickerResult,
  type Recipient,
  recipientKey,
  recipientName,
} from './recipients.ts';

export interface CandidateOptions {
  isGroupMode?: boolean;
  isTeamBotSearchEnabled?: boolean;
  groupChatTeamId?: number | undefined;
  teamMembers?: readonly TeamMember[];
}

const TEAM_BOT_SEARCH_FROM_LENGTH = 2;
const MOST_BOTS_AMONG_PEOPLE = 3;

/** A teammate's Bot that the user hasn't added to the sidebar. */
export const isUnaddedTeamBot = (agent: AgentRow): boolean =>
  agent.viewerIsOwner === false && agent.isHiddenFromSidebar === true && !agent.isGroup;

/** Those whose name holds the query: first where it begins the name, then a word, then the rest. */
export function matchingByName<T>(
  all: readonly T[],
  query: string,
  nameOf: (one: T) => string,
): readonly T[] {
  const wanted = normalizeQuery(query);
  if (wanted === '') return all;
  const ranks: [T[], T[], T[], T[]] = [[], [], [], []];
  for (const one of all) {
    const name = normalizeQuery(nameOf(one));
    if (name.startsWith(wanted)) ranks[name === wanted ? 0 : 1].push(one);
    else if (name.includes(wanted)) ranks[name.includes(` ${wanted}`) ? 2 : 3].push(one);
  }
  return ranks.flat();
}

/** Who may still join those who are chosen. A team's Bots and its people meet on the server, where no Bot of a box can go. */
function seatingOf(
  agents: readonly AgentRow[],
  recipients: readonly Recipient[],
  teamId: number | undefined,
) {
  if (teamId === undefined) return { isSeatable: () => true, offersPeople: false, offersNewBot: true };
  const isTeamScoped = (agent: AgentRow) => agent.visibility === 'team';
  const isOfTeam = (agent: AgentRow) => isTeamScoped(agent) && agent.teamId === teamId;
  const keys = new Set(recipients.map(recipientKey));
  const chosen = agents.filter(({ id }) => keys.has(`agent:${id}`));
  const hasRoomForBots = chosen.length < MOST_BOTS_AMONG_PEOPLE;
  if (recipients.some(({ kind }) => kind === 'human'))
    return {
      isSeatable: (agent: AgentRow) => hasRoomForBots && isOfTeam(agent),
      offersPeople: true,
      offersNewBot: false,
    };

  const hasTeamBot = chosen.some(isOfTeam);
  const hasBoxBot = recipients.some(({ kind }) => kind === 'new') || !chosen.every(isServerHosted);
  return {
    isSeatable: (agent: AgentRow) =>
      isTeamScoped(agent) ? !hasBoxBot && isOfTeam(agent) : !hasTeamBot || isServerHosted(agent),
    offersPeople: !hasBoxBot && chosen.every(isOfTeam) && chosen.length <= MOST_BOTS_AMONG_PEOPLE,
    offersNewBot: !hasTeamBot,
  };
}

export function newChatCandidatesOf(
  agents: readonly AgentRow[],
  recipients: readonly Recipient[],
  query: string,
  {
    isGroupMode = false,
    isTeamBotSearchEnabled = false,
    groupChatTeamId,
    teamMembers = [],
  }: CandidateOptions = {},
): PickerResult[] {
  const wanted = normalizeQuery(query);
  const findsTeamBots = isTeamBotSearchEnabled && wanted.length >= TEAM_BOT_SEARCH_FROM_LENGTH;
  const chosen = new Set(recipients.map(recipientKey));
  const { isSeatable, offersPeople, offersNewBot } = seatingOf(agents, recipients, groupChatTeamId);

  const free = agents.filter(
    (agent) =>
      !chosen.has(`agent:${agent.id}`) && !agent.isGroup && (findsTeamBots || !isUnaddedTeamBot(agent)),
  );
  const bots = matchingByName(free, wanted, ({ name }) => name);
  // People who can't join are listed only when the user searches.
  const showsPeople = offersPeople || (groupChatTeamId !== undefined && wanted !== '');
  const people = matchingByName(
    showsPeople
      ? teamMembers.filter(({ userId, isViewer }) => !isViewer && !chosen.has(`human:${userId}`))
      : [],
    wanted,
    ({ displayName }) => displayName,
  );
  const found: PickerResult[] = [
    ...bots.filter(isSeatable).map((agent) => ({ kind: 'agent' as const, agent })),
    ...bots
      .filter((agent) => !isSeatable(agent))
      .map((agent) => ({ kind: 'agent' as const, agent, isUnseatable: true as const })),
    ...people.map((member) => ({
      kind: 'human' as const,
      member,
      ...(!offersPeople && { isUnseatable: true as const }),
    })),
  ];

  if (wanted === '')
    return isGroupMode || recipients.length > 0
      ? found
      : [{ kind: 'create-new' }, { kind: 'create-group' }, ...found];
  const takenNames = [bots[0]?.name, people[0]?.displayName, ...recipients.map(recipientName)];
  const isTaken = takenNames.some((name) => name !== undefined && normalizeQuery(name) === wanted);
  return offersNewBot && !isTaken ? [{ kind: 'create', name: query.trim() }, ...found] : found;
}
