import { CALENDAR_SEND_VALUE, type CalendarEvent } from '../../card-formats/calendarEvent.ts';
import type { Clock } from '../../foundation/clock.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { type CardAnswer, messageOf } from '../agent-requests/settleCard.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { type CloudAccount, nameOf } from '../world/accounts.ts';
import type { Entry } from '../world/transcript.ts';

function lunchTomorrow({ identity }: CloudAccount, nowMs: number): CalendarEvent {
  const at = (hour: number, minute = 0) => new Date(nowMs).setHours(24 + hour, minute, 0, 0);
  return {
    subject: 'Lunch with Rhys and Noor',
    startMs: at(12, 30),
    endMs: at(13, 45),
    status: 'pending',
    guests: [
      { name: nameOf(identity), email: identity.email, isSelf: true },
      { name: 'Rhys Howell', email: 'rhys@example.test' },
      { name: 'Noor Haddad', email: 'noor@example.test', isOptional: true },
    ],
    location: { name: 'The Harbour Table', address: '4 Quay Hill, Tenby' },
    dayEvents: [
      { subject: 'Bin day', startMs: at(0), endMs: at(24), isAllDay: true },
      { subject: 'Plumber', startMs: at(11), endMs: at(12) },
      { subject: 'Call the library', startMs: at(13, 30), endMs: at(14, 15) },
    ],
  };
}

export const calendarScript =
  (clock: Clock): Script =>
  async (turn) => {
    const message = { type: 'calendar-event', event: lunchTomorrow(turn.account, clock.now()) };
    const answer = await turn.ask({ message, reason: 'Send the invite?' });
    if (answer === CALENDAR_SEND_VALUE) await turn.say('The invite is on its way to Rhys and Noor.');
  };

const eventOf = (entry: Entry) => {
  const { event } = messageOf(entry);
  return isUnknownRecord(event) ? event : {};
};

/** An invite is answered by the same call as a question. */
export const inviteAnswerOf = (value: string): CardAnswer => ({
  isOpen: (entry) => value === CALENDAR_SEND_VALUE && eventOf(entry).status === 'pending',
  settled: (entry) => ({
    respondedValue: value,
    message: { ...messageOf(entry), event: { ...eventOf(entry), status: 'sent' } },
  }),
  answer: value,
});
