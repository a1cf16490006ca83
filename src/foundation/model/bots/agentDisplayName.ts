import type { Texts } from '../../messages/texts.ts';
import { matchesGeneratedGroupName, splitGeneratedName } from './generatedGroupName.ts';
import { listStylesOf } from './listStyles.ts';
import { text } from './messages.ts';
import { MAX_GROUP_NAME_LENGTH } from './nameLimits.ts';

export interface NamedBot {
  id: string;
  name: string;
}

export interface NamedConversation extends NamedBot {
  isGroup: boolean;
  memberIds: readonly string[];
  /** Absent for a group that was never named. */
  namedBy?: string;
  people?: readonly { displayName: string }[];
}

export interface DisplayName {
  name: string;
  subtitle?: string;
}

export const botLabel = ({ name }: Pick<NamedBot, 'name'>, texts: Texts): string =>
  name.trim() || texts.say(text.unnamedBot);

/** What a conversation is called, in the pages and in notifications. */
export function agentDisplayName(
  conversation: NamedConversation,
  rows: readonly NamedBot[],
  texts: Texts,
): DisplayName {
  const label = botLabel(conversation, texts);
  if (!conversation.isGroup) return { name: label };
  if (conversation.people?.length) return { name: deriveGroupName(conversation, rows, label, texts) };
  const pruned = pruneDepartedMemberNames(conversation, rows, label, texts);
  if (pruned !== null) return { name: pruned };

  const [member] = conversation.memberIds.length === 1 ? memberLabelsOf(conversation, rows, texts) : [];
  if (member === undefined || member === label) return { name: label };
  return conversation.namedBy === undefined ? { name: member } : { name: label, subtitle: member };
}

const memberLabelsOf = ({ memberIds }: NamedConversation, rows: readonly NamedBot[], texts: Texts) =>
  memberIds.flatMap((id) => {
    const member = rows.find((row) => row.id === id);
    return member ? [botLabel(member, texts)] : [];
  });

/**
 * A group chat with people is named after them, unless somebody gave it a name. A user who is alone in it sees their
 * Bots’ names.
 */
function deriveGroupName(
  group: NamedConversation,
  rows: readonly NamedBot[],
  label: string,
  texts: Texts,
): string {
  const { primary, secondary } = listStylesOf(texts.locale);
  const bots = memberLabelsOf(group, rows, texts);
  const people = (group.people ?? []).map(({ displayName }) => displayName.trim());
  const first = people[0] || null;
  const rest = [...people.slice(1).filter(Boolean), ...bots];
  const { name } = group;

  const isGenerated =
    name === [first, ...rest].filter(Boolean).join(', ') ||
    matchesGeneratedGroupName(name, { first, rest }, primary) ||
    matchesGeneratedGroupName(name, { first: null, rest }, secondary) ||
    (rest.length === 1 &&
      first !== null &&
      matchesGeneratedGroupName(name, { first: null, rest: [...rest, first] }, primary));
  if (!isGenerated) return label;
  const named = people.filter(Boolean);
  const isAlone = named.length < 2 && bots.length > 0;
  return primary.join(isAlone ? bots : named) || label;
}

/**
 * The name of a group that goes by its members' names, without the names of Bots that have left it. Null when the name
 * stays as it is.
 */
function pruneDepartedMemberNames(
  group: NamedConversation,
  rows: readonly NamedBot[],
  label: string,
  texts: Texts,
): string | null {
  if (!group.isGroup || group.namedBy !== undefined) return null;
  const { primary, secondary } = listStylesOf(texts.locale);
  const members = memberLabelsOf(group, rows, texts);
  // The group's own row is skipped: its label is the whole name, which would read as that of a Bot that left.
  const isOutsider = (matches: (label: string) => boolean) =>
    !members.some(matches) && rows.some((row) => row.id !== group.id && matches(botLabel(row, texts)));
  const isDeparted = (part: string) => isOutsider((other) => other === part);
  const isCutDeparted = (part: string) =>
    group.name.length === MAX_GROUP_NAME_LENGTH &&
    part !== '' &&
    isOutsider((other) => other.startsWith(part));

  // The plain style reads "A, B, and C" too, as ending in somebody called "and C".
  const [plain, worded] = [secondary, primary].map((style) => splitGeneratedName(label, style)?.length);
  for (const style of plain === worded ? [primary] : [secondary, primary]) {
    const parts = splitGeneratedName(label, style);
    if (!parts) continue;
    const kept = parts.filter(
      (part, at) => !isDeparted(part) && !(at === parts.length - 1 && isCutDeparted(part)),
    );
    if (kept.length === parts.length) continue;
    const isLastMember =
      kept.length === 1 && group.memberIds.length === 1 && (members[0] ?? kept[0]) === kept[0];
    return kept.length === 0 || isLastMember ? null : style.join(kept);
  }
  return null;
}
