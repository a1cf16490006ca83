import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { AnswerNote, keepFocusInRow } from '../../chat/answers/RequestCard.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useAutoReviewStackPage } from './useAutoReviewStackPage.ts';
import { isPendingRequest } from '../../client/entries/targetedAsk.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { AutoReviewApprovalCard } from './AutoReviewApprovalCard.tsx';
import { text } from './messages.ts';
import { useDenyAll } from './useDenyAll.ts';
import { useStackKeys } from './useStackKeys.ts';

/** Approvals in a row are read one by one, and only refused together: nothing is allowed that wasn't on screen. */
export function ApprovalStack({ entry, stack = [] }: CardViewProps<SendMessageEntry>) {
  const say = useTranslate();
  const { agentId, holdEntry } = useTranscriptInteractions();
  const others = stack.filter((member) => member.kind === 'send-message').filter(({ id }) => id !== entry.id);
  const members = [entry, ...others] as const;
  const { current, index, answers, pageTo } = useAutoReviewStackPage(agentId, members, isPendingRequest);
  const waiting = members.filter((member) => isPendingRequest(member) && !answers.has(member.id));
  const turnTo = (member: SendMessageEntry | undefined) => {
    if (!member) return;
    holdEntry?.(entry.id, 'unless-pinned');
    pageTo(member.id);
  };
  const next = waiting.includes(current) ? undefined : waiting[0];
  const keys = useStackKeys(next && (() => turnTo(next)));
  const isStacked = others.length > 0;
  // The first request may be answered before the others come: its keys count from the start.
  return (
    <div
      className="tamb-approval-stack"
      {...(isStacked && { role: 'group', 'aria-label': say(text.stack) })}
      {...keys}
    >
      {isStacked && waiting.length > 0 && (
        <div className="tamb-approval-stack__pager" data-step>
          <IconButton
            variant="ghost"
            size="sm"
            icon="chevron-left"
            aria-label={say(text.previous)}
            onClick={() => turnTo(members.at(index - 1))}
          />
          <span role="status">{say(text.stackPlace, { number: index + 1, count: members.length })}</span>
          <IconButton
            variant="ghost"
            size="sm"
            icon="chevron-right"
            aria-label={say(text.next)}
            onClick={() => turnTo(members[index + 1] ?? entry)}
          />
          <span>{say(text.stackWaiting, { count: waiting.length })}</span>
        </div>
      )}
      {(waiting.length > 0 ? [current] : members).map((member) => (
        <AutoReviewApprovalCard key={member.id} entry={member} isStacked={isStacked} />
      ))}
      {next && (
        <Button
          data-only-shows
          className="tamb-approval-stack__next"
          onClick={({ currentTarget }) => {
            keepFocusInRow(currentTarget);
            turnTo(next);
          }}
        >
          {say(text.nextWaiting)}
        </Button>
      )}
      {/* Last, so that the way to the next request is where the answer was pressed. */}
      <DenyAll shown={entry} waiting={waiting} />
    </div>
  );
}

function DenyAll({ shown, waiting }: { shown: SendMessageEntry; waiting: readonly SendMessageEntry[] }) {
  const say = useTranslate();
  const { count, about, missedCount, denyAll } = useDenyAll(shown, waiting);
  const { ref, accepts } = usePressGuard({ about });
  return (
    <>
      {missedCount > 0 && <AnswerNote>{say(text.notDenied, { count: missedCount })}</AnswerNote>}
      {count > 1 && (
        <Button
          ref={ref}
          variant="ghost"
          className="tamb-approval-stack__next"
          onClick={(event) => {
            if (!accepts(event)) return;
            keepFocusInRow(event.currentTarget);
            denyAll();
          }}
        >
          {say(text.denyAll, { count })}
        </Button>
      )}
    </>
  );
}
