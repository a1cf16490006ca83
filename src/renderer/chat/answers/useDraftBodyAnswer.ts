import { type CardPlace, useLocalAnswer, useSessionScopedKey } from './useLocalAnswer.ts';

export function useDraftBodyAnswer({ agentId, entryId }: CardPlace) {
  const key = useSessionScopedKey(agentId, entryId);
  const { value: body, record: recordBody } = useLocalAnswer('draft-body', agentId, key);
  const { value: marksInternal, record: recordMarksInternal } = useLocalAnswer(
    'draft-mark-internal',
    agentId,
    key,
  );
  return { body, marksInternal, recordBody, recordMarksInternal };
}
