import { useClient } from '../../client/useClient.tsx';
import { formatRelativeTime } from '../../platform/messages/relativeTime.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import type { WaitingBot } from './boardRows.ts';
import { text } from './messages.ts';
import {
  type RowPlace,
  TaskBoardRowButton,
  TaskBoardRowFrame,
  TaskBoardRowLead,
  useBoardBot,
} from './rowPieces.tsx';

/** A question, approval, form or draft in a Bot's main conversation, to which the row leads. */
export function WaitingBotRow({
  row: { agentId, reason, sinceMs },
  density,
  isFirstInSection,
  isTabStop,
}: RowPlace & { row: WaitingBot }) {
  const texts = useTexts();
  const nowMs = useNowMs();
  const { selection } = useClient();
  const bot = useBoardBot(agentId);
  return (
    <TaskBoardRowFrame isFirst={isFirstInSection}>
      <TaskBoardRowButton
        lead={<TaskBoardRowLead agent={bot.agent} group="attention" density={density} />}
        name={reason || texts.say(text.waits)}
        botName={bot.name}
        status={null}
        isTabStop={isTabStop}
        onClick={() => selection.select(agentId, { sessionId: '' })}
      >
        {sinceMs > 0 && formatRelativeTime(texts, sinceMs, { nowMs })}
      </TaskBoardRowButton>
    </TaskBoardRowFrame>
  );
}
