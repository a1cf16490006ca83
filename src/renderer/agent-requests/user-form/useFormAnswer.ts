import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { outcomeOfCall, outcomeOfSecretCall } from '../../chat/answers/answerEntry.ts';
import { type AnswerState, useAnswer } from '../../chat/answers/useAnswer.ts';
import { useLocalAnswer } from '../../chat/answers/useLocalAnswer.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useClient } from '../../client/useClient.tsx';
import { type FormStatus, formStatusOf } from './formStatus.ts';
import type { Submission } from './submitForm.ts';

export interface FormAnswer extends AnswerState {
  status: FormStatus | undefined;
  /** True when it has landed. */
  give(wish: Submission | 'dismiss'): Promise<boolean>;
}

/** What was typed is dropped once an answer lands or comes too late, and kept otherwise. */
export function useFormAnswer(entry: SendMessageEntry): FormAnswer {
  const { source, localAnswers } = useClient();
  const { agentId } = useTranscriptInteractions();
  const given = useLocalAnswer('user-form', agentId, entry.id);
  const { answer, sent, ...state } = useAnswer(entry, {
    area: 'user-form',
    given: 'user-form',
    choiceOf: (wish: Submission | 'dismiss') => (wish === 'dismiss' ? wish : 'submit'),
    decide: (wish) => wish,
    send: (wish, target) =>
      wish === 'dismiss'
        ? outcomeOfCall(source.dismissUserForm({ ...target, mode: 'dismissed' }), 'dismissed' as const)
        : outcomeOfSecretCall(source.submitUserForm({ ...target, ...wish }), 'submitted' as const),
  });
  return {
    ...state,
    status: formStatusOf(entry, sent),
    async give(wish) {
      const key = { agentId, entryId: entry.id };
      const draft = localAnswers.get('user-form-draft', key);
      const outcome = await answer(wish);
      const isStale = outcome?.kind === 'refused' && outcome.isStale;
      if (outcome?.kind !== 'landed' && !isStale) return false;
      draft?.store.reset();
      // Unless the entry has settled meanwhile, or the account has changed.
      if (localAnswers.get('user-form-draft', key) === draft) {
        if (isStale) given.record('stale');
        localAnswers.clear('user-form-draft', key);
      }
      return !isStale;
    },
  };
}
