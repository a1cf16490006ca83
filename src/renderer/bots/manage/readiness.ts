import { useEffect } from 'react';
import { useTeamBotAutomations } from '../../client/activity/useTeamBotAutomations.ts';
import { useIsReadSettled } from '../../client/reads/useIsReadSettled.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { botViewerCapabilitiesOf } from '../../client/roster/viewerCapabilities.ts';
import { isPrivateToViewer } from '../../client/team/teamBotTests.ts';
import { useClient } from '../../client/useClient.tsx';
import { useLearningsTabState } from './learnings/reviewState.ts';

/** Whether every section has found its height. A read that isn't taken counts as settled. */
export function useIsBotManageSettled(agent: AgentRow): boolean {
  const { teamMemberships, botAnalytics, botReview, orvoBotFiles, workflows } = useClient();
  const { canSeeWrench } = botViewerCapabilitiesOf(agent);
  return [
    useIsReadSettled(teamMemberships.snapshots),
    useIsReadSettled(canSeeWrench ? botAnalytics.snapshotsFor(agent.id) : null),
    useIsReadSettled(botReview.memoriesFor(agent.id)),
    useIsReadSettled(orvoBotFiles.snapshotsFor(agent.id)),
    useIsReadSettled(workflows.botSkills.snapshotsFor(agent.id)),
    useTeamBotAutomations(agent.id).state.status !== 'loading',
    useLearningsTabState(agent).isSettled,
  ].every(Boolean);
}

export function useBotPublishState(agent: AgentRow): 'pending' | 'shared' | 'private' {
  const { botAccess } = useClient();
  const serverId = agent.viewerIsOwner === false || agent.visibility !== 'team' ? undefined : agent.serverId;
  if (!useIsReadSettled(serverId ? botAccess.snapshotsFor(serverId) : null)) return 'pending';
  return isPrivateToViewer(agent) ? 'private' : 'shared';
}

/** Others may have changed the Bot since the screen was last open. */
export function useBotManageReadsRefresh(agentId: string, isActive: boolean): void {
  const { orvoBotFiles, workflows } = useClient();
  useEffect(() => {
    if (!isActive) return;
    workflows.botSkills.refresh(agentId);
    orvoBotFiles.refresh(agentId);
  }, [agentId, isActive, orvoBotFiles, workflows]);
}
