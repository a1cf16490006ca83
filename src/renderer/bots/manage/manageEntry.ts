import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { botViewerCapabilitiesOf } from '../../client/roster/viewerCapabilities.ts';
import { canBeShared, DETAILS_PANEL_GATE, isPrivateToViewer } from '../../client/team/teamBotRules.ts';
import { useWorkingTeamId } from '../../client/team/useTeams.ts';

export interface ManageEntryFacts {
  isDetailsPanelOn: boolean;
  isConsistentLayoutOn: boolean;
  isManageScreenOn: boolean;
  isMultiplayerOn: boolean;
  hasTeam: boolean;
}

/**
 * Whether to offer the viewer the Bot's manage screen. Groups, and Bots that aren't on the server, have nothing to
 * manage.
 */
export function botManageEntryOf(agent: AgentRow | undefined, facts: ManageEntryFacts) {
  const qualifies = agent !== undefined && facts.isMultiplayerOn && canBeShared(agent);
  const isPrivateCandidate = qualifies && isPrivateToViewer(agent) && facts.hasTeam && facts.isManageScreenOn;
  const isTeamEligible =
    qualifies && !isPrivateToViewer(agent) && botViewerCapabilitiesOf(agent).canSeeWrench;
  const isGateOn = facts.isDetailsPanelOn;
  const isShown = isGateOn && (isTeamEligible || (isPrivateCandidate && facts.isConsistentLayoutOn));
  return { isShown, isTeamEligible, isPrivateCandidate, isGateOn };
}

export const useManageEntryFacts = (): ManageEntryFacts => ({
  isDetailsPanelOn: useFeatureGate(DETAILS_PANEL_GATE),
  isConsistentLayoutOn: useFeatureGate('orvo_bot_consistent_ia'),
  isManageScreenOn: useFeatureGate('orvo_bot_manage_screen'),
  isMultiplayerOn: useFeatureGate('orvo_bot_multiplayer'),
  hasTeam: useWorkingTeamId() !== null,
});
