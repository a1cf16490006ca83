import { canManageBot } from '../team/teamBotRules.ts';
import { type AgentRow, isServerHosted } from './agentRow.ts';

export interface BotViewerCapabilities {
  /** May manage the Bot. */
  canSeeWrench: boolean;
  canReviewLearnings: boolean;
  canSeeSharedMemories: boolean;
}

export function botViewerCapabilitiesOf(
  agent: Pick<AgentRow, 'harness' | 'viewerIsOwner' | 'viewerCanManage'>,
): BotViewerCapabilities {
  const canManage = canManageBot(agent);
  return {
    canSeeWrench: canManage,
    canReviewLearnings: canManage,
    canSeeSharedMemories: isServerHosted(agent),
  };
}
