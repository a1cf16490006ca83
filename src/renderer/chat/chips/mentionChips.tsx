import { useCallback, useContext } from 'react';
import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import type { RoomPerson } from '../../avatars/avatarClient.ts';
import { PersonMonogramAvatar } from '../../avatars/PersonAvatar.tsx';
import { roomPersonIdOf } from '../../avatars/personParticipant.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { foldCase, isReservedHandle } from '../../client/rich-text/mentionRuns.ts';
import { EVERYONE_MENTION_ID } from '../../client/rich-text/referenceNodes.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import type { RosterSnapshot } from '../../client/roster/rosterSnapshot.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { avatarColorOf } from '../../../foundation/model/bots/botLooks.ts';
import { KitChip } from '../../platform/app-kit/chips/chips.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useShownTranscript } from '../references/shownTranscript.ts';
import { text } from './messages.ts';
import { PunctuationChip } from './PunctuationChip.tsx';

const AVATAR_PX = 16;

export interface ResolvedMention {
  entity: AgentRow | 'everyone' | null;
  person: RoomPerson | null;
}

export interface MentionChipProps {
  label: string;
  isSelected?: boolean;
  isInteractive?: boolean;
  resolved: ResolvedMention;
}

function MentionChip({
  label,
  isSelected,
  isInteractive = true,
  resolved: { entity, person },
}: MentionChipProps) {
  const say = useTranslate();
  const openEntity = useContext(ShellActionsContext)?.openEntity;
  const agent = entity === 'everyone' ? null : entity;
  const shownLabel = entity === 'everyone' ? say(text.everyone) : label;
  const avatar = agent ? (
    <AgentAvatar agent={agent} fillPx={AVATAR_PX} />
  ) : (
    person && <PersonMonogramAvatar person={{ ...person, name: person.displayName }} sizePx={AVATAR_PX} />
  );
  return (
    <KitChip
      data-type="mention"
      data-id={
        entity === 'everyone' ? EVERYONE_MENTION_ID : (agent?.id ?? (person && roomPersonIdOf(person)))
      }
      data-label={label}
      data-copy-text={`@${shownLabel}`}
      icon={entity === 'everyone' ? 'people' : 'at'}
      avatar={avatar}
      label={shownLabel}
      tint={agent && !agent.isGroup ? avatarColorOf(agent) : 'accent'}
      isSelected={isSelected}
      isInteractive={isInteractive && agent !== null && openEntity !== undefined}
      onClick={(event) => {
        event.stopPropagation();
        if (agent) openEntity?.(agent.id);
      }}
    />
  );
}

export interface NodeMentionChipProps extends Omit<MentionChipProps, 'resolved'> {
  id?: string | null | undefined;
  /** The label names a member of the room, so a Bot of that name elsewhere in the roster isn't meant. */
  isRoomScoped?: boolean;
}

const namedAs = (roster: RosterSnapshot, name: string) =>
  roster.agents.rows.find((row) => foldCase(row.name) === foldCase(name));

export function NodeMentionChip({ id, isRoomScoped = false, ...props }: NodeMentionChipProps) {
  const { snapshots } = useClient().roster;
  const shown = useShownTranscript();
  const roomId = shown?.groupChatId ?? shown?.agentId ?? '';
  const { label } = props;
  const hasGroupChats = useFeatureGate('orvo_bot_group_chats');
  const agent = useStoreSelector(
    snapshots,
    useCallback(
      (roster) => (id ? roster.agentsById.get(id) : isRoomScoped ? undefined : namedAs(roster, label)),
      [id, isRoomScoped, label],
    ),
  );
  const person = useStoreSelector(
    snapshots,
    useCallback(
      (roster) =>
        hasGroupChats && id
          ? roster.agentsById.get(roomId)?.people?.find((one) => roomPersonIdOf(one) === id)
          : undefined,
      [hasGroupChats, roomId, id],
    ),
  );
  const isEveryone = id ? id === EVERYONE_MENTION_ID : isReservedHandle(label);
  return (
    <MentionChip
      {...props}
      resolved={{ entity: isEveryone ? 'everyone' : (agent ?? null), person: person ?? null }}
    />
  );
}

/** The Bot with the longest name that the words begin with. */
function bestMatch({ agents }: RosterSnapshot, words: string, everyone: string): AgentRow | undefined {
  const folded = `${foldCase(words)} `;
  return agents.rows
    .filter(({ name }) => folded.startsWith(`${foldCase(name)} `) && foldCase(name) !== everyone)
    .reduce<AgentRow | undefined>(
      (best, row) => (best && best.name.length >= row.name.length ? best : row),
      undefined,
    );
}

/** What follows an "@" in a text that is read without a member list. */
export function TextMentionChip({ words, punctuation }: { words: string; punctuation: string }) {
  const everyone = foldCase(useTranslate()(text.everyone));
  const match = useStoreSelector(
    useClient().roster.snapshots,
    useCallback((roster) => bestMatch(roster, words, everyone), [words, everyone]),
  );
  const label = match ? words.slice(0, match.name.length) : (words.split(' ', 1)[0] ?? '');
  const entity =
    match ?? (foldCase(label) === everyone || foldCase(label) === EVERYONE_MENTION_ID ? 'everyone' : null);
  if (entity === null) return `@${words}${punctuation}`;

  const rest = words.slice(label.length);
  return (
    <>
      <PunctuationChip
        chip={<MentionChip label={label} resolved={{ entity, person: null }} />}
        punctuation={rest === '' ? punctuation : ''}
      />
      {rest !== '' && rest + punctuation}
    </>
  );
}
