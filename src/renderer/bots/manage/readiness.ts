import { useEffect } from 'react';
import { useIsReadSettled } from '../../client/reads/useIsReadSettled.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { botViewerCapabilitiesOf } from '../../client/roster/viewerCapabilities.ts';
import { isPrivateToViewer } from '../../client/team/teamBotRules.ts';
import { useClient } from '../../client/useClient.tsx';
import { useHasAnyMeetings } from '../../meetings/useBotMeetings.ts';
import { useBotRoutines } from './routines/useBotRoutines.ts';
import { useLearningsTabState } from './learned-review/reviewState.ts';

/** Whether every section has its final height. A read that isn't needed counts as settled. */
export function useIsBotManageSettled(agent: AgentRow): boolean {
  const { teamMemberships, botAnalytics, botReview, orvoBotFiles, workflows } = useClient();
  const { canSeeWrench } = botViewerCapabilitiesOf(agent);
  return [
    useIsReadSettled(teamMemberships.snapshots),
    useIsReadSettled(canSeeWrench ? botAnalytics.snapshotsFor(agent.id) : null),
    useIsReadSettled(botReview.memoriesFor(agent.id)),
    useIsReadSettled(orvoBotFiles.snapshotsFor(agent.id)),
    useIsReadSettled(workflows.botSkills.snapshotsFor(agent.id)),
    useBotRoutines(agent).isSettled,
    // Read only of Bots that go to meetings.
    useHasAnyMeetings(agent) !== undefined,
    useLearningsTabState(agent).isSettled,
  ].every(Boolean);
}

export function useBotPublishState(agent: AgentRow): 'pending' | 'shared' | 'private' {
  const { botAccess } = useClient();
  const serverId = agent.viewerIsOwner === false || agent.visibility !== 'team' ? undefined : agent.serverId;
  if (!useIsReadSettled(serverId ? botAccess.snapshotsFor(serverId) : null)) return 'pending';
  return isPrivateToViewer(agent) ? 'private' : 'shared';
}

/**
 * Reads again what the Bot carries, since others may have changed it. Nothing reports changes to its files and logins.
 */
export function useBotManageReadsRefresh(
  { id, serverId }: Pick<AgentRow, 'id' | 'serverId'>,
  isActive: boolean,
): void {
  const { orvoBotFiles, orvoBotPlugins, orvoBotSecrets, teamBotLogins, workflows } = useClient();
  const { botSkills } = workflows;
  useEffect(() => {
    if (!isActive) return;
    const lists = [
      ...[orvoBotFiles, orvoBotPlugins, botSkills].map((store) => ({ store, key: id })),
      ...[orvoBotSecrets, teamBotLogins].map((store) => ({ store, key: serverId })),
    ];
    // A list that was never read is read by the view that shows it.
    for (const { store, key } of lists)
      if (key && store.snapshotsFor(key).get().status !== 'loading') store.refresh(key);
  }, [id, serverId, isActive, orvoBotFiles, orvoBotPlugins, orvoBotSecrets, teamBotLogins, botSkills]);
}
