import { useCallback } from 'react';
import { type AgentRow, blankRow, fieldsOf } from '../../../client/roster/agentRow.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';

const PROFILE_FIELDS = [
  'name',
  'namedBy',
  'title',
  'description',
  'avatarShape',
  'avatarColor',
  'avatarDataUrl',
  'avatarPhoto',
  'isGroup',
  'memberIds',
  'people',
  'viewerIsOwner',
  'viewerCanManage',
] as const;

/** Who a Bot is, without what it is doing or said last: that changes with every word, and rows must not. */
export function useRosterBot(id: string | undefined): AgentRow | undefined {
  return useStoreSelector(
    useClient().roster.snapshots,
    useCallback(
      ({ agentsById }) => {
        const bot = id === undefined ? undefined : agentsById.get(id);
        return bot && { ...blankRow(bot.id), ...fieldsOf(bot, PROFILE_FIELDS) };
      },
      [id],
    ),
  );
}
