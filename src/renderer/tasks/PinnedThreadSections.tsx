import { useEffect, useId, useMemo } from 'react';
import type { PinnedThread } from '../client/activity/pinnedThreads.ts';
import type { AgentRow } from '../client/roster/agentRow.ts';
import { useAgentLabel } from '../client/selection/useAgentLabel.ts';
import { useClient } from '../client/useClient.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';
import { ThreadRow } from './ThreadRow.tsx';
import { useMarkedThreads } from './useThreads.ts';

/** No call lists the pins of all Bots. Those of the others show once their Bot has been opened. */
const ASKED_BOTS = 12;

/** In the sidebar: one section for each Bot with pinned threads. */
export function PinnedThreadSections() {
  const { pinnedThreads, agentTasks, roster } = useClient();
  const pins = useStore(pinnedThreads);
  const byBot = useMemo(() => Map.groupBy(pins, ({ agentId }) => agentId), [pins]);
  const watchedIds = useStoreSelector(roster.snapshots, ({ agentsById }) => {
    const first = agentsById
      .values()
      .filter(({ isGroup }) => !isGroup)
      .take(ASKED_BOTS)
      .map(({ id }) => id);
    return [...new Set([...first, ...byBot.keys().filter((id) => agentsById.has(id))])].sort();
  });
  useEffect(() => {
    const releases = watchedIds.map(agentTasks.watch);
    return () => {
      for (const release of releases) release();
    };
  }, [agentTasks, watchedIds]);
  return [...byBot].map(([agentId, own]) => <PinsOfListedBot key={agentId} agentId={agentId} pins={own} />);
}

function PinsOfListedBot({ agentId, pins }: { agentId: string; pins: PinnedThread[] }) {
  const agent = useStoreSelector(
    useClient().roster.snapshots,
    ({ agentsById }) => agentsById.get(agentId),
    Object.is,
  );
  return agent && !agent.isHiddenFromSidebar && <PinsOfBot agent={agent} pins={pins} />;
}

function PinsOfBot({ agent, pins }: { agent: AgentRow; pins: PinnedThread[] }) {
  const say = useTranslate();
  const headingId = useId();
  const { name } = useAgentLabel(agent);
  const threads = useMarkedThreads(agent.id, pins);
  return (
    <div className="tamb-pinned-threads">
      <div id={headingId} className="tamb-agents-sidebar__section">
        <span>{say(text.pinnedOf, { name })}</span>
      </div>
      <ul className="tamb-thread-list" aria-labelledby={headingId}>
        {threads.map((thread) => (
          <ThreadRow key={thread.task.id} agentId={agent.id} thread={thread} isCompact />
        ))}
      </ul>
    </div>
  );
}
