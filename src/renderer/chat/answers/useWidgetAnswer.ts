import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { type AnswerOutcome, type AnswerTarget, outcomeOfCall } from './answerEntry.ts';
import { type Answer, useAnswer } from './useAnswer.ts';
import type { LocalWidgetAnswer } from '../../client/entries/widgetState.ts';
import type { CoordinatorSource } from '../../client/transport/source.ts';
import { useClient } from '../../client/useClient.tsx';

export type WidgetAnswer = Answer<LocalWidgetAnswer, LocalWidgetAnswer>;

/** `choiceOf` tells the card's buttons apart. */
export function useWidgetAnswer(
  entry: SendMessageEntry,
  choiceOf: (answer: LocalWidgetAnswer) => string = ({ kind }) => kind,
): WidgetAnswer {
  const { source } = useClient();
  return useAnswer(entry, {
    area: 'widget-answer',
    given: 'widget',
    choiceOf,
    decide: (wish) => wish,
    send: (sent, target) => sendWidgetAnswer(source, sent, target),
  });
}

export const sendWidgetAnswer = (
  source: Pick<CoordinatorSource, 'respondToWidget' | 'dismissWidget'>,
  sent: LocalWidgetAnswer,
  target: AnswerTarget,
): Promise<AnswerOutcome<LocalWidgetAnswer>> =>
  outcomeOfCall(
    sent.kind === 'answered'
      ? source.respondToWidget({ ...target, value: sent.value })
      : source.dismissWidget(target),
    sent,
  );
