import { useMemo } from 'react';
import type { LocalAnswerKind } from '../../client/answers/answerKinds.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import type { OptionalAgentId } from './useLocalAnswer.ts';

export interface AnsweredEntries {
  agentId: OptionalAgentId;
  entryIds: readonly string[];
}

/** Which of the entries have an answer of this kind. */
export function useEntriesWithLocalAnswer(
  kind: LocalAnswerKind,
  { agentId, entryIds }: AnsweredEntries,
): ReadonlySet<string> {
  const { localAnswers } = useClient();
  // Joined into one string, the selection stays equal when other cards change, or when the same ids come in a new
  // array.
  const answered = useStoreSelector(localAnswers.revisions, () =>
    entryIds
      .filter((entryId) => agentId && localAnswers.get(kind, { agentId, entryId }) !== undefined)
      .join('\0'),
  );
  return useMemo(() => new Set(answered === '' ? [] : answered.split('\0')), [answered]);
}
