import type { DraftEmailEdits } from '../../client/answers/answerKinds.ts';
import { type CardPlace, useLocalAnswer, useSessionScopedKey } from './useLocalAnswer.ts';

const noEdits: DraftEmailEdits = {};

export function useDraftEmailEdits({ agentId, entryId }: CardPlace) {
  const edits = useLocalAnswer('draft-email-edits', agentId, useSessionScopedKey(agentId, entryId));
  return {
    value: edits.value ?? noEdits,
    record: (update: (current: DraftEmailEdits) => DraftEmailEdits) =>
      edits.record(update(edits.peek() ?? noEdits)),
  };
}
