import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { isTeamBotSurface } from '../../../client/team/teamBotRules.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { useFeatureViews } from '../../featureViews.ts';

export function TeamMark({ agentId }: { agentId: string }) {
  const bot = useStoreSelector(useClient().roster.snapshots, ({ agentsById }) => {
    const row = agentsById.get(agentId);
    return isTeamBotSurface(row) ? row : undefined;
  });
  return bot && <Chip bot={bot} />;
}

function Chip({ bot }: { bot: AgentRow }) {
  const { TeamBotChip } = useFeatureViews();
  return <TeamBotChip bot={bot} />;
}
