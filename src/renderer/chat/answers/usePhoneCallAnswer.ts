import { type CardPlace, useLocalAnswer, useSessionScopedKey } from './useLocalAnswer.ts';

/** The answer's words are kept after the entry has settled, since the entry doesn't hold them. */
export function usePhoneCallAnswer({ agentId, entryId }: CardPlace) {
  const key = useSessionScopedKey(agentId, entryId);
  const sent = useLocalAnswer('phone-call-answer', agentId, key);
  const typed = useLocalAnswer('phone-call-typed', agentId, key);
  return { sentAnswer: sent.value, record: sent.record, typed: typed.value ?? '', type: typed.record };
}
