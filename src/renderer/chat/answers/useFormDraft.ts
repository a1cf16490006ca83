import { useEffect, useState } from 'react';
import { answerHandleOf } from './useLocalAnswer.ts';
import { useTranscriptInteractions } from '../entry-views/pieces/TranscriptInteractions.tsx';
import { createFormDraft, type FormDraft } from '../../client/answers/formDraft.ts';
import { useClient } from '../../client/useClient.tsx';

/** The same draft each time an open form's card mounts. */
export function useFormDraft(entryId: string, fieldIds: readonly string[]): FormDraft {
  const { localAnswers } = useClient();
  const { agentId } = useTranscriptInteractions();
  const [kept] = useState(() => answerHandleOf(localAnswers, 'user-form-draft', agentId, entryId));
  const [draft] = useState(() => kept.peek() ?? createFormDraft(fieldIds));
  useEffect(() => void kept.claim(draft), [kept, draft]);
  return draft;
}
