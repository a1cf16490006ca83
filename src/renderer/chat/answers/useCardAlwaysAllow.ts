import { type CardPlace, useLocalAnswer, useSessionScopedKey } from './useLocalAnswer.ts';

export function useCardAlwaysAllow({ agentId, entryId }: CardPlace) {
  const { value, record, clear } = useLocalAnswer(
    'card-always-allow',
    agentId,
    useSessionScopedKey(agentId, entryId),
  );
  return {
    isAlwaysAllowChosen: value === true,
    chooseAlwaysAllow: () => record(true),
    forgetAlwaysAllow: clear,
  };
}
