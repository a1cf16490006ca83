import { type ReactElement, type RefObject, useEffect, useState } from 'react';
import { botLabel } from '../../../../foundation/model/bots/agentDisplayName.ts';
import { lastEntryPreviewText } from '../../../../foundation/model/previews/entryPreview.ts';
import { markdownToPlainText } from '../../../../foundation/plain-text/plainText.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../../foundation/timing/timerSlot.ts';
import { AgentAvatar } from '../../../avatars/AgentAvatar.tsx';
import { type AgentRow, isServerHosted } from '../../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../../client/selection/useAgentLabel.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitHoverCard } from '../../../platform/app-kit/floating/KitHoverCard.tsx';
import { KitDevBadge } from '../../../platform/app-kit/status/status.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';
import { useSidebarInteraction, useSidebarAgent } from '../sidebarContext.ts';
import { AgentTitleTag } from '../row/RowIndicators.tsx';
import './hoveredRowCard.css';

const resting = createDelayPolicy({ name: 'sidebar-hover-card', delayMs: 700 });
const MOST_DRAFT_CHARACTERS = 1000;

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
  const isEnabled = useSidebarInteraction(({ menu, dragged, renaming }) => !menu && !dragged && !renaming);
  if (!agent) return null;
  return (
    <AgentRowPreviewCard
      agent={agent}
      displayName={name}
      isDevBadgeVisible={desktop.initialEnvironment.isDev && agent.origin === 'dev'}
      isHostReachable={isBoxReachable || isServerHosted(agent)}
      isEnabled={isEnabled}
      draftPreview={markdownToPlainText(draft?.prompt ?? '', MOST_DRAFT_CHARACTERS, 'as-shown').text}
      lastEntryPreview={lastEntryPreviewText(agent.lastEntry, agent.lastMessagePreviewSource, texts)}
    >
      <span className="tamb-row-preview__anchor" style={{ left, top, width, height }} />
    </AgentRowPreviewCard>
  );
}

interface AgentRowPreviewCardProps {
  agent: AgentRow;
  displayName: string;
  isDevBadgeVisible: boolean;
  isHostReachable: boolean;
  isEnabled: boolean;
  draftPreview: string;
  lastEntryPreview: string;
  /** What the card stands beside. */
  children: ReactElement;
}

function AgentRowPreviewCard(props: AgentRowPreviewCardProps) {
  const { agent, displayName, draftPreview, lastEntryPreview } = props;
  const say = useTranslate();
  const content = (
    <div className="tamb-row-preview">
      <header>
        <AgentAvatar agent={agent} size="md" />
        <b>{displayName}</b>
        {agent.title && <AgentTitleTag>{agent.title}</AgentTitleTag>}
        {props.isDevBadgeVisible && <KitDevBadge />}
      </header>
      {agent.description && (
        <p data-part="description" dir="auto">
          {agent.description}
        </p>
      )}
      {draftPreview ? (
        <p>{say(text.draft, { text: draftPreview })}</p>
      ) : (
        lastEntryPreview && <p dir="auto">{lastEntryPreview}</p>
      )}
      {agent.isGroup && <GroupMemberList agent={agent} />}
      {!props.isHostReachable && <p data-part="description">{say(text.outOfReach)}</p>}
    </div>
  );
  return (
    <KitHoverCard
      open
      disabled={!props.isEnabled}
      placement="right-start"
      width={260}
      aria-label={say(text.previewOf, { name: displayName })}
      content={content}
    >
      {props.children}
    </KitHoverCard>
  );
}

function GroupMemberList({ agent }: { agent: AgentRow }) {
  const texts = useTexts();
  const members = useStoreSelector(useClient().roster.snapshots, ({ agentsById }) =>
    agent.memberIds.flatMap((id) => agentsById.get(id) ?? []),
  );
  return (
    <ul className="tamb-row-preview__members">
      <li>{texts.say(text.members, { count: members.length })}</li>
      {members.map((member) => (
        <li key={member.id}>
          <AgentAvatar agent={member} size="sm" />
          {botLabel(member, texts)}
        </li>
      ))}
    </ul>
  );
}
