import { type CardPlace, useLocalAnswer, useSessionScopedKey } from './useLocalAnswer.ts';

// LATER(auto-review): the approval card remembers "Always allow" by this.
export function useCardAlwaysAllow({ agentId, entryId }: CardPlace) {
  const { value, record } = useLocalAnswer(
    'card-always-allow',
    agentId,
    useSessionScopedKey(agentId, entryId),
  );
  return { isAlwaysAllowChosen: value === true, chooseAlwaysAllow: () => record(true) };
}
