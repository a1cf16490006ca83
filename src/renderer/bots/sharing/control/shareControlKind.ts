import { useEffect } from 'react';
import { useFeatureGate, useLogGateExposure } from '../../../client/experiments/featureGates.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import type { MainAgentPointer } from '../../../client/roster/mainAgent.ts';
import { useMainAgent } from '../../../client/roster/useMainAgent.ts';
import { canBeShared, isTeamBotSurface } from '../../../client/team/teamBotRules.ts';
import { useTeamBotsAvailable } from '../../../client/team/useTeamBotFacts.ts';
import { useHasTeamMemberships, useTeamSelection } from '../../../client/team/useTeams.ts';
import { MULTIPLAYER_GATE } from '../../../client/transcript/viewedSession.ts';

const INVITES_GATE = 'orvo_bot_personal_bot_invites';

export type ShareControlKind = { kind: 'invite'; serverId: string } | { kind: 'pending' | 'none' };

/** Without a team, a user shares Bots by invites: any of their own on the server, except the main one. */
export function shareControlKindOf(
  agent: AgentRow,
  hasTeam: boolean | 'unknown',
  main: MainAgentPointer,
): ShareControlKind {
  const { serverId } = agent;
  if (hasTeam === true || !serverId || !canBeShared(agent) || agent.viewerIsOwner === false)
    return { kind: 'none' };
  if (main.kind !== 'known') return { kind: main.failure ? 'none' : 'pending' };
  if (hasTeam === 'unknown') return { kind: 'pending' };
  return main.agentId === agent.id ? { kind: 'none' } : { kind: 'invite', serverId };
}

export function useBotShareControl(agent: AgentRow): ShareControlKind {
  const logExposure = useLogGateExposure();
  const isOn = useFeatureGate(INVITES_GATE);
  // As long as the user may have a team, no invites are offered.
  const hasTeam = useHasTeamMemberships({ coldFailure: 'include' });
  const isLoading = useTeamSelection(({ memberships }) => memberships.status === 'loading');
  const main = useMainAgent();
  const control = shareControlKindOf(agent, hasTeam || (isLoading && 'unknown'), main);
  // In a team, a Bot that could be shared by invites is shared in another way, which has a gate of its own.
  const couldBeInvitedTo = shareControlKindOf(agent, false, main).kind !== 'none';
  useEffect(() => {
    if (couldBeInvitedTo) logExposure(MULTIPLAYER_GATE);
    if (control.kind === 'invite') logExposure(INVITES_GATE);
  }, [couldBeInvitedTo, control.kind, logExposure]);
  return isOn ? control : { kind: 'none' };
}

/** The access list can be seen for one's own Bots, and for team Bots of others. */
export const useHasSharePopover = (agent: AgentRow): boolean =>
  useTeamBotsAvailable() && canBeShared(agent) && (agent.viewerIsOwner !== false || isTeamBotSurface(agent));
