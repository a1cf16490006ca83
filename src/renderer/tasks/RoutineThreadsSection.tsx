import { useId } from 'react';
import { THREADS_GATE } from '../client/activity/threadMarks.ts';
import { useFeatureGate } from '../client/experiments/featureGates.ts';
import { useIsReadSettled } from '../client/reads/useIsReadSettled.ts';
import type { AgentRow } from '../client/roster/agentRow.ts';
import { useClient } from '../client/useClient.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../platform/app-kit/info-pane/sections.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { ThreadRow } from './ThreadRow.tsx';
import { useListedTasks, useMarkedThreads } from './useThreads.ts';

/** The threads that a Bot's routines began. Without any, there is no section. */
export const RoutineThreadsSection = ({ agent }: { agent: AgentRow }) =>
  useFeatureGate(THREADS_GATE) && <RoutineThreads agentId={agent.id} />;

function RoutineThreads({ agentId }: { agentId: string }) {
  const say = useTranslate();
  const headingId = useId();
  const threads = useMarkedThreads(agentId, useListedTasks(agentId, 'automationTasks'));
  // The routines stand above, and would push these away.
  const areRoutinesRead = useIsReadSettled(useClient().automations.snapshotsFor(agentId));
  if (threads.length === 0 || !areRoutinesRead) return null;
  return (
    <InfoPaneSection heading={say(text.routineThreads)} headingId={headingId}>
      <InfoPaneCardList labelledBy={headingId}>
        {threads.map((thread) => (
          <ThreadRow key={thread.task.id} agentId={agentId} thread={thread} />
        ))}
      </InfoPaneCardList>
    </InfoPaneSection>
  );
}
