import type { TextAnswerKind } from '../../client/answers/answerKinds.ts';
import { type CardPlace, useLocalAnswer } from './useLocalAnswer.ts';

/** For what may be sent only once: `claim` before sending, `release` when the send failed. */
export function useLocalAnswerClaim({
  agentId,
  entryId,
  kind = 'flight-book',
}: CardPlace & { kind?: TextAnswerKind }) {
  const { value: sentOfferId, claim, clear: release } = useLocalAnswer(kind, agentId, entryId);
  return { sentOfferId, claim, release };
}
