import { type CardPlace, useLocalAnswer, useSessionScopedKey } from './useLocalAnswer.ts';

// LATER(drafts): the draft cards keep the user's edit of the body in this.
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
