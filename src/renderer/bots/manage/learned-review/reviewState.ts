import { useSyncExternalStore } from 'react';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useExposedGate } from '../../../client/experiments/featureGates.ts';
import { useIsReadSettled } from '../../../client/reads/useIsReadSettled.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { botViewerCapabilitiesOf } from '../../../client/roster/viewerCapabilities.ts';
import { isPrivateToViewer } from '../../../client/team/teamBotTests.ts';
import { useClient } from '../../../client/useClient.tsx';

const neverChanges = () => () => {};

/** Whether the viewer reviews what a Bot learns, and how much waits. Otherwise nothing is read. */
export function useLearningsTabState(agent: AgentRow): {
  isShown: boolean;
  isSettled: boolean;
  pendingCount: number;
} {
  const { botReview } = useClient();
  const isEligible = agent.visibility === 'team' && botViewerCapabilitiesOf(agent).canReviewLearnings;
  const isGateOn = useExposedGate('orvo_bot_team_review_queue', { isExposed: isEligible });
  const isShown = isEligible && isGateOn && !isPrivateToViewer(agent);
  const items = isShown ? botReview.itemsFor(agent.id) : null;
  const pendingCount = useSyncExternalStore(
    items?.subscribe ?? neverChanges,
    () => (items && shownValue(items.get())?.filter(({ status }) => status === 'pending').length) ?? 0,
  );
  return { isShown, isSettled: useIsReadSettled(items), pendingCount };
}
