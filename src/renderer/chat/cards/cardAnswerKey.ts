import { answerKeyOf } from '../../client/answers/answerKinds.ts';
import type { CardPosition } from './cardKind.ts';

/**
 * The key under which a card keeps what was chosen and typed in it, since its row is unmounted when it scrolls away.
 */
export const cardAnswerKeyOf = (at: CardPosition, ...within: string[]): string =>
  answerKeyOf(at.sessionId, at.entryId, at.entryTimestampMs, at.cardIndex, ...within);
