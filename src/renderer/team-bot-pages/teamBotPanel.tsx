import type { ComponentType } from 'react';
import { useBotManageReadsRefresh } from '../bots/manage/readiness.ts';
import { useFeatureGate } from '../client/experiments/featureGates.ts';
import type { AgentRow } from '../client/roster/agentRow.ts';
import { useAgentRow } from '../client/roster/useAgentRow.ts';
import { isMultiplayerBot } from '../client/team/teamBotRules.ts';
import { MULTIPLAYER_GATE } from '../client/transcript/viewedSession.ts';
import type { TeamBotPanelProps } from './panels.ts';

/** Makes a panel of a dialog that needs the Bot itself. It opens only for a team's Bot. */
export const teamBotPanel = (
  Dialog: ComponentType<{ agent: AgentRow } & Omit<TeamBotPanelProps, 'agentId'>>,
) =>
  function TeamBotPanel({ agentId, ...props }: TeamBotPanelProps) {
    const agent = useAgentRow(agentId);
    const isGateOn = useFeatureGate(MULTIPLAYER_GATE);
    const isShown = isMultiplayerBot(agent, isGateOn);
    useBotManageReadsRefresh({ id: agentId, serverId: agent?.serverId }, isShown);
    return agent && isShown ? <Dialog agent={agent} {...props} /> : null;
  };
