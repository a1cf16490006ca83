import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { KitStatusDot } from '../../../platform/app-kit/status/status.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { ProgressRing } from '../../../platform/ui-kit/status/ProgressRing.tsx';
import { text } from '../../messages.ts';

/** What the user most wants to know of a Bot: that it waits for them, works, or has said something. */
export function RowIndicator({ agent, isSelected }: { agent: AgentRow; isSelected: boolean }) {
  const say = useTranslate();
  if (agent.awaitingUserResponse !== null)
    return <KitStatusDot status="needs-attention" title={say(text.waitsForYou)} />;
  if (agent.isRunning) return <ProgressRing indeterminate size={14} aria-label={say(text.working)} />;
  if (agent.hasUnread && !isSelected) return <KitStatusDot status="info" title={say(text.unread)} />;
  return null;
}
