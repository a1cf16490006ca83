import { useMemo, useSyncExternalStore } from 'react';
import type { ReviewItem } from '../../../../contracts/host/botReview.ts';
import { skillKeyOf } from '../../../../foundation/model/bots/skillNames.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../../foundation/resources/readState.ts';
import { useExposedGate } from '../../../client/experiments/featureGates.ts';
import { useIsReadSettled } from '../../../client/reads/useIsReadSettled.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { botViewerCapabilitiesOf } from '../../../client/roster/viewerCapabilities.ts';
import { isPrivateToViewer } from '../../../client/team/teamBotRules.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';

/** Keys of the skills that the Bot wrote in its chats and a manager approved. Empty until they are read. */
export function useSelfWrittenSkills(agentId: string, isReviewed: boolean): ReadonlySet<string> {
  const { botReview } = useClient();
  const items = shownValue(useStore(isReviewed ? botReview.itemsFor(agentId) : noItems));
  return useMemo(() => selfWrittenSkillsOf(items ?? []), [items]);
}

export const selfWrittenSkillsOf = (items: readonly ReviewItem[]): ReadonlySet<string> =>
  new Set(
    items.flatMap(({ status, change }) =>
      status === 'approved' && change.kind === 'skill' && change.action === 'add'
        ? skillKeyOf(change.name)
        : [],
    ),
  );

const noItems = createCell<ReadState<ReviewItem[]>>({ status: 'empty' });
const neverChanges = () => () => {};

/** Whether the viewer reviews what a Bot learns, and how many items wait. Reads nothing for other viewers. */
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
