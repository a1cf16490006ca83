import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useTeamBotAutomations } from '../../../client/activity/useTeamBotAutomations.ts';
import { settleRead } from '../../../client/reads/readSource.ts';
import { useKeyedStoreRead } from '../../../client/reads/useStoreRead.ts';
import { type AgentRow, isServerHosted } from '../../../client/roster/agentRow.ts';
import { useClient } from '../../../client/useClient.tsx';
import { text } from './messages.ts';

export const routinesRead = { name: 'automations', copy: text.readFailed };

/** The viewer's own routines and, of a team Bot, those of teammates. Either list shows without the other. */
export function useBotRoutines(agent: AgentRow) {
  const ownRead = useKeyedStoreRead(routinesRead, agent.id, useClient().automations);
  const own = settleRead(ownRead.source).state;
  const isTeamBot = isServerHosted(agent) && agent.visibility === 'team';
  const { entry: teamEntry, state: team } = useTeamBotAutomations(isTeamBot ? agent.id : null);
  const automations = shownValue(own) ?? [];
  const teamAutomations = shownValue(team)?.automations ?? [];
  const cold = [own, team].filter((state) => shownValue<unknown>(state) === undefined);
  return {
    automations,
    /** The viewer's own routines may run as somebody else, or as nobody. */
    teammateAutomations: teamAutomations.filter(
      ({ automationId, runAs }) => !runAs.isViewer && !automations.some(({ id }) => id === automationId),
    ),
    /** The team's list has the viewer's own too, with what only the team knows of them. */
    teamFactsOf: (id: string) => teamAutomations.find(({ automationId }) => automationId === id),
    teamEntry,
    /** Whether nobody can say what routines teammates have. */
    isTeamUnavailable: team.status === 'unavailable',
    isSettled: cold.every(({ status }) => status !== 'loading'),
    coldFailure: cold.find((state) => state.status === 'failed')?.failure,
    retry(): void {
      if (own.status === 'failed') ownRead.source.retry();
      if (team.status === 'failed') teamEntry?.refresh();
    },
  };
}
