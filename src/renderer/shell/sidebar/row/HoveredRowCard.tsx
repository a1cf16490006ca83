import { type RefObject, useEffect, useState } from 'react';
import { lastEntryPreviewText } from '../../../../foundation/model/previews/entryPreview.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../../foundation/timing/timerSlot.ts';
import { isServerHosted } from '../../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../../client/selection/useAgentLabel.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { useInteraction, useSidebarAgent } from '../sidebarContext.ts';
import { AgentRowPreviewCard } from './RowPreview.tsx';

const resting = createDelayPolicy({ name: 'sidebar-hover-card', delayMs: 700 });

interface Hovered {
  agentId: string;
  box: DOMRect;
}

/** One card for all rows, beside the one that the pointer rests on. Any press or scroll takes it away. */
export function HoveredRowCard({ sidebar }: { sidebar: RefObject<HTMLElement | null> }) {
  const [hovered, setHovered] = useState<Hovered | null>(null);
  useEffect(() => {
    const timer = createTimerSlot();
    const listening = new AbortController();
    const options = { signal: listening.signal, capture: true };
    let under: HTMLElement | null = null;
    const close = () => {
      timer.clear();
      setHovered(null);
    };
    const follow = ({ target, buttons }: PointerEvent) => {
      const isInside = target instanceof Element && sidebar.current?.contains(target);
      const row = isInside ? target.closest<HTMLElement>('[data-agent-id]') : null;
      if (row === under) return;
      under = row;
      close();
      const agentId = row?.dataset.agentId;
      if (row && agentId && buttons === 0)
        timer.arm(resting.arm(() => setHovered({ agentId, box: row.getBoundingClientRect() })));
    };
    document.addEventListener('pointermove', follow, options);
    for (const type of ['pointerdown', 'keydown', 'wheel'])
      document.addEventListener(type, close, { ...options, passive: true });
    sidebar.current?.addEventListener('pointerleave', close, { signal: listening.signal });
    return () => {
      listening.abort();
      timer.dispose();
    };
  }, [sidebar]);
  return hovered && <Card key={hovered.agentId} {...hovered} />;
}

function Card({ agentId, box: { left, top, width, height } }: Hovered) {
  const texts = useTexts();
  const { roster, drafts, desktop } = useClient();
  const agent = useSidebarAgent(agentId);
  const { name } = useAgentLabel(agent);
  const { draft } = useStore(drafts.snapshotsFor(agentId));
  const isBoxReachable = useStoreSelector(roster.snapshots, ({ boxFailure }) => boxFailure === null);
  const isEnabled = useInteraction(({ menu, dragged, renaming }) => !menu && !dragged && !renaming);
  if (!agent) return null;
  return (
    <AgentRowPreviewCard
      agent={agent}
      displayName={name}
      isDevBadgeVisible={desktop.initialEnvironment.isDev && agent.origin === 'dev'}
      isHostReachable={isBoxReachable || isServerHosted(agent)}
      isEnabled={isEnabled}
      draftPreview={draft?.prompt.trim() ?? ''}
      lastEntryPreview={lastEntryPreviewText(agent.lastEntry, agent.lastMessagePreviewSource, texts)}
    >
      <span className="tamb-row-preview__anchor" style={{ left, top, width, height }} />
    </AgentRowPreviewCard>
  );
}
