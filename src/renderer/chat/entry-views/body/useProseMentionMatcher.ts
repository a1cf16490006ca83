import { useCallback, useMemo } from 'react';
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
        return chat.memberIds.flatMap((id) => {
          const name = agentsById.get(id)?.name;
          return name ? { id, name } : [];
        });
      },
      [agentId, hasGroupChats],
    ),
  );
  return useMemo(() => members && mentionHandlesOf(members), [members]);
}
