import type { ReactElement } from 'react';
import { botLabel } from '../../../../foundation/model/bots/agentDisplayName.ts';
import { AgentAvatar } from '../../../avatars/AgentAvatar.tsx';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitHoverCard } from '../../../platform/app-kit/floating/KitHoverCard.tsx';
import { KitDevBadge } from '../../../platform/app-kit/status/status.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { text } from '../messages.ts';
import { AgentTitleTag } from './RowIndicators.tsx';
import './rowPreview.css';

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

export function AgentRowPreviewCard(props: AgentRowPreviewCardProps) {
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

export function GroupMemberList({ agent }: { agent: AgentRow }) {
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
