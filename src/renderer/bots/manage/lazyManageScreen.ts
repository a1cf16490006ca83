import { useMemo } from 'react';
import type { ManageAnchor } from '../../client/directory/manageStage.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { isMultiplayerBot } from '../../client/team/teamBotRules.ts';
import { useClient } from '../../client/useClient.tsx';
import { lazyComponent } from '../../platform/lazyModule.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

export const manageScreen = lazyComponent(() => import('./BotManageScreen.tsx'), 'bot-manage-screen-import');

/** Opens the screen where the current team Bot's routines are, also for those who don't manage it. */
export function useProfileAutomationsOpener(
  agentId: string | null,
): ((anchor?: ManageAnchor) => void) | null {
  const { manageStage, roster } = useClient();
  const hasRoutines = useFeatureGate('orvo_bot_profile_automations');
  const hasScreen = useFeatureGate('orvo_bot_manage_screen');
  const tab = useFeatureGate('orvo_bot_profile_tabs') ? 'knowledge' : 'general';
  const isOffered = useStoreSelector(roster.snapshots, ({ agentsById }) =>
    isMultiplayerBot(agentsById.get(agentId ?? ''), hasRoutines && hasScreen),
  );
  return useMemo(
    () => (agentId !== null && isOffered ? (anchor) => manageStage.open(agentId, tab, anchor) : null),
    [agentId, isOffered, manageStage, tab],
  );
}
