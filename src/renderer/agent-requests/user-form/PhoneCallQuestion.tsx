import { type SubmitEvent, useEffect, useState } from 'react';
import { type FormRequest, questionDeadlineOf } from '../../../card-formats/forms/userForm.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { DAY_MS } from '../../../foundation/timing/durations.ts';
import { keepFocusInRow, RequestCard, RequestText } from '../../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { SettledLine } from '../../chat/answers/SettledLine.tsx';
import { usePhoneCallAnswer } from '../../chat/answers/usePhoneCallAnswer.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useBotName } from '../../chat/references/EntryPreview.tsx';
import { useClient } from '../../client/useClient.tsx';
import { KitInput } from '../../platform/app-kit/fields/KitInput.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { FormActions } from './FormActions.tsx';
import { text } from './messages.ts';
import { type FormAnswer, useFormAnswer } from './useFormAnswer.ts';
import { useFormDraft } from './useFormDraft.ts';

interface QuestionProps {
  entry: SendMessageEntry;
  form: FormRequest;
}

/** What a Bot asks while it is on the phone. Unanswered, it goes when the call stops waiting. */
export function PhoneCallQuestion({ entry, form }: QuestionProps) {
  const say = useTranslate();
  const { agentId } = useTranscriptInteractions();
  const answer = useFormAnswer(entry);
  const { sentAnswer, record } = usePhoneCallAnswer({ agentId, entryId: entry.id });
  const { status } = answer;
  const isExpired = useHasPassed(status ? undefined : questionDeadlineOf(entry));
  if (isExpired) return null;
  const isAnswered = status === 'submitted' || status === 'fill_failed';
  return (
    <RequestEntry entry={entry} variant="question" subject={form.title} isBare={status !== undefined}>
      {status ? (
        <SettledLine
          outcome={isAnswered ? 'granted' : 'closed'}
          label={say(text[isAnswered ? 'answered' : status])}
          detail={form.title}
        >
          {isAnswered && sentAnswer && (
            <KitInput aria-label={say(text.yourAnswer)} value={sentAnswer} disabled readOnly />
          )}
        </SettledLine>
      ) : (
        <OpenQuestion entry={entry} form={form} answer={answer} onLanded={record} />
      )}
    </RequestEntry>
  );
}

function OpenQuestion({
  entry,
  form,
  answer,
  onLanded,
}: QuestionProps & { answer: FormAnswer; onLanded(words: string): void }) {
  const say = useTranslate();
  const { agentId, viewer } = useTranscriptInteractions();
  const name = useBotName(agentId)?.trim() || say(text.unnamedBot);
  const { store } = useFormDraft(entry.id, ['answer']);
  const typed = useStore(store.values).answer ?? '';
  const words = typed.trim();
  const state = { ...answer, canAnswer: answer.canAnswer && viewer?.viewerIsOwner !== false };
  const submit = async (event: SubmitEvent<HTMLFormElement>) => {
    event.preventDefault();
    if (!state.canAnswer || words === '') return;
    keepFocusInRow(event.currentTarget);
    if (await answer.give({ values: { answer: words } })) onLanded(words);
  };
  const actions = (
    <FormActions
      answer={state}
      submitLabel={say(text.send)}
      runningLabel={say(text.sending)}
      isIncomplete={words === ''}
    />
  );
  return (
    <form onSubmit={(event) => void submit(event)}>
      <RequestCard icon="phone" title={visibleLineOf(form.title)} answer={state} actions={actions}>
        <RequestText>{say(text.askedOnCall, { name })}</RequestText>
        {form.instruction && <RequestText>{form.instruction}</RequestText>}
        <KitInput
          aria-label={say(text.yourAnswer)}
          placeholder={say(text.yourAnswer)}
          autoComplete="off"
          value={typed}
          disabled={!state.canAnswer}
          onChange={({ target }) => store.write({ answer: target.value })}
        />
      </RequestCard>
    </form>
  );
}

function useHasPassed(deadlineMs: number | undefined): boolean {
  const { clock } = useClient();
  const [nowMs, setNowMs] = useState(() => clock.now());
  useEffect(() => {
    if (deadlineMs === undefined || deadlineMs <= nowMs) return;
    const waitMs = Math.min(Math.max(deadlineMs - clock.now(), 1), DAY_MS);
    const timer = clock.schedule(waitMs, () => setNowMs(clock.now()));
    return () => timer.dispose();
  }, [clock, deadlineMs, nowMs]);
  return deadlineMs !== undefined && deadlineMs <= nowMs;
}
