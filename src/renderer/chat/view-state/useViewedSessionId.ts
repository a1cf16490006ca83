import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { MULTIPLAYER_GATE, viewedSessionIdOf } from '../../client/transcript/viewedSession.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

/** The session of a Bot that this user reads. */
export function useViewedSessionId(agentId: string | null | undefined): string {
  const { roster, selection } = useClient();
  const isMultiplayerSessionsEnabled = useFeatureGate(MULTIPLAYER_GATE);
  const selected = useStoreSelector(selection.snapshots, ({ currentAgentId, currentSessionId }) => ({
    isSelectedAgent: Boolean(agentId) && currentAgentId === agentId,
    selectedSessionId: currentSessionId,
  }));
  const viewer = useStoreSelector(roster.snapshots, ({ agentsById }) => {
    const agent = agentId ? agentsById.get(agentId) : undefined;
    return { viewerIsOwner: agent?.viewerIsOwner !== false, viewerSessionId: agent?.viewerSessionId };
  });
  return viewedSessionIdOf({ isMultiplayerSessionsEnabled, ...selected, ...viewer });
}
