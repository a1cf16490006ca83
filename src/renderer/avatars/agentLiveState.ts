import { useCallback, useContext } from 'react';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { type AvatarAgent, type AvatarClient, AvatarClientContext } from './avatarClient.ts';

/** What a Bot's mark does while the Bot does this. One that waits for the user runs, too, and rests. */
export const liveStateOf = ({
  isRunning,
  isComposingMessage,
  awaitingUserResponse,
}: AvatarAgent): 'working' | 'thinking' | 'idle' => {
  if (isComposingMessage) return 'working';
  return isRunning && !awaitingUserResponse ? 'thinking' : 'idle';
};

const nobody: { agentsById: ReadonlyMap<string, AvatarAgent> } = { agentsById: new Map() };
const noRoster: AvatarClient['roster']['snapshots'] = {
  get: () => nobody,
  subscribe: () => () => {},
};

/** Follows the roster, since the caller may hold an older row. Without an agent, it follows nothing. */
export function useAgentLiveState(agent: AvatarAgent | null): string | undefined {
  const client = useContext(AvatarClientContext);
  const select = useCallback(
    ({ agentsById }: typeof nobody) => (agent ? liveStateOf(agentsById.get(agent.id) ?? agent) : undefined),
    [agent],
  );
  return useStoreSelector((agent && client?.roster.snapshots) ?? noRoster, select);
}
