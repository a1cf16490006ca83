import type { Texts } from '../../../../foundation/messages/texts.ts';
import { botLabel } from '../../../../foundation/model/bots/agentDisplayName.ts';
import type { RoomPerson } from '../../../avatars/avatarClient.ts';
import { roomPersonIdOf } from '../../../avatars/personParticipant.ts';
import { EVERYONE_MENTION_ID } from '../../../client/rich-text/referenceNodes.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import type { MentionRecent } from '../../../client/ui-state/accountRecord.ts';
import { fuzzyScore } from '../../../platform/search/fuzzyScore.ts';
import type { MentionOptions, MentionRoster, ToolIconReference } from './menuOptions.ts';
import { text } from './messages.ts';
import { toolEntriesOf } from './toolEntries.ts';

export type MentionIcon =
  | { kind: 'agent'; agent: AgentRow }
  | { kind: 'person'; person: RoomPerson }
  | { kind: 'group' | 'everyone' }
  | ({ kind: 'tool' } & ToolIconReference)
  | { kind: 'glyph'; name: 'clock' | 'plug' };

export interface MentionEntry {
  key: string;
  id: string;
  category: 'assistants' | 'automations' | 'tools';
  label: string;
  subtitle?: string | undefined;
  keywords?: readonly string[];
  seat?: 'room' | 'person' | undefined;
  isGroup?: boolean;
  /** Offered only when asked for by name. */
  isHidden?: boolean | undefined;
  icon: MentionIcon;
  insert: { kind: 'mention' | 'skill'; id: string; label: string } & ToolIconReference;
}

const MOST_ROWS = 30;
/** More than any match in the middle of a name can score. */
const BEGINNING_BONUS = 1000;
/** One letter doesn't name a hidden Bot yet. */
const NAMES_HIDDEN_FROM_LENGTH = 2;

/** Somebody who can be addressed. `name` is what the prompt says. */
const member = (id: string, name: string) =>
  ({
    key: `assistants:${id}`,
    id,
    category: 'assistants',
    insert: { kind: 'mention', id, label: name },
  }) as const;

function mentionEntriesOf(roster: MentionRoster, texts: Texts): MentionEntry[] {
  const { agents, people, canMentionEveryone } = roster;
  const everyone: MentionEntry = {
    ...member(EVERYONE_MENTION_ID, EVERYONE_MENTION_ID),
    label: texts.say(text.everyone),
    keywords: ['all'],
    seat: people.length > 0 ? 'room' : undefined,
    icon: { kind: 'everyone' },
  };
  const agentEntry = (agent: AgentRow): MentionEntry => ({
    ...member(agent.id, agent.name),
    label: botLabel(agent, texts),
    subtitle: agent.isGroup ? texts.say(text.memberCount, { 0: agent.memberIds.length }) : undefined,
    isGroup: agent.isGroup,
    // In a group these are its members, who are all there to be addressed.
    isHidden: !canMentionEveryone && agent.isHiddenFromSidebar,
    icon: agent.isGroup ? { kind: 'group' } : { kind: 'agent', agent },
  });
  const personEntry = (person: RoomPerson): MentionEntry => ({
    ...member(roomPersonIdOf(person), person.displayName),
    label: person.displayName,
    seat: 'person',
    icon: { kind: 'person', person },
  });
  return [
    ...(canMentionEveryone && agents.length + people.length >= 2 ? [everyone] : []),
    ...agents.map(agentEntry),
    ...people.map(personEntry),
  ];
}

export function mentionMenuEntriesOf(sources: MentionOptions, texts: Texts): MentionEntry[] {
  const routines = sources.getSkills().flatMap((skill): MentionEntry[] => {
    const { id, name, displayLabel, trigger } = skill;
    if (!trigger) return [];
    const icon = sources.resolveSkillIcon(skill);
    return [
      {
        key: `automations:${id}`,
        id,
        category: 'automations',
        label: displayLabel,
        subtitle: trigger.scheduleDescription,
        icon: icon ? { kind: 'tool', ...icon } : { kind: 'glyph', name: 'clock' },
        insert: { kind: 'skill', id, label: name, ...icon },
      },
    ];
  });
  const tools = toolEntriesOf(sources.getMcpSection(), texts).entries;
  return [...mentionEntriesOf(sources.getRoster(), texts), ...routines, ...tools];
}

/** The best match first; among equals, who was mentioned last. */
export function rankMentionEntries(
  entries: readonly MentionEntry[],
  query: string,
  recents: readonly MentionRecent[],
): MentionEntry[] {
  const lowerQuery = query.toLowerCase();
  const ranks = new Map(recents.map(({ kind, id }, rank) => [`${kind}:${id}`, rank]));
  const scoreOf = (word: string) => {
    const score = fuzzyScore(word, lowerQuery, { requireWordStart: true }) ?? -Infinity;
    // “wr” is Wren before it is a weekly report.
    return word.toLowerCase().startsWith(lowerQuery) ? score + BEGINNING_BONUS : score;
  };
  const namesHidden = query.trim().length >= NAMES_HIDDEN_FROM_LENGTH;
  return entries
    .filter(({ isHidden }) => !isHidden || namesHidden)
    .map((entry) => ({
      entry,
      // Rounded, or the shorter of two names would always beat the one used last.
      score: Math.round(Math.max(...[entry.label, ...(entry.keywords ?? [])].map(scoreOf))),
      rank: ranks.get(entry.key) ?? recents.length,
    }))
    .filter(({ score }) => score > -Infinity)
    .sort((one, other) => other.score - one.score || one.rank - other.rank)
    .slice(0, MOST_ROWS)
    .map(({ entry }) => entry);
}
