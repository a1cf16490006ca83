import { useMemo } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import type { AnsweredEntries } from './useEntriesWithLocalAnswer.ts';

const isAutoReviewAnswer = (answer: string) => /^[a-z][a-z_-]*$/.test(answer);

/** The chosen answers of approval cards, by entry id. */
export function useAutoReviewAnswers({ agentId, entryIds }: AnsweredEntries): ReadonlyMap<string, string> {
  const { localAnswers } = useClient();
  const lines = useStoreSelector(localAnswers.revisions, () =>
    entryIds
      .flatMap((entryId) => {
        const answer = agentId && localAnswers.get('auto-review', { agentId, entryId });
        return answer && isAutoReviewAnswer(answer) ? [`${answer} ${entryId}`] : [];
      })
      .join('\0'),
  );
  return useMemo(() => new Map(lines === '' ? [] : lines.split('\0').map(pairOf)), [lines]);
}

function pairOf(line: string): [entryId: string, answer: string] {
  const space = line.indexOf(' ');
  return [line.slice(space + 1), line.slice(0, space)];
}
