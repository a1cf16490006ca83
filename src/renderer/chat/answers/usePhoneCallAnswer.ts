import { type CardPlace, useLocalAnswer, useSessionScopedKey } from './useLocalAnswer.ts';

/** The words outlast the settling of their entry, which doesn't hold them. */
export function usePhoneCallAnswer({ agentId, entryId }: CardPlace) {
  const key = useSessionScopedKey(agentId, entryId);
  const sent = useLocalAnswer('phone-call-answer', agentId, key);
  const typed = useLocalAnswer('phone-call-typed', agentId, key);
  return { sentAnswer: sent.value, record: sent.record, typed: typed.value ?? '', type: typed.record };
}
