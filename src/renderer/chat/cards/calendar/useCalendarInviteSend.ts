import { CALENDAR_SEND_VALUE } from '../../../../card-formats/calendarEvent.ts';
import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import type { LocalWidgetAnswer } from '../../../client/entries/widgetState.ts';
import { useClient } from '../../../client/useClient.tsx';
import { outcomeOfCall } from '../../answers/answerEntry.ts';
import { type Answer, useAnswer } from '../../answers/useAnswer.ts';

const SENT: LocalWidgetAnswer = { kind: 'answered', value: CALENDAR_SEND_VALUE };

export function useCalendarInviteSend(entry: SendMessageEntry): Answer<void, LocalWidgetAnswer> {
  const { source } = useClient();
  return useAnswer<void, 'widget'>(entry, {
    area: 'calendar-invite-send',
    given: 'widget',
    choiceOf: () => CALENDAR_SEND_VALUE,
    decide: () => SENT,
    send: (sent, target) =>
      outcomeOfCall(source.respondToWidget({ ...target, value: CALENDAR_SEND_VALUE }), sent),
  });
}
