import { useExposedGate } from '../../client/experiments/featureGates.ts';
import { type AgentRow, isServerHosted } from '../../client/roster/agentRow.ts';
import { isTeamBotSurface } from '../../client/team/teamBotRules.ts';

/** Whether the Bot can have an app in Microsoft Teams. */
export function useTeamsIntegrationShown(agent: AgentRow): boolean {
  const isPossible = isTeamBotSurface(agent) && isServerHosted(agent);
  const isGateOn = useExposedGate('orvo_bot_team_integration_enabled', { isExposed: isPossible });
  return isPossible && isGateOn;
}
