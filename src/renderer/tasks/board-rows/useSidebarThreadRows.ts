import { useEffect, useMemo } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { TasksByAgent } from '../../client/activity/knownThreads.ts';
import { isAwaitingIn } from '../../client/activity/awaiting.ts';
import { usesSubagents } from '../../client/activity/threadMarks.ts';
import { useWorkingCloudAgents } from '../../client/cloud-agents/useWorkingCloudAgents.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { agentSessionIdOf } from '../../client/transcript/viewedSession.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { allOf } from './allOf.ts';
import { pendingTaskRows, sidebarThreadRows, type ThreadedBot, type WaitingBot } from './boardRows.ts';
import { useSteadyValue } from './useSteadyValue.ts';

/** No call lists the threads of all Bots, so only the most recent ones are asked without a reason. */
const ASKED_BOTS = 12;

export const canHaveThreads = (agent: AgentRow): boolean => !agent.isGroup && !agent.isHiddenFromSidebar;

const hasThreadNews = ({ unreadThreadCount, workingTaskSessionIds, awaitingSessionIds }: AgentRow) =>
  Boolean(unreadThreadCount || workingTaskSessionIds?.length || awaitingSessionIds?.some(Boolean));

/** Leaves out what changes with each word of an answer. */
const threadFactsOf = (agent: AgentRow): ThreadedBot => ({
  id: agent.id,
  viewerIsOwner: agent.viewerIsOwner,
  viewerSessionId: agent.viewerSessionId,
  awaitingSessionIds: agent.awaitingSessionIds,
  workingTaskSessionIds: agent.workingTaskSessionIds,
});

function useRunningSubagentIds(tasksByAgent: TasksByAgent): string[] {
  const { subagents } = useClient();
  const reads = useMemo(
    () =>
      allOf(
        [...tasksByAgent]
          .filter(([, tasks]) => tasks.some(usesSubagents))
          .map(([agentId]) => subagents.snapshotsFor(agentId)),
      ),
    [subagents, tasksByAgent],
  );
  return useStoreSelector(reads, (states) =>
    states.flatMap((state) => shownValue(state)?.map(({ subagentId }) => subagentId) ?? []),
  );
}

const waitingBotsOf = ({ agents }: { agents: { rows: readonly AgentRow[] } }): WaitingBot[] =>
  agents.rows.flatMap((agent) => {
    const { id: agentId, isHiddenFromSidebar, awaitingUserResponse: awaited } = agent;
    const waits = awaited && !isHiddenFromSidebar && isAwaitingIn(agent, agentSessionIdOf(agent));
    return waits ? { agentId, reason: awaited.reason, sinceMs: awaited.since } : [];
  });

/** The Bots that wait for the user, and the threads and requests of the recent Bots, and of those with pins, with news, or whose threads are known anyway. */
export function useSidebarThreadRows(askedBots = ASKED_BOTS) {
  const { roster, agentTasks, pinnedThreads, taskSubmissions } = useClient();
  const tasksByAgent = useStore(agentTasks.tasksByAgent);
  const archive = useStore(agentTasks.archiveMarks);
  const submissions = useStore(taskSubmissions.snapshots);
  const cloudAgentIds = useWorkingCloudAgents([...tasksByAgent.values()].flat());
  const workingIds = useSteadyValue([...useRunningSubagentIds(tasksByAgent), ...cloudAgentIds]);
  const pins = useStore(pinnedThreads);
  const selectBots = useMemo(() => {
    const wanted = new Set([
      ...tasksByAgent.keys(),
      ...[...pins, ...submissions].map(({ agentId }) => agentId),
    ]);
    return ({ agents }: { agents: { rows: readonly AgentRow[] } }) =>
      agents.rows
        .filter(canHaveThreads)
        .filter((agent, at) => at < askedBots || wanted.has(agent.id) || hasThreadNews(agent))
        .map(threadFactsOf);
  }, [tasksByAgent, pins, submissions, askedBots]);
  const bots = useSteadyValue(useStoreSelector(roster.snapshots, selectBots));
  const waiting = useSteadyValue(useStoreSelector(roster.snapshots, waitingBotsOf));
  const botIds = useSteadyValue(bots.map(({ id }) => id));
  useEffect(() => agentTasks.watchSidebarThreads(botIds), [agentTasks, botIds]);
  return useMemo(
    () => ({
      botIds,
      waiting,
      rows: sidebarThreadRows(bots, tasksByAgent, archive, workingIds).filter(
        ({ isArchived }) => !isArchived,
      ),
      pending: pendingTaskRows(submissions, bots),
    }),
    [bots, botIds, waiting, tasksByAgent, archive, workingIds, submissions],
  );
}
