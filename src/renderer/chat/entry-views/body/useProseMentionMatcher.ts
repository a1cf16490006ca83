import { useCallback, useMemo } from 'react';
import { roomPersonIdOf } from '../../../avatars/personParticipant.ts';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import { type MentionHandles, mentionHandlesOf } from '../../../client/rich-text/mentionRuns.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { useShownTranscript } from '../../references/shownTranscript.ts';

/** Null outside a group chat. The same object until a member comes, goes or is renamed. */
export function useProseMentionMatcher(): MentionHandles | null {
  const agentId = useShownTranscript()?.agentId ?? '';
  const hasGroupChats = useFeatureGate('orvo_bot_group_chats');
  const members = useStoreSelector(
    useClient().roster.snapshots,
    useCallback(
      ({ agentsById }) => {
        const chat = agentsById.get(agentId);
        if (!hasGroupChats || !chat?.isGroup) return null;
        const bots = chat.memberIds.flatMap((id) => {
          const name = agentsById.get(id)?.name;
          return name ? { id, name } : [];
        });
        const people = chat.people?.map((person) => ({
          id: roomPersonIdOf(person),
          name: person.displayName,
        }));
        return [...bots, ...(people ?? [])];
      },
      [agentId, hasGroupChats],
    ),
  );
  return useMemo(() => members && mentionHandlesOf(members), [members]);
}
