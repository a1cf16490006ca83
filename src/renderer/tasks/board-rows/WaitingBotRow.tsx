import { useClient } from '../../client/useClient.tsx';
import { formatRelativeTime } from '../../platform/messages/relativeTime.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import type { WaitingBot } from './boardRows.ts';
import { text } from './messages.ts';
import { type RowPlace, TaskBoardRowButton, TaskBoardRowFrame } from './rowPieces.tsx';

/** A question, approval, form or draft in a Bot's main conversation, to which the row leads. */
export function WaitingBotRow({
  row: { agentId, reason, sinceMs },
  isFirstInSection,
  ...place
}: RowPlace & { row: WaitingBot }) {
  const texts = useTexts();
  const nowMs = useNowMs();
  const { selection } = useClient();
  return (
    <TaskBoardRowFrame isFirst={isFirstInSection}>
      <TaskBoardRowButton
        {...place}
        agentId={agentId}
        group="attention"
        name={reason || texts.say(text.waits)}
        onClick={() => selection.select(agentId, { sessionId: '' })}
      >
        {sinceMs > 0 && formatRelativeTime(texts, sinceMs, { nowMs })}
      </TaskBoardRowButton>
    </TaskBoardRowFrame>
  );
}
