import { createContext, use } from 'react';
import { useFeatureGate } from '../experiments/featureGates.ts';
import { agentSessionIdOf, MULTIPLAYER_GATE } from '../transcript/viewedSession.ts';
import { useClient } from '../useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

/** True around a main chat that stands beside its open thread. */
export const BesideThreadContext = createContext(false);

/** Whether the user is in that main chat, having pressed there last. Otherwise typing is for the thread. */
export const isFocusBesideThread = (): boolean =>
  document.activeElement?.closest('[data-beside-thread]') != null;

/** The user's session with a Bot outside of its threads. */
export function useMainSessionId(agentId: string | null | undefined): string {
  const ownSessionId = useStoreSelector(useClient().roster.snapshots, ({ agentsById }) =>
    agentSessionIdOf(agentsById.get(agentId ?? '')),
  );
  return useFeatureGate(MULTIPLAYER_GATE) ? ownSessionId : '';
}

/** The session of a Bot that this user reads here. */
export function useViewedSessionId(agentId: string | null | undefined): string {
  const isBesideThread = use(BesideThreadContext);
  const mainSessionId = useMainSessionId(agentId);
  const selectedSessionId = useStoreSelector(
    useClient().selection.snapshots,
    ({ currentAgentId, currentSessionId }) =>
      currentAgentId === agentId && !isBesideThread ? currentSessionId : '',
  );
  return selectedSessionId || mainSessionId;
}
