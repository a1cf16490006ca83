import { useMemo, useState } from 'react';
import type { PinnedThread } from '../../../client/activity/pinnedThreads.ts';
import { useAgentRow } from '../../../client/roster/useAgentRow.ts';
import { useAgentLabel } from '../../../client/selection/useAgentLabel.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStore, useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { ThreadRow } from '../../../tasks/ThreadRow.tsx';
import { useMarkedThreads } from '../../../tasks/useThreads.ts';
import { LockedSidebarSection } from '../sections/Sections.tsx';

/** One section for each Bot with pinned threads. */
export function PinnedThreadSections() {
  const pins = useStore(useClient().pinnedThreads);
  const byBot = useMemo(() => Map.groupBy(pins, ({ agentId }) => agentId), [pins]);
  return [...byBot].map(([agentId, own]) => <PinsOfBot key={agentId} agentId={agentId} pins={own} />);
}

function PinsOfBot({ agentId, pins }: { agentId: string; pins: PinnedThread[] }) {
  const [isFolded, setIsFolded] = useState(false);
  const agent = useAgentRow(agentId);
  const { name } = useAgentLabel(agent);
  // A remembered pin doesn't know who works for it; the listed thread does.
  const listed = useStoreSelector(useClient().agentTasks.tasksByAgent, (byAgent) => byAgent.get(agentId));
  const tasks = useMemo(
    () => pins.map((pin) => listed?.find(({ id }) => id === pin.id) ?? pin),
    [pins, listed],
  );
  const threads = useMarkedThreads(agentId, tasks);
  if (!agent || agent.isHiddenFromSidebar) return null;
  return (
    <div className="tamb-pinned-threads" data-pinned-thread-section={agentId}>
      <LockedSidebarSection
        label={name}
        count={pins.length}
        isFolded={isFolded}
        onToggleFolded={() => setIsFolded(!isFolded)}
      >
        <ul className="tamb-thread-list">
          {threads.map((thread) => (
            <ThreadRow key={thread.task.id} agentId={agentId} thread={thread} form="compact" />
          ))}
        </ul>
      </LockedSidebarSection>
    </div>
  );
}
