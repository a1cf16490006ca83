import { cardAnswerKeyOf } from '../cards/cardAnswerKey.ts';
import type { CardPosition } from '../cards/cardKind.ts';
import { useLocalAnswer } from './useLocalAnswer.ts';

const noMedia: readonly string[] = [];

export function useZellDraftState(at: CardPosition) {
  const { agentId } = at;
  const key = cardAnswerKeyOf(at);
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
