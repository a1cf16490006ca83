import { use } from 'react';
import { useExposedGate, useFeatureGate } from '../../client/experiments/featureGates.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { isMultiplayerBot } from '../../client/team/teamBotRules.ts';
import { MULTIPLAYER_GATE } from '../../client/transcript/viewedSession.ts';

/** Opens a team Bot's details: in the info pane if that shows them all, or else in a dialog. */
export function useOpenTeamBotDetails(bot: AgentRow): (() => void) | null {
  const isTeamBot = isMultiplayerBot(bot, true);
  const isGateOn = useExposedGate(MULTIPLAYER_GATE, { isExposed: isTeamBot });
  const isPaneSimplified = useFeatureGate('tamb_simplified_right_pane');
  const { openPane, openTeamBot } = use(ShellActionsContext) ?? {};
  if (!isTeamBot || !isGateOn) return null;
  if (isPaneSimplified && openPane) return () => openPane({ agentId: bot.id, overviewTab: 'overview' });
  return openTeamBot ? () => openTeamBot({ agentId: bot.id, panel: 'details' }) : null;
}
