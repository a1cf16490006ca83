import { useMemo } from 'react';
import {
  answerKeyOf,
  type LocalAnswerKind,
  type LocalAnswerValues,
} from '../../client/answers/answerKinds.ts';
import type { LocalAnswersStore } from '../../client/answers/localAnswers.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useViewedSessionId } from '../../client/selection/useViewedSessionId.ts';

/** Without a Bot there is no answer, and nothing is recorded. */
export type OptionalAgentId = string | null | undefined;

export interface CardPlace {
  agentId: OptionalAgentId;
  entryId: string;
}

export interface AnswerHandle<Value> {
  /** The value as it is now, which a second click before the next render needs. */
  peek(): Value | undefined;
  record(value: Value): void;
  /** Records the value unless there is one. Only a card that is told true may send. */
  claim(value: Value): boolean;
  clear(): void;
}

export function answerHandleOf<Kind extends LocalAnswerKind>(
  answers: LocalAnswersStore,
  kind: Kind,
  agentId: OptionalAgentId,
  entryId: string,
): AnswerHandle<LocalAnswerValues[Kind]> {
  if (!agentId) return { peek: () => undefined, record() {}, claim: () => false, clear() {} };
  const key = { agentId, entryId };
  return {
    peek: () => answers.get(kind, key),
    record: (value) => answers.record(kind, key, value),
    claim(value) {
      if (answers.get(kind, key) !== undefined) return false;
      answers.record(kind, key, value);
      return true;
    },
    clear: () => answers.clear(kind, key),
  };
}

/** One answer. The card renders again only when this one changes. */
export function useLocalAnswer<Kind extends LocalAnswerKind>(
  kind: Kind,
  agentId: OptionalAgentId,
  entryId: string,
): AnswerHandle<LocalAnswerValues[Kind]> & { value: LocalAnswerValues[Kind] | undefined } {
  const { localAnswers } = useClient();
  const handle = useMemo(
    () => answerHandleOf(localAnswers, kind, agentId, entryId),
    [localAnswers, kind, agentId, entryId],
  );
  return { ...handle, value: useStoreSelector(localAnswers.revisions, handle.peek, Object.is) };
}

/** Members of a shared Bot each have a session, and entry ids repeat between them. */
export const useSessionScopedKey = (agentId: OptionalAgentId, ...parts: (string | number)[]): string =>
  answerKeyOf(useViewedSessionId(agentId), ...parts);
