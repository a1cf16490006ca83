import { useId, useState } from 'react';
import {
  CALENDAR_SEND_VALUE,
  type CalendarEvent,
  calendarEventOf,
} from '../../../../card-formats/calendarEvent.ts';
import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import { KitTile } from '../../../platform/app-kit/rows/KitTile.tsx';
import { dateRangeText } from '../../../platform/messages/dateTexts.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { AnswerButton, AnswerNote } from '../../answers/RequestCard.tsx';
import { RequestEntry } from '../../answers/RequestEntry.tsx';
import { SettledLine } from '../../answers/SettledLine.tsx';
import { visibleLineOf } from '../../answers/visibleText.ts';
import type { CardViewProps } from '../../entry-views/pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import { UnknownMessageRow } from '../../entry-views/pieces/UnknownMessageCard.tsx';
import { CardFooter, CardFrame, CardHeader } from '../kit/CardFrame.tsx';
import { EventDetails } from './EventDetails.tsx';
import { text } from './messages.ts';
import { useCalendarInviteSend } from './useCalendarInviteSend.ts';

export function CalendarEventEntry({ entry }: CardViewProps<SendMessageEntry>) {
  const event = calendarEventOf(entry);
  return event ? <CalendarEventCard entry={entry} event={event} /> : <UnknownMessageRow entry={entry} />;
}

/** An all-day event ends at the midnight after its last day. */
const whenText = ({ startMs, endMs, isAllDay }: CalendarEvent, locale: string) =>
  isAllDay
    ? dateRangeText(startMs, Math.max(startMs, endMs - 1), 'weekdayAndDay', locale)
    : dateRangeText(startMs, endMs, 'weekdayDayAndTime', locale);

function CalendarEventCard({ entry, event }: { entry: SendMessageEntry; event: CalendarEvent }) {
  const { say, locale } = useTexts();
  const invite = useCalendarInviteSend(entry);
  const { holdEntry } = useTranscriptInteractions();
  // Nobody may be invited unseen: the details unfold when the Bot changes them.
  const [folded, setFolded] = useState<string>();
  const details = JSON.stringify(event);
  const isOpen = folded !== details;
  const guestsId = useId();
  const title = event.subject.trim() || say(text.noTitle);
  const when = whenText(event, locale);
  if (event.status !== 'pending') {
    const isSent = event.status === 'sent';
    return (
      <RequestEntry entry={entry} subject={title} isBare>
        <SettledLine
          outcome={isSent ? 'granted' : 'closed'}
          label={say(isSent ? text.sent : text.notSent)}
          detail={<>{`${visibleLineOf(title)} · ${when}`}</>}
        >
          <CardFrame label={title} className="tamb-calendar">
            <EventDetails event={event} />
          </CardFrame>
        </SettledLine>
      </RequestEntry>
    );
  }
  // An invite that was taken shows as on its way until the entry says that it went out.
  const isTaken = invite.phase === 'given' || entry.respondedValue === CALENDAR_SEND_VALUE;
  const answer = isTaken
    ? ({ ...invite, phase: 'running', canAnswer: false, choice: CALENDAR_SEND_VALUE } as const)
    : invite;
  return (
    <RequestEntry entry={entry} variant="question" subject={title}>
      <CardFrame label={title} className="tamb-calendar">
        <CardHeader
          leading={<KitTile icon="calendar" tone="yellow" />}
          title={title}
          subtitle={when}
          meta={say(text.calendar)}
          trailing={
            <IconButton
              icon={isOpen ? 'chevron-up' : 'chevron-down'}
              aria-label={say(text.details)}
              aria-expanded={isOpen}
              aria-controls={isOpen && event.guests.length > 0 ? guestsId : undefined}
              onClick={() => {
                holdEntry?.(entry.id, 'unless-pinned');
                setFolded(isOpen ? details : undefined);
              }}
            />
          }
        />
        {isOpen && <EventDetails event={event} guestsId={guestsId} />}
        <CardFooter>
          <AnswerButton
            variant="primary"
            answer={answer}
            choice={CALENDAR_SEND_VALUE}
            runningLabel={say(text.sending)}
            onAnswer={() => void invite.answer()}
          >
            {say(text.send)}
          </AnswerButton>
          {invite.note && <AnswerNote>{invite.note}</AnswerNote>}
        </CardFooter>
      </CardFrame>
    </RequestEntry>
  );
}
