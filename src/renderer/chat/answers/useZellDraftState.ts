import { type CardPlace, useLocalAnswer, useSessionScopedKey } from './useLocalAnswer.ts';

const noMedia: readonly string[] = [];

export function useZellDraftState({ agentId, entryId, cardIndex }: CardPlace & { cardIndex: number }) {
  const key = useSessionScopedKey(agentId, entryId, cardIndex);
  const { value: sentPrompt, claim, clear: release } = useLocalAnswer('zell-draft-sent', agentId, key);
  const removed = useLocalAnswer('zell-draft-removed-media', agentId, key);
  return {
    sentPrompt,
    removedMedia: removed.value ?? noMedia,
    claim,
    release,
    recordRemovedMedia: removed.record,
  };
}
