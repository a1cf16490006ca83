import { useId, useState } from 'react';
import { ThreadLead } from '../chat/cloud-agents/ThreadLead.tsx';
import { type AgentTask, THREADS_GATE } from '../client/activity/threadMarks.ts';
import { useThreadsTray } from '../client/activity/useThreadsTray.ts';
import { useFeatureGate } from '../client/experiments/featureGates.ts';
import { useKeyedStoreRead } from '../client/reads/useStoreRead.ts';
import type { AgentRow } from '../client/roster/agentRow.ts';
import { useClient } from '../client/useClient.tsx';
import {
  InfoPaneCardList,
  InfoPaneSection,
  InfoPaneShowMoreButton,
} from '../platform/app-kit/info-pane/sections.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { ThreadRow } from './ThreadRow.tsx';
import { attentionStateOf, type MarkedThread, trayFactsOf, useMarkedThreads } from './useThreads.ts';

const threadsRead = { name: 'agent-tasks', copy: text.readFailed };

/** A Bot's threads in its info pane. Without any, there is no section. */
export function ThreadsSection({ agent }: { agent: AgentRow }) {
  const isOn = useFeatureGate(THREADS_GATE);
  return useKeyedStoreRead(threadsRead, isOn ? agent.id : null, useClient().agentTasks).row({
    loading: null,
    asleep: null,
    value: ({ tasks }) => <ThreadsTray agentId={agent.id} tasks={tasks} />,
  });
}

/** What waits for the user, or is finished, has a mark of its own. */
function leadOf(thread: MarkedThread) {
  const state = attentionStateOf(thread);
  if (state === 'attention' || state === 'done') return null;
  return <ThreadLead isWorking={state === 'working'} name={thread.task.name} />;
}

function ThreadsTray({ agentId, tasks }: { agentId: string; tasks: readonly AgentTask[] }) {
  const say = useTranslate();
  const headingId = useId();
  const [isHeld, setIsHeld] = useState(false);
  const [isExpanded, setIsExpanded] = useState(false);
  const threads = useMarkedThreads(agentId, tasks);
  const { active, overflow } = useThreadsTray(agentId, threads, trayFactsOf, isHeld);
  if (active.length + overflow.length === 0) return null;
  return (
    <InfoPaneSection heading={say(text.threads)} headingId={headingId}>
      <div onPointerEnter={() => setIsHeld(true)} onPointerLeave={() => setIsHeld(false)}>
        <InfoPaneCardList labelledBy={headingId}>
          {(isExpanded ? [...active, ...overflow] : active).map((thread) => (
            <ThreadRow key={thread.task.id} {...{ agentId, thread }} lead={leadOf(thread)} />
          ))}
        </InfoPaneCardList>
        {overflow.length > 0 && (
          <InfoPaneShowMoreButton isExpanded={isExpanded} onClick={() => setIsExpanded(!isExpanded)}>
            {isExpanded ? say(text.showFewer) : say(text.showOlder, { count: overflow.length })}
          </InfoPaneShowMoreButton>
        )}
      </div>
    </InfoPaneSection>
  );
}
