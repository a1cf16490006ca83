import { useEffect } from 'react';
import { listenToReturns } from '../../../foundation/page/documentActivity.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { useTeamName } from '../../client/team/useTeams.ts';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { WorkspaceAppDialog } from '../workspace-app/WorkspaceAppDialog.tsx';
import { text } from './messages.ts';
import { TeamsPlaceContext } from './teamsPlace.ts';
import { TeamsStep } from './TeamsStep.tsx';
import { useTeamsIntegrationShown } from './useTeamsIntegrationShown.ts';

interface TeamsAppDialogProps {
  agent: AgentRow;
  onClose(): void;
}

/** Where a Bot's Microsoft Teams app is added, followed and removed. */
export function TeamsAppDialog({ agent, onClose }: TeamsAppDialogProps) {
  const say = useTranslate();
  const { teamsApp } = useClient();
  const { id } = agent;
  const { name: agentName } = useAgentLabel(agent);
  const teamName = useTeamName(agent.teamId ?? null) ?? say(text.yourTeam);
  const isShown = useTeamsIntegrationShown(agent);
  const known = useStore(teamsApp.session);

  useEffect(() => (isShown ? teamsApp.view({ agentId: id }) : undefined), [teamsApp, id, isShown]);
  useEffect(() => teamsApp.cancelConnect, [teamsApp]);

  // Whoever comes back from Microsoft's pages wants to see what has become of it.
  useEffect(() => listenToReturns(() => void teamsApp.refresh()), [teamsApp]);

  if (!isShown) return null;
  const session =
    known?.agentId === id ? known : { agentId: id, step: { kind: 'idle' as const }, managerIsAdmin: false };
  return (
    <WorkspaceAppDialog onClosed={onClose}>
      {(close) => (
        <TeamsPlaceContext value={{ agentName, teamName, session, canManage: canManageBot(agent), close }}>
          <TeamsStep key={session.step.kind} step={session.step} />
        </TeamsPlaceContext>
      )}
    </WorkspaceAppDialog>
  );
}
