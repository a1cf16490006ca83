import { useMemo } from 'react';
import { useSteadyOrder } from '../../../foundation/page/useSteadyOrder.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { useTeamMemberList } from '../../client/team/useTeamMemberList.ts';
import { useWorkingTeamId } from '../../client/team/useTeams.ts';
import { MULTIPLAYER_GATE } from '../../client/transcript/viewedSession.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { matchingByName, newChatCandidatesOf } from './candidates.ts';
import type { PickerResult } from './recipients.ts';
import type { NewChatRecipients } from './useNewChatRecipients.ts';

/** The rows for a query: all who can be written to or, in the nested list, the team's Bots. */
export function usePickerRows(
  { recipients, isGroupMode }: NewChatRecipients,
  query: string,
  isNested: boolean,
) {
  const agents = useSteadyOrder(
    useStoreSelector(useClient().roster.snapshots, (roster) => roster.agents.rows, Object.is),
    'id',
  );
  const workingTeamId = useWorkingTeamId();
  const teamId = useFeatureGate(MULTIPLAYER_GATE) ? workingTeamId : null;
  const teamMembers = useTeamMemberList(teamId);
  const teamBots = useMemo(
    () => agents.filter((agent) => agent.visibility === 'team' && agent.teamId === teamId && !agent.isGroup),
    [agents, teamId],
  );
  const rows = useMemo<readonly PickerResult[]>(
    () =>
      isNested
        ? matchingByName(teamBots, query, ({ name }) => name).map((agent) => ({ kind: 'agent', agent }))
        : newChatCandidatesOf(agents, recipients, query, {
            isGroupMode,
            isTeamBotSearchEnabled: teamId !== null,
            // People join group chats only.
            groupChatTeamId: isGroupMode ? (teamId ?? undefined) : undefined,
            teamMembers: teamMembers ?? [],
          }),
    [agents, recipients, query, isGroupMode, isNested, teamId, teamMembers, teamBots],
  );
  return { rows, teamId, teamBots };
}
