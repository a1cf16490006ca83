import { type CardPlace, useLocalAnswer, useSessionScopedKey } from './useLocalAnswer.ts';

// LATER(auto-review): the card that asks to place a phone call shows its answer from this.
export function usePhoneCallAnswer({ agentId, entryId }: CardPlace) {
  const { value, record } = useLocalAnswer(
    'phone-call-answer',
    agentId,
    useSessionScopedKey(agentId, entryId),
  );
  return { sentAnswer: value, record };
}
