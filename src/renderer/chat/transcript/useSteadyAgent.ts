import { useCallback } from 'react';
import { type AgentRow, blankRow, fieldsOf } from '../../client/roster/agentRow.ts';
import type { RosterSnapshot } from '../../client/roster/rosterSnapshot.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

const STEADY_FIELDS = [
  'name',
  'namedBy',
  'avatarShape',
  'avatarColor',
  'avatarDataUrl',
  'avatarPhoto',
  'harness',
  'isGroup',
  'memberIds',
  'people',
  'viewerIsOwner',
] as const;

/** Who a Bot is, without what it is doing: its row changes with every streamed word, and this doesn't. */
export type SteadyAgent = Pick<AgentRow, 'id' | (typeof STEADY_FIELDS)[number]>;

export function useSteadyAgent(id: string): SteadyAgent {
  const select = useCallback(
    ({ agentsById }: RosterSnapshot): SteadyAgent => {
      const blank = blankRow(id);
      return { ...blank, ...fieldsOf(agentsById.get(id) ?? blank, STEADY_FIELDS) };
    },
    [id],
  );
  return useStoreSelector(useClient().roster.snapshots, select);
}

/** The conversation on screen. */
export interface ViewedChat {
  agent: SteadyAgent;
  name: string;
  sessionId: string;
}
