import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { PromptRunText } from '../PromptRunText.tsx';
import { TaskStatusGlyph } from '../ThreadRow.tsx';
import type { PendingRow } from './boardRows.ts';
import { text } from './messages.ts';
import { type RowPlace, TaskBoardRowAction, TaskBoardRowButton, TaskBoardRowFrame } from './rowPieces.tsx';

const PHASE_TEXTS = {
  working: text.starting,
  answered: text.answered,
  unfinished: text.unfinished,
  undelivered: text.undelivered,
};

const PendingPhaseGlyph = ({ phase }: Pick<PendingRow, 'phase'>) =>
  phase === 'answered' ? (
    <Icon name="chat-bubble" />
  ) : (
    <TaskStatusGlyph state={phase === 'working' ? 'working' : 'attention'} />
  );

/** A request that has no thread. It leads to the chat that it was sent in. */
export function PendingTaskRow({
  row: { submission, phase },
  density,
  isFirstInSection,
  isTabStop,
}: RowPlace & { row: PendingRow }) {
  const say = useTranslate();
  const { selection, taskSubmissions } = useClient();
  return (
    <TaskBoardRowFrame isFirst={isFirstInSection} data-pending-phase={phase}>
      <TaskBoardRowButton
        {...{ density, isTabStop }}
        agentId={submission.agentId}
        name={submission.prompt ? <PromptRunText {...submission} /> : say(text.onlyFiles)}
        status={{
          text: say(PHASE_TEXTS[phase]),
          ...((phase === 'unfinished' || phase === 'undelivered') && { tone: 'warn' }),
        }}
        onClick={() => selection.select(submission.agentId, { sessionId: '' })}
      >
        <PendingPhaseGlyph phase={phase} />
      </TaskBoardRowButton>
      <TaskBoardRowAction
        icon="x"
        title={say(text.dismiss)}
        aria-label={say(text.dismiss)}
        isTabStop={isTabStop}
        onClick={() => taskSubmissions.drop(submission.nonce)}
      />
    </TaskBoardRowFrame>
  );
}
