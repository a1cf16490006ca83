import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { outcomeOfCall } from '../../chat/answers/answerEntry.ts';
import { type Answer, useAnswer } from '../../chat/answers/useAnswer.ts';
import type { LocalWidgetAnswer } from '../../client/entries/widgetState.ts';
import { useClient } from '../../client/useClient.tsx';

export type WidgetAnswer = Answer<LocalWidgetAnswer, LocalWidgetAnswer>;

export function useWidgetAnswer(entry: SendMessageEntry): WidgetAnswer {
  const { source } = useClient();
  return useAnswer(entry, {
    area: 'widget-answer',
    given: 'widget',
    choiceOf: ({ kind }: LocalWidgetAnswer) => kind,
    decide: (wish) => wish,
    send: (sent, target) =>
      outcomeOfCall(
        sent.kind === 'answered'
          ? source.respondToWidget({ ...target, value: sent.value })
          : source.dismissWidget(target),
        sent,
      ),
  });
}
