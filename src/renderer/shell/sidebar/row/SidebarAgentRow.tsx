import { memo } from 'react';
import { AgentAvatar } from '../../../avatars/AgentAvatar.tsx';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { KitAgentItem } from '../../../platform/app-kit/rows/KitAgentItem.tsx';
import { formatRelativeTime } from '../../../platform/messages/relativeTime.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../../messages.ts';
import { RowIndicator } from './RowIndicator.tsx';
import { lastEntryPreviewText } from './rowPreview.ts';

export interface SidebarAgentRowProps {
  agent: AgentRow;
  isSelected: boolean;
  nowMs: number;
  onSelect: (agentId: string) => void;
}

export const SidebarAgentRow = memo(function SidebarAgentRow(props: SidebarAgentRowProps) {
  const { agent, isSelected, nowMs, onSelect } = props;
  const say = useTranslate();
  const { id, name, lastEntry, lastActivityAt, hasUnread, isRunning } = agent;
  const preview = lastEntryPreviewText(lastEntry, say);
  return (
    <KitAgentItem
      data-agent-id={id}
      // The name is hidden where the list is narrow.
      title={name}
      avatar={<AgentAvatar agent={agent} size="lg" isStatic={!isRunning} />}
      name={name}
      preview={preview || say(text.new)}
      isSelected={isSelected}
      isUnread={hasUnread && !isSelected}
      end={
        <>
          <span className="tamb-row-time">
            {preview !== '' &&
              lastActivityAt !== undefined &&
              formatRelativeTime(say, lastActivityAt, { nowMs })}
          </span>
          <RowIndicator agent={agent} isSelected={isSelected} />
        </>
      }
      onClick={() => onSelect(id)}
    />
  );
});
