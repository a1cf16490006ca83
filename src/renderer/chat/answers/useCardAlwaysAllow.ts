import { type CardPlace, useLocalAnswer, useSessionScopedKey } from './useLocalAnswer.ts';

export function useCardAlwaysAllow({ agentId, entryId }: CardPlace) {
  const key = useSessionScopedKey(agentId, entryId);
  const { value, record, clear } = useLocalAnswer('card-always-allow', agentId, key);
  const rule = useLocalAnswer('always-allow-rule', agentId, key);
  return {
    isAlwaysAllowChosen: value === true,
    /** The choice holds for a rule in these words. If another rule takes its place, that has to be chosen anew. */
    alwaysAllowedRule: rule.value,
    chooseAlwaysAllow(words: string) {
      rule.record(words);
      record(true);
    },
    forgetAlwaysAllow: clear,
  };
}
