import { useEffect, useMemo } from 'react';
import {
  type FormRequest,
  formRequestOf,
  isPhoneCallQuestion,
} from '../../../card-formats/forms/userForm.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { useAnswerable } from '../../chat/answers/answerable.ts';
import { outcomeOfSecretCall } from '../../chat/answers/answerEntry.ts';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { SettledLine } from '../../chat/answers/SettledLine.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { OpenFormCard } from './OpenFormCard.tsx';
import { PhoneCallQuestion } from './PhoneCallQuestion.tsx';
import { reconcileAfterWake } from './reconcileAfterWake.ts';
import { SentForm } from './SentForm.tsx';
import { useFormAnswer } from './useFormAnswer.ts';
import './userForm.css';

export function UserFormEntry({ entry }: CardViewProps<SendMessageEntry>) {
  const { agentId } = useTranscriptInteractions();
  const form = useMemo(() => formRequestOf(entry), [entry]);
  if (!form) return <UnknownMessageRow entry={entry} />;
  const Card = isPhoneCallQuestion(entry) ? PhoneCallQuestion : UserFormCard;
  // Entry ids repeat between Bots, and what was typed for one must never show in another's form.
  return <Card key={`${agentId} ${entry.id}`} entry={entry} form={form} />;
}

function UserFormCard({ entry, form }: { entry: SendMessageEntry; form: FormRequest }) {
  const say = useTranslate();
  const answer = useFormAnswer(entry);
  const { status } = answer;
  const isSent = status === 'submitted' || status === 'fill_failed';
  useWakeReconciliation(entry, isSent && entry.formResolution == null);
  return (
    <RequestEntry entry={entry} variant="question" subject={form.title} isBare={status && !isSent}>
      {!status && <OpenFormCard entryId={entry.id} form={form} answer={answer} />}
      {isSent && <SentForm entry={entry} form={form} status={status} />}
      {status && !isSent && <SettledLine outcome="closed" label={say(text[status])} detail={form.title} />}
    </RequestEntry>
  );
}

/** Only once the values were taken: before that, a reminder would hand the Bot an empty form. */
function useWakeReconciliation(entry: SendMessageEntry, isOverdue: boolean) {
  const entryId = entry.id;
  const { source, clock } = useClient();
  const answerable = useAnswerable(entry);
  const { agentId, sessionId } = answerable.kind === 'yes' ? answerable : { agentId: '', sessionId: '' };
  useEffect(() => {
    if (!isOverdue || !agentId) return;
    const leaving = new AbortController();
    const reminder = { agentId, entryId, values: {}, ...(sessionId && { sessionId }) };
    const remind = () => outcomeOfSecretCall(source.submitUserForm(reminder), null);
    void reconcileAfterWake({ clock, signal: leaving.signal, remind });
    return () => leaving.abort();
  }, [isOverdue, agentId, sessionId, entryId, source, clock]);
}
