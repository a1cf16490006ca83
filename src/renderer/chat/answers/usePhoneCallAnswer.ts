import { type CardPlace, useLocalAnswer, useSessionScopedKey } from './useLocalAnswer.ts';

/** Outlasts the settling of its entry, which doesn't hold the words. */
export function usePhoneCallAnswer({ agentId, entryId }: CardPlace) {
  const { value, record } = useLocalAnswer(
    'phone-call-answer',
    agentId,
    useSessionScopedKey(agentId, entryId),
  );
  return { sentAnswer: value, record };
}
