import type { SubmitEvent } from 'react';
import { type FormRequest, questionDeadlineOf } from '../../../card-formats/forms/userForm.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { AnswerNote, keepFocusInRow, RequestCard, RequestText } from '../../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { SettledLine } from '../../chat/answers/SettledLine.tsx';
import { usePhoneCallAnswer } from '../../chat/answers/usePhoneCallAnswer.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useBotName } from '../../chat/references/EntryPreview.tsx';
import { KitInput } from '../../platform/app-kit/fields/KitInput.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { serviceClock } from '../../platform/timing/serviceClock.ts';
import { useDeadlineRerender } from '../../platform/timing/useDeadlineRerender.ts';
import { askingBotIdOf } from '../auto-review/useAskingBotName.ts';
import { FormActions } from './FormActions.tsx';
import { text } from './messages.ts';
import { type FormAnswer, useFormAnswer } from './useFormAnswer.ts';

interface QuestionProps {
  entry: SendMessageEntry;
  form: FormRequest;
}

/** What a Bot asks while it is on the phone. The call waits for a while only, but nothing that was typed goes with it. */
export function PhoneCallQuestion({ entry, form }: QuestionProps) {
  const say = useTranslate();
  const { agentId } = useTranscriptInteractions();
  const answer = useFormAnswer(entry);
  const { sentAnswer, record, typed, type } = usePhoneCallAnswer({ agentId, entryId: entry.id });
  const { status } = answer;
  const deadlineMs = questionDeadlineOf(entry);
  const isAhead = useDeadlineRerender(deadlineMs ?? null, serviceClock);
  const hasPassed = deadlineMs !== undefined && !isAhead;
  const isOver = status !== undefined || (hasPassed && answer.phase !== 'running');
  const isAnswered = status === 'submitted' || status === 'fill_failed';
  const isClosed = isOver && (isAnswered || typed.trim() === '');
  // The entry of a call that has stopped waiting reads as dismissed.
  const ending = !status || status === 'dismissed' ? 'unanswered' : status;
  // The question wasn't answered, and can't be any more.
  if (isClosed && hasPassed && ending === 'unanswered') return null;
  return (
    <RequestEntry entry={entry} variant="question" subject={form.title} isBare={isClosed}>
      {isClosed ? (
        <SettledLine
          outcome={isAnswered ? 'granted' : 'closed'}
          label={say(text[isAnswered ? 'answered' : ending])}
          detail={form.title}
        >
          {isAnswered && sentAnswer && (
            <KitInput aria-label={say(text.yourAnswer)} value={sentAnswer} disabled readOnly />
          )}
        </SettledLine>
      ) : (
        <OpenQuestion {...{ entry, form, answer, isOver, typed }} onType={type} onLanded={record} />
      )}
    </RequestEntry>
  );
}

interface OpenQuestionProps extends QuestionProps {
  answer: FormAnswer;
  isOver: boolean;
  typed: string;
  onType(words: string): void;
  onLanded(words: string): void;
}

function OpenQuestion({ entry, form, answer, isOver, typed, onType, onLanded }: OpenQuestionProps) {
  const say = useTranslate();
  const { agentId, viewer } = useTranscriptInteractions();
  const name = useBotName(askingBotIdOf(entry, agentId))?.trim() || say(text.unnamedBot);
  const words = typed.trim();
  const state = {
    ...answer,
    canAnswer: answer.canAnswer && !isOver && viewer?.viewerIsOwner !== false,
    // After an answer or a dismissal, the typed words needn't be kept.
    async give(wish: Parameters<FormAnswer['give']>[0]) {
      const hasLanded = await answer.give(wish);
      if (hasLanded) onType('');
      return hasLanded;
    },
  };
  const submit = async (event: SubmitEvent<HTMLFormElement>) => {
    event.preventDefault();
    if (!state.canAnswer || words === '') return;
    keepFocusInRow(event.currentTarget);
    if (await state.give({ values: { answer: words } })) onLanded(words);
  };
  const actions = isOver ? (
    <AnswerNote>{say(text.callOver)}</AnswerNote>
  ) : (
    <FormActions
      answer={state}
      submitLabel={say(text.send)}
      runningLabel={say(text.sending)}
      isIncomplete={words === ''}
    />
  );
  return (
    <form onSubmit={(event) => void submit(event)}>
      <RequestCard
        icon="phone"
        title={visibleLineOf(form.title)}
        answer={isOver ? undefined : state}
        isWaiting={!isOver}
        actions={actions}
      >
        <RequestText>{say(text.askedOnCall, { name })}</RequestText>
        {form.instruction && (
          <RequestText>
            <bdi>{form.instruction}</bdi>
          </RequestText>
        )}
        <KitInput
          aria-label={say(text.yourAnswer)}
          placeholder={say(text.yourAnswer)}
          autoComplete="off"
          value={typed}
          disabled={!state.canAnswer && !isOver}
          // It keeps the focus, or the rest of the answer would be typed into the prompt.
          readOnly={isOver}
          onChange={({ target }) => onType(target.value)}
        />
      </RequestCard>
    </form>
  );
}
