import type { FlightChoice } from '../../../client/answers/answerKinds.ts';
import { useLocalAnswer } from '../../answers/useLocalAnswer.ts';
import { useTranscriptInteractions } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import type { CardPosition } from '../cardKind.ts';
import { cardAnswerKeyOf } from '../cardAnswerKey.ts';

export function useFlightChoice(at: CardPosition): [FlightChoice, (choice: FlightChoice) => void] {
  const { value = {}, record } = useLocalAnswer('flight-choice', at.agentId, cardAnswerKeyOf(at));
  const { holdEntry } = useTranscriptInteractions();
  function choose(choice: FlightChoice) {
    // A choice changes the card's height, and what was pressed must stay under the pointer.
    holdEntry?.(at.entryId, 'always');
    record(choice);
  }
  return [value, choose];
}
