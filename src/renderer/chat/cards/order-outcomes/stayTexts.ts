import { type BookedStay, nightsOf } from '../../../../card-formats/hotels/stay.ts';
import { formatMoneyText } from '../../../../card-formats/money/moneyText.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { clockText, dateRangeText, dateText } from '../../../platform/messages/dateTexts.ts';
import { text as hotelText } from '../hotels/messages.ts';
import { staySummary } from '../hotels/staySummary.ts';
import { text } from './messages.ts';

function stayDatesText({ stay }: BookedStay, { locale }: Texts): string {
  return dateRangeText(new Date(stay.checkInDate), new Date(stay.checkOutDate), 'date', locale, 'UTC');
}

function hotelTimesText({ hotel }: BookedStay, { say, locale }: Texts): string {
  const at = (time: string) => ({ time: clockText(time, locale) });
  const { checkInAfter: from, checkOutBefore: until } = hotel;
  return [from && say(text.checkIn, at(from)), until && say(text.checkOut, at(until))]
    .filter(Boolean)
    .join(' · ');
}

/** A deadline is told by the viewer's own clock. */
export function cancellationText(
  { cancellation: { refunds, freeUntilMs } }: Pick<BookedStay, 'cancellation'>,
  { say, locale }: Texts,
): string {
  const when = (atMs: number) => dateText(atMs, 'dateAndTime', locale);
  if (freeUntilMs !== undefined) return say(text.freeCancellation, { deadline: when(freeUntilMs) });
  const [step] = refunds;
  return step && step.refund.minor > 0
    ? say(text.partialRefund, { amount: formatMoneyText(step.refund, locale), deadline: when(step.beforeMs) })
    : say(text.noRefund);
}

/** The rows of a stay that is ordered, or was. */
export function stayFactsOf(booked: BookedStay, texts: Texts) {
  const { say, locale } = texts;
  const { roomName, stay, dueAtProperty: due } = booked;
  return [
    { icon: 'calendar', title: stayDatesText(booked, texts), detail: hotelTimesText(booked, texts) },
    {
      icon: 'building',
      title: say(text.roomAndNights, { roomName, nights: nightsOf(stay) }),
      detail: cancellationText(booked, texts),
    },
    { icon: 'people', title: staySummary(stay, texts).guests, detail: say(hotelText[booked.board]) },
    ...(due
      ? [
          {
            icon: 'receipt',
            title: say(text.dueAtHotelLater, { amount: formatMoneyText(due, locale) }),
            detail: '',
          } as const,
        ]
      : []),
  ] as const;
}

export interface BookingStep {
  id: 'submitted' | 'booking' | 'confirmation';
  label: string;
  detail?: string;
  status: 'done' | 'active' | 'attention' | 'pending';
}

export function stayBookingStepsOf(booked: BookedStay, isUnconfirmed: boolean, texts: Texts): BookingStep[] {
  const { say } = texts;
  return [
    {
      id: 'submitted',
      label: say(text.submitted),
      detail: `${booked.roomName} · ${stayDatesText(booked, texts)}`,
      status: 'done',
    },
    {
      id: 'booking',
      label: say(isUnconfirmed ? text.unconfirmedStep : text.bookingStep, { hotelName: booked.hotel.name }),
      detail: say(isUnconfirmed ? text.unconfirmedStepDetail : text.bookingStepDetail),
      status: isUnconfirmed ? 'attention' : 'active',
    },
    { id: 'confirmation', label: say(text.confirmationStep), status: 'pending' },
  ];
}
